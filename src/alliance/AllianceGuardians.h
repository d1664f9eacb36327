#pragma once

#include "battle/team/HeroItems.h"
#include "engine/Singleton.h"
#include "engine/ui/UIRows.h"
#include "net/Pending.h"
#include "proto/alliance.pb.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/UIThingCell.h"

#include <map>

namespace kelmor
{

// Heroes that members lend to each other. Each hire and each full hour on guard earn alliance coins.
//     AllianceGuardians::Instance().DispatchHero("HC004", 0);        into the player's first slot
class AllianceGuardians : public Singleton<AllianceGuardians>
{
    PLAIN_COMPONENT(AllianceGuardians)
public:
    const std::vector<proto::AllianceGuardianInfo>& Own() const { return m_guardians.ownGuardians; } // by place; some are empty
    const std::vector<proto::AllianceGuardianInfo>& Others() const { return m_guardians.otherGuardians; }
    int deployMaxCount() const { return static_cast<int>(Own().size()); }
    int deployCurCount() const;
    const proto::AllianceGuardianInfo* GetOwnGuardian(std::string_view heroId) const; // any lent copy of the hero
    bool IsBeingLent(int index) const { return m_lending.contains(index); }           // the server hasn't confirmed it yet
    bool IsLent(std::string_view heroId) const;                                       // or being lent

    static int HireIncome(const proto::AllianceGuardianInfo& guardian);
    static int GuardIncome(const proto::AllianceGuardianInfo& guardian); // of full hours
    static int SecondsOnGuard(const proto::AllianceGuardianInfo& guardian);

    Outcome<Answer> ReqGuardianData() { return m_asking.Join<proto::MSG_ALLIANCE_GUARDIANS_REQ>(); }
    Process DispatchHero(std::string heroId, int index);
    Outcome<Answer> RecallHero(const std::string& heroId);
    Event<> OnGuardianDataReady;

    void UpdateGuardians(const proto::MsgAllianceGuardiansRsp& answer);
    void DispatchGuaridan(const proto::MsgAllianceGuardianDispatchRsp& answer);
    void RecallGuardian(const proto::MsgAllianceGuardianRecallRsp& answer);
    void Clear() { m_guardians = {}; }

private:
    proto::AllianceGuardiansDetail m_guardians;
    std::map<int, std::string> m_lending; // heroes by slot
    Pending m_asking, m_deed;
};

// One of the player's slots: empty, or with a lent hero.
struct UIAllianceGuardianOwnItemInfo
{
    int index = 0;
    proto::AllianceGuardianInfo guardian;
    bool isBeingLent = false;
    std::string Key() const { return std::to_string(index); }
};
inline Message<int> HandleOwnGuardianItemClick_{"HandleOwnGuardianItemClick"};
inline Message<std::string> HandleGuardianRecall_{"HandleGuardianRecall"};
class UIAllianceGuardianListItem : public UIWidget
{
    COMPONENT(UIAllianceGuardianListItem)
    static constexpr float UPDATE_INTERVAL = 1;
    Ref<UIBattlePlayerHeroItem> heroItem;
    Ref<UILabel> heroName, guardingTime;
    Ref<UIAmount> earnedItem;
    Ref<UIButton> btnRecall, btnTarget;
    bool Show(const UIAllianceGuardianOwnItemInfo& info);

protected:
    void Enabled() override { Repeat(0, UPDATE_INTERVAL, &Self::Tick); }
    void Disabled() override { Cancel(&Self::Tick); }

private:
    void Tick();
    void Lend() { SendUp(HandleOwnGuardianItemClick_, m_info.index); }
    void Recall();
    void Draw(Canvas& canvas, const Rect& area) const override;
    UIAllianceGuardianOwnItemInfo m_info;
};

// Another member's guardian, with the owner's name.
class UIAllianceGuardianListItemBase : public UIBattlePlayerHeroItem
{
    PLAIN_COMPONENT(UIAllianceGuardianListItemBase)
    UIAllianceGuardianListItemBase() { SetSize({152, 216}); }
    bool Show(const proto::AllianceGuardianInfo& guardian);

protected:
    void Draw(Canvas& canvas, const Rect& area) const override;
    void Tapped() override {} // guardians are hired on the team screen, not here

private:
    std::string m_owner;
};

using IAllianceGuardInfoProvider = AllianceGuardians;
class UIAllianceGuardianView : public ProviderView<IAllianceGuardInfoProvider>
{
    COMPONENT(UIAllianceGuardianView)
    Ref<UILabel> deployedValue, labelAll, labelEmpty, guardiansUpdating;
    Ref<UIButton> btnRule;
    Rows<UIAllianceGuardianListItem> mineRoot;
    Rows<UIAllianceGuardianListItemBase> allRoot;

protected:
    void Created() override;
    void Attach(AllianceGuardians& guardians) override;
    void Fill(AllianceGuardians& guardians) override;
    void Mask(bool isWaiting) override;

private:
    Process Lend(const int& index);
    Process Recall(const std::string& heroId);
    void ExplainRules();
};

// Selects a hero to lend. The answer is the hero's id.
struct UIAllianceGuardianChoice
{
    using Answer = std::string;
    std::vector<UIBattlePlayerHeroInfo> heroes;
};
class GameDialogGuardianChoice : public Dialog<UIAllianceGuardianChoice>
{
    COMPONENT(GameDialogGuardianChoice)
    Ref<UILabel> labelTitle;
    Rows<UIBattlePlayerHeroItem> selectRoot;
    Ref<UIButton> btnCloseSelect;

protected:
    void Created() override { selectRoot->centered = true; }
    void Fill(const UIAllianceGuardianChoice& info) override { selectRoot.Show(info.heroes); }

private:
    void Choose(const std::string& heroId);
    void Leave() { Reply({}); }
};

// A guardian's earnings, shown before the hero is called back.
struct UIAllianceGuardianIncomeInfo
{
    std::string heroId;
    int hireValue = 0, defenseValue = 0;
};
class GameDialogGuardianRecall : public Dialog<UIAllianceGuardianIncomeInfo>
{
    COMPONENT(GameDialogGuardianRecall)
    Ref<UILabel> labelTitle;
    Ref<UIAmount> hireHeroValue, defenseValue;
    Ref<UIButton> btnRecallConfirm, btnRecallClose;

protected:
    void Fill(const UIAllianceGuardianIncomeInfo& info) override;

private:
    void Confirm() { Reply(true); }
    void Leave() { Reply(false); }
};

} // namespace kelmor
