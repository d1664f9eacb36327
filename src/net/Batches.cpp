#include "config/Compression.h"
#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "core/Refuse.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "net/KNetworkClient.h"
#include "net/PlayerMessage.h"
#include "net/TraceService.h"
#include "proto/Record.h"

// Sends batches to the server and applies the answers.
namespace kelmor
{

using namespace proto;

static const TimeoutSetting kTimeout{"NetworkTimeout", 15, 60};
static const Setting<int> kMaxRetryCount{"NetworkMaxRetryCount", 15};
static const WaitSetting kMaxRetryTimeout{"NetworkMaxRetryTimeout", 20, 120};
static const WaitSetting kMinRetryWindow{"NetworkMinRetryWindow", 3, 60};
static const WaitSetting kRetryWindowWait{"NetworkRetryWindowWait", 2, 30};
static const Setting<bool> kErrorRetryPrompt{"NetworkErrorRetryPrompt", true};
static const Setting<int> kInvalidIndexRetryMax{"InvalidIndexRetryMax", 5};
static const Setting<bool> kCompression{"NetworkCompression", true};
static const Setting<bool> kDecompression{"NetworkDecompression", true};
static const Setting<int> kCompressionThreshold{"NetworkCompressionThreshold", 1024};
static const Setting<int> kLargestAnswer{"NetworkLargestAnswer", 16 << 20}; // in bytes, compressed or not

namespace
{
// Special values in place of the number of an answer set.
constexpr std::int32_t kFailed = -1, kExpired = -2;
constexpr double kLateAnswer = 15; // seconds that an answer may arrive after the rest of its batch

std::string Pack(std::string bytes)
{
    const std::size_t size = bytes.size();
    if (!kCompression || size <= std::size_t(std::max(0, kCompressionThreshold.Get()))) return bytes;
    const auto packed = KCompress::Compress(KCompress::COMPRESSION_LZ4, bytes);
    if (!packed) {
        LogWarning("Failed to compress message using type={}, fallback to use uncompressed message.",
                   KCompress::COMPRESSION_LZ4);
        return bytes;
    }
    Log("Compress upstream package Size={} (CompressedSize={}, CompressionRatio={})", size, packed->size(),
        double(size) / double(packed->size()));
    return Write(
        MsgSetPackage{.type = KCompress::COMPRESSION_LZ4, .data = *packed, .dataSize = static_cast<std::int32_t>(size)});
}

MsgSet Unpack(const std::string& bytes)
{
    const auto package = kDecompression ? TryRead<MsgSetPackage>(bytes) : std::nullopt;
    if (!package) return Read<MsgSet>(bytes);
    const auto plain = KCompress::Decompress(package->type, package->data, package->dataSize, kLargestAnswer);
    if (!plain)
        throw WireError(
            fmt::format("a package of {} bytes can't be unpacked to {}", package->data.size(), package->dataSize.Get()));
    Log("Decompress downstream package Size={} (CompressedSize={}, CompressionRatio={})", plain->size(), package->data.size(),
        double(plain->size()) / double(package->data.size()));
    return Read<MsgSet>(*plain);
}

// Why an attempt has brought no answer; empty if it has. An answer that consists only of a number means that the batch wasn't
// processed. The same bytes are then sent again: different bytes with the same index would get this batch's answer.
std::string FailureOf(const WebRequest& request)
{
    if (!request.IsOk()) return request.Error();
    return Parse<int>(request.Bytes()) ? "only a number" : "";
}
} // namespace

struct KNetworkClient::Batch
{
    int number;
    MessageId first;
    std::int32_t firstIndex;
    std::string bytes; // as sent, and as sent again
    std::string service;
    int monitorId = NetworkMonitor::INVALID_REQ_ID;

