#include "engine/Web.h"

#include "engine/Background.h"
#include "engine/DiskCache.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "engine/WebTransfer.h"

#include <algorithm>
#include <filesystem>

namespace kelmor
{
namespace
{
struct Found
{
    std::string file; // path on the disk
    std::string error;
};

// The address may come from a server, so it can only refer to the game's own start-up files.
Found FindStartUpFile(const std::string& address, const std::string& folder, std::uint32_t checksum)
{
    const auto path = std::filesystem::weakly_canonical(ReplaceAll(ReplaceAll(address.substr(7), "%20", " "), "%25", "%"));
    const auto inside = std::filesystem::relative(path, std::filesystem::weakly_canonical(folder));
    if (inside.empty() || *inside.begin() == ".." || !std::filesystem::is_regular_file(path)) return {.error = "no such file"};
    if (checksum != 0 && Checksum(ReadFile(path).value_or("")) != checksum) return {.error = "wrong checksum"};
    return {.file = path};
}
} // namespace

// Manages all requests and updates them each frame.
class WebLayer
{
public:
    using State = WebRequest::State;
    static WebRequest Begin(WebOrder order);
    static void Forget(State& request) { std::erase(Open(), &request); }

private:
    static void Frame();
    static std::vector<State*>& Open()
    {
        static auto* open = new std::vector<State*>; // never destroyed, because static objects may contain requests
        return *open;
    }
};

struct WebRequest::State : std::enable_shared_from_this<State>
{
    const std::shared_ptr<const WebOrder> order;
    const std::string& address = order->address;
    const FetchOptions& options = order->options;
    const double begun = Clock::Real();
    std::shared_ptr<WebTransfer> transfer; // until its answer is processed

    std::string error;
    HeaderTable headers;
    std::shared_ptr<const std::string> bytes;
    std::string file; // for cached files; replaces the bytes
    std::weak_ptr<const Bundle> bundle;
    Resolver<bool> ended;

    explicit State(WebOrder order) : order(std::make_shared<const WebOrder>(std::move(order))) {}
    ~State() { Leave(); }

    bool IsKept() const { return options.version != 0 || options.checksum != 0; }
    DiskCache::Key Key() const
    {
        const std::string path = AddressForLog(address);
        return {DiskCache::Folder(), path.substr(path.rfind('/') + 1), options.version, options.checksum};
    }

    void Begin();
    void BeginTransfer();
    void Step();
    void Store();
    void End(std::string failure);
    void Leave();

