#include "battle/report/CombatReportScreen.h"

#include "assets/Effects.h"
#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "battle/flow/Replays.h"
#include "battle/report/Sharing.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "config/Configurations.h"
#include "core/Nodes.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"
#include "player/CampaignRecords.h"
#include "player/Player.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

static const Setting<std::string> kStatsUnlock{"ReportStatsUnlock", ""};

void CombatReportScreen::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::rays, &Self::ribbon, &Self::panel, &Self::buttons, &Self::advice>();
    type.Button<&Self::buttonStats>(&Self::ShowStats, "ReportStats");
    type.Text<&Self::buttonStats>("REPORT/STATS");
    type.Button<&Self::buttonConfirm>(&Self::Confirm, "ReportConfirm");
    type.Text<&Self::buttonConfirm>("COMBAT/CONTINUE");
    type.Button<&Self::buttonHintAbility>(&Self::AdviseAbility, "ReportHintAbility");
    type.Button<&Self::buttonHintPromotion>(&Self::AdvisePromotion, "ReportHintPromotion");
    type.Button<&Self::buttonHintMore>(&Self::AdviseMore, "ReportHintMore");
    type.Text<&Self::buttonHintAbility>("REPORT/HINT_ABILITY");
    type.Text<&Self::buttonHintPromotion>("REPORT/HINT_PROMOTION");
    type.Text<&Self::buttonHintMore>("REPORT/HINT_MORE");
}

void CombatReportScreen::Disabled()
{
    ProviderScreen::Disabled();
    m_isShown = m_lockTurnForward = false;
}

void CombatReportScreen::Announce(const Text& result, bool isVictory)
{
    labelTitle->SetText(result);
    labelTitle->SetColor(isVictory ? theme::kGold : theme::kText);
    ribbon->Unroll(isVictory);
    labelTitle->SetAlpha(0);
    labelTitle->GetObject().SetLocalScale(Vec3(2.2f));
    Tweens::Fade(labelTitle->GetObject(), 1, {.seconds = 0.15, .delay = 0.15, .name = "Fade"});
    Tweens::Scale(labelTitle->GetObject(), Vec3(1), {.seconds = 0.3, .delay = 0.15, .ease = Ease::OutBack, .name = "Scale"});
    PopIn(panel->GetObject(), 0.2);
    rays->GetObject().SetActive(isVictory);
    if (isVictory) {
        rays->Shine();
        PlayEffect("fx_ui_report_victory", ribbon->GetObject());
    }
    PlayUISound(isVictory ? "combat_victory" : "combat_defeat");
}

bool CombatReportScreen::HasStats() const
{
    const CombatMgr* battle = GetProvider();
    return battle && !battle->Result().resultHeroes.empty();
}

bool CombatReportScreen::AreStatsUnlocked() { return CampaignRecords::IsCampaignFinished(kStatsUnlock.Get()); }

Process CombatReportScreen::Confirm()
{
    const auto turn = m_leaving.Take();
    if (!turn) co_return;
    co_await TellFirst();
    TurnForward();
}

// Once for each report.
void CombatReportScreen::TurnForward()
{
    CombatMgr* battle = GetProvider();
    if (!battle || std::exchange(m_lockTurnForward, true)) return;
    battle->Leave();
}

// The player that was fought; without a name if it wasn't one.
static UIReplayPlayerInfo OpponentOf(const Battle& battle, const MsgCombatEndRsp& result)
{
    UIReplayPlayerInfo opponent;
    const auto take = [&opponent](const std::string& name, const std::string& icon, const std::string& frame) {
        opponent.name = name;
        opponent.icon = icon;
        opponent.iconFrame = frame;
    };
    if (battle.mode->mode == BATTLE_MODE_TOURNAMENT) take(BattleModeFeature::TitleOf(battle), {}, {});
    if (const auto& one = *result.pvpOpponent; result.pvpOpponent.Has()) take(one.userName, one.portrait, one.portraitFrame);
    if (const auto& one = *result.siegeOpponent; result.siegeOpponent.Has()) take(one.name, one.portrait, one.portraitFrame);
    return opponent;
}

Process CombatReportScreen::ShowStats()
{
    CombatMgr* battle = GetProvider();
    const auto turn = m_leaving.Take(); // otherwise a waiting message would open with the tap on "Watch"
    if (!battle || !turn) co_return;
    UICombatReportStats stats = GetReportStats(battle->Result());
    stats.mustChoose = MustChoose();
    const StatsWish wish = co_await Show(stats, "screen_combatreport_btn_stats");
    if (wish == StatsWish::None || m_lockTurnForward) co_return;
    const std::string name = NameOfBattle(Battle::Current(), stats);
    const auto share = [name, link = LinkTo(Battle::Current(), name)] { ShareReplay(link, name); };
    if (wish == StatsWish::Share) co_return share();
    co_await TellFirst();
    BeforeReplay();
    const auto replay = std::make_shared<UIReplayInfo>();
    replay->defender = OpponentOf(Battle::Current(), CombatMgr::Instance().Result());
    replay->way = WayOf(Battle::Current(), CombatMgr::Instance().Result()); // the replay has no result of its own
    if (stats.canShare && MayShareReplay(Battle::Current().mode->mode)) replay->shareCallback = share;
    co_await CombatMgr::Instance().RequestCombatReplay(Battle::Current().id, RM_InstantReplay, replay);
}

// The player's own hero with the least power; empty if only borrowed heroes fought.
static std::string WeakestOf(const MsgCombatEndRsp& result)
{
    HeroMgr::Entry weakest;
    for (const ResultHero& fought : result.resultHeroes) {
        const HeroMgr::Entry own = Me().Get<HeroMgr>().Find(fought.hero->id);
        if (own && (!weakest || own->info.power < weakest->info.power)) weakest = own;
    }
    return weakest ? std::string(weakest->Id()) : std::string();
}

void CombatReportScreen::GoToHeroes(const char* source, bool areAbilitiesMeant)
{
    constexpr int kAbilities = 1; // the tab
    if (std::exchange(m_lockTurnForward, true)) return;
    const std::string weakest = WeakestOf(GetProvider()->Result());
    CombatMgr::Instance().AbortCombat();
    SwitchTo(ContextNodeType::Manor, {key::Ignore = true, key::IgnoreIdle = true});
    m_lockTurnForward =
        SwitchIn(ContextNodeType::HeroTempleSelect,
                 {key::BI = source, key::forceToTab = areAbilitiesMeant ? kAbilities : 0, key::IgnoreIdle = true});
    if (m_lockTurnForward)
        HeroSnapshot::FocusHero(weakest);
    else
        SwitchOut(); // return to the city
}

void CombatReportScreen::AdviseMore() { GameUI::OpenDialog("MoreTips"); }

} // namespace kelmor
