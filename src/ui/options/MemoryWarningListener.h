#pragma once

#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

// Frees unused cache entries when the device runs short of memory. At most once for each place that the player enters, because
// afterwards there is nothing more to free.
class MemoryWarningListener : public Singleton<MemoryWarningListener>
{
    COMPONENT(MemoryWarningListener)
public:
    static void Init() { Instance(); }
    void HandleWarning(const std::string& text);

private:
    int m_shrunkAt = -1; // number of places loaded at that time
};

} // namespace kelmor
