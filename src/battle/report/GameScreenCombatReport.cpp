#include "battle/report/GameScreenCombatReport.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/report/ReportFacts.h"
#include "collection/heroes/HeroTables.h"
#include "collection/units/Reveals.h"
#include "collection/units/UnitRecords.h"
#include "config/Configurations.h"
#include "engine/Guard.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"
#include "player/CampaignRecords.h"
#include "player/PlayerDialogs.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kStatsUnlock{"ReportStatsUnlock", ""};
constexpr int kStars = 3;

UIHeroSummonedInfo ArrivalOf(const std::string& hero)
{
    const HeroDef* def = HeroTables::GetDef(hero);
    if (!def) return {.id = hero};
    return {.id = def->id,
            .name = def->DisplayName,
            .quality = 1,
            .unitType = def->type,
            .model = HeroTables::GetModel(*def, def->defaultStarRating, 0),
            .star = def->defaultStarRating,
            .iconRarity = def->RarityIcon,
            .locTagRarityDesc = def->LocTagRarityDesc};
}
} // namespace

// ---- every report

void CombatReportScreen::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle>();
    type.Button<&Self::buttonStats>(&Self::ShowStats, "ReportStats");
    type.Text<&Self::buttonStats>("REPORT/STATS");
    type.Button<&Self::buttonConfirm>(&Self::Confirm, "ReportConfirm");
    type.Text<&Self::buttonConfirm>("COMBAT/CONTINUE");
}

void CombatReportScreen::Disabled()
{
    ProviderScreen::Disabled();
    m_isShown = m_lockTurnForward = false;
}

Process CombatReportScreen::Confirm()
{
    TurnForward();
    co_return;
}

// Once for each report, unless its kind can't lead on yet.
void CombatReportScreen::TurnForward()
{
    CombatMgr* battle = GetProvider();
    if (!battle || std::exchange(m_lockTurnForward, true)) return;
    const Battle& last = Battle::Current();
    if (const auto own = BattleModeFeature::Of(last.mode->mode).turnForward)
        m_lockTurnForward = own(last, battle->Result());
    else
        battle->Leave(GetWayOn(last, battle->Result()));
}

Process CombatReportScreen::ShowStats()
{
    CombatMgr* battle = GetProvider();
    if (!battle) co_return;
    const bool wantsReplay = co_await Show(GetReportStats(battle->Result()), "screen_combatreport_btn_stats");
    if (wantsReplay && !m_lockTurnForward && MayReplay())
        CombatMgr::Instance().RequestCombatReplay(Battle::Current().id, RM_InstantReplay);
}

// ---- most of them

void GameScreenCombatReport::Describe(Type<Self>& type)
{
    type.Fields<&Self::playerLevelUpDelay>();
    type.Parts<&Self::stars, &Self::iconStars, &Self::starNum, &Self::starCap, &Self::progressbar, &Self::labelFacts,
               &Self::heroes, &Self::labelReward, &Self::rewards, &Self::labelAdvice>();
    type.Button<&Self::buttonRetry>(&Self::Retry, "ReportRetry");
    type.Text<&Self::buttonRetry>("REPORT/AGAIN");
}

void GameScreenCombatReport::Fill(CombatMgr& battle)
{
    const MsgCombatEndRsp& result = battle.Result();
    const Battle& last = Battle::Current();
    const bool isWon = result.result == CombatResult_Victory;
    labelTitle->SetText(GetReportTitle(last, result));
    labelTitle->SetColor(isWon ? theme::kGold : theme::kBad);

    const auto chapterStars = BattleModeFeature::Of(last.mode->mode).chapterStars;
    const auto [earned, cap] = isWon && chapterStars ? chapterStars(last) : std::pair(0, 0);
    const int score = StarsOf(result.score), more = std::max(score - result.oldStar, 0);
    for (Component* part : {static_cast<Component*>(iconStars.Get()), static_cast<Component*>(starNum.Get()),
                            static_cast<Component*>(starCap.Get())})
        part->GetObject().SetActive(cap > 0);
    starCap->SetText("/ " + std::to_string(cap));

    stars->most = kStars;
    stars->GetObject().SetActive(ShowsStars(last));
    const std::optional<float> progress = GetDungeonProgress(last, result);
    progressbar->GetObject().SetActive(progress.has_value());
    progressbar->Set(progress.value_or(0));
    std::string facts;
    for (const ReportFact& fact : GetReportFacts(last, result))
        facts += (facts.empty() ? "" : "    ") + UIUtility::GetLocal(fact.caption) + "  [F4C869]" + fact.value + "[-]";
    labelFacts->SetText(facts);

    heroes->SetRoom({1160, 190});
    heroes->centered = true;
    heroes.Show(GetPlayerHeroes(result), {.most = 5});
    const std::vector<Thing> brought = GetRewards(result);
    rewards->SetRoom({1160, 200});
    rewards->centered = true;
    rewards.Show(brought);
    labelReward->SetText(RewardCustomisedText(last, result));
    labelAdvice->GetObject().SetActive(!isWon && brought.empty());
    buttonConfirm->SetRole(ButtonRole::Main);
    if (!IsFirstFill()) return;
    PlayUISound(isWon ? "combat_victory" : "combat_defeat");
    stars->SetStars(0);
    starNum->SetPlayInfo(earned, earned - more);
    ShowButtons(!isWon || result.rewardsFirstConquering.empty());
    if (isWon) Celebrate();
}

