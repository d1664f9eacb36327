#include "support/HostileRecord.h"

#include <gtest/gtest.h>

namespace kelmor
{

TEST(LongRecord, AMillionMutatedMessagesEndInAnErrorOrARecord)
{
    std::mt19937 random(5);
    int unreadable = 0, read = 0;
    for (int i = 0; i < 100'000; ++i) {
        const std::string valid = RandomRecord(random);
        if (!TryRecord(valid)) ++unreadable;
        for (int j = 0; j < 10; ++j) {
            std::string bytes = valid;
            Mutate(bytes, random);
            read += TryRecord(bytes);
        }
    }
    // Some records lack an enumeration whose first value isn't 0. These can be read, but not written.
    EXPECT_LT(unreadable, 10'000);
    EXPECT_GT(read, 100'000);
}

} // namespace kelmor
