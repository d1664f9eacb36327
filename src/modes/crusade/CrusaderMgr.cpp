#include "modes/crusade/CrusaderMgr.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/items/LootMgr.h"
#include "collection/items/Received.h"
#include "config/Configurations.h"
#include "config/Days.h"
#include "config/SheetTable.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/crusade/CrusaderVisualMgr.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "ui/Seen.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kRaids{"RaidTOCCombat", false};
const Setting<int> kSpecialTiers{"TOCSpecialTierCount", 5};
const Setting<std::string> kMusic{"MusicTOC", ""};
constexpr const char *kScene = "TocDemoScene", *kNode = "Crusader";

SheetTable<CrusaderTierDef> s_tiers{"CrusaderTier", &DescribeCrusaderTier};
SheetTable<CrusaderRoundDef> s_rounds{"CrusaderInfo", &DescribeCrusaderRound};
} // namespace

void CrusaderMgr::UpdateState(std::optional<Crusader> state)
{
    if (!state) return;
    m_state = std::move(state);
    onCrusaderUpdate();
}

const CrusaderLevel* CrusaderMgr::Opponent(int round) const
{
    const auto place = static_cast<std::size_t>(round - 1);
    return m_state && round > 0 && place < m_state->allLevels.size() ? &m_state->allLevels[place] : nullptr;
}

static auto IsRune(int id)
{
    return [id](const GameThingInfo& thing) { return thing.rune.Has() && thing.rune->id == id; };
}
const Rune* CrusaderMgr::FindRuneInChest(int id) const
{
    if (!HasChest()) return nullptr;
    const auto& things = m_state->chestToOpen->rewards;
    auto* found = FindIn(things, IsRune(id));
    return found ? &*found->rune : nullptr;
}
void CrusaderMgr::TakeRuneFromChest(int id)
{
    if (HasChest()) std::erase_if(m_state->chestToOpen.Make().rewards, IsRune(id));
}

bool CrusaderMgr::IsRaid() const
{
    if (!m_state || !kRaids || m_state->raidTimesLimit < 1) return false;
    const bool isSameDay = m_state->freeUpdateTime > 0 && UserDays().IsToday(m_state->freeUpdateTime / 1000);
    return m_state->raidTimes < m_state->raidTimesLimit || !isSameDay;
}

bool CrusaderMgr::IsCrusaderEnable()
{
    return CampaignMgr::Instance().CanDoCampaign(UniqueNodeName(kNode, CampaignDifficultyUnknown));
}

// ---- tiers

int CrusaderMgr::Cleared() const { return m_state ? ClearedTier(*m_state, s_rounds) : 0; }

// One for each day, and one after the end of a new tier.
int CrusaderMgr::FreeRuns() const
{
    if (!m_state) return 1;
    const int afterTier = Cleared() > m_state->clearTier ? 1 : m_state->freeSelect.Get();
    return afterTier + !UserDays().IsToday(m_state->startTime / 1000);
}

bool CrusaderMgr::EndsFreeSweep() const { return IsRaid() && Cleared() > 0 && FreeRuns() == 1; }

const CrusaderRoundDef* CrusaderMgr::GetRoundDef(int tier, int round) { return s_rounds.Find(tier, round); }
int CrusaderMgr::GetMaxRound(int tier) { return LastRound(s_rounds, tier); }

std::vector<UITocTierItemInfo> CrusaderMgr::Tiers() const
{
    const int cleared = Cleared();
    const bool isFree = FreeRuns() > 0;
    std::vector<UITocTierItemInfo> tiers;
    for (int tier = 1; const CrusaderTierDef* row = s_tiers.Find(tier); ++tier) {
        tiers.push_back({.tier = tier,
                         .gemCost = isFree ? 0 : row->cost,
                         .enable = tier <= cleared + 1,
                         .firstLootEnable = tier > cleared,
                         .isSpecial = kSpecialTiers > 0 && tier % kSpecialTiers == 0});
        const CrusaderRoundDef* last = GetRoundDef(tier, GetMaxRound(tier));
        tiers.back().showLootHeroes = last && last->isLootHero;
        if (last && !last->lootFirstTime.empty())
            tiers.back().lootList = LootMgr::GetCombatRewardsFromLoots(last->lootFirstTime);
    }
    return tiers;
}

Outcome<Answer> CrusaderMgr::SelectTier(int tier) { return m_asking.Call<MSG_CRUSADER_SELECT_TIER_REQ>({.tier = tier}); }
Outcome<Answer> CrusaderMgr::Raid(int tier) { return m_asking.Call<MSG_CRUSADER_RAID_REQ>({.battleId = tier - 1}); }
Process CrusaderMgr::OpenChest()
{
    if (!HasChest()) co_return;
    const CrusaderChest chest = *m_state->chestToOpen;
    const int gems = Me().GemCurrency();
    if (!co_await m_asking.Call<MSG_CRUSADER_OPEN_CHEST>({.round = chest.round})) co_return;
    if (HasChest() && m_state->chestToOpen->round == chest.round) m_state->chestToOpen = {};
    Receive(chest.rewards, gems);
}

// Adds what the server doesn't send by itself: heroes, and with some servers also gems and runes.
void CrusaderMgr::Receive(std::vector<GameThingInfo> rewards, int gemsBefore)
{
    Player& me = Me();
    const bool needsGems = me.GemCurrency() == gemsBefore;
    for (const GameThingInfo& reward : rewards) {
        if (reward.thing == GameGemCurrency && needsGems) me.SetGemCurrency(me.GemCurrency() + reward.count);
        if (reward.thing == GameRune && !me.GetRune(reward.rune->id)) me.AddRune(reward.rune, true);
    }
    std::erase_if(
        rewards, [&me](const GameThingInfo& reward) { return reward.thing != GameHero || me.Get<HeroMgr>().Find(reward.key); });
    ReceivedThings::LogSummonItemReceived(rewards);
}

// ---- its world

void CrusaderMgr::OnEnterState() { PlayMusic(*kMusic); }

void CrusaderMgr::Request(const std::string& customTag)
{
    if (!customTag.empty()) return; // already loaded
    LevelMgr::Instance().LoadWorld(
        GAMEMODE_CRUSADER, kScene,
        {.onLoaded = {*this, &CrusaderMgr::OnTocLoaded}, .localizedName = Localisation::Get("SCENE_TOC")});
}

Process CrusaderMgr::OnTocLoaded(bool failed)
{
    if (failed) LogWarning("error when load toc scene.");
    if (CrusaderVisualMgr* map = CrusaderVisualMgr::Current()) map->Begin();
    ClientContext::Instance().WorldBegins(GAMEMODE_CRUSADER);
    co_await Until([] { return LevelMgr::Instance().IsFinished(); });
    // Without opponents the player chooses a tier first, and the map of the new run leads to its first round.
    if (ClientContext::Instance().WorldLoaded(GAMEMODE_CRUSADER) != "Crusader" || IsOpponentEmpty()) co_return;
    co_await Until([] { return IsSeen("Crusader") || GameModes::Current() != GAMEMODE_CRUSADER; });
    co_await Seconds(1); // the player sees the map
    if (CrusaderVisualMgr* map = CrusaderVisualMgr::Current()) map->EnterDetail(Round());
}

} // namespace kelmor