void GameScreenCombatReport::ShowButtons(bool areShown)
{
    const Battle& last = Battle::Current();
    const auto canRepeat = BattleModeFeature::Of(last.mode->mode).canRepeat;
    buttonConfirm->GetObject().SetActive(areShown);
    buttonRetry->GetObject().SetActive(areShown && canRepeat && canRepeat(last));
    buttonStats->GetObject().SetActive(areShown && CampaignRecords::IsCampaignFinished(kStatsUnlock.Get()));
}

// The stars, the chest of a first victory, a new level, and who has come along. Whoever leaves meanwhile has seen enough.
Process GameScreenCombatReport::Celebrate()
{
    const MsgCombatEndRsp result = GetProvider()->Result();
    const auto [levelBefore, level] = GetProvider()->PlayerLevels();
    if (ShowsStars(Battle::Current())) ShowStars(StarsOf(result.score), result.oldStar);
    co_await Seconds(playerLevelUpDelay);
    if (!result.rewardsFirstConquering.empty()) {
        const bool isCampaign = Battle::Current().mode->mode == BATTLE_MODE_CAMPAIGN;
        co_await ShowGains({.things = ThingsOf(result.rewardsFirstConquering),
                            .title = "QUEST/MISSION_COMPLETED",
                            .descTitle = isCampaign ? "CAMPAIGN/FIRST_WIN_DESC_TITLE" : "CAMPAIGN/SPECIAL_REWARD_TITLE",
                            .desc = "CAMPAIGN/FIRST_WIN_DESC"});
        ShowButtons(true);
    }
    co_await Seconds(0.5);
    const Player* player = PlayerMgr::GetLocalPlayer();
    if (player && levelBefore > 0 && levelBefore < level) {
        heroes->GetObject().SetActive(false);
        co_await ShowDialog("PlayerLevelUp",
                            UIPlayerLevelUpInfo{.name = player->Name(),
                                                .icon = player->Portrait(),
                                                .levelFrom = levelBefore,
                                                .levelTo = level,
                                                .maxHeroLevel = level,
                                                .rewards = GetLevelUpRewards(levelBefore, level)},
                            "screen_combatreport_level_up");
        heroes->GetObject().SetActive(true);
    }
    for (const auto* rewards : {&result.rewards, &result.rewardsFirstConquering})
        for (const GameThingInfo& reward : *rewards)
            if (reward.thing == GameHero)
                co_await Reveal(ArrivalOf(std::string(reward.key.Get())), "screen_pvereport_reward_hero");
}

// One after the other: each is a moment of its own. New ones fly to those of the chapter.
Process GameScreenCombatReport::ShowStars(int score, int history)
{
    co_await Seconds(0.5);
    for (int star = 1; star <= score; ++star) {
        co_await Seconds(0.5);
        stars->SetStars(star);
        PlayUISound("combat_victory_star_play");
        stars->GetObject().SetLocalScale(Vec3(1.25f));
        Tweens::Scale(stars->GetObject(), Vec3(1), {.seconds = 0.25f, .ease = Ease::OutBack});
        if (star > history && starNum->GetObject().IsActive()) FlyStar(star);
    }
}

Process GameScreenCombatReport::FlyStar(int star)
{
    constexpr double kWay = 0.5;
    auto& flying = Object::Make("star", &GetObject()).Add<UISprite>();
    const Guard landed = [object = Ref<Object>(flying.GetObject())] { // or the screen has gone
        if (object) object->Destroy();
    };
    flying.SetName("icon_star");
    flying.SetSize(Vec2(90));
    flying.SetDepth(NextWidgetDepth(GetObject()));
    const float column = static_cast<float>(star) - (kStars + 1) / 2.0f;
    flying.GetObject().SetPosition(Vec3(stars->GetObject().ToWorld() * Vec4(column * stars->Width() / kStars, 0, 0, 1)));
    Tweens::MoveInWorld(flying.GetObject(), iconStars->GetObject().Position(), {.seconds = kWay, .ease = Ease::InOutCubic});
    co_await Seconds(kWay);
    starNum->SetPlayInfo(starNum->lastValue, starNum->lastValue + 1);
}

// The server's word loads the next battle. If it refuses, the report stays.
void GameScreenCombatReport::Retry()
{
    const Battle& last = Battle::Current();
    if (!m_lockTurnForward) BattleModeFeature::Of(last.mode->mode).repeat(last);
}

} // namespace kelmor
