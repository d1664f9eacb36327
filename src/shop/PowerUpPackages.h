#pragma once

#include "engine/Singleton.h"
#include "proto/shop.pb.h"
#include "ui/UICommonBuffInfo.h"

#include <optional>

// Packages that make one hero, or one kind of soldiers, stronger. They are sold for some hours after he has joined; the server
// says to whom and since when.
//     PowerUpPackageMgr::Instance().Open("HC001");        nothing if there is nothing to be sold
namespace kelmor
{

struct PowerUpOffer
{
    std::string id; // of the hero, or a troop's index
    Text name, rarity;
    std::string portrait, model, rarityIcon;
    bool isTroop = false;
    std::vector<std::string> packages;
    int leftTime = 0; // seconds
};

class PowerUpPackageMgr : public Singleton<PowerUpPackageMgr>
{
    PLAIN_COMPONENT(PowerUpPackageMgr)
public:
    static void Load();
    void Learn(const std::vector<proto::HeroPowerUpPackageRecord>& records);
    std::optional<PowerUpOffer> Find(std::string_view id) const; // none: never made, or over
    std::vector<UICommonBuffInfo> GetBuffs() const;              // that have something left
    // Once each; and who can't rise any more buys nothing that would raise him.
    bool IsThere(std::string_view id, std::string_view package) const;
    void Open(const std::string& id) const;
    Event<> OnChanged;

private:
    std::vector<proto::HeroPowerUpPackageRecord> m_records;
};

} // namespace kelmor
