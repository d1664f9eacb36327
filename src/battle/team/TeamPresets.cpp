#include "battle/team/EditTeam.h"

#include "collection/heroes/HeroMgr.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "net/Send.h"
#include "player/PlayerMgr.h"
#include "proto/collection.pb.h"

#include <algorithm>

// Saved teams: the player manager has them, the server keeps them.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kMaxCount{"TeamPresetMaxCount", 10}, kGemUnlockScale{"GemUnlockScale", 100};

int OpenPlaces() { return std::min<int>(PlayerMgr::Instance().teamPresetUnlockTwice + MAX_PRESET_TEAM, kMaxCount); }

const PresetTeam* Find(int index)
{
    const auto& all = PlayerMgr::Instance().presetTeam;
    const auto preset = all.find(index);
    return preset == all.end() ? nullptr : &preset->second;
}
} // namespace

UITeamListItemBaseInfo BattleEditTeamBasicSnapshot::PersetTeam2Info(const PresetTeam& preset) const
{
    UITeamListItemBaseInfo info{.index = preset.index, .name = preset.name};
    info.troop = GetAuxiliaryDetail(std::string(preset.troopType), TROOP);
    for (const auto& id : preset.heroes)
        if (auto card = CardOf(std::string(id), HeroItemStatus::Selected)) {
            if (card->status != HeroItemStatus::Dead && m_plan.Bars(UnitKind::Hero, id)) card->status = HeroItemStatus::Invalid;
            info.teamList.push_back(std::move(*card));
        }
    return info;
}

std::vector<UITeamListItemBaseInfo> BattleEditTeamBasicSnapshot::GetTeamList() const
{
    std::vector<UITeamListItemBaseInfo> list;
    for (int index = 0; index < OpenPlaces(); ++index) {
        const PresetTeam* preset = Find(index);
        list.push_back(preset ? PersetTeam2Info(*preset) : UITeamListItemBaseInfo{.index = index});
    }
    return list;
}

bool BattleEditTeamBasicSnapshot::GetFilteredTeam(int index)
{
    const PresetTeam* preset = Find(index);
    if (!preset) return false;
    const std::vector<TeamHeroInfo> before = std::exchange(m_team, {});
    for (const auto& id : preset->heroes)
        if (!IsIn(id) && CardOf(std::string(id), HeroItemStatus::Selected)) UpdateTeam(std::string(id), false);
    if (m_team.empty()) {
        m_team = before;
        Toast("EDITTEAM/BARRED", MessageType::Warning);
        return false;
    }
    DeployTroop({});
    DeployTroop(std::string(preset->troopType));
    return true;
}

// Only the player's own heroes are saved, because hired ones may not be available the next time.
static std::vector<std::string> OwnHeroes(const std::vector<TeamHeroInfo>& team)
{
    std::vector<std::string> own;
    for (const TeamHeroInfo& hero : team)
        if (Me().Get<HeroMgr>().Find(hero.HeroId)) own.push_back(hero.HeroId);
    return own;
}

bool BattleEditTeamBasicSnapshot::WouldReplacePreset(int index) const
{
    const PresetTeam* known = Find(index);
    const std::vector<std::string> own = OwnHeroes(m_team);
    return known && !known->heroes.empty() && !own.empty() && !std::ranges::is_permutation(known->heroes, own);
}

bool BattleEditTeamBasicSnapshot::SendSavePresetTeamReq(int index, const std::string& name, const std::string& troopId) const
{
    PresetTeam preset{.troopType = troopId, .index = index, .name = name};
    for (std::string& hero : OwnHeroes(m_team)) preset.heroes.emplace_back(std::move(hero));
    if (preset.heroes.empty()) return false;
    Send<MSG_SAVE_PRESET_TEAM_REQ>({.presetTeam = std::move(preset)});
    return true;
}

void BattleEditTeamBasicSnapshot::SendSavePresetTeamReq(int index, const std::string& name) const
{
    const PresetTeam* known = Find(index);
    if (!known) return;
    PresetTeam preset = *known;
    preset.name = name;
    Send<MSG_SAVE_PRESET_TEAM_REQ>({.presetTeam = std::move(preset)});
}

bool BattleEditTeamBasicSnapshot::CanUnlockPreset() { return OpenPlaces() < kMaxCount; }
int BattleEditTeamBasicSnapshot::PresetCost() { return kGemUnlockScale * (PlayerMgr::Instance().teamPresetUnlockTwice + 1); }

Outcome<Answer> BattleEditTeamBasicSnapshot::SendUnlockPresetTeams()
{
    return Send<MSG_UNLCOK_TEAM_PRESET_REQ>({.totalIndex = PlayerMgr::Instance().teamPresetUnlockTwice});
}

} // namespace kelmor
