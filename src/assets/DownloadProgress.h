#pragma once

#include <algorithm>
#include <string>

namespace kelmor
{

// Bytes per second, measured over windows of two seconds at least.
class DownloadSpeed
{
public:
    void Add(double bytes, double now);
    int Recent() const { return m_recent; } // of the last whole window

private:
    double m_begun = 0; // 0: no window yet
    double m_bytes = 0;
    int m_recent = 0;
};

// How far a list of bundles has come. Sizes are bytes, as the manifest tells them.
struct DownloadProgress
{
    int total = 0, done = 0;
    double totalSize = 0, doneSize = 0;
    double size = 0;     // of the bundle under way
    double received = 0; // of it; never goes back, not even with another try
    DownloadSpeed speed{};

    double Share() const { return totalSize < 1 ? 0 : (doneSize + received) / totalSize; }
    void Next(double bytes) { size = bytes, received = 0; }
    void Receive(double share) { received = std::max(received, share * size); }
    void Finish() { ++done, doneSize += size, received = 0; }
};

} // namespace kelmor
