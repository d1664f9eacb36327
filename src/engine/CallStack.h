#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// A recorded call stack. Recording is fast; converting it to text is slow.
class CallStack
{
public:
    static CallStack Here();
    bool IsEmpty() const { return m_calls.empty(); }
    // One call per line, the latest first: "Refresh (src/shop/StoreMgr.cpp:40)".
    std::string Text() const;

private:
    std::vector<void*> m_calls;
};

// Exceptions that also derive from this are logged with the place where they were thrown, not where they were caught.
struct Thrown
{
    CallStack stack = CallStack::Here();
    virtual ~Thrown() = default;
};

} // namespace kelmor
