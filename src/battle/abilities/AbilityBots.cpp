#include "battle/abilities/AbilityBots.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandBase.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityQueue.h"
#include "collection/spells/SpellTables.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "proto/battle_log.pb.h"

namespace kelmor
{
using namespace proto;

namespace
{
Session<Ref<SpellAbilityBot>> s_spellBot;
Session<std::vector<Ref<SiegeTowerAbilityBot>>> s_towers;
const SheetTable<SiegeBuildingInfo> s_buildings{"SiegeBuilding", &DescribeSiegeBuilding};

void CastSpell(const CommandBase&, const CombatCommandSpellFire& fired)
{
    if (SpellAbilityBot* bot = SpellAbilityBot::Current()) bot->Execute(fired.spellId);
}
void ForgetSpell()
{
    if (SpellAbilityBot* last = SpellAbilityBot::Current()) last->GetObject().DestroyNow();
    for (const auto& tower : std::exchange(*s_towers, {}))
        if (tower) tower->GetObject().DestroyNow();
}
const BattleWork s_work{BattleStep::Bots, nullptr, &ForgetSpell};
const CommandKind s_kind{COMBAT_COMMAND_SPELL_FIRE, "CommandSpellAbility", CombatCommandBody::cmdSpellFire, &CastSpell};
} // namespace

void BaseAbilityBot::Register(int id, Team team)
{
    ICO_Team = team;
    ICO_Id = id > 0 ? id : CommandRunner::CreateHeroId(ICO_Team);
    CombatObjMgr::AddAttacker(ICO_Id, *this);
}

void BaseAbilityBot::Disabled()
{
    if (CombatObjMgr::GetCalcAttacker(ICO_Id) == this) CombatObjMgr::Remove(ICO_Id);
}

// ---- spells

SpellAbilityBot* SpellAbilityBot::Current() { return s_spellBot->Get(); }

SpellAbilityBot& SpellAbilityBot::Create(int id)
{
    if (SpellAbilityBot* last = Current()) last->GetObject().DestroyNow();
    auto& bot = Object::Make("SpellAbilityBot").Add<SpellAbilityBot>();
    bot.Register(id);
    *s_spellBot = bot;
    return bot;
}

std::optional<BroughtSpell> BroughtSpell::Of(const Battle& battle)
{
    const bool counts = !battle.isReplay && (!battle.mode || battle.mode->hasSpell);
    return counts && chosen ? chosen() : std::nullopt;
}

void SpellAbilityBot::Bring(const Battle& battle, MsgCombatCommandSetHeader& header)
{
    const auto spell = BroughtSpell::Of(battle);
    if (!spell) return;
    SpellAbilityBot& bot = Create(-1);
    bot.InitSpell(spell->id, spell->level);
    header.spellBotId = bot.ICO_Id;
    header.battleSpell = BattleSpell{.botId = bot.ICO_Id, .spellId = spell->id, .spellLevel = spell->level};
}

void SpellAbilityBot::Bring(const MsgCombatCommandSetHeader& header)
{
    if (header.spellBotId > 0) Create(header.spellBotId).InitSpell(header.battleSpell->spellId, header.battleSpell->spellLevel);
}

void SpellAbilityBot::InitSpell(std::string spell, int level)
{
    m_spellBook = std::move(spell);
    m_spellLevel = level;
}

void SpellAbilityBot::Fire() { Post::FireSpell(ICO_Id, m_spellBook); }

void SpellAbilityBot::Execute(std::string_view spell)
{
    const ResSpellInfo* row = MgrResSpellInfo::GetSpellInfo(spell);
    if (!row) return;
    m_ability = Ability(*this, AbilityData::GetAbilityData(row->spellAbility), m_spellLevel);
    m_ability.Start(this);
    m_ability.Execute();
}

// ---- buildings of a city

const SiegeBuildingInfo* SiegeTowerAbilityBot::RowOf(SiegeBuildingType type, int level)
{
    return s_buildings.Find(type, level);
}

SiegeTowerAbilityBot& SiegeTowerAbilityBot::Make(const BattleSiegeTower& tower)
{
    auto& bot = Object::Make("SiegeTowerAbilityBot").Add<SiegeTowerAbilityBot>();
    bot.m_tower = tower;
    bot.Register(tower.botId, tower.team);
    bot.m_tower.botId = bot.ICO_Id;
    s_towers->push_back(bot);
    return bot;
}

void SiegeTowerAbilityBot::Stand(const std::vector<SiegeBuilding>& buildings)
{
    for (const SiegeBuilding& building : buildings)
        Make({.botId = -1, .team = TEAM_ENEMY, .type = building.type, .level = building.level})
            .Later(0, &SiegeTowerAbilityBot::Fire); // the log has begun by then
}

std::vector<BattleSiegeTower> SiegeTowerAbilityBot::Standing()
{
    std::vector<BattleSiegeTower> towers;
    for (const auto& tower : *s_towers)
        if (tower) towers.push_back(tower->m_tower);
    return towers;
}

void SiegeTowerAbilityBot::Fire() { Post::SiegeTowerBuff(ICO_Id, ICO_Team, m_tower.type, m_tower.level); }

// Uses only the data in the command, because a replay has no information about the raid.
void SiegeTowerAbilityBot::Cast(const CommandBase& command, const CombatCommandSiegeTowerBuff& buff)
{
    const auto known = std::ranges::find_if(*s_towers, [&](const auto& bot) { return bot && bot->ICO_Id == command.ArmyId; });
    const BattleSiegeTower tower{.botId = command.ArmyId, .team = buff.team, .type = buff.towerType, .level = buff.level};
    (known != s_towers->end() ? **known : Make(tower)).Execute();
}

void SiegeTowerAbilityBot::Execute()
{
    const SiegeBuildingInfo* row = RowOf(m_tower.type, m_tower.level);
    if (!row || row->defaultAbility.empty()) return;
    m_ability = Ability(*this, AbilityData::GetAbilityData(row->defaultAbility), m_tower.level);
    m_ability.Start(this);
    m_ability.Execute();
}

struct SiegeTowerKind
{
    CommandKind kind{COMBAT_COMMAND_SIEGE_TOWER_BUFF, "CommandSiegeTowerAbility", CombatCommandBody::cmdSiegeTowerBuff,
                     &SiegeTowerAbilityBot::Cast};
};
static const SiegeTowerKind s_towerKind;

// ---- in scenes

void AbilityBot::Describe(Type<Self>& type) { type.Fields<&Self::abilityName, &Self::executeDelay>(); }

void AbilityBot::Created()
{
    Register(-1);
    if (abilityName.empty()) return LogError("No ability specified in AbilityBot.  Unable to initialize.");
    m_ability = Ability(*this, AbilityData::GetAbilityData(abilityName), 1);
}

void AbilityBot::Update()
{
    if (m_isActive) {
        m_executeIn -= m_isShown ? static_cast<float>(Clock::Frame()) : CombatTimebase::DeltaTime();
        if (m_executeIn > 0) return;
        m_ability.Execute();
        return Finish();
    }
    if (!m_firePending || CombatTimebase::CombatPaused() || !AbilityQueue::IsEmpty()) return;
    if (!m_ability || !CombatTimebase::RequestOwn(ICO_Id, ICO_Team)) {
        m_firePending = m_ability && m_firePending; // one without an ability has nothing to wait for
        return;
    }
    CombatObjMgr::AddAttacker(ICO_Id, *this); // the last battle's end may have forgotten it
    m_isActive = m_ability.Start(this);
    m_isShown = CombatTimebase::CombatPaused();
    m_executeIn = executeDelay;
    if (!m_isActive) Finish();
}

void AbilityBot::Finish()
{
    m_isActive = m_firePending = false;
    if (CombatTimebase::IsOwner(ICO_Id)) CombatTimebase::ReleaseOwn(ICO_Id);
}

void AbilityBot::Disabled()
{
    if (m_isActive) m_ability.Cancel();
    Finish();
    BaseAbilityBot::Disabled();
}

} // namespace kelmor
