#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "server/Handler.h"
#include "server/Sheet.h"

// The player's teams with their cells for each kind of battle, and saved teams.
namespace kelmor::practice
{

namespace
{

constexpr std::size_t kMostHeroes = 20; // no team is as large
constexpr std::size_t kLongestName = 64;
bool IsShort(std::string_view name) { return name.size() <= kLongestName; }

const Handler<MSG_SAVE_BATTLE_TEAM_REQ> save = [](Player& player, const MsgSaveBattleTeamReq& request) {
    const auto isNamed = [](const BattleTeamHero& hero) { return IsShort(hero.heroId.Get()) && IsShort(hero.troopId.Get()); };
    if (request.heroes.size() > kMostHeroes || !std::ranges::all_of(request.heroes, isNamed) ||
        !IsShort(request.secondaryType.Get()) || !IsShort(request.commanderHeroId.Get()))
        return player.Refuse(SYSTEM);
    auto& teams = player.Change<MSG_PLAYER_DATA_RSP>().battleTeam;
    std::erase_if(teams, [&](const MemBattleTeam& team) {
        return team.type == request.type && team.secondaryType == request.secondaryType;
    });
    constexpr std::size_t kMost = 500; // one for each mode, boss, dungeon and place
    if (teams.size() >= kMost) return player.Refuse(SYSTEM);
    teams.push_back({.heroes = request.heroes,
                     .type = request.type,
                     .secondaryType = request.secondaryType,
                     .commanderHeroId = request.commanderHeroId});
};

// ---- kept for later

const ServerSetting<int> kMaxCount{"TeamPresetMaxCount", 10}, kGemUnlockScale{"GemUnlockScale", 100};

int OpenPlaces(const MsgPlayerDataRsp& data) { return std::min<int>(MAX_PRESET_TEAM + data.teamUnlockTwice, kMaxCount); }

const Handler<MSG_SAVE_PRESET_TEAM_REQ> savePreset = [](Player& player, const MsgSavePresetTeamReq& request) {
    const PresetTeam& preset = *request.presetTeam;
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    if (preset.index < 0 || preset.index >= OpenPlaces(data) || preset.heroes.size() > kMostHeroes ||
        !std::ranges::all_of(preset.heroes, IsShort))
        return player.Refuse(SYSTEM);
    std::erase_if(data.presetTeam, [&](const PresetTeam& other) { return other.index == preset.index; });
    data.presetTeam.push_back(preset);
    player.Send<MSG_SAVE_PRESET_TEAM_RSP>({.presetTeam = preset});
};

// Each further place costs more.
const Handler<MSG_UNLCOK_TEAM_PRESET_REQ> unlockPreset = [](Player& player, const MsgUnlockPresetTeamReq& request) {
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    const int bought = data.teamUnlockTwice;
    if (request.totalIndex != bought || OpenPlaces(data) >= kMaxCount) return player.Refuse(SYSTEM);
    if (!player.Take({{.thing = GameGemCurrency, .count = kGemUnlockScale * (bought + 1)}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    player.Change<MSG_PLAYER_DATA_RSP>().teamUnlockTwice = bought + 1;
    player.Send<MSG_UNLCOK_TEAM_PRESET_RSP>({.totalIndex = bought + 1});
};

} // namespace

} // namespace kelmor::practice
