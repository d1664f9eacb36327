#include "engine/Find.h"
#include "modes/fortune/FortuneCost.h"
#include "proto/city.pb.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Sheet.h"
#include "server/Time.h"

// The fortune teller's cards: one is free each day, the others cost more and more. A won card doesn't appear again until all
// cards are dealt anew.
namespace kelmor::practice
{

namespace
{

const ServerSetting<std::string> kLoot{"FortuneTellerLoot", ""};
const ServerSetting<int> kLastChange{"FortuneTellerSpinChangeMax", 0}, kResetCost{"FortuneTellerResetGemCost", 0};

// At the player's midnight a card is free again and the prices are reset. The won cards remain.
MsgPlayerDataRsp& Today(Player& player)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.fortuneTellerLootStr = kLoot.Get();
    if (!DaysOf(player).IsToday(data.fortuneTellerRefreshedTime)) {
        data.fortuneTellerCount = 1;
        player.Change<MSG_FORTUNE_TELLER_SPIN_RSP>().spinTime = 0;
    }
    data.fortuneTellerRefreshedTime = Now();
    return data;
}

bool IsOver(const MsgFortunetellerSpinRsp& board) { return !board.sign.empty() && !Contains(board.sign, false); }

// The won cards and the number of draws. The client never asks for them.
void TellBoard(Player& player) { player.Send<MSG_FORTUNE_TELLER_SPIN_RSP>(player.Get<MSG_FORTUNE_TELLER_SPIN_RSP>()); }
const AtEntry atEntry{&TellBoard};

const Handler<MSG_FORTUNE_TELLER_INFO_REQ> info = [](Player& player) {
    const MsgPlayerDataRsp& data = Today(player);
    player.Send<MSG_FORTUNE_TELLER_INFO_RSP>({.refreshTime = data.fortuneTellerRefreshedTime,
                                              .count = data.fortuneTellerCount,
                                              .lootStr = std::string(data.fortuneTellerLootStr)});
    TellBoard(player);
};

const Handler<MSG_FORTUNE_TELLER_DOREWARD_REQ> draw = [](Player& player, const MsgFortuneTellerDoRewardReq& request) {
    MsgPlayerDataRsp& data = Today(player);
    MsgFortunetellerSpinRsp& board = player.Change<MSG_FORTUNE_TELLER_SPIN_RSP>();
    if (IsOver(board)) return player.Refuse(FORTUNE_TELLER_LOOT_RUN_OUT);
    if (!request.costGem && data.fortuneTellerCount < 1) return player.Refuse(FORTUNE_TELLER_COUNT_NOT_ENOUGH);
    const int gems = request.costGem ? ServerSetting<int>(FortuneCostSetting(board.spinTime, kLastChange).c_str(), 0).Get() : 0;
    if (gems > 0 && !player.Take({{.thing = GameGemCurrency, .count = gems}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    Loot loot(static_cast<std::uint64_t>(Now()) * 31 + static_cast<std::uint64_t>(board.spinTime));
    const int place = loot.Draw(kLoot.Get(), board.sign);
    if (place < 0) return player.Refuse(FORTUNE_TELLER_LOOT_FAIL);

    if (!request.costGem) data.fortuneTellerCount -= 1;
    board.spinTime += 1;
    board.sign.resize(Loot::Size(kLoot.Get()));
    board.sign[static_cast<std::size_t>(place)] = true;
    const MsgFortunetellerSpinRsp now = board;
    auto& answer = player.Send<MSG_FORTUNE_TELLER_DOREWARD_RSP>({});
    answer.reward = player.Surprise(std::move(loot.things)).front();
    player.Send<MSG_FORTUNE_TELLER_SPIN_RSP>(now);
    Did(player, {.kind = GAME_EVENT_TYPE_FORTUNETELLER, .won = !request.costGem});
};

const Handler<MSG_FORTUNE_TELLER_SPIN_REQ> board = [](Player& player, const MsgFortunetellerSpinReq& request) {
    MsgPlayerDataRsp& data = Today(player);
    if (request.reset) {
        if (!IsOver(player.Get<MSG_FORTUNE_TELLER_SPIN_RSP>())) return player.Refuse(FORTUNE_TELLER_LOOT_FAIL);
        if (data.fortuneTellerCount < 1 && !player.Take({{.thing = GameGemCurrency, .count = kResetCost.Get()}}))
            return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
        player.Change<MSG_FORTUNE_TELLER_SPIN_RSP>() = {};
    }
    TellBoard(player);
};

} // namespace

} // namespace kelmor::practice
