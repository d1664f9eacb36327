#pragma once

#include "engine/Web.h"

#include <chrono>
#include <memory>

// One exchange with a server, on curl's multi interface.
namespace kelmor
{

class WebTransfer
{
public:
    // The options must live as long as the transfer.
    WebTransfer(const std::string& address, const FetchOptions& options);
    ~WebTransfer(); // cut off if it still runs
    WebTransfer(const WebTransfer&) = delete;
    WebTransfer& operator=(const WebTransfer&) = delete;

    HeaderTable headers;
    std::string body;
    std::string error;
    bool over = false;
    double Progress() const;
    double SilentFor() const; // real seconds

    // Moves the bytes of all transfers; waits so many milliseconds at most for something to move.
    static void MoveAll(int milliseconds = 0);

private:
    struct Inside;
    void TakeHeader(std::string_view line);
    void End(int code);
    std::unique_ptr<Inside> m_inside;
    bool m_headed = false; // the headers are complete
    std::chrono::steady_clock::time_point m_heard = std::chrono::steady_clock::now();
};

} // namespace kelmor
