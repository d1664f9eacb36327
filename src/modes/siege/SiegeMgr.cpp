#include "modes/siege/SiegeMgr.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/flow/Defences.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopRows.h"
#include "collection/troops/TroopSnapshot.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "modes/siege/SiegeMap.h"
#include "modes/siege/SiegeUpgrade.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "player/Price.h"
#include "ui/Prompts.h"

#include <array>
#include <numeric>
#include <span>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kEnabled{"SiegeEnable", false};
const Setting<int> kLevel{"SiegeUnlockLevel", 0};
const Setting<int> kFortressRisk{"SiegeFortressTotalLootRate", 0}, kFortressSafe{"SiegeFortressTotalLootRateInShield", 0},
    kCitadelRisk{"SiegeCitadelLootRate", 0}, kCitadelRiskInShield{"SiegeCitadelLootRateInShield", 0};
const Setting<std::string> kMusic{"MusicSiege", ""};
constexpr std::int64_t kWhole = 10'000;
constexpr const char* kWay = "siege_upgrade"; // into the shop
} // namespace

UISiegeFortressBaseInfo UISiegeFortressBaseInfo::Of(int slot, const SiegeBuilding& building)
{
    UISiegeFortressBaseInfo info{.fortressSlot = slot, .locked = false, .canBuild = true, .level = building.level};
    if (const SiegeBuildingInfo* row = SiegeMgr::GetBuildingInfo(building.type, building.level)) {
        info.storeMax = row->obsidianCapacity;
        info.heroSlotMax = row->heroes;
        info.towerSlotMax = row->towers;
        info.rate = GetResourceRate(building, *row);
    }
    return info;
}
int UISiegeFortressBaseInfo::Power() const
{
    return std::accumulate(heroes.begin(), heroes.end(), troopInfo && !heroes.empty() ? troopInfo->power : 0,
                           [](int sum, const auto& hero) { return sum + hero.power; });
}
int UISiegeFortressBaseInfo::Towers() const
{
    return static_cast<int>(std::ranges::count(heroes, TOWER, &UIBattlePlayerHeroInfo::unitType));
}

int UISiegePlayerDetailInfo::Power() const
{
    return std::accumulate(fortresseDefenses.begin(), fortresseDefenses.end(), 0,
                           [](int sum, const UISiegeFortressBaseInfo& place) { return sum + place.Power(); });
}

std::string SiegeMgr::NameOf(SiegeBuildingType type)
{
    if (type == SIEGE_BUILDING_CITADEL) return Localisation::Get("SIEGE/CITADEL");
    return Text("SIEGE/FORTRESS", {std::to_string(type - SIEGE_BUILDING_CITADEL)}).Shown();
}

const SiegeBuildingInfo* SiegeMgr::GetBuildingInfo(SiegeBuildingType type, int level)
{
    return SiegeTowerAbilityBot::RowOf(type, level);
}

bool SiegeMgr::IsEnabled() { return kEnabled; }
bool SiegeMgr::CanSiege() { return kEnabled && Me().Level() >= kLevel && Exists() && Instance().GetOwnBuildingData(0); }

int SiegeMgr::GetSiegeCurrencyLimit()
{
    const SiegeBuilding* citadel = Exists() ? Instance().GetOwnBuildingData(0) : nullptr;
    const SiegeBuildingInfo* row = citadel ? GetBuildingInfo(citadel->type, citadel->level) : nullptr;
    return row ? row->obsidianCapacity : 0;
}

bool SiegeMgr::IsCitadelFull() { return Me().GetResource(ResSiegeCurrency) >= GetSiegeCurrencyLimit(); }

// ---- the player's own city

void SiegeMgr::Created() { On(Player::OnPlayerDataChanged, &SiegeMgr::Changed); } // the citadel shows the player's obsidian

void SiegeMgr::Changed()
{
    m_own.reset();
    OnSiegeUpdate();
}

const SiegeBuilding* SiegeMgr::GetOwnBuildingData(int slot) const
{
    if (!m_info) return nullptr;
    return FindIn(m_info->buildings, GetSiegeFortressType(slot), &SiegeBuilding::type);
}

