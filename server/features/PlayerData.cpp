#include "engine/Find.h"
#include "engine/Text.h"
#include "engine/Unseen.h"
#include "proto/account.pb.h"
#include "proto/city.pb.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"

// The player's data, and requests to change the name, the portrait and settings.
namespace kelmor::practice
{

static std::vector<void (*)(Player&, MsgPlayerDataRsp&)>& Additions()
{
    static std::vector<void (*)(Player&, MsgPlayerDataRsp&)> additions;
    return additions;
}
InPlayerData::InPlayerData(void (*add)(Player&, MsgPlayerDataRsp&)) { Additions().push_back(add); }

namespace
{

const ServerSetting<int> kRenameCost{"ChangePlayerNameCost", 0};

// The refilling of food and tickets begins when an account is first used.
void StartProduction(Player& player)
{
    if (player.Get<MSG_PLAYER_DATA_RSP>().foodProductTime != 0) return;
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    const auto now = Now();
    data.foodProductTime = data.pvpTicketProductTime = now;
    data.warTokenProductTime = data.tournamentTokenProductTime = now;
}

bool HasChosenZone(const Player& player)
{
    return Contains(player.Get<MSG_PLAYER_DATA_RSP>().settings->settings, "TimeZone", &UserSetting::key);
}

// A player's midnight can only be moved once a day, because each one brings rewards. If it may be moved now, this counts as the
// day's change.
bool MayMoveMidnight(Player& player)
{
    constexpr int kDay = 86'400;
    const int moved = player.World().Get<DaysGifts>(player.Id()).zoneChosen;
    if (moved > 0 && Now() < moved + kDay) return false;
    player.World().Change<DaysGifts>(player.Id()).zoneChosen = Now();
    return true;
}

// Changes the player's time zone by `change`. Today's quests then last until the next midnight of the new zone, because the
// player may not have taken their rewards yet.
template <class Change>
void ChangeZone(Player& player, Change change)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    const bool hasQuests = DaysOf(player).IsToday(data.lastMissionsRefreshTime / 1000);
    change(data);
    if (hasQuests) data.lastMissionsRefreshTime = NowMilliseconds();
}

const Handler<MSG_PLAYER_DATA_REQ> everything = [](Player& player, const MsgPlayerDataReq& request) {
    StartProduction(player);
    const auto known = player.Get<MSG_PLAYER_DATA_RSP>().timeZoneClientTOServer;
    if (!known.Has() || (known != request.timeZoneOffset && !HasChosenZone(player) && MayMoveMidnight(player)))
        ChangeZone(player, [&](MsgPlayerDataRsp& data) { data.timeZoneClientTOServer = request.timeZoneOffset; });
    PrepareEntry(player);
    // Without a date, the client would never request its first daily reward.
    if (const Days days = DaysOf(player); !player.Get<MSG_PLAYER_DATA_RSP>().lastDailyLoginClaimDate.Has())
        player.Change<MSG_PLAYER_DATA_RSP>().lastDailyLoginClaimDate = days.Date(days.Today() - 1);
    MsgPlayerDataRsp data = player.Get<MSG_PLAYER_DATA_RSP>();
    data.userId = player.Id();
    data.groupId = std::to_string(player.Group());
    data.serverTime = Now();
    data.timeZoneOffset = 0; // this server lives in UTC
    // The device's zone doesn't count after a second change within a day. Settings that are sent replace the client's, so they
    // always name the zone.
    if (const int zone = ZoneOf(player); !HasChosenZone(player) && (data.settings.Has() || zone != request.timeZoneOffset))
        data.settings.Make().settings.push_back({.key = "TimeZone", .value = std::to_string(zone)});
    for (const auto add : Additions()) add(player, data);
    player.Send<MSG_PLAYER_DATA_RSP>(std::move(data));
    if (const MsgFavoriteRuneRsp& favourites = player.Get<MSG_FAVORITE_RUNE_RSP>(); !favourites.runes->runes.empty())
        player.Send<MSG_FAVORITE_RUNE_RSP>(favourites);
    if (const MsgFavoriteSpellRsp& favourites = player.Get<MSG_FAVORITE_SPELL_RSP>(); !favourites.spells->spells.empty())
        player.Send<MSG_FAVORITE_SPELL_RSP>(favourites);
    if (const auto& trials = player.Get<MSG_HERO_AWAKENING_UPDATE_RSP>(); !trials.trials.empty())
        player.Send<MSG_HERO_AWAKENING_UPDATE_RSP>(trials);
    if (const MsgFavoriteTroopRsp& favourites = player.Get<MSG_FAVORITE_TROOP_RSP>(); !favourites.troop->troopId.empty())
        player.Send<MSG_FAVORITE_TROOP_RSP>(favourites);
    TellAtEntry(player);
    // Sent after the data, because it tells the client that the data is complete.
    player.Send<MSG_TUTORIAL_LESSON_UPDATE>(player.Get<MSG_TUTORIAL_LESSON_UPDATE>());
};

const Handler<MSG_PLAYER_BEHAVIOUR_INFO_REQ> statistics = [](Player& player) {
    player.Send<MSG_PLAYER_BEHAVIOUR_INFO_RSP>(player.Get<MSG_PLAYER_BEHAVIOUR_INFO_RSP>());
};

bool HasControls(std::string_view name)
{
    return std::ranges::any_of(name, [](char letter) { return (letter >= 0 && letter < ' ') || letter == '\x7F'; });
}

const Handler<MSG_PLAYER_SET_NAME_REQ> rename = [](Player& player, const MsgPlayerSetNameReq& request) {
    if (Length16(request.name) > MAX_PLAYER_NAME) return player.Refuse(PLAYER_NAME_TOO_LONG);
    if (Length16(TrimUnseen(request.name)) < MIN_PLAYER_NAME || HasControls(request.name))
        return player.Refuse(PLAYER_NAME_VALUE_INVAILD);
    if (request.name == player.Get<MSG_PLAYER_DATA_RSP>().name) return player.Refuse(PLAYER_NAME_SAME_AS_OLD);
    const auto hasName = [&](const Player* one) { return one->Get<MSG_PLAYER_DATA_RSP>().name == request.name; };
    if (std::ranges::any_of(player.World().Everybody(), hasName)) return player.Refuse(PLAYER_NAME_EXIST);
    const bool costs = player.Get<MSG_PLAYER_DATA_RSP>().shouldSetNameCost; // the first change is free
    if (costs && !player.Take({{.thing = GameGemCurrency, .count = kRenameCost}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.name = request.name;
    data.hasSetName = data.shouldSetNameCost = true;
    player.Send<MSG_PLAYER_SET_NAME_RSP>({.name = request.name});
    Did(player, {.kind = GAME_EVENT_TYPE_SETPLAYERNAME});
};

const Handler<MSG_PLAYER_UPDATE_ICON_REQ> portrait = [](Player& player, const MsgPlayerUpdateIconReq& request) {
    constexpr std::size_t kLongestName = 64; // of a picture; every list with this player carries it
    if (std::max(request.iconStr.size(), request.frameIconStr.size()) > kLongestName) return player.Refuse(SYSTEM);
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.portrait = request.iconStr;
    if (!request.frameIconStr.empty()) data.portraitFrame = request.frameIconStr;
    player.Send<MSG_PLAYER_UPDATE_ICON_RSP>({.iconStr = request.iconStr, .frameIconStr = request.frameIconStr});
};

const Handler<MSG_PLAYER_UPDATE_TIME_ZONE_REQ> timeZone = [](Player& player, const MsgPlayerUpdateTimeZoneReq& request) {
    if (MayMoveMidnight(player))
        ChangeZone(player, [&](MsgPlayerDataRsp& data) {
            data.settings.Make().settings.push_back({.key = "TimeZone", .value = std::to_string(request.timeZone)});
        });
    player.Send<MSG_PLAYER_UPDATE_TIME_ZONE_RSP>({.timeZone = ZoneOf(player)});
};

const Handler<MSG_USER_OPTION_SETTINGS_CHANGE_REQ> options = [](Player& player, const MsgUserOptionSettings& request) {
    constexpr std::size_t kMost = 500; // the game has some dozens
    if (request.settings->settings.size() > kMost) return player.Refuse(SYSTEM);
    UserSettings settings = request.settings;
    std::erase_if(settings.settings, [](const UserSetting& one) { return one.key == "TimeZone"; });
    if (HasChosenZone(player)) // can only be changed by its own request
        settings.settings.push_back({.key = "TimeZone", .value = std::to_string(ZoneOf(player))});
    player.Change<MSG_PLAYER_DATA_RSP>().settings = std::move(settings);
    player.Send(MSG_USER_OPTION_SETTINGS_CHANGE_RSP);
};

} // namespace

} // namespace kelmor::practice
