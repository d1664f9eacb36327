#pragma once

#include "proto/envelope.pb.h"

#include <map>
#include <optional>
#include <set>

namespace kelmor
{

// The server numbers its answer sets from 0, in the order in which it has carried out the batches. They are applied in that
// order, however they arrive.
class AnswerOrder
{
public:
    struct Due
    {
        int batch;
        std::int32_t index;
        bool isAfterGap; // answers before it are lost
        proto::MsgSet set;
    };

    int Begin();                                     // a batch leaves: its number
    void End(int batch) { m_underWay.erase(batch); } // it brings no answer any more

    // No server can have made more sets than it was asked for, or go back in their numbers: one that does has forgotten us.
    void Ask() { ++m_asked; } // a batch is sent, perhaps again
    bool Fits(std::int32_t index) const { return index >= m_expected && index < m_asked; }

    // False for one that has been passed. Throws for a number that is held already.
    bool Hold(int batch, proto::MsgSet set);
    // A set that is missing is waited for while anybody can still bring it.
    std::optional<Due> Next();

private:
    struct Held
    {
        int batch;
        int sentBefore; // the batches that had left when it arrived: whoever left later was carried out later
        proto::MsgSet set;
    };
    std::map<std::int32_t, Held> m_held;
    std::set<int> m_underWay;
    int m_batches = 0, m_asked = 0;
    std::int32_t m_expected = 0;
};

} // namespace kelmor