const UISiegePlayerDetailInfo& SiegeMgr::GetOwnDefense()
{
    if (m_own) return *m_own;
    UISiegePlayerDetailInfo& own = m_own.emplace();
    own.playerID = Me().UserId();
    own.name = Me().Name();
    own.rating = Me().siegeRating;
    bool isBeforeBuilt = false;
    for (int slot = 0; slot < static_cast<int>(own.fortresseDefenses.size()); ++slot) {
        UISiegeFortressBaseInfo& place = own.fortresseDefenses[static_cast<std::size_t>(slot)];
        const SiegeBuilding* building = GetOwnBuildingData(slot);
        if (!building) {
            place = {.fortressSlot = slot, .canBuild = std::exchange(isBeforeBuilt, false)};
            continue;
        }
        isBeforeBuilt = true;
        place = UISiegeFortressBaseInfo::Of(slot, *building);
        const SiegeBuildingInfo* row = GetBuildingInfo(building->type, building->level);
        place.storeCurrency = slot == 0 ? Me().GetResource(ResSiegeCurrency)
                              : row     ? GetResourceAmount(*building, *row, KUtility::NowMilliSec())
                                        : 0;
        const DefenderInfo& guards = *building->defender;
        place.heroes = OwnGuards(guards);
        place.troopInfo = GetAuxiliaryDetail(guards.defTroop);
    }
    return own;
}

int SiegeMgr::ProcessLootResources() const
{
    if (!m_info) return 0;
    const std::int64_t now = KUtility::NowMilliSec();
    const bool isShielded = m_info->shieldTime > now;
    std::int64_t sum = 0;
    for (const SiegeBuilding& building : m_info->buildings) {
        const SiegeBuildingInfo* row = GetBuildingInfo(building.type, building.level);
        if (!row || building.type == SIEGE_BUILDING_CITADEL) continue;
        const std::int64_t store = GetResourceAmount(building, *row, now);
        sum += isShielded ? std::max<std::int64_t>(store - std::int64_t{row->obsidianCapacity} * kFortressSafe / kWhole, 0)
                          : store * kFortressRisk / kWhole;
    }
    if (!GetOwnBuildingData(0)) return static_cast<int>(sum);
    const std::int64_t held = Me().GetResource(ResSiegeCurrency);
    return static_cast<int>(sum +
                            (isShielded ? std::min(sum, held * kCitadelRiskInShield / kWhole) : held * kCitadelRisk / kWhole));
}

// The store is empty at once; what it held comes with the answer, and a refusal brings the store back.
bool SiegeMgr::Collect(int slot)
{
    const UISiegeFortressBaseInfo& place = GetOwnDefense().fortresseDefenses.at(static_cast<std::size_t>(slot));
    if (slot == 0 || place.storeCurrency < 1) return false;
    if (IsCitadelFull()) {
        Toast("SIEGE/CITADEL_FULLED", MessageType::Warning);
        return false;
    }
    for (SiegeBuilding& building : m_info->buildings)
        if (building.type == GetSiegeFortressType(slot)) building.produceTime = KUtility::NowMilliSec();
    Send<MSG_SIEGE_GATHER_REQ>({.buildings = {GetSiegeFortressType(slot)}}, Ahead);
    if (SiegeMap* map = SiegeMap::Shown()) map->ShowCollectEffect(slot);
    Changed();
    return true;
}

bool SiegeMgr::CanUpgrade(int slot) const
{
    const SiegeBuilding* building = GetOwnBuildingData(slot);
    return building && GetBuildingInfo(building->type, building->level + 1);
}