    // Runs `work` in a background thread, then `next` in the game thread if the request still exists.
    template <class Work, class Next>
    void Aside(Work work, Next next)
    {
        const auto result = std::make_shared<Found>();
        RunInBackground([work, result] { *result = work(); },
                        [self = weak_from_this(), result, next] {
                            const auto request = self.lock();
                            if (request && request->ended.IsOpen()) next(*request, *result);
                        });
    }
};

WebRequest WebLayer::Begin(WebOrder order)
{
    Engine::AddToFrame(FrameStep::Background, &Frame);
    const auto request = std::make_shared<State>(std::move(order));
    Open().push_back(request.get());
    request->Begin();
    return WebRequest(request);
}

void WebLayer::Frame()
{
    const auto isWorthWaiting = [](const State* request) {
        return request->transfer && request->transfer->IsWorthWaiting(Patience());
    };
    while (Patience() > 0 && std::any_of(Open().begin(), Open().end(), isWorthWaiting)) WebTransfer::WaitForAnEnd(0.05);
    const std::vector<State*> open = Open(); // a copy, because finished requests leave the list
    for (State* request : open) request->Step();
}

void WebRequest::State::Begin()
{
    if (address.starts_with("file://")) {
        Aside([address = address, folder = StreamingFolder(),
               checksum = options.checksum] { return FindStartUpFile(address, folder, checksum); },
              [](State& self, const Found& found) {
                  self.file = found.file;
                  self.End(found.error);
              });
    } else if (IsKept()) {
        Aside([key = Key()] { return Found{DiskCache::Find(key)}; },
              [](State& self, const Found& found) {
                  self.file = found.file;
                  self.file.empty() ? self.BeginTransfer() : self.End("");
              });
    } else {
        BeginTransfer();
    }
}

void WebRequest::State::BeginTransfer()
{
    transfer = std::make_shared<WebTransfer>(order);
    transfer->Begin();
}

void WebRequest::State::Step()
{
    const auto heldBack = [this] {
        const auto delay = transfer->headers.find(std::string(kPracticeDelayHeader));
        return delay != transfer->headers.end() && Clock::Real() < begun + Parse<double>(delay->second).value_or(0);
    };
    if (transfer && transfer->IsOver() && !heldBack()) {
        const auto answer = std::move(transfer);
        if (answer->timesSent > 1) Log("sent again, for the connection had been closed: {}", AddressForLog(address));
        headers = std::move(answer->headers);
        bytes = std::make_shared<const std::string>(std::move(answer->body));
        if (answer->error.empty() && IsKept())
            Store();
        else
            End(answer->error);
    } else if (options.timeout > 0 && Clock::Real() - begun >= options.timeout) {
        End("timeout");
    }
}

void WebRequest::State::Store()
{
    Aside(
        [key = Key(), bytes = bytes]() -> Found {
            if (key.checksum != 0 && Checksum(*bytes) != key.checksum) return {.error = "wrong checksum"};
            return {.file = DiskCache::Store(key, *bytes)};
        },
        [](State& self, const Found& found) {
            self.file = found.file;
            if (!self.file.empty()) self.bytes.reset(); // if the disk is full, keep the bytes instead of failing
            self.End(found.error);
        });
}

void WebRequest::State::End(std::string failure)
{
    error = std::move(failure);
    Leave();
    ended.Resolve(true);
}

void WebRequest::State::Leave()
{
    if (const auto dropped = std::exchange(transfer, nullptr)) dropped->Drop();
    WebLayer::Forget(*this);
}

WebRequest Fetch(std::string address, FetchOptions options)
{
    return WebLayer::Begin({std::move(address), std::move(options)});
}

bool WebRequest::IsDone() const { return !m_state || !m_state->ended.IsOpen(); }

double WebRequest::Progress() const
{
    if (IsDone()) return 1;
    return m_state->transfer && !m_state->transfer->IsOver() ? m_state->transfer->Progress() : 0;
}

std::int64_t WebRequest::Received() const
{
    if (!m_state) return 0;
    if (m_state->transfer) return m_state->transfer->Received();
    return m_state->bytes ? std::ssize(*m_state->bytes) : 0;
}

const std::string& WebRequest::Error() const
{
    static const std::string kNone = "no request";
    return m_state ? m_state->error : kNone;
}

const HeaderTable& WebRequest::Headers() const
{
    static const HeaderTable kNone;
    return m_state ? m_state->headers : kNone;
}

const std::string& WebRequest::Bytes() const
{
    static const std::string kNone;
    if (!m_state || !IsDone()) return kNone;
    if (!m_state->bytes && !m_state->file.empty())
        m_state->bytes = std::make_shared<const std::string>(ReadFile(m_state->file).value_or(""));
    return m_state->bytes ? *m_state->bytes : kNone;
}

std::string WebRequest::Text() const { return CleanUtf8(Bytes()); }

std::shared_ptr<const Bundle> WebRequest::GetBundle() const
{
    if (!IsOk()) return nullptr;
    auto bundle = m_state->bundle.lock();
    if (!bundle) {
        bundle = m_state->bytes ? Bundle::FromBytes(m_state->bytes) : Bundle::Open(m_state->file);
        m_state->bundle = bundle;
    }
    return bundle;
}

const std::string& WebRequest::Address() const
{
    static const std::string kNone;
    return m_state ? m_state->address : kNone;
}

void WebRequest::Cancel()
{
    if (!IsDone()) m_state->End("cancelled");
}

const Outcome<bool>& WebRequest::Ended() const
{
    static const Outcome<bool> kOver;
    return m_state ? m_state->ended.GetOutcome() : kOver;
}

} // namespace kelmor
