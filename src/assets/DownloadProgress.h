#pragma once

#include <algorithm>
#include <string>

namespace kelmor
{

// Measures the download speed in bytes per second, over periods of at least two seconds.
class DownloadSpeed
{
public:
    void Add(double bytes, double now);
    int Recent() const { return m_recent; } // in the last complete period

private:
    double m_begun = 0; // 0: no period has begun
    double m_bytes = 0;
    int m_recent = 0;
};

// Progress of downloading a list of bundles. Sizes are in bytes, as given in the manifest.
struct DownloadProgress
{
    int total = 0, done = 0;
    double totalSize = 0, doneSize = 0;
    double size = 0;     // of the current bundle
    double received = 0; // of the current bundle; never decreases, even if the download restarts
    DownloadSpeed speed{};

    double Share() const { return totalSize < 1 ? 0 : (doneSize + received) / totalSize; }
    void Next(double bytes) { size = bytes, received = 0; }
    void Receive(double share) { received = std::max(received, share * size); }
    void Finish() { ++done, doneSize += size, received = 0; }
};

} // namespace kelmor
