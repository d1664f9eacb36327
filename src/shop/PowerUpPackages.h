#pragma once

#include "engine/Singleton.h"
#include "proto/shop.pb.h"
#include "ui/UICommonBuffInfo.h"

#include <optional>

// Packages that make a hero or a troop stronger. They are offered for some hours after the hero or troop was obtained; the
// server sends the offers and their beginning.
//     PowerUpPackageMgr::Instance().Open("HC001");        does nothing without an offer
namespace kelmor
{

struct PowerUpOffer
{
    std::string id; // of the hero, or a troop's index
    Text name, rarity;
    std::string portrait, model, rarityIcon;
    std::string relic; // the item for its stars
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
    // Each package can be bought once, and only if its hero or troop can still be improved by it.
    bool IsThere(std::string_view id, std::string_view package) const;
    void Open(const std::string& id) const;
    Event<> OnChanged;

private:
    std::vector<proto::HeroPowerUpPackageRecord> m_records;
};

} // namespace kelmor
