#pragma once

#include "battle/report/PvpTeamPanel.h"
#include "battle/team/HeroItems.h"
#include "engine/ui/UIRows.h"
#include "modes/tournament/TournamentMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIPortrait.h"
#include "ui/UITimeLeft.h"

// The bracket of eight players, and the current step of the player's match: ban, place defences, attack.
namespace kelmor
{

// ---- players
class UITournamentPlayerInfoItem : public UIWidget
{
    COMPONENT(UITournamentPlayerInfoItem)
    Ref<UIPortrait> icon;
    Ref<UILabel> playerName, allianceName, power;
    void Show(const proto::TournamentParticipant& player);
};

struct UITournamentGlobalInfo
{
    std::string userId, playerName, icon, iconFrame;
    proto::TournamentFieldPhase LastPhase{};
    bool isOwn = false;
    const std::string& Key() const { return userId; }
};
class UITournamentGlobalInfoItem : public UIWidget
{
    COMPONENT(UITournamentGlobalInfoItem)
    Ref<UIPortrait> icon;
    Ref<UILabel> playerName;
    bool Show(const UITournamentGlobalInfo& player);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isOwn = false;
};

// The bracket: all eight players on the left, the winners of each round further right, each place above its prizes.
class UITournamentGlobalItem : public UIWidget
{
    COMPONENT(UITournamentGlobalItem)
    Rows<UITournamentGlobalInfoItem> Items;
    void Show(const TournamentMgr& tournament);

protected:
    void Created() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 32; } // the winner's ring and title
    static void DrawPrizes(Canvas& canvas, Vec2 top, int round);
    static void DrawChampion(Canvas& canvas, const Rect& portrait);
    std::vector<UITournamentGlobalInfo> m_players;
};

// ---- the steps of a match

// A hero of the opponent, who can be banned.
class UITournamentHeroItem : public UIBattlePlayerHeroItem
{
    PLAIN_COMPONENT(UITournamentHeroItem)
    UITournamentHeroItem()
    {
        SetSize({102, 118});
        iconIs3D = false;
    }
    bool Show(const UIBattlePlayerHeroInfo& hero);

protected:
    void Tapped() override;
};

class UITournamentBanItem : public Component
{
    COMPONENT(UITournamentBanItem)
    Ref<UITournamentPlayerInfoItem> oppItem, ownItem;
    Rows<UITournamentHeroItem> oppGrid;
    Rows<UITeamMemberItem> ownGrid;
    Ref<UIButton> readBtn;
    void Show(const TournamentMgr& tournament);

protected:
    void Created() override;

private:
    void Choose(const std::string& id);
    void HandleReadyButtonClick();
};

class UITournamentDepolyItem : public Component
{
    COMPONENT(UITournamentDepolyItem)
    Ref<UILabel> labPower1, labPower2;
    Rows<UITeamMemberItem> defenseGrid1, defenseGrid2;
    Ref<UIButton> deploy1Btn, deploy2Btn, readyBtn;
    void Show(const TournamentMgr& tournament);

protected:
    void Created() override;

private:
    void Edit1() { TournamentMgr::EditDefendTeam(1); }
    void Edit2() { TournamentMgr::EditDefendTeam(2); }
    void HandleReadyButtonClick();
    bool m_isComplete = false;
};

