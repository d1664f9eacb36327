#include "assets/DownloadProgress.h"

#include "engine/Numbers.h"

namespace kelmor
{

void DownloadSpeed::Add(double bytes, double now)
{
    constexpr double kWindow = 2;
    if (m_begun > 0) {
        m_bytes += std::max(bytes, 0.0);
        if (now - m_begun < kWindow) return;
        m_recent = Round(m_bytes / (now - m_begun));
    }
    m_begun = now;
    m_bytes = 0;
}

} // namespace kelmor
