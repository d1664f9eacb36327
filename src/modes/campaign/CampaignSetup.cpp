#include "battle/Encounters.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/items/ItemDialogs.h"
#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/festival/SpecialEventMgr.h"
#include "net/CombatMessage.h"
#include "player/CampaignRecords.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"

#include <algorithm>

// Prepares the battle of a node: enemies, price and team.
namespace kelmor
{
using namespace proto;
using namespace std::string_literals;

namespace
{
const Setting<std::string> kManaWarning{"PveManaFullWarningUnlock", ""};
const Setting<bool> kRaids{"RaidPveEnable", true};

bool IsPlayerManaFull() { return Me().GetResource(ResAbilityCurrency) >= PlayerMgr::GetResourceLimit(ResAbilityCurrency); }

bool IsPlayerRuneFull() { return Me().GetRuneSpace() < 1; }

Price CostOf(const ResCampaignInfo& node)
{
    const CampaignRecord* record = CampaignRecords::GetRecord(node.uniqueName);
    return {GameFoodCurrency, node.GetFoodCost(record ? record->playCount : 0)};
}

// Repeatable nodes above the normal difficulty need one.
Price TicketFor(const ResCampaignInfo& node)
{
    return CampaignMgr::GetChallengeTicket(node.difficulty > CampaignDifficultyNormal && node.rechallenge ? 1 : 0);
}

// Whether the player has the node's ticket. If not, tells the player.
bool HasTicket(const ResCampaignInfo& node)
{
    const Price price = TicketFor(node);
    if (price.IsHeld()) return true;
    if (const ItemDef* ticket = ItemMgr::GetInfo(price.item)) {
        Toast(Text("ERROR/NOT_ENOUGH", {Text(ticket->name).Shown()}), MessageType::Warning);
        ShowItemInfo(ticket->id); // where there are more
    }
    return false;
}

// The last team. Free places are filled with the strongest other heroes, so that one tap is enough to continue.
TeamBaseInfo LastTeam(HeroMgr& heroes, std::size_t slots)
{
    TeamBaseInfo team = heroes.GetTeam(BattleTeam_Campaign).value_or(TeamBaseInfo());
    std::vector<HeroMgr::Entry> ready = heroes.ReadyHeroes();
    std::erase_if(team.heroes, [&](const TeamHeroInfo& hero) {
        return std::ranges::none_of(ready, [&](const auto& own) { return own->info.id == hero.HeroId; });
    });
    std::ranges::stable_sort(ready, std::greater(), [](const auto& hero) { return hero->info.power; });
    for (const auto& hero : ready)
        if (team.heroes.size() < slots && !Contains(team.heroes, hero->info.id, &TeamHeroInfo::HeroId))
            team.heroes.push_back({.HeroId = hero->info.id});
    return team;
}
} // namespace

std::vector<EncounterInfo> CampaignMgr::EnemiesOf(const ResCampaignInfo& node)
{
    return Encounters::GetEncounterData(node.name, node.difficulty);
}

std::optional<UICampaignBaseInfo> CampaignMgr::GetCampaignInfo() const { return GetNodeInfo(); }

std::optional<UICampaignInfo> CampaignMgr::GetNodeInfo() const
{
    const ResCampaignInfo* node = SelectedNode();
    if (!node) return std::nullopt;
    const CampaignRecord* record = CampaignRecords::GetRecord(node->uniqueName);
    UICampaignInfo info;
    info.campaignName = node->DisplayName;
    info.campaignDescription = node->Description;
    info.link = node->uniqueName;
    info.chapter = node->chapter;
    info.where = GetNumber(*node);
    info.cost = CostOf(*node);
    info.difficulty = node->difficulty;
    info.starLevel = CampaignRecords::StarsAt(node->uniqueName);
    info.playCount = record ? record->playCount : 0;
    const bool isHarder = node->difficulty != CampaignDifficultyNormal;
    info.challengeTicketCost = TicketFor(*node).amount;
    info.isRaidWork = node->rechallenge && (!isHarder || kRaids);
    if (!CanChallengeCampaign(node->uniqueName)) info.beaten = "CAMPAIGN/NORMAL_NODE_WITH_3_STAR_TAP";
    info.armyHeros = ArmyOf(EnemiesOf(*node));
    info.enemiesPower = ArmyPower(info.armyHeros);
    LootMgr::AddPossible(info.loots, node->lootTable);
    if (node->baseLootRolls > 0) LootMgr::AddPossible(info.loots, node->baseLootTable);
    // The best first; but shards, of which there are some for each hero, would hide all the rest.
    std::ranges::stable_sort(
        info.loots, {}, [](const Thing& thing) { return std::pair(thing.itemType == UIItemType::Shard, -thing.colorRank); });
    SpecialEventMgr::CheckEventLoots(BATTLE_MODE_CAMPAIGN, info.loots, node->difficulty);
    for (Thing& thing : info.loots) // the tables don't have the chance of an event's currency
        if (thing.id.find("EventCurrency") != std::string::npos)
            thing.dropRate = node->difficulty == CampaignDifficultyNormal  ? 1000
                             : node->difficulty == CampaignDifficultyElite ? 2000
                                                                           : 5000;
    for (const GameThing always : {GameGoldCurrency, GameAbilityCurrency}) {
        std::erase_if(info.loots, [=](const Thing& thing) { return thing.thing == always; });
        info.loots.push_back(ThingOf(always, 0));
        info.loots.back().dropRate = 10'000; // certain
    }
    return info;
}

static BattlePlan PlanFor(const ResCampaignInfo& node)
{
    const auto now = [id = node.uniqueName](Price (*priceOf)(const ResCampaignInfo&)) {
        return [=] {
            const ResCampaignInfo* known = CampaignMgr::Nodes().Find(id);
            return known ? priceOf(*known) : Price();
        };
    };
    return {.mode = BATTLE_MODE_CAMPAIGN,
            .team = BattleTeam_Campaign,
            .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
            .back = "screen_pveeditteam_btn_back",
            .cost = now(&CostOf),
            .ticket = now(&TicketFor),
            .check =
                [id = node.uniqueName] {
                    const ResCampaignInfo* known = CampaignMgr::Nodes().Find(id);
                    return known && HasTicket(*known);
                },
            .warn = [](Callback<> goOn) { return CampaignMgr::Instance().ManaFullWarning(true, goOn); },
            .mayRepeat = [id = node.uniqueName] { return CampaignMgr::Instance().CanFightAgain(id); },
            .send = [name = node.name, difficulty = node.difficulty](
                        std::string_view commander) { CombatMessage::SendCampaignCombatInitReq(name, difficulty, commander); }};
}

std::shared_ptr<BattleEditTeamBasicSnapshot> CampaignMgr::TeamForSelected() const
{
    const ResCampaignInfo* node = SelectedNode();
    if (!node) return nullptr;
    const BattlePlan plan = PlanFor(*node);
    auto team = std::make_shared<BattleEditTeamBasicSnapshot>(
        plan, LastTeam(Me().Get<HeroMgr>(), static_cast<std::size_t>(plan.slots)));
    if (const auto info = GetNodeInfo()) team->enemiesPower = info->enemiesPower; // also if the team is opened from the map
    return team;
}

bool CampaignMgr::Back()
{
    m_selected.clear(); // on the map the next one counts again
    SwitchBack("screen_pvesetup_btn_back");
    return true;
}

bool CampaignMgr::EnterEdit()
{
    const ResCampaignInfo* node = SelectedNode();
    if (!node || !MayEnterChapter(node->chapter) || !CanDoCampaign(node->uniqueName) || !Afford(CostOf(*node)) ||
        !HasTicket(*node))
        return false;
    if (!ManaFullWarning(true, {*this, &CampaignMgr::EnterEdit})) return false;
    Lessons::Trigger(TutorialEventTrigger::SetupConifrm);
    return SwitchIn(ContextNodeType::CampaignEditTeam, {key::Snapshot = Passby(TeamForSelected()), key::EnterCampaign = node,
                                                        key::BI = "screen_pvesetup_btn_enter"});
}

struct CampaignMgr::Store
{
    const char* texts;
    int templeTab; // where it is used
    bool (*isFull)();
    bool CampaignMgr::* mayAsk;
};

// Whether mana can still improve an ability.
static bool IsManaOfUse()
{
    return std::ranges::any_of(Me().Get<HeroMgr>().ReadyHeroes(), [](const HeroMgr::Entry& hero) {
        const std::span<const std::int32_t> levels(hero->info.abilityLevels);
        return std::ranges::any_of(levels.subspan(std::min<std::size_t>(levels.size(), 1)), // the first one isn't improved
                                   [](int level) { return level > 0 && HeroTables::GetAbilityLeveling(level + 1); });
    });
}

bool CampaignMgr::ManaFullWarning(bool canDialog, Callback<> goOn)
{
    static constexpr Store mana{"PVE/MANA_FULL_", 1, &IsPlayerManaFull, &CampaignMgr::m_manaFullDialogGuide};
    if (!CampaignRecords::IsCampaignFinished(kManaWarning.Get()) || !IsPlayerManaFull() || !IsManaOfUse()) return true;
    return WarnOfFull(mana, canDialog, goOn);
}

bool CampaignMgr::RuneFullWarning(bool canDialog, int needSpace, Callback<> goOn)
{
    static constexpr Store full{"TIP/RUNE_FULL_", HeroSnapshot::kRunesTab, &IsPlayerRuneFull,
                                &CampaignMgr::m_runeFullDialogGuide},
        nearlyFull{"TIP/RUNE_ROOM_", full.templeTab, full.isFull, full.mayAsk};
    if (Me().GetRuneSpace() >= needSpace) return true;
    return WarnOfFull(IsPlayerRuneFull() ? full : nearlyFull, canDialog, goOn);
}

bool CampaignMgr::WarnOfFull(const Store& store, bool canDialog, Callback<> goOn)
{
    if (!canDialog || !std::exchange(this->*store.mayAsk, false)) {
        Toast(Text(store.texts + "TIP"s, {std::to_string(Me().GetRuneSpace())}), MessageType::Warning);
        return true;
    }
    AskOfFull(store, goOn);
    return false;
}

Process CampaignMgr::AskOfFull(const Store& store, Callback<> goOn)
{
    const std::string texts = store.texts;
    const CallbackDetail answer = co_await Prompt({.title = texts + "TITLE",
                                                   .content = Text(texts + "DES", {std::to_string(Me().GetRuneSpace())}),
                                                   .confirmText = texts + "USE",
                                                   .noText = texts + "CONTINUE"});
    co_await Until([] { return GameUI::IsIdle(); }); // wait until the question has faded out before leaving
    if (answer == CallbackDetail::No) goOn();
    if (answer == CallbackDetail::BackEscape) this->*store.mayAsk = store.isFull(); // asked again the next time
    if (answer != CallbackDetail::Yes) co_return;
    if (SwitchTo(ContextNodeType::Manor, {key::Ignore = true}))
        SwitchIn(ContextNodeType::HeroTempleSelect, {key::doTrans = false, key::forceToTab = store.templeTab});
}

} // namespace kelmor
