#pragma once

#include "proto/envelope.pb.h"

#include <map>
#include <optional>
#include <set>

namespace kelmor
{

// Puts the server's answer sets in order. The server numbers them from 0, in the order in which it has processed the batches.
// They are applied in that order, even if they arrive in another one.
class AnswerOrder
{
public:
    struct Due
    {
        int batch;
        std::int32_t index;
        bool isAfterGap; // earlier answers have been lost
        proto::MsgSet set;
    };

    int Begin();                                     // a batch is sent; returns its number
    void End(int batch) { m_underWay.erase(batch); } // this batch will bring no more answers
    bool IsWaiting() const { return !m_underWay.empty(); }

    // Counts the sets that the server can have made. If a number is too high, or lower than one already applied, the server has
    // restarted and doesn't know this client any more.
    void Ask() { ++m_asked; } // a batch is sent for the first time or again
    bool Fits(std::int32_t index) const { return index >= m_expected && index < m_asked; }

    // Keeps a set until its turn. False if its turn has passed. Throws if there is already a set with this number.
    bool Hold(int batch, proto::MsgSet set);
    // The next set to apply. While a missing set may still arrive, later ones wait for it.
    std::optional<Due> Next();

private:
    struct Held
    {
        int batch;
        int sentBefore; // number of batches sent before this set arrived; later ones were also processed later
        proto::MsgSet set;
    };
    std::map<std::int32_t, Held> m_held;
    std::set<int> m_underWay;
    int m_batches = 0, m_asked = 0;
    std::int32_t m_expected = 0;
};

} // namespace kelmor
