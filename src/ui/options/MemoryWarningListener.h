#pragma once

#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

// The device runs short of memory: caches give back what nobody uses now. Once for each place that the player enters; until
// then there is nothing more to give.
class MemoryWarningListener : public Singleton<MemoryWarningListener>
{
    COMPONENT(MemoryWarningListener)
public:
    static void Init() { Instance(); }
    void HandleWarning(const std::string& text);

private:
    int m_shrunkAt = -1; // that many loads of places had begun
};

} // namespace kelmor