// The building's values at the next level, compared with the present ones. A new building starts from 0.
static UISiegeFortressUpgradeInfo GetFortressUpgradeInfo(int slot, const SiegeBuildingInfo& next, std::span<const Price> prices)
{
    const SiegeBuildingInfo* known = SiegeMgr::GetBuildingInfo(next.type, next.level - 1);
    const SiegeBuildingInfo now = known ? *known : SiegeBuildingInfo();
    const auto growth = [](int before, int after) { return UISiegeFortressUpgradeInfo::Growth{before, after - before}; };
    const auto inAnHour = [](const SiegeBuildingInfo& row) { return row.obsidianRate > 0 ? 3600 / row.obsidianRate : 0; };
    UISiegeFortressUpgradeInfo info{.title = known ? Text("SIEGE/UPGRADE_TITLE", {std::to_string(next.level)})
                                                   : Text("SIEGE/BUILD_FORTRESS_TITLE"),
                                    .confirmText = known ? "SIEGE/UPGRADE" : "SIEGE/BUILD",
                                    .slot = slot,
                                    .level = next.level,
                                    .guardianHeroes = growth(now.heroes, next.heroes),
                                    .guardianTowers = growth(now.towers, next.towers),
                                    .storageCapacity = growth(now.obsidianCapacity, next.obsidianCapacity),
                                    .generationRate = growth(inAnHour(now), inAnHour(next))};
    for (const Price& price : prices) {
        Thing cost = ThingOf(price.thing, price.amount);
        if (!price.IsHeld()) cost.context = "red";
        if (price.amount > 0) info.costs.push_back(std::move(cost));
        info.canPay &= price.IsHeld();
    }
    return info;
}

Process SiegeMgr::UpgradeFortress(int slot)
{
    const auto turn = m_deed.Take();
    const UISiegeFortressBaseInfo place = GetOwnDefense().fortresseDefenses.at(static_cast<std::size_t>(slot));
    const SiegeBuildingInfo* next = GetBuildingInfo(GetSiegeFortressType(slot), place.level + 1);
    if (!turn) co_return;
    if (!next) {
        Toast("SIEGE/FORTRESS_LEVEL_LIMIT", MessageType::Warning);
        co_return;
    }
    const std::array prices{Price{GameGoldCurrency, next->goldCost}, Price{GameGemCurrency, next->gemCost},
                            Price{GameSiegeCurrency, next->obsidianCost}};
    if (!co_await kelmor::Show(GetFortressUpgradeInfo(slot, *next, prices))) co_return;
    if (!Afford(prices[0], kWay) || !Afford(prices[1], kWay)) co_return;
    if (!prices[2].IsHeld()) {
        Toast("SIEGE/LACK_FOR_OBSIDIAN", MessageType::Warning);
        co_return;
    }
    if (!co_await m_deed.Call<MSG_SIEGE_BUILD_REQ>({.type = next->type})) co_return;
    PlayUISound("siege_upgrade_fortress");
    if (SiegeMap* map = SiegeMap::Shown()) map->ShowUpgradeFx(slot);
}

bool SiegeMgr::UnderAttack() const
{
    return m_info && m_info->attacked.Has() && KUtility::NowMilliSec() < m_info->attacked->endTime;
}

// ---- guards

// Whether another building already uses it. Heroes, troops except the default one, and each type of tower can only defend one
// building.
bool SiegeMgr::HasChosen(std::string_view what, std::string_view id, int exceptSlot) const
{
    if (!m_info || id.empty() || id == kDefaultTroopIndex) return false;
    const TowerMgr::Entry tower = Me().Get<TowerMgr>().Find(id);
    for (const SiegeBuilding& building : m_info->buildings) {
        if (building.type == GetSiegeFortressType(exceptSlot)) continue;
        const DefenderInfo& guards = *building.defender;
        if (what == "hero" && Contains(guards.heros, id, &ProxyDefHero::id)) return true;
        if (what == "troop" && guards.defTroop == id) return true;
        if (what == "tower" && tower && guards.tower->type == tower->info.type) return true;
    }
    return false;
}

