#include "engine/Find.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "proto/account.pb.h"
#include "proto/letters.pb.h"
#include "proto/player.pb.h"
#include "server/Command.h"
#include "server/Handler.h"
#include "server/OutsideUsers.h"
#include "server/Time.h"
#include "server/World.h"

// Transfer of accounts to other devices, by a code or by an account with another service.
namespace kelmor::practice
{

namespace
{

constexpr int kCodeLasts = 600, kRecoveryLasts = 86'400; // seconds

AccountDesk& DeskOf(const Player& player) { return player.World().Change<AccountDesk>(); }

OutsideBinding* BindingOf(AccountDesk& desk, std::string_view provider, std::string_view user)
{
    return FindIn(desk.bindings, [&](const OutsideBinding& one) { return one.provider == provider && one.user == user; });
}

// An account has one user of each provider.
void Bind(Player& player, std::string_view provider, std::string_view user)
{
    AccountDesk& desk = DeskOf(player);
    std::erase_if(desk.bindings, [&](const OutsideBinding& one) {
        return one.provider == provider && (one.player == player.Id() || one.user == user);
    });
    desk.bindings.push_back({.provider = provider, .user = user, .player = player.Id()});
}

BindAccountInfo InfoOf(const Player& player)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    return {.puid = player.LogIn().name,
            .password = player.LogIn().password,
            .playerName = std::string(data.name),
            .playerLevel = data.level};
}

const Handler<MSG_BIND_ACCOUNT_REQ> bind = [](Player& player, const MsgBindAccountReq& request) {
    auto& answer = player.Send<MSG_BIND_ACCOUNT_RSP>(
        {.status = "ERROR", .currentAccount = InfoOf(player), .snsId = request.snsId, .authProvider = request.authProvider});
    if (request.puid != player.LogIn().name || request.password != player.LogIn().password ||
        !IsOutsideUser(request.authProvider, request.snsId.Get(), request.authData))
        return;
    const OutsideBinding* known = BindingOf(DeskOf(player), request.authProvider, request.snsId.Get());
    const Player* other = known && known->player != player.Id() ? player.Other(known->player) : nullptr;
    if (other && !request.forceConnect) {
        answer.status = "CONFLICT_CHOOSE";
        answer.otherAccount = InfoOf(*other);
        return;
    }
    Bind(player, request.authProvider, request.snsId.Get());
    answer.status = "CONNECT";
};

const Handler<MSG_UNBIND_ACCOUNT_REQ> unbind = [](Player& player, const MsgUnbindAccountReq& request) {
    std::erase_if(DeskOf(player).bindings,
                  [&](const OutsideBinding& one) { return one.provider == request.authProvider && one.player == player.Id(); });
    player.Send(MSG_UNBIND_ACCOUNT_RSP);
};

const Handler<MSG_REBIND_ACCOUNT_REQ> rebind = [](Player& player, const MsgRebindAccountReq& request) {
    if (!IsOutsideUser(request.authProvider, request.snsId.Get(), request.authData)) return player.Refuse(REBIND_ACCOUNT_FAIL);
    Bind(player, request.authProvider, request.snsId.Get());
    player.Send(MSG_REBIND_ACCOUNT_RSP);
};

// ---- by a code

// The code gives access to the account. Therefore it can't be guessed, expires soon, and works only once.
std::string HandOut(const Player& player, int lasts, bool recovers)
{
    std::string code = ToUpper(Random::Guid());
    std::erase(code, '-');
    code.resize(12);
    AccountDesk& desk = DeskOf(player);
    std::erase_if(desk.codes, [&](const HandedCode& one) {
        return one.end <= Now() || (one.player == player.Id() && one.recovers == recovers);
    });
    desk.codes.push_back({.code = code, .player = player.Id(), .end = static_cast<int>(Now()) + lasts, .recovers = recovers});
    return code;
}

Player* BehindCode(const Player& player, std::string_view code, bool recovers)
{
    const std::string typed = ToUpper(Trim(code));
    for (const HandedCode& one : player.World().Get<AccountDesk>().codes)
        if (one.code == typed && one.recovers == recovers && one.end > Now()) return player.Other(one.player);
    return nullptr;
}
void TakeBack(const Player& player, std::string_view code)
{
    std::erase_if(DeskOf(player).codes, [&](const HandedCode& one) { return one.code == ToUpper(Trim(code)); });
}

const Handler<MSG_TRANSFER_ACCOUNT_CODE_REQ> code = [](Player& player, const MsgTransferCodeReq& request) {
    if (request.puid != player.LogIn().name || request.pass != player.LogIn().password)
        return player.Refuse(TRANSFER_CODE_REQ_FAIL);
    player.Send<MSG_TRANSFER_ACCOUNT_CODE_RSP>(
        {.code = HandOut(player, kCodeLasts, false), .endTime = static_cast<int>(Now()) + kCodeLasts});
};

const Handler<MSG_TRANSFER_ACCOUNT_INFO_REQ> info = [](Player& player, const MsgTransferInfoReq& request) {
    const Player* other = BehindCode(player, request.code, false);
    if (!other) return player.Refuse(TRANSFER_CODE_INFO_NOT_FOUND);
    if (other == &player) return player.Refuse(TRANSFER_CODE_ALREADY_LINKED);
    const MsgPlayerDataRsp& data = other->Get<MSG_PLAYER_DATA_RSP>();
    const auto held = [&](ResourceType type) {
        const auto place = static_cast<std::size_t>(type);
        return place < data.resources.size() ? data.resources[place] : 0;
    };
    player.Send<MSG_TRANSFER_ACCOUNT_INFO_RSP>({.name = data.name,
                                                .level = data.level,
                                                .food = held(ResFoodCurrency),
                                                .gold = held(ResGoldCurrency),
                                                .gem = data.gemCurrency});
};

const Handler<MSG_TRANSFER_ACCOUNT_CONFIRM_REQ> confirm = [](Player& player, const MsgTransferConfirmReq& request) {
    Player* other = BehindCode(player, request.code, false);
    if (!other || other == &player || !IsOutsideUser(request.authProvider, request.snsId, request.authData))
        return player.Refuse(TRANSFER_CODE_CONFIRM_FAIL);
    TakeBack(player, request.code);
    Bind(*other, request.authProvider, request.snsId);
    player.Send<MSG_TRANSFER_ACCOUNT_CONFIRM_RSP>({.puid = other->LogIn().name, .pass = other->LogIn().password});
};

// At the next log-in the player chooses one of the two accounts.
const Handler<MSG_RECOVER_ACCOUNT_REQ> recover = [](Player& player, const MsgRecoverAccountReq& request) {
    const Player* lost = BehindCode(player, request.code, true);
    if (!lost || lost == &player) return player.Refuse(RECOVER_CODE_INFO_NOT_FOUND);
    TakeBack(player, request.code);
    player.ChangeLogIn().conflict = lost->LogIn().name;
    player.Send(MSG_RECOVER_ACCOUNT_RSP);
};

const Command recovery{"recovery", "a code by which the player gets this account back on another device, for a day",
                       [](Player& player, const std::string&) { return HandOut(player, kRecoveryLasts, true); }};

} // namespace

} // namespace kelmor::practice
