#pragma once

#include "engine/Singleton.h"
#include "player/CampaignRecords.h"
#include "ui/UICommonBuffInfo.h"

namespace kelmor
{

// The small icons at the edge of the city's screen: temporary packages (after a victory, on certain days, for a new hero) and
// current events. The list is updated after changes and when an entry ends, not in each frame.
class PromotionShopMgr : public Singleton<PromotionShopMgr>, public IUICommonBuffInfoProvider
{
    PLAIN_COMPONENT(PromotionShopMgr)
public:
    static void Launch(); // call it when the HUD exists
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
