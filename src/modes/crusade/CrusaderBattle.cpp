#include "modes/crusade/CrusaderBattle.h"

#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroes/HeroTables.h"
#include "collection/items/LootMgr.h"
#include "core/Happenings.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "modes/crusade/CrusaderMgr.h"
#include "net/CombatMessage.h"
#include "player/Player.h"
#include "ui/GameUI.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kFull = 10'000;

// The remaining health of an enemy hero in the current round, from 0 to 1.
float LeftOf(const Crusader& run, std::string_view hero)
{
    const auto* state = FindIn(run.levelState, hero, &CrusaderHero::id);
    return !state ? 1 : state->defeat ? 0 : static_cast<float>(state->hpRate) / kFull;
}

bool HasFallen(std::string_view hero)
{
    const Crusader* run = CrusaderMgr::Instance().State();
    return run && std::ranges::any_of(run->playerState, [&](const CrusaderHero& one) { return one.defeat && one.id == hero; });
}

bool HaveAllFallen()
{
    return std::ranges::all_of(Me().Get<HeroMgr>().ReadyHeroes(),
                               [](const HeroMgr::Entry& hero) { return HasFallen(hero->info.id); });
}

void Begin(Battle&)
{
    if (const Crusader* run = CrusaderMgr::Instance().State())
        EnergyMgr::Of(TEAM_FRIEND).AddEnergy(static_cast<float>(run->teamEnergy));
}
void Apply(const Battle&, const MsgCombatEndRsp& end)
{
    if (const Crusader* run = CrusaderMgr::Instance().State()) // as it was in the fight
        Happened(
            {.kind = GAME_EVENT_TYPE_TOC, .count = run->level, .level = run->tier, .won = end.result == CombatResult_Victory});
    if (end.crusader.Has()) CrusaderMgr::Instance().UpdateState(*end.crusader);
}
const BattleModeFeature battles{
    BATTLE_MODE_CRUSADER,
    {.title = [](const Battle&) { return Text("BUILDING/TOC").Shown(); }, .begin = &Begin, .apply = &Apply}};
} // namespace

// ---- the enemies

std::optional<UICampaignBaseInfo> CrusaderBattleSetupSnapshot::GetCampaignInfo() const
{
    const CrusaderMgr& crusade = CrusaderMgr::Instance();
    const CrusaderLevel* level = crusade.Opponent(m_selectLevel);
    if (!level) return {};
    const Crusader& run = *crusade.State();
    const int now = run.level;
    UICampaignBaseInfo info{.campaignName = Text("TOC/ROUND_" + std::to_string(m_selectLevel), {std::to_string(run.tier)}),
                            .campaignDescription =
                                Text("TOC/OPPONENT", {std::string(level->name), std::to_string(level->playerLevel)})};
    float left = 0;
    for (std::size_t i = 0; i < level->levelHeros.size(); ++i) {
        const MemHero& hero = level->levelHeros[i];
        const float health = m_selectLevel > now ? 1 : m_selectLevel < now ? 0 : LeftOf(run, hero.id);
        left += health;
        const int power = EvaluateHeroPower(hero);
        info.enemiesPower += power;
        if (health <= 0 && m_selectLevel == now) continue; // after the round, the beaten team is shown as a whole
        auto card =
            CreateUIBattlePvePlayerHeroInfo(health > 0 ? HeroItemStatus::Common : HeroItemStatus::Dead, hero, false, health);
        if (!card) continue;
        card->power = power;
        card->isEnemy = true;
        if (i < level->levelDefHeros.size()) {
            card->row = level->levelDefHeros[i].row;
            card->column = level->levelDefHeros[i].column;
        } else {
            card->row = static_cast<int>(i);
        }
        info.armyHeros.push_back(CreateHeroTipsInfo(*card));
    }
    const float done = level->levelHeros.empty() ? 0 : 1 - left / static_cast<float>(level->levelHeros.size());
    if (m_selectLevel == now && done > 0) info.progress = done;
    if (const CrusaderRoundDef* row = CrusaderMgr::GetRoundDef(run.tier, m_selectLevel)) {
        info.loots = LootMgr::GetCombatRewardsFromLoots(row->lootTable);
        LootMgr::AddPossible(info.loots, row->lootTable + "_More");
    }
    if (m_selectLevel < now) info.beaten = "TOC/ROUND_WON";
    if (m_selectLevel > now) {
        info.beaten = "TOC/ROUND_LOCKED";
        info.beatenTitle = "TOC/NOT_YET";
    }
    info.ways.push_back({"PVP/RANKING", [] { GameUI::OpenDialog("RankingToc"); }});
    return info;
}

bool CrusaderBattleSetupSnapshot::EnterEdit()
{
    return m_selectLevel == CrusaderMgr::Instance().Round() &&
           SwitchIn(ContextNodeType::CrusaderEditTeam, {key::Snapshot = Passby(GameScreenTocEditTeam::Team())});
}

// ---- the team

std::shared_ptr<BattleEditTeamBasicSnapshot> GameScreenTocEditTeam::Team()
{
    auto team = BattleEditTeamBasicSnapshot::Make(
        {.mode = BATTLE_MODE_CRUSADER,
         .team = BattleTeam_Crusader,
         .ifEmpty = HaveAllFallen() ? "TOC/ALL_FALLEN" : "ERROR/EMPTY_TOC_HERO_TEAM",
         .back = "screen_toceditteam_btn_back",
         .mayFight = [](UnitKind kind, std::string_view id) { return kind != UnitKind::Hero || !HasFallen(id); },
         .send = [](std::string_view commander) { CombatMessage::SendCrusaderCombatInitReq(commander); }});
    if (const Crusader* run = CrusaderMgr::Instance().State()) team->AddHeroState(run->playerState);
    team->titleValue = "EDITTEAM/TOC_TITLE";
    return team;
}

int GameScreenTocEditTeam::EnergyCount()
{
    const Crusader* run = CrusaderMgr::Instance().State();
    return run ? Round(static_cast<float>(run->teamEnergy) * 0.1f) : 0;
}

void GameScreenTocEditTeam::Describe(Type<Self>& type) { type.Parts<&Self::energyBar, &Self::energyGird>(); }

void GameScreenTocEditTeam::Fill(IBattleEditTeamBasicInfoProvider& team)
{
    GameScreenBasicEditTeam::Fill(team);
    energyBar->GetObject().SetActive(EnergyCount() > 0);
    const std::vector<Object*> marks = energyGird->GetObject().Children();
    for (int i = 0; i < static_cast<int>(marks.size()); ++i) marks[static_cast<std::size_t>(i)]->SetActive(i < EnergyCount());
}

} // namespace kelmor
