#pragma once

#include "battle/team/GameScreenCombatSetup.h"
#include "core/Passby.h"
#include "engine/ui/UIRows.h"
#include "modes/challenges/ChallengeRows.h"
#include "proto/alliance.pb.h"
#include "ui/Dialog.h"
#include "ui/stage/UIStage.h"

// A boss in three forms that stays on the campaign map for half an hour. Heroes that have fought it can't fight it again.
// Victories bring points in the small event.
namespace kelmor
{

struct BattlePlan;
struct EntranceFigure;

enum class MiniEventNewHeroState
{
    Not,
    InProgress, // the phase of this hero has been reached
    Lock
};
struct MgrResMiniEvent
{
    static const ResMiniEvent* GetMiniHeroInfoByPhase(std::int64_t phase); // null: there is none
    static MiniEventNewHeroState GetHeroesState(std::string_view hero);
};
struct MgrResMiniBossInfo
{
    static const ResMiniBossInfo* GetResMiniBossInfo(std::string_view boss, proto::CampaignDifficulty difficulty);
};

struct MiniBossMgr
{
    static constexpr int kFaces = 3; // normal, elite, hell
    static const proto::MiniBossData& Data();
    static const proto::MiniBoss* Current(); // null: none now
    static std::string IdOf(int face);       // empty: the boss lacks this form
    static bool IsBeaten(int face);
    static bool IsUsed(std::string_view heroOrTroop);
    static std::vector<UIBattlePveHeroInfo> ArmyOfFace(int face);
    static int PowerOfFace(int face);
    static Deadline Until();
    static int Chapter(); // 0: nowhere

    static bool MiniEventActived();
    static Deadline PhaseUntil();
    static Deadline StoreUntil(std::string_view store); // none: it stays open after this phase
    static bool CanInCitadel(std::string_view hero, bool usually);
    static Event<>& onMiniBossUpdate();

    static void HandleMiniBossRsp(const proto::MsgMiniEventRsp& answer);
    static void HandelMiniEventDataRsp(const proto::MsgMiniEventDataRsp& answer);
    static void HandleMiniEventAllianceMemberInfo(const proto::MsgMiniEventPointRsp& answer);
    static void AskForMembers(); // shows what the members of the alliance have brought
    static void OpenMiniBossSetup();
};

class MiniBossProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    MiniBossProvider(); // begins with the first form that isn't beaten
    int Face() const { return m_face; }
    void SwitchModeTo(int face) { m_face = face; }
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::string_view BackName() const override { return "screen_mini_boss_setup_btn_back"; }
    bool EnterEdit() override;

private:
    BattlePlan Plan() const;
    int m_face = 0;
    mutable std::array<std::optional<UICampaignBaseInfo>, MiniBossMgr::kFaces> m_infos; // each made once
};

// The common one, with a tab for each face.
class GameScreenBattleMiniBossSetup : public GameScreenCombatSetupBase
{
    COMPONENT(GameScreenBattleMiniBossSetup)
    Ref<UILabel> screenTitle;
    Ref<UIToggle> btnNormal, btnElite, btnHell;

protected:
    void Attach(IBattleBaseSetupInfoProvider& place) override;

private:
    void SwitchTo(const std::string& face);
};

// The current phase of the event: its hero, its stores and the ranking.
struct UIMiniEventInfo
{};
class GameDialogMiniEvent : public Dialog<UIMiniEventInfo>
{
    COMPONENT(GameDialogMiniEvent)
    Ref<UILabel> title, content, heroNamePreamble, heroPreamble, labelPoints;
    Ref<UITimeLeft> labelTime;
    Ref<UIStage> previewTexture;
    Ref<UIButton> btnEventShop, btnAllianceShop, btnMembers, btnTip, closeBtn;

protected:
    void Created() override { On(MiniBossMgr::onMiniBossUpdate(), &Self::Changed); }
    void Fill(const UIMiniEventInfo& info) override;

private:
    void Changed();
    void AskForPhase(); // the next one has begun, or the event is over
    void Open(const std::string& store);
    void OpenShop();
    void OpenAllianceShop();
    void ShowMembers();
    void ShowHeroes();
    void Leave() { Reply(true); }
};

} // namespace kelmor
