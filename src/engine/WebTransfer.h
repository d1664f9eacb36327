#pragma once

#include "engine/Web.h"

#include <atomic>
#include <chrono>
#include <memory>

// One HTTP exchange. It runs in a separate thread, because receiving a hundred answers or opening a secure connection would
// cost the game thread several milliseconds.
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
    void Drop(); // cancels the transfer in any state
    bool IsOver() const { return m_over; }
    double Progress() const;
    std::int64_t Received() const { return m_received; }
    // For programs that step faster than real time: false if the transfer has made no progress for `patience` seconds, or takes
    // far too long.
    bool IsWorthWaiting(double patience) const;

    // Read these only when the transfer is done.
    HeaderTable headers;
    std::string body;
    std::string error;
    int timesSent = 0;

    // Waits until a transfer has ended since the last call, but at most for this time.
    static void WaitForAnEnd(double seconds);

private:
    friend class WebThread;
    struct Inside;
    void Start();
    void TakeHeader(std::string_view line);
    void TakeResult(int code);
    void Heard() { m_heard = std::chrono::steady_clock::now(); }

    const std::shared_ptr<const WebOrder> m_order; // curl reads the body from here
    std::unique_ptr<Inside> m_inside;              // only used by the web thread
    bool m_headed = false;                         // all headers have arrived
    bool m_tooLong = false;
    std::atomic<bool> m_over = false, m_dropped = false;
    std::atomic<std::int64_t> m_received = 0, m_length = 0;
    const std::chrono::steady_clock::time_point m_begun = std::chrono::steady_clock::now();
    std::atomic<std::chrono::steady_clock::time_point> m_heard = m_begun;
};

} // namespace kelmor
