#include "modes/city/life/CityThemeRows.h"
#include "modes/events/SaleRows.h"
#include "proto/account.pb.h"
#include "proto/practice.pb.h"
#include "server/Calendar.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/Time.h"

// The looks of a player's city, and the feast that one of the peoples has each Sunday.
namespace kelmor::practice
{

namespace
{
constexpr const char* kFeast = "PeoplesFeast";
constexpr const char* kFeastCity = "Feast";
constexpr const char* kAbility = "FeastSpirit";
constexpr std::array kPeoples{"Varn", "Weald", "Delve", "Pass"};

const ServerSheet<ResCityThemeItem> themes{"CityTheme", &DescribeCityTheme};
const ServerSheet<ResSalePromotion> sales{"SalePromotion", &DescribeSale};

// Today's occasion for a special look of the city.
struct Dress
{
    Occasion day;
    std::string city;
};
std::optional<Dress> DressOfToday()
{
    if (const auto feast = Running(kFeast)) return Dress{*feast, kFeastCity};
    const auto sale = sales.Rows().empty() || sales.Rows().front().theme.empty() ? std::nullopt : Running("Sale");
    return sale ? std::optional(Dress{*sale, sales.Rows().front().theme}) : std::nullopt;
}

CityData CityOf(const Player& player)
{
    CityData city = *player.Get<MSG_PLAYER_DATA_RSP>().playerCityData;
    if (const auto dress = DressOfToday()) {
        const auto& choice = player.World().Get<CityChoice>(player.Id());
        city.hoilday = dress->city;
        city.useHoilday = !choice.without.Has() || choice.without != dress->day.start;
    }
    return city;
}

const InPlayerData feast{[](Player& player, MsgPlayerDataRsp& data) {
    if (!data.playerCityData.Has()) return;
    data.playerCityData = CityOf(player);
    const auto today = Running(kFeast);
    if (!today) return;
    data.holidayAbility = kAbility;
    data.holidayAbilityLevel = 1;
    data.holidayRemainingTime = std::int64_t{today->end} - Now();
    data.holidayRace.emplace_back(kPeoples[static_cast<std::size_t>(today->number) % kPeoples.size()]);
}};

const Handler<MSG_CHANGE_THEME_REQ> change = [](Player& player, const MsgChangeThemeReq& request) {
    const ResCityThemeItem* theme = themes.Find(request.type);
    const auto today = DressOfToday();
    const bool isFeast = theme && today && theme->cityName == today->city;
    if (!theme || (!isFeast && !player.Has({{.thing = GameItem, .count = 1, .key = request.type}})))
        return player.Refuse(NOT_ENOUGH_ITEM);
    if (isFeast)
        player.World().Drop<CityChoice>(player.Id());
    else
        player.Change<MSG_PLAYER_DATA_RSP>().playerCityData.Make().myCurrentCity = theme->cityName;
    if (today && !isFeast) player.World().Change<CityChoice>(player.Id()).without = today->day.start;
    player.Send<MSG_CHANGE_THEME_RSP>({.data = CityOf(player)});
};
} // namespace

} // namespace kelmor::practice
