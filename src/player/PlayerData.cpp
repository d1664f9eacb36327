#include "player/PlayerData.h"

#include "config/ServerTime.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "net/Send.h"
#include "platform/Trace.h"
#include "player/Player.h"

namespace kelmor
{

PlayerDataSteps::PlayerDataSteps()
{
    At(LoadStep::PassTime, [](Player&, Data& data) {
        if (data.gmPassTime.Has()) KUtility::SetGmPassTime(data.gmPassTime);
    });
    At(LoadStep::ServerTime, [](Player&, Data& data) {
        if (data.serverTime.Has())
            KUtility::UpdateCSTimeDiff(data.serverTime, data.timeZoneOffset, data.timeZoneClientTOServer);
    });
    At(LoadStep::Changed, [](Player& player, Data&) { Player::OnPlayerDataChanged(player); });
    At(LoadStep::Behaviour, [](Player&, Data&) { Send<MSG_PLAYER_BEHAVIOUR_INFO_REQ>(); });
}

void PlayerDataSteps::Run(Player& player, Data& data) const
{
    for (std::size_t place = 0; place < m_places.size(); ++place) Run(LoadStep(place), player, data);
    Trace("heroe_infos");
}

void PlayerDataSteps::Run(LoadStep place, Player& player, Data& data) const
{
    for (const Work& work : m_places[std::size_t(place)]) {
        try {
            work(player, data);
        } catch (...) {
            LogFailure("player data, " + EnumName(place));
        }
    }
}

void PlayerDataSteps::Run(Player& player, const proto::GameDataSync& news) const
{
    Data data;
    const auto run = [&](LoadStep place) { Run(place, player, data); };
    const auto take = [&](const auto& value, auto& field, LoadStep place, int before) {
        if (!value.Has()) return;
        Log("{} changes from {} to {}", EnumName(place), before, value.Get());
        field = value;
        run(place);
    };
    take(news.level, data.level, LoadStep::Level, player.Level());
    if (news.level.Has()) Trace("player_level_ups");
    if (!news.resource.empty()) {
        data.resources = news.resource;
        run(LoadStep::Resources);
    }
    take(news.gemCurrency, data.gemCurrency, LoadStep::Gems, player.GemCurrency());
    take(news.exp, data.exp, LoadStep::Exp, player.Exp());
    take(news.foodProductTime, data.foodProductTime, LoadStep::FoodTime, player.foodProductTime);
    take(news.pvpTicketProductTime, data.pvpTicketProductTime, LoadStep::PvpTicketTime, player.pvpTicketProductTime);
    take(news.cashSpent, data.cashSpent, LoadStep::CashSpent, player.cashSpent);
    take(news.warTokenProductTime, data.warTokenProductTime, LoadStep::WarTokenTime, player.warTokenProductTime);
    take(news.tournamentTokenProductTime, data.tournamentTokenProductTime, LoadStep::TournamentTokenTime,
         player.tournamentTokenProductTime);
    run(LoadStep::Changed);
    run(LoadStep::UserInfo);
    run(LoadStep::ResourceBar);
}

} // namespace kelmor
