#include "battle/report/GameScreenCombatReportPVP.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/report/ReportFacts.h"
#include "battle/team/FortressEditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/Received.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/HeroCards.h"
#include "engine/Find.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "player/Player.h"

#include <algorithm>
#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
void AddHero(UIPVPReportTeamInfo& team, const MemHero& hero, const auto& fallen, bool isOwn)
{
    const bool isDead = Contains(fallen, hero.id);
    const HeroItemStatus status = isDead ? HeroItemStatus::Dead : HeroItemStatus::Common;
    auto card = CreateUIBattlePvePlayerHeroInfo(status, hero, isOwn, 0);
    if (!card) return;
    card->row = static_cast<int>(team.heroes.size()); // side by side, because the answer doesn't say where they stood
    card->column = card->row % 2;
    team.heroes.push_back(std::move(*card));
}

void TakeRating(UIPVPReportTeamInfo& team, const auto& rating)
{
    team.rating = rating.orgRating;
    const int change = rating.ratingOffset;
    team.addRating = change;
}

void TakePlayer(UIPVPReportTeamInfo& team, const CombatPvpEndPlayerData& player)
{
    team.name = player.userName;
    team.playerIcon = player.portrait;
    team.playerFrameIcon = player.portraitFrame;
    team.level = player.level;
    team.power = player.power;
    TakeRating(team, *player.ratingNty);
}
} // namespace

UIPVPReportTeamInfo GetOwner(const Battle& battle, const MsgCombatEndRsp& end)
{
    UIPVPReportTeamInfo team;
    team.name = Me().Name();
    team.playerIcon = Me().Portrait();
    team.playerFrameIcon = Me().PortraitFrame();
    team.level = Me().Level();
    if (battle.mode->mode == BATTLE_MODE_CITY_SIEGE)
        TakeRating(team, *end.siegeSelf);
    else if (end.pvpSelf.Has())
        TakePlayer(team, *end.pvpSelf);
    else {
        TakeRating(team, *end.pvpSelfMini);
        std::vector<std::string> heroes;
        for (const ResultHero& fought : end.resultHeroes) heroes.emplace_back(fought.hero->id);
        team.power = CalcLocalTeamPower(heroes);
        const BattleTeamSettings* arena = Me().Get<HeroMgr>().FindTeam(BattleTeam_Pvp);
        const TroopInfo* troop = arena ? Me().Get<TroopOverrideMgr>().GetTroopInfo(arena->troopId) : nullptr;
        if (troop) team.power += TroopOverrideMgr::PowerOf(*troop);
    }
    for (const ResultHero& fought : end.resultHeroes) AddHero(team, *fought.hero, end.deadHeroes, true);
    return team;
}

UIPVPReportTeamInfo GetOpponent(const Battle& battle, const MsgCombatEndRsp& end)
{
    UIPVPReportTeamInfo team;
    if (battle.mode->mode == BATTLE_MODE_CITY_SIEGE) {
        const CombatEndSiegePlayerData& player = *end.siegeOpponent;
        team.name = player.name;
        team.playerIcon = player.portrait;
        team.playerFrameIcon = player.portraitFrame;
        team.level = player.level;
        TakeRating(team, player);
    } else
        TakePlayer(team, *end.pvpOpponent);
    // A test fight against the player's own defence: the client calculates its power, because the server doesn't send it.
    if (battle.isTest) team.power = PowerOfDefence();
    for (const MemHero& hero : end.enemyHeroes) AddHero(team, hero, end.enemyDeadHeros, false);
    return team;
}

// Giving up a fight counts as a defeat; leaving a siege without one doesn't.
static bool IsLost(const Battle& battle, const MsgCombatEndRsp& end)
{
    return end.result != CombatResult_Victory && !IsSiegeRetreat(battle, end);
}

// The note on a siege's report: a retreat, the loot of the whole raid, or why there was none. Rewards and advice are shown in
// the same place.
std::string GetSiegeNote(const Battle& battle, const MsgCombatEndRsp& end)
{
    const bool isRetreat = IsSiegeRetreat(battle, end);
    if (battle.mode->mode != BATTLE_MODE_CITY_SIEGE || IsLost(battle, end)) return {};
    std::string note;
    if (isRetreat) note = Text("SIEGE/TIME_OUT_RETREAT").Shown();
    const auto add = [&](const char* key) {
        if (!note.empty()) note += "\n";
        note += Text(key, {std::to_string(end.siegeLootRes)}).Shown();
    };
    const bool isLimit = end.siegeLootRes.Has() && end.siegeLootRes >= 0 && end.siegeSelf->ratingOffset == 0 &&
                         end.siegeOpponent->ratingOffset == 0;
    if (isLimit && end.rewards.empty())
        add("SIEGE/PLUNDER_LIMIT_STR");
    else if (!isLimit && end.siegeLootRes > 0 && end.rewards.empty())
        add("SIEGE/RAID_TOTAL");
    return note;
}

