#pragma once

#include "engine/ui/UIRows.h"
#include "modes/events/SeasonEventMgr.h"
#include "ui/ProviderView.h"
#include "ui/StarRating.h"
#include "ui/Things.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UIStage.h"

#include <set>

namespace kelmor
{

inline Message<int> RememberMoreIndex_{"RememberMoreIndex"};               // this mission was tapped
inline Message<std::string> OnEventItemShowClick_{"OnEventItemShowClick"}; // lead me to where this node is done

// A reward for season points.
struct SeasonClaimInfo
{
    std::string name, claimIcon;
    int needActiveness = 0, rewardCount = 0;
    bool canClaim = false, claimed = false;
    const std::string& Key() const { return name; }
};
class UISeasonClaimButton : public UIButton
{
    COMPONENT(UISeasonClaimButton)
    Ref<UISprite> claim, claimed;
    Ref<UILabel> activenessVal, rewardCount;
    bool Show(const SeasonClaimInfo& info);

private:
    void Tapped() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
    SeasonClaimInfo m_info;
};

// A line of the list: a mission, or one of its nodes while it is unfolded.
struct SeasonEventItemInfo
{
    int mission = 0;
    Text conditionLoc;
    std::string icon;
    int count = 0, totalCount = 0; // points of it so far, and in all
    bool showMore = false;         // it is unfolded
    bool hasNews = false;

    std::string node; // empty: this is the mission itself
    int starCount = 0, activeness = 0, myProgress = 0, needProgress = 0;
    bool claimed = false, useTutorial = false;
    std::string Key() const { return std::to_string(mission) + node; }
};
class UISeasonEventItem : public UIButton
{
    COMPONENT(UISeasonEventItem)
    Ref<UILabel> top, count, btn_more; // btn_more: a sign that there is more, or less
    Ref<UISprite> icon;
    static const TypeInfo& CellFor(const SeasonEventItemInfo& line);
    virtual bool Show(const SeasonEventItemInfo& line);

protected:
    SeasonEventItemInfo m_info;

private:
    void Tapped() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
};
class UISeasonMoreItem : public UISeasonEventItem
{
    COMPONENT(UISeasonMoreItem)
    Ref<UILabel> labelDesc, activeness, claimedLabel;
    Ref<StarRating> stars; // how hard the task is
    Ref<UIButton> tutorialBtn;
    bool Show(const SeasonEventItemInfo& line) override;

private:
    void Tapped() override {}
    void GoThere() { SendUp(OnEventItemShowClick_, m_info.node); }
};

// The running season: points and what they are worth, the last reward, and what brings more.
class GameDialogSeasonEvent : public Component
{
    COMPONENT(GameDialogSeasonEvent)
    Ref<UILabel> eventDes, currentActivenessVal, claimHeroLabel;
    Ref<UITimeLeft> leftTime;
    Rows<UISeasonClaimButton> claimBtnGrid;
    Rows<UISeasonEventItem> dailyGrid;
    Ref<UIStage> previewer;
    Ref<UIButton> btnClaimHero, previewerInfo;

protected:
    void Created() override;
    void Enabled() override;

private:
    void SetInfo();
    void CreateClaimButton();
    void CreateDailyMission();
    void ShowFinalReward();
    void RememberMoreIndex(const int& mission);
    void OnEventItemShowClick(const std::string& node);
    Process HandleOnClaimHeroClick();
    void HandlePreviewerInfoClick();
    std::set<int> m_unfolded; // missions
};

} // namespace kelmor
