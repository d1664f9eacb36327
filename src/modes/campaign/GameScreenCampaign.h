#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignMgr.h"
#include "ui/Press.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// The screen in front of the campaign's map. In a chapter it shows name, stars and difficulties, and buttons for the
// neighbouring chapters and the world.
class GameScreenCampaign : public ProviderScreen<CampaignMgr>
{
    COMPONENT(GameScreenCampaign)
    Ref<Object> regionView, worldView; // visible only in a chapter; visible only on the world map
    Ref<UILabel> chapterName, chapterStarInfo, labelNext;
    Ref<UIToggle> tabNormal, tabElite, tabHell;
    Ref<UIButton> lockElite, lockHell; // over their tabs
    Ref<UILabel> noticeNewNormal, noticeNewElite, noticeNewHell;
    Ref<UIButton> btnBack, btnCity, btnPreviousChapter, btnNextChapter, buttonFight;

protected:
    void Created() override;
    void Attach(CampaignMgr& campaign) override;
    void Fill(CampaignMgr& campaign) override;
    void Disabled() override;

private:
    void CloseChat(); // it would cover half of the map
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
