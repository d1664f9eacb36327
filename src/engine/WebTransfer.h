#pragma once

#include "engine/Web.h"

#include <atomic>
#include <chrono>
#include <memory>

// One exchange with a server. Its bytes move on the web's own thread: a hundred answers in one frame, or a secured
// connection being opened, cost the game several milliseconds when it polled them itself.
namespace kelmor
{

struct WebOrder
{
    std::string address;
    FetchOptions options;
};

class WebTransfer : public std::enable_shared_from_this<WebTransfer>
{
public:
    explicit WebTransfer(std::shared_ptr<const WebOrder> order);
    WebTransfer(const WebTransfer&) = delete;
    WebTransfer& operator=(const WebTransfer&) = delete;
    ~WebTransfer();

    void Begin();
    void Drop(); // whatever it does: nobody wants it any more
    bool IsOver() const { return m_over; }
    double Progress() const;
    std::int64_t Received() const { return m_received; }
    // For a step that is faster than real time: it hasn't been silent for so long, nor does it trickle for ever.
    bool IsWorthWaiting(double patience) const;

    // To be read when it is over.
    HeaderTable headers;
    std::string body;
    std::string error;
    int timesSent = 0;

    // Until a transfer has ended since the last call, at most so long.
    static void WaitForAnEnd(double seconds);

private:
    friend class WebThread;
    struct Inside;
    void Start();
    void TakeHeader(std::string_view line);
    void TakeResult(int code);
    void Heard() { m_heard = std::chrono::steady_clock::now(); }

    const std::shared_ptr<const WebOrder> m_order; // curl sends the body from there
    std::unique_ptr<Inside> m_inside;              // touched by the web's thread only
    bool m_headed = false;                         // the headers are complete
    bool m_tooLong = false;
    std::atomic<bool> m_over = false, m_dropped = false;
    std::atomic<std::int64_t> m_received = 0, m_length = 0;
    const std::chrono::steady_clock::time_point m_begun = std::chrono::steady_clock::now();
    std::atomic<std::chrono::steady_clock::time_point> m_heard = m_begun;
};

} // namespace kelmor