MsgCombatEndRsp ResultOfRetreat(const MsgSiegeRetreatRsp& retreat)
{
    return {.result = CombatResult_Retreat,
            .siegeBuilding = SIEGE_BUILDING_CITADEL,
            .siegeSelf = retreat.siegeSelf,
            .siegeOpponent = retreat.siegeOpponent,
            .siegeLootRes = retreat.lootRes};
}

void GameScreenCombatReportPVP::Describe(Type<Self>& type)
{
    type.Fields<&Self::playSiegeTimeOutDelay, &Self::SummonTowerAniamtionDelay>();
    type.Parts<&Self::card, &Self::owner, &Self::opponent, &Self::rewards, &Self::labelPlunderLimit>();
}

void GameScreenCombatReportPVP::Fill(CombatMgr& battle)
{
    const MsgCombatEndRsp& result = battle.Result();
    const Battle& last = Battle::Current();
    const bool isWon = result.result == CombatResult_Victory;
    if (!IsFirstFill()) return;
    Announce(isWon ? "COMBAT/VICTORY" : IsSiegeRetreat(last, result) ? "COMBAT/RETREAT" : "COMBAT/DEFEAT", isWon);
    const std::vector<Thing> brought = GetRewards(last, result);
    const bool isSiege = last.mode->mode == BATTLE_MODE_CITY_SIEGE;
    const bool isAdvised = isSiege && IsLost(last, result) && brought.empty();
    advice->GetObject().SetActive(isAdvised);
    // Otherwise there is room for the teams.
    for (const auto& side : {owner, opponent})
        side->teamView->GetObject().SetActive(brought.empty() && !isAdvised && GetSiegeNote(last, result).empty());
    owner->isOwn = true;
    owner->Show(GetOwner(last, result));
    opponent->Show(GetOpponent(last, result));
    FitPanel(brought.empty() && result.resultHeroes.empty() && result.enemyHeroes.empty());
    const float scale = brought.size() < 5 ? 1.3f : 1;
    rewards->SetRoom({1160 / scale, 204});
    rewards->GetObject().SetLocalScale(Vec3(scale));
    rewards->centered = true;
    std::vector<BroughtThing> landing;
    for (const Thing& thing : brought) landing.push_back({thing, 0.8f + static_cast<float>(landing.size()) * 0.14f});
    rewards.Show(std::move(landing));
    labelPlunderLimit->SetText(std::string());
    Later(playSiegeTimeOutDelay, &Self::ShowNote);
    Later(SummonTowerAniamtionDelay, &Self::ShowTower);
    buttonStats->GetObject().SetActive(HasStats() && (isSiege || AreStatsUnlocked())); // a siege's are never locked
    buttonConfirm->SetRole(ButtonRole::Main);
    buttons->Reposition();
}

// After a retreat without a fight, the players and one sentence need little room. The next report uses the same screen.
void GameScreenCombatReportPVP::FitPanel(bool isShort)
{
    card->SetSize({card->Width(), isShort ? 360.0f : 680.0f});
    card->GetObject().SetLocalPosition({0, isShort ? 170.0f : 10.0f, 0});
    labelPlunderLimit->GetObject().SetLocalPosition({0, isShort ? 50.0f : -150.0f, 0});
}

void GameScreenCombatReportPVP::ShowTower()
{
    if (!GetProvider()) return;
    const auto& rewards = GetProvider()->Result().rewards; // in the order in which they were received
    const auto tower = std::ranges::find(rewards, GameTower, &GameThingInfo::thing);
    if (tower != rewards.end()) ReceivedThings::ChestGetNewTower(ThingOf(*tower), static_cast<int>(tower - rewards.begin()));
}

void GameScreenCombatReportPVP::ShowNote()
{
    if (CombatMgr* battle = GetProvider()) labelPlunderLimit->SetText(GetSiegeNote(Battle::Current(), battle->Result()));
}

} // namespace kelmor
