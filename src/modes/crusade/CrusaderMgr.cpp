#include "modes/crusade/CrusaderMgr.h"

#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "config/Days.h"
#include "config/SheetTable.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/crusade/CrusaderVisualMgr.h"
#include "platform/Sound.h"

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
    const auto found = std::ranges::find_if(things, IsRune(id));
    return found == things.end() ? nullptr : &*found->rune;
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

bool CrusaderMgr::IsCrusaderEnable() { return CampaignMgr::Instance().CanDoCampaign(kNode); }

// ---- tiers

const CrusaderRoundDef* CrusaderMgr::GetRoundDef(int tier, int round) { return s_rounds.Find(tier, round); }
int CrusaderMgr::GetMaxRound(int tier) { return LastRound(s_rounds, tier); }

std::vector<UITocTierItemInfo> CrusaderMgr::Tiers() const
{
    const bool isFree = !m_state || m_state->freeSelect > 0 || !UserDays().IsToday(m_state->startTime / 1000);
    const int cleared = m_state ? m_state->clearTier.Get() : 0;
    std::vector<UITocTierItemInfo> tiers;
    for (int tier = 1; const CrusaderTierDef* row = s_tiers.Find(tier); ++tier) {
        tiers.push_back({.tier = tier,
                         .gemCost = isFree ? 0 : row->cost,
                         .enable = tier <= cleared + 1,
                         .firstLootEnable = tier > cleared,
                         .isSpecial = kSpecialTiers > 0 && tier % kSpecialTiers == 0});
        const CrusaderRoundDef* last = GetRoundDef(tier, GetMaxRound(tier));
        if (last && !last->lootFirstTime.empty())
            tiers.back().lootList = LootMgr::GetCombatRewardsFromLoots(last->lootFirstTime);
    }
    return tiers;
}

Outcome<Answer> CrusaderMgr::SelectTier(int tier) { return m_asking.Call<MSG_CRUSADER_SELECT_TIER_REQ>({.tier = tier}); }
Outcome<Answer> CrusaderMgr::Raid(int tier) { return m_asking.Call<MSG_CRUSADER_RAID_REQ>({.battleId = tier - 1}); }
Outcome<Answer> CrusaderMgr::OpenChest()
{
    return m_asking.Call<MSG_CRUSADER_OPEN_CHEST>({.round = HasChest() ? m_state->chestToOpen->round : 0});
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
    ClientContext::Instance().WorldLoaded(GAMEMODE_CRUSADER);
}

} // namespace kelmor
