#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// The calls that led to a place: cheap to take, slow to put into words.
class CallStack
{
public:
    static CallStack Here();
    bool IsEmpty() const { return m_calls.empty(); }
    // One call a line, the latest first: "Refresh (src/shop/StoreMgr.cpp:40)".
    std::string Text() const;

private:
    std::vector<void*> m_calls;
};

// An exception that also derives from this tells the log where it was thrown, not where it was caught.
struct Thrown
{
    CallStack stack = CallStack::Here();
    virtual ~Thrown() = default;
};

} // namespace kelmor
