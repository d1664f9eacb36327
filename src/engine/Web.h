#pragma once

#include "engine/Bundle.h"
#include "engine/Process.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Sends HTTP and HTTPS requests. Await the answer, or check it once a frame:
//     const WebRequest answer = co_await Fetch(address, {.timeout = 10});
//     if (answer.IsOk()) Read(answer.Bytes());
// Certificates are checked. The caller has to deal with redirects, cookies and retries. There is one exception: if a reused
// connection turns out to be closed, the request is sent again on a new one, and this is logged.
namespace kelmor
{

using HeaderTable = std::map<std::string, std::string>;

struct FormField
{
    std::string name;
    std::string value;
    std::string fileName; // if not empty, the value is sent as a file
    std::string type;     // "image/png"
};

struct FetchOptions
{
    HeaderTable headers;
    std::optional<std::string> body = {}; // if set, even to "", the request is a POST of type application/octet-stream
    std::vector<FormField> form = {};     // uploaded by POST
    double timeout = 0;                   // in seconds of real time; 0: none
    std::size_t largest = 1 << 30;        // in bytes; a longer answer is an error

    // If one of these is set, the disk cache is searched first, and the received file is checked.
    std::int32_t version = 0;
    std::uint32_t checksum = 0; // CRC-32 of the file
};

// A handle to a request. The request is cancelled when its last handle is destroyed.
class WebRequest
{
public:
    WebRequest() = default; // an empty handle: done, with an error

    bool IsDone() const;
    bool IsOk() const { return IsDone() && Error().empty(); }
    double Progress() const;       // 0 to 1; stays 0 if the server doesn't send the length
    std::int64_t Received() const; // bytes received so far
    // Empty while the request is running and after success. A status such as 404 or a redirect is also an error, but its
    // content can still be read.
    const std::string& Error() const;
    const HeaderTable& Headers() const; // names are in upper case; "STATUS" is the complete status line
    const std::string& Bytes() const;
    std::string Text() const; // invalid UTF-8 is replaced
    std::shared_ptr<const Bundle> GetBundle() const;
    const std::string& Address() const;

    // Processes that are waiting for the answer get an error. Does nothing if the request is done.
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

// Starts a request. "file://" addresses can only read files that come with the game.
[[nodiscard]] WebRequest Fetch(std::string address, FetchOptions options = {});

std::string EscapeValue(std::string_view text);      // for a value in a query or one segment of a path
std::string EscapeAddress(std::string_view text);    // for a complete address; keeps characters that have a meaning in it
std::string AddressForLog(std::string_view address); // without query and credentials, because they may be secret

// With this header the practice server asks the client to delay an answer by some seconds of stepped time. A lost answer is a
// very long delay.
inline constexpr std::string_view kPracticeDelayHeader = "PRACTICE-DELAY";

} // namespace kelmor
