#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignMgr.h"
#include "ui/Press.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// Over the campaign's map. Beside a chapter stand its name and stars, the difficulties, and the ways to the next chapter and
// back to the world.
class GameScreenCampaign : public ProviderScreen<CampaignMgr>
{
    COMPONENT(GameScreenCampaign)
    Ref<Object> regionView, worldView; // what is there only beside a chapter, and only without one
    Ref<UILabel> chapterName, chapterStarInfo, labelNext;
    Ref<UIToggle> tabNormal, tabElite, tabHell;
    Ref<UIButton> lockElite, lockHell; // over their tabs
    Ref<UILabel> noticeNewElite, noticeNewHell;
    Ref<UIButton> btnBack, btnCity, btnPreviousChapter, btnNextChapter, buttonFight;

protected:
    void Created() override;
    void Attach(CampaignMgr& campaign) override;
    void Fill(CampaignMgr& campaign) override;
    void Disabled() override;

private:
    void FillChapter(CampaignMgr& campaign);
    void OnTabFilterChanged(const std::string& filter);
    void TellLocked(const char* message);
    void EliteLocked() { TellLocked("TUTORIAL/ELITE_MASK_MESSAGE_"); }
    void HellLocked() { TellLocked("TUTORIAL/HELL_MASK_MESSAGE_"); }
    Tip ExplainStars() { return UIResTipsInfo{"CAMPAIGN/HINT_VICTORY_STAR"}; }
    void BackToMap();
    void BackToCity();
    void GoToCity();
    void PreviousChapter() { SwitchChapter(-1); }
    void NextChapter() { SwitchChapter(1); }
    void SwitchChapter(int by);
    void Fight();
};

} // namespace kelmor