struct SiegeDefence
{
    static int SlotOf(const std::string& place) { return Parse<int>(place).value_or(0); }
    static BattlePlan Plan(const std::string& place)
    {
        const int slot = SlotOf(place);
        const SiegeBuilding* building = SiegeMgr::Instance().GetOwnBuildingData(slot);
        const SiegeBuildingInfo* row = building ? SiegeMgr::GetBuildingInfo(building->type, building->level) : nullptr;
        return {.mode = BATTLE_MODE_CITY_SIEGE,
                .team = BattleTeam_None,
                .slots = row ? row->heroes : 5,
                .mayFight = [slot, hasTowers = row && row->towers > 0](UnitKind kind, std::string_view id) {
                    const SiegeMgr& siege = SiegeMgr::Instance();
                    if (kind == UnitKind::Tower) return hasTowers && !siege.HasChosen("tower", id, slot);
                    return !siege.HasChosen(kind == UnitKind::Troop ? "troop" : "hero", id, slot);
                }};
    }
    static DefenderInfo Load(const std::string& place)
    {
        const SiegeBuilding* building = SiegeMgr::Instance().GetOwnBuildingData(SlotOf(place));
        return building ? *building->defender : DefenderInfo();
    }
    static Task<bool> Save(std::string place, DefenderInfo guards)
    {
        const Answer answer = co_await Send<MSG_SIEGE_SAVE_DEFENDER_TEAM_REQ>(
            {.building = SiegeMgr::GetSiegeFortressType(SlotOf(place)), .defender = guards});
        co_return static_cast<bool>(answer);
    }
    // The remaining fortresses support the citadel.
    static void Begin(Battle&)
    {
        const SiegeMgr& siege = SiegeMgr::Instance();
        if (siege.AttackedSlot() == 0) SiegeTowerAbilityBot::Stand(siege.GetSelectedValidOpponentBuildingInfo());
    }
};
static const DefenceRules s_guards{.plan = &SiegeDefence::Plan,
                                   .load = &SiegeDefence::Load,
                                   .save = &SiegeDefence::Save,
                                   .ground = "City Scene",
                                   .beginsWithTeam = true};
static const BattleModeFeature s_battles{
    BATTLE_MODE_CITY_SIEGE,
    {.begin = &SiegeDefence::Begin,
     .apply = [](const Battle&, const MsgCombatEndRsp& end) { SiegeMgr::Instance().HandleResult(end); },
     .defence = &s_guards,
     .picture = &ShowFallenFortress}};

bool SiegeMgr::EditFortressTeam(int slot)
{
    return SwitchIn(ContextNodeType::DefendDeploy,
                    {key::Defence = BATTLE_MODE_CITY_SIEGE, key::DefendedPlace = std::to_string(slot)});
}

// ---- what the server says

void SiegeMgr::UpdateInfo(const MsgSiegeInfoRsp& answer)
{
    if (answer.info.Has())
        UpdateInfo(*answer.info);
    else {
        m_info.reset();
        Changed();
    }
}

void SiegeMgr::UpdateInfo(const SiegeInfo& info)
{
    m_info = info;
    Me().siegeRating = info.rating;
    UpdateAttack(info.attack);
}

void SiegeMgr::UpdateBuildings(const std::vector<SiegeBuilding>& buildings)
{
    if (!m_info) return;
    for (const SiegeBuilding& building : buildings) {
        auto* known = FindIn(m_info->buildings, building.type, &SiegeBuilding::type);
        if (!known)
            m_info->buildings.push_back(building);
        else
            *known = building;
    }
    Changed();
}

void SiegeMgr::UpdateDefender(const MsgSiegeSaveDefenderTeamRsp& answer)
{
    if (!m_info) return;
    for (SiegeBuilding& building : m_info->buildings)
        if (building.type == answer.building) building.defender = answer.defender;
    Changed();
}

// ---- the map's world

void SiegeMgr::OnEnterState() {}
void SiegeMgr::OnExitState() { m_selected = -1; }

void SiegeMgr::Request(const std::string& customTag)
{
    if (!customTag.empty()) return;
    LevelMgr::Instance().LoadWorld(
        GAMEMODE_SIEGE, "SiegeMain",
        {.onLoaded = {*this, &SiegeMgr::OnLoaded}, .localizedName = Localisation::Get("SCENE_SIEGE")});
}

Process SiegeMgr::OnLoaded(bool)
{
    if (SiegeMap* map = SiegeMap::Shown())
        map->Follow(*this);
    else
        LogError("The siege's map can't be loaded");
    PlayMusic(kMusic.Get());
    ClientContext::Instance().WorldBegins(GAMEMODE_SIEGE);
    co_await Until([] { return LevelMgr::Instance().IsFinished(); });
    ClientContext::Instance().WorldLoaded(GAMEMODE_SIEGE);
}

} // namespace kelmor
