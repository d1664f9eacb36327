#pragma once

#include "engine/Bundle.h"
#include "engine/Process.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Asking a server over http or https, awaited or looked at once a frame:
//     const WebRequest answer = co_await Fetch(address, {.timeout = 10});
//     if (answer.IsOk()) Read(answer.Bytes());
// Certificates are checked. No redirect is followed, no cookie kept and nothing sent again: that is the caller's. Only when a
// kept connection turns out to be closed, the request goes out once more on a new one, and the log tells.
namespace kelmor
{

using HeaderTable = std::map<std::string, std::string>;

struct FormField
{
    std::string name;
    std::string value;
    std::string fileName; // not empty: the value is sent as a file
    std::string type;     // "image/png"
};

struct FetchOptions
{
    HeaderTable headers;
    std::optional<std::string> body = {}; // sent by POST, empty or not
    std::vector<FormField> form = {};     // an upload, by POST
    double timeout = 0;                   // seconds of real time; 0: none
    std::size_t largest = 1 << 30;        // bytes of an answer; a longer one is an error

    // Either of them asks the disk cache first, and checks what arrives.
    std::int32_t version = 0;
    std::uint32_t checksum = 0; // CRC-32 of the file
};

// A handle. The request ends when nobody holds one any more.
class WebRequest
{
public:
    WebRequest() = default; // none: over, with an error

    bool IsDone() const;
    bool IsOk() const { return IsDone() && Error().empty(); }
    double Progress() const;       // 0 to 1; stays 0 while the server doesn't tell the length
    std::int64_t Received() const; // bytes so far
    // Empty while it runs and after success. An answer that is no success (404, a redirect) is an error as well, and
    // can be read all the same.
    const std::string& Error() const;
    const HeaderTable& Headers() const; // names in upper case; the whole status line under "STATUS"
    const std::string& Bytes() const;
    std::string Text() const; // bytes that aren't UTF-8 are replaced
    std::shared_ptr<const Bundle> GetBundle() const;
    const std::string& Address() const;

    // Whoever still waits sees an error. Harmless when it is over.
    void Cancel();

    friend bool operator==(const WebRequest&, const WebRequest&) = default;

    struct Wait;
    Wait operator co_await() const;

private:
    struct State;
    friend class WebLayer;
    explicit WebRequest(std::shared_ptr<State> state) : m_state(std::move(state)) {}
    const Outcome<bool>& Ended() const;
    std::shared_ptr<State> m_state;
};

struct WebRequest::Wait
{
    WebRequest request;
    Outcome<bool>::Wait ended;
    bool await_ready() const noexcept { return false; }
    template <std::derived_from<Waiting> Promise>
    bool await_suspend(std::coroutine_handle<Promise> place)
    {
        return ended.await_suspend(place);
    }
    WebRequest await_resume() const { return request; }
};
inline WebRequest::Wait WebRequest::operator co_await() const { return {*this, {Ended()}}; }

// "file://" reads the files that come with the game, and nothing else.
[[nodiscard]] WebRequest Fetch(std::string address, FetchOptions options = {});

std::string EscapeValue(std::string_view text);      // for a value in a query, or one piece of a path
std::string EscapeAddress(std::string_view text);    // for a whole address: what has a meaning in it stays
std::string AddressForLog(std::string_view address); // without query and credentials, which may be secret

// The practice server tells in this header of an answer how many seconds of stepped time it is to be held back; a drop
// is a very long delay.
inline constexpr std::string_view kPracticeDelayHeader = "PRACTICE-DELAY";

} // namespace kelmor
