#pragma once

#include <string>

namespace kelmor
{

// Work that takes a while, as the loading screen shows it.
class ITask
{
public:
    virtual ~ITask() = default;
    virtual bool TaskHasProgress() const = 0; // now
    virtual float TaskProgress() const = 0;   // 0 to 1
    virtual std::string TaskDescription() const = 0;
};

} // namespace kelmor