struct UITournamentBattleInfo
{
    bool isOwn = false, canAttack = false;
    int power = 0, defenderPos = 0;
    proto::TournamentTeamStatus status{};
    std::vector<UIBattlePlayerHeroInfo> heroList;
    std::string Key() const { return std::to_string(defenderPos) + (isOwn ? "own" : ""); }
};
class UITournamentBattleItem : public UIWidget
{
    COMPONENT(UITournamentBattleItem)
    Ref<UILabel> labState;
    Rows<UITeamMemberItem> heroesGrid;
    Ref<UIButton> attackButton;
    bool Show(const UITournamentBattleInfo& team);

protected:
    void Created() override;

private:
    void HandleAttackButtonClick() { TournamentMgr::Instance().EnterEdit(m_defenderPos); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    int m_defenderPos = 0;
};

class UITournamentBattleView : public Component
{
    COMPONENT(UITournamentBattleView)
    Ref<UITournamentPlayerInfoItem> oppItem, ownItem;
    Ref<UILabel> labSore1, labSore2;
    Rows<UITournamentBattleItem> items;
    void Show(const TournamentMgr& tournament);

protected:
    void Created() override;
};

class UITournamentFieldView : public Component
{
    COMPONENT(UITournamentFieldView)
    Ref<UILabel> phaseLabel, stateLabel;
    Ref<UITimeLeft> titleLabel;
    Ref<UITournamentGlobalItem> globalRoot;
    Ref<UITournamentBanItem> banRoot;
    Ref<UITournamentDepolyItem> depolyRoot;
    Ref<UITournamentBattleView> battleRoot;
    void Show(const TournamentMgr& tournament);

protected:
    void Disabled() override;

private:
    void ShowNoMatch();
    void StepIsOver() { Later(1, &UITournamentFieldView::SendFieldDetail); }
    void SendFieldDetail() { TournamentMgr::Instance().SendFieldDetail(); }
    void SendUpdate() { TournamentMgr::Instance().SendUpdate(); }
};

// ---- the screen
class GameScreenTournament : public ProviderScreen<ITournamentInfoProvider>
{
    COMPONENT(GameScreenTournament)
    Ref<UILabel> labelTiltle, labelParticipants, labWarning;
    Ref<UITimeLeft> labelTime;
    Ref<UIButton> exitBtn, modifyBtn, btnHistory, btnRetreat, btnRule;
    Ref<UIWidget> offcourtRoot; // before the matches begin
    Rows<UITeamMemberItem> applyHeroesGrid;
    Ref<UITournamentFieldView> fieldRoot;
    Ref<UIGameResourcePanel> resPanel;

protected:
    void Created() override;
    void Attach(TournamentMgr& tournament) override;
    void Fill(TournamentMgr& tournament) override;

private:
    void OnButtonModifyClicked();
    void OnButtonHistoryClicked();
    void OnButtonRetreatClicked() { TournamentMgr::Instance().Retreat(); }
    void ShowRules();
    void TimeIsUp() { Changed(); }
    void SendUpdate() { TournamentMgr::Instance().SendUpdate(); }
};

// ---- the player's fights, round by round
struct TournamentReplays
{
    std::vector<proto::TournamentBattle> battles;
};
struct UITournamentReplayItemInfo
{
    std::int64_t battleId = 0; // 0: there is no replay
    Text text;
    bool isRound = false; // a heading
    std::string Key() const { return text.Key() + std::to_string(battleId); }
};
std::vector<UITournamentReplayItemInfo> ReplaysOf(const std::vector<proto::TournamentBattle>& battles);

inline Message<std::int64_t> OnReplayButtonClick_{"OnReplayButtonClick"};
class UITournamentReplayItem : public UIButton
{
    PLAIN_COMPONENT(UITournamentReplayItem)
    UITournamentReplayItem() { SetSize({780, 76}); }
    bool Show(const UITournamentReplayItemInfo& info);

private:
    void Tapped() override { SendUp(OnReplayButtonClick_, m_battleId); }
    std::int64_t m_battleId = 0;
};

class GameDialogTournamentReplay : public Dialog<TournamentReplays>
{
    COMPONENT(GameDialogTournamentReplay)
    Ref<UILabel> titleLabel;
    Rows<UITournamentReplayItem> gridRoot;
    Ref<UIButton> closeBtn;

protected:
    void Created() override;
    void Fill(const TournamentReplays& info) override { gridRoot.Show(ReplaysOf(info.battles)); }

private:
    void Watch(const std::int64_t& battleId);
    void Leave() { Reply(false); }
};

} // namespace kelmor
