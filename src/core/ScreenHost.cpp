#include "core/ScreenHost.h"

namespace kelmor
{
namespace
{
ScreenHost* s_host = nullptr;
}

ScreenHost& ScreenHost::Current()
{
    static ScreenHost nothing;
    return s_host ? *s_host : nothing;
}
void ScreenHost::Use(ScreenHost* host) { s_host = host; }

} // namespace kelmor
