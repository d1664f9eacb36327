#pragma once

#include "battle/team/HeroItems.h"
#include "engine/ui/UIRows.h"
#include "social/quests/QuestRecords.h"
#include "ui/Dialog.h"
#include "ui/UISmallThing.h"
#include "ui/UITimeLeft.h"

// Rows and panels of the screen "Quest".
namespace kelmor
{

inline Message<UIQuestItemInfo> OnShowQuestDetail_{"OnShowQuestDetail"};
inline Message<std::string> OnQuestItemClaimClick_{"OnQuestItemClaimClick"}; // the quest's id
inline Message<std::string> OnQuestItemShowClick_{"OnQuestItemShowClick"};   // go to the quest's place
inline Message<> HandleCurrentQuestUpdate_{"HandleCurrentQuestUpdate"};      // a quest's time is over

inline Message<UIMissionItemInfo> HandleMissionStartClicked_{"HandleMissionStartClicked"};
inline Message<UIMissionItemInfo> HandleMissionProgressClicked_{"HandleMissionProgressClicked"};
inline Message<std::string> HandleMissionClaimClicked_{"HandleMissionClaimClicked"};
inline Message<std::string> HandleMissionRuleClicked_{"HandleMissionRuleClicked"};

// The common parts of quests and missions in lists.
class UIQuestBaseItem : public UIWidget
{
    COMPONENT(UIQuestBaseItem)
    Ref<UISprite> itemIcon;
    Ref<UILabel> nameValue, description;
    Ref<UITimeLeft> timeValue;
    Ref<UIWidget> notice; // marks a reward that can be claimed
    Rows<UISmallThing> rewardRoot;

protected:
    void Created() override;
    void SetBaseInfo(const UIQuestBaseInfo& info);
    void OnTimerOver() { SendUp(HandleCurrentQuestUpdate_); }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isClaimable = false;
    int m_colorRank = 0;
};

class UIQuestListItem : public UIQuestBaseItem
{
    COMPONENT(UIQuestListItem)
    Ref<UIButton> btnClaim, btnShow, btnDetail, btnTarget; // btnTarget: the row itself
    Ref<UILabel> progressValue, finishRoot;
    bool Show(const UIQuestItemInfo& quest);

private:
    void Claim() { SendUp(OnQuestItemClaimClick_, m_quest.questID); }
    void GoThere() { SendUp(OnQuestItemShowClick_, m_quest.questID); }
    bool HasPlace() const;
    void Tap();
    void ShowDetail() { SendUp(OnShowQuestDetail_, m_quest); }
    UIQuestItemInfo m_quest;
};

// Shows a quest's details. The answer is true if the player claims the reward.
class UIQuestDetailItem : public Dialog<UIQuestItemInfo>
{
    COMPONENT(UIQuestDetailItem)
    Ref<UILabel> labelTitle, detailDesc, labelObjective;
    Ref<UIThingCell> iconObjective;
    Rows<UIThingCell> rewards;
    Ref<UIButton> btnClaim, btnOk;

protected:
    void Created() override;
    void Fill(const UIQuestItemInfo& quest) override;

private:
    void Leave() { Reply(false); }
    void Claim() { Reply(true); }
};

// ---- missions

// A place of a mission: empty, or with a hero.
inline Message<> OnMissionPlaceClicked_{"OnMissionPlaceClicked"};
class UIMissionPlace : public UIPresetHeroItem
{
    COMPONENT(UIMissionPlace)
    UIMissionPlace() { SetTouchable(true); }

private:
    void Click() { SendUp(OnMissionPlaceClicked_); }
};

class UIMissionItem : public UIQuestBaseItem
{
    COMPONENT(UIMissionItem)
    Ref<UILabel> labelType, labelBonus, labelNeedHourTime;
    Rows<UIMissionPlace> heroRoot;
    Ref<UIButton> btnProgress, btnClaim, btnStart, btnRule;
    bool Show(const UIMissionItemInfo& mission);

protected:
    void Created() override;

private:
    void TapPlace();
    void Start() { SendUp(HandleMissionStartClicked_, m_mission); }
    void ShowProgress() { SendUp(HandleMissionProgressClicked_, m_mission); }
    void Claim() { SendUp(HandleMissionClaimClicked_, m_mission.questID); }
    void ShowRule() { SendUp(HandleMissionRuleClicked_, m_mission.questID); }
    UIMissionItemInfo m_mission;
};

enum class MissionWish
{
    None,
    FinishNow, // for gems
    Abandon
};
struct UIMissionProgressInfo
{
    using Answer = MissionWish;
    UIMissionItemInfo mission;
};
class UIMissionProgressView : public Dialog<UIMissionProgressInfo>
{
    COMPONENT(UIMissionProgressView)
    Ref<UILabel> labelTitle, labelDesc;
    Ref<UITimeLeft> labelRemainTime;
    Ref<UISlider> remainTimeBar;
    Ref<UIAmount> labelCost;
    Ref<UIButton> btnClaim, btnAbandon, btnClose;
    bool useClaimConfirm = true, useAbandonConfirm = true;

protected:
    void Fill(const UIMissionProgressInfo& info) override;

private:
    void Leave() { Reply(MissionWish::None); }
    void ShowCost();
    int Cost() const;
    Process Finish();
    Process Abandon();
};

class UIMissionHeroItem : public UIBattlePlayerHeroItem
{
    PLAIN_COMPONENT(UIMissionHeroItem)
    bool Show(const UIMissionHeroInfo& hero);

private:
    void Tapped() override { SendUp(OnHeroSelectedClicked_, heroID()); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isBearer = false;
};

// Selects the heroes for a mission. The answer contains their ids; empty if the player cancels.
struct UIMissionSelectHeroInfo
{
    using Answer = std::vector<std::string>;
    Text name, tag;
    std::vector<UIMissionHeroInfo> heroes;
    int heroSlot = 0;
    bool specialbonus = false;
};
class UIMissionSelectHeroView : public Dialog<UIMissionSelectHeroInfo>
{
    COMPONENT(UIMissionSelectHeroView)
    Ref<UILabel> labelTitle, labelTag, labelSelectInfo, labelBonus, labelSpecial;
    Rows<UIMissionHeroItem> heroRoot;
    Ref<UIButton> btnOkay, btnClose;

protected:
    void Created() override;
    void Fill(const UIMissionSelectHeroInfo& info) override;

private:
    void Select(const std::string& hero);
    void ShowSummary();
    void Leave() { Reply({}); }
    void Okay() { Reply(m_chosen); }
    std::vector<std::string> m_chosen;
};

} // namespace kelmor