    int refusals = 0;               // number of answers that had no number or asked for the batch again
    bool isHeld = false;            // its answers are waiting for their turn
    ErrorCode loss = NETWORK_ERROR; // why the answers are missing
    std::string error;
};

Process KNetworkClient::WaitForRequest()
{
    if (m_stopped || m_queue.messages.empty()) co_return;
    std::string bytes = WriteQueue();
    if (m_queue.messages.empty()) co_return;
    Batch batch = TakeQueue(std::move(bytes));
    const Guard atTheEnd = [&] {
        if (!batch.isHeld && m_open.Lose(batch.number, batch.loss)) m_mustReload = true;
        m_monitor.EndRequest(batch.monitorId);
    };

    WebRequest answer = co_await Post(batch, "");
    bool isAsked = false; // the server has asked for the same batch again
    std::string failure;
    do {
        answer = co_await Repeat(batch, answer, isAsked);
        failure = FailureOf(answer);
        isAsked = failure.empty() && !TakeAnswer(answer, batch);
    } while (isAsked || (!failure.empty() && co_await AskToRetry(batch, failure)));
    if (!failure.empty()) {
        batch.error = failure;
        m_mustReload = true;
    }
    m_order.End(batch.number);

    co_await Until([this] { return m_canProcessResponse; });
    ApplyAnswers();
    if (!batch.error.empty()) onError(batch.first, batch.error);
}

std::string KNetworkClient::WriteQueue()
{
    try {
        return Write(m_queue);
    } catch (const WireError&) {
        // A message that can't be encoded must not stop the others.
        std::erase_if(m_queue.messages, [this](const MsgProto& message) {
            try {
                Write(message);
                return false;
            } catch (const WireError& failure) {
                LogError("{} can't be sent: {}", EnumName(message.header->id), failure.what());
                const auto heard = m_open.Hear(OpenRequests::kQueued, message.header->id, SYSTEM);
                m_mustReload |= heard == OpenRequests::Heard::WasAhead;
                return true;
            }
        });
        return Write(m_queue);
    }
}

KNetworkClient::Batch KNetworkClient::TakeQueue(std::string bytes)
{
    const MessageHeader& first = m_queue.messages.front().header;
    Batch batch{
        .number = m_order.Begin(), .first = first.id, .firstIndex = first.messageIndex, .bytes = Pack(std::move(bytes))};
    m_open.Leave(batch.number);
    if (m_logEnabled)
        for (const MsgProto& message : m_queue.messages)
            Log("Message sent to server: (id {}) {}", message.header->messageIndex.Get(), EnumName(message.header->id));
    const MsgProto* awaited =
        FindIn(m_queue.messages, [this](const MsgProto& message) { return !m_monitor.IsIgnored(message.header->id); });
    batch.monitorId = m_monitor.BeginRequest(awaited ? awaited->header->id : batch.first);
    m_queue.messages.clear();

    const std::string name = EnumName(batch.first); // MSG_..._REQ
    batch.service = name.substr(4, std::max<std::size_t>(name.size(), 8) - 8);
    return batch;
}

Task<WebRequest> KNetworkClient::Post(const Batch& batch, std::string_view retry)
{
    const double begun = Clock::Real();
    m_order.Ask();
    const WebRequest request = co_await Fetch(m_serverAddr, {.headers = m_headers,
                                                             .body = batch.bytes,
                                                             .timeout = kTimeout,
                                                             .largest = std::size_t(std::max(0, kLargestAnswer.Get()))});
    TraceService(batch.service + std::string(retry), request, begun);
    co_return request;
}

// Sends the batch again until there is an answer or no retry is left. If the attempt failed quickly, the server is probably
// down, so the next one waits a little. If it took long, the server is only slow.
Task<WebRequest> KNetworkClient::Repeat(const Batch& batch, WebRequest last, bool isAsked)
{
    double decided = Clock::Real(), elapsed = 0;
    for (int left = kMaxRetryCount; left > 0; --left) {
        const std::string failure = FailureOf(last);
        if (!isAsked && failure.empty()) break;
        const double window = Clock::Real() - decided;
        decided += window;
        elapsed += window;
        if (elapsed > kMaxRetryTimeout) left = 1;
        if (std::exchange(isAsked, false)) {
            // at once
        } else if (window < kMinRetryWindow) {
            LogWarning("Connection failed: {}. Retry in {} seconds...", failure, static_cast<float>(kRetryWindowWait));
            co_await RealSeconds(kRetryWindowWait);
        } else {
            LogWarning("Connection failed: {}. Retrying...", failure);
        }
        last = co_await Post(batch, "_RETRY");
    }
    co_return last;
}

Task<bool> KNetworkClient::AskToRetry(const Batch& batch, std::string error)
{
    LogWarning("[FINAL] Connection failed: {}", error);
    if (!kErrorRetryPrompt) co_return false;
    if (m_retryPrompt.IsDone())
        m_retryPrompt = Notice("NETWORK_ERROR_PROMPT_TITLE", Text("NETWORK_ERROR_PROMPT_MSG", {error}),
                               {.yes = "NETWORK_ERROR_PROMPT_YES", .onTop = true});
    const bool retry = co_await m_retryPrompt;
    if (retry) Log("User choose to retry for network error.");
    co_return retry;
}

// False if the server asks for the same batch again.
bool KNetworkClient::TakeAnswer(const WebRequest& answer, Batch& batch)
{
    CheckAndSetCookie(answer);
    if (answer.Bytes().empty()) {
        LogWarning("The answer to {} is empty", EnumName(batch.first));
        return true;
    }
    try {
        return TakeSet(Unpack(answer.Bytes()), batch);
    } catch (const std::exception& failure) {
        batch.error = fmt::format("Exception in parsing protocol data: {}\nOriginal server response: {} bytes\n"
                                  "First request id:{} index:{} userid:{}",
                                  failure.what(), answer.Bytes().size(), EnumName(batch.first), batch.firstIndex, UserId());
        LogWarning("{}", batch.error);
        RestartFromError(NETWORK_ERROR, failure.what());
        return true;
    }
}

bool KNetworkClient::TakeSet(MsgSet set, Batch& batch)
{
    const std::int32_t index = set.messageIndex;
    if (set.messages.size() == 1 && set.messages.front().header->err == RETRY_REQUIRED) {
        if (++batch.refusals <= kInvalidIndexRetryMax) return false;
        RestartFromError(SYSTEM, "Network Error: RETRY_REQUIRED, retry max count");
    } else if (index == kExpired) {
        ShowSessionExpired();
    } else if (index == kFailed) {
        TakeFailure(set, batch);
    } else if (!m_order.Fits(index)) {
        LogError("The server numbers its answers anew: {} can't be", index);
        ShowSessionExpired();
    } else {
        if (m_logEnabled && set.messages.empty())
            Log("Received empty response (index {})", index);
        else if (m_logEnabled)
            Log("Received {} responses (index {}) The first one is {}", set.messages.size(), index,
                EnumName(set.messages.front().header->id));
        batch.isHeld = m_order.Hold(batch.number, std::move(set));
    }
    return true;
}

// The server has processed nothing of the batch.
void KNetworkClient::TakeFailure(const MsgSet& set, Batch& batch)
{
    const ErrorCode error = set.messages.empty() ? NONE : set.messages.front().header->err.Get();
    LogWarning("The server hasn't carried out the batch of {}: {}", EnumName(batch.first), EnumName(error));
    if (error != NONE) batch.loss = error;
    if (++batch.refusals > kInvalidIndexRetryMax)
        RestartFromError(SYSTEM, "Network Error: -1 index, retry max count");
    else if (set.messages.empty())
        RestartFromError(SYSTEM, "Network Error: -1 index, no message");
    else if (error == EXCEPTION || error == UNKNOWN_EXCEPTION)
        RestartFromError(error, "");
    else if (error != NONE)
        Toast(Localisation::Find(EnumName(error)) ? Text(EnumName(error)) : ErrorText(error), MessageType::Error);
}

void KNetworkClient::ApplyAnswers()
{
    bool hasArrived = false;
    while (auto due = m_order.Next()) {
        hasArrived = true;
        m_mustReload |= due->isAfterGap;
        for (MsgProto& message : due->set.messages) {
            try {
                HandleServerResponse(message, due->batch);
            } catch (...) {
                LogFailure("Exception in message processing: " + EnumName(message.header->id));
            }
        }
        m_open.Finish(due->batch, Clock::Real() + kLateAnswer);
        if (m_logEnabled) Log("Finished processing MsgSet (index {})", due->index);
    }
    if (hasArrived && m_mustReload && !m_isReloading) Reload();
}

// Reloads the player's data. Until it has arrived, the client may show things that the player doesn't have.
Process KNetworkClient::Reload()
{
    constexpr double kLongestPause = 60; // in seconds, between two tries
    double pause = 3;
    m_isReloading = true;
    const Guard atTheEnd = [this] { m_isReloading = false; };
    while (!m_stopped && std::exchange(m_mustReload, false)) {
        if (co_await PlayerMessage::SendPlayerDataReq(-1)) continue;
        co_await RealSeconds(pause);                // real time, because a paused battle stops the game's clock
        pause = std::min(2 * pause, kLongestPause); // each failure is shown to the player
        m_mustReload = true;
    }
}

} // namespace kelmor
