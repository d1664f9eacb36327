#pragma once

#include <string>

namespace kelmor
{

// A long task whose progress the loading screen shows.
class ITask
{
public:
    virtual ~ITask() = default;
    virtual bool TaskHasProgress() const = 0; // whether it is running
    virtual float TaskProgress() const = 0;   // 0 to 1
    virtual std::string TaskDescription() const = 0;
};

} // namespace kelmor
