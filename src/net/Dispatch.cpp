#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "core/Refuse.h"
#include "core/Restart.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "net/KNetworkClient.h"
#include "net/PlayerMessage.h"
#include "proto/player.pb.h"
#include "proto/system.pb.h"

#include <array>

// Passes each message from the server to its handlers.
namespace kelmor
{

using namespace proto;

static const WaitSetting kExpiryDelay{"SessionExpireAutoRestartDelay", 5, 60};

// The handlers of these answers get the error code, so a server may also send NONE for a success.
static constexpr std::array kWithErrorCode{
    MSG_COMBAT_START_RSP,    MSG_COMBAT_END_RSP,    MSG_UNBIND_ACCOUNT_RSP,          MSG_TRANSFER_ACCOUNT_INFO_RSP,
    MSG_REBIND_ACCOUNT_RSP,  MSG_ALLIANCE_LIST_RSP, MSG_ALLIANCE_DETAIL_RSP,         MSG_WORLDBOSS_HISTORY_RSP,
    MSG_STORE_UPDATE_RSP,    MSG_STORE_REFRESH_RSP, MSG_PREMIUM_SHOP_UPDATE_RSP,     MSG_PREMIUM_SHOP_BUY_RSP,
    MSG_DAILY_CHALLENGE_RSP, MSG_SPELL_RSP,         MSG_ALLIANCE_MINI_BOSS_SETUP_RSP};

void KNetworkClient::HandleServerResponse(MsgProto& message, int batch)
{
    const MessageHeader& header = message.header;
    Answers& answers = Answers::Instance();
    const Answers::Arrived answer{header.id, message.body.Has() ? &message.body.Make() : nullptr, header.err,
                                  m_open.IsOld(batch, header.id)};
    // If the error field exists, other requests were refused, even if the value is NONE.
    const bool isRefused = header.err.Has() && (header.err != NONE || !Contains(kWithErrorCode, header.id));
    ErrorCode end = isRefused && header.err == NONE ? SYSTEM : header.err.Get();
    if (isRefused) Log("The server refuses: {} {}", EnumName(header.id), EnumName(answer.error));
    Answers::Told told{.anybody = true};
    if (isRefused && !answers.MindsErrors(header.id)) {
        HandleError(answer);
    } else {
        if (header.version.Has()) HandleVersionMsg(header.version);
        if (header.asset.Has() && !header.asset->info.empty()) HandleAssetUpdate(header.asset->version, header.asset->info);
        if (m_logEnabled) Log("Executing message: {}", EnumName(header.id));
        // The player has done more since the request was sent, so this data is outdated. Request it again.
        if (header.id == MSG_PLAYER_DATA_RSP && end == NONE) {
            OnTellAll()();
            if (m_open.Reopen(batch, header.id))
                return Queue(MSG_PLAYER_DATA_REQ,
                             MessageBody(MessageBody::playerDataReq, PlayerMessage::PlayerDataQuestion(-1)));
        }
        // These messages contain totals. They don't include what the player has received or paid since.
        if (header.id == MSG_GAME_DATA_UPDATE_NTY || header.id == MSG_ITEM_UPDATE) m_mustReload |= m_open.HasGoneOnSince(batch);
        const int failures = answers.Failures();
        told = answers.Tell(answer);
        // A part of the news is missing now. Once for each kind, because a handler may fail every time.
        if (answers.Failures() > failures && m_repaired.insert(header.id).second) m_mustReload = true;
        if (told.lacksRecord && end == NONE) end = SYSTEM;
    }

    const MsgPreCalcResponse* confirmed = answer.body ? answer.body->Find(MessageBody::preCalcRsp) : nullptr;
    if (header.id != MSG_PRE_CALC_RSP) {
        auto body = answer.body ? std::make_shared<const MessageBody>(std::move(*answer.body)) : nullptr;
        const auto heard = m_open.Hear(batch, header.id, end, std::move(body));
        m_mustReload |= heard == OpenRequests::Heard::WasAhead;
        if (!told && heard == OpenRequests::Heard::Nobody) LogWarning("Unhandled server response: {}", EnumName(header.id));
    } else if (confirmed && !m_open.Confirm(batch, confirmed->id, end)) {
        LogWarning("error pre calc rsp: not exist {}", confirmed->id.Get());
    }
}

void KNetworkClient::HandleError(const Answers::Arrived& answer)
{
    const std::string name = EnumName(answer.error);
    if (answer.id == MSG_EXCEPTION_RSP) {
        const MsgExceptionRsp* exception = answer.body ? answer.body->Find(MessageBody::exceptionRsp) : nullptr;
        const std::string description =
            exception && exception->description.Has() ? exception->description : "Unknown server exception.";
        if (answer.error == SESSION_EXP)
            ShowSessionExpired();
        else if (answer.error != NONE)
            Notice("ERROR/EXCEPTION_TITLE", Text("ERROR/EXCEPTION_TEXT", {std::to_string(answer.error)}),
                   {.yes = "ERROR/EXCEPTION_BUTTON", .blur = true});
        onError(answer.id, description);
        LogWarning("Detail Error server response: {}\"{}\"", name, description);
    } else if (answer.id == MSG_PRE_CALC_RSP) {
        if (!answer.body || !answer.body->Find(MessageBody::preCalcRsp)) {
            LogWarning("pre-calc on error: empty msg-body or calc-rsp error.");
            return;
        }
        // The server has refused something that the client had already applied, so reload the server's state.
        onError(answer.id, "pre-calc on error :" + name);
        Refuse(answer.error);
        LogWarning("Simple Error server response: {}", name);
        m_mustReload = true;
    } else if (!Answers::Instance().TellError(answer)) {
        Refuse(answer.error);
    }
}

Process KNetworkClient::ShowSessionExpired()
{
    if (std::exchange(m_stopped, true)) co_return;
    m_queue.messages.clear();
    m_open.Lose(OpenRequests::kQueued, SESSION_EXP);
    Restart("the session has expired", kExpiryDelay);
    if (co_await Notice("ERROR/SESSION_EXPIRE_TITLE", "ERROR/SESSION_EXPIRE_TEXT",
                        {.yes = "ERROR/EXCEPTION_BUTTON", .blur = true}))
        Restart("the player has seen that the session has expired");
}

void KNetworkClient::RestartFromError(int errorCode, const std::string& errorText)
{
    if (!errorText.empty()) LogError("{}", errorText);
    PromptToRestart("ERROR/EXCEPTION_TITLE", Text("ERROR/EXCEPTION_TEXT", {std::to_string(errorCode)}));
}

Process KNetworkClient::PromptToRestart(Text title, Text text, Text button)
{
    if (co_await Notice(title, text, {.yes = button, .onTop = true})) Restart(text.Key());
}

void KNetworkClient::HandleRestartRequired(const MsgRestartRequiredRsp& demand)
{
    if (!demand.prompt) return Restart("the server wants it");
    const auto say = [](const Opt<std::string>& text, const Opt<std::string>& key, const char* otherwise) {
        if (text.Has()) return Text::Plain(text);
        return Text(!key.empty() && Localisation::Find(key) ? std::string(key) : otherwise);
    };
    PromptToRestart(say(demand.title, demand.titleLocalKey, "RESTART_GAME_PROMPT_TITLE"),
                    say(demand.info, demand.infoLocalKey, "RESTART_GAME_PROMPT_MSG"));
}

} // namespace kelmor
