#pragma once

#include "engine/Singleton.h"
#include "player/CampaignRecords.h"
#include "ui/UICommonBuffInfo.h"

namespace kelmor
{

// The small icons beside the city: packages that are sold for a while, after a victory, on some days of the month or for
// somebody who has just joined, and what else is on. They are worked out when something has changed or one of them is over,
// never by the frame.
class PromotionShopMgr : public Singleton<PromotionShopMgr>, public IUICommonBuffInfoProvider
{
    PLAIN_COMPONENT(PromotionShopMgr)
public:
    static void Launch(); // once the HUD is there
    std::vector<UICommonBuffInfo> GetBuffs() override;
    // The two packages of a victory: while they are offered, or as a hint before that.
    void OpenPveShop(int trigger, bool showLastTime = true);

protected:
    void Created() override;

private:
    void Changed() { OnBuffInfoUpdate(); }
    void Triggered() { Changed(); }
    void NodeFinished(const CampaignRecords::Change* change);
    void ScreenChanged(const std::string& from, const std::string& to);
    bool m_canPromptFirstPack = false;
};

} // namespace kelmor
