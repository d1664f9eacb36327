#include "support/HostileRecord.h"

// cmake --build build/dev --target fuzz_records && build/dev/fuzz_records -max_total_time=600
// libFuzzer searches for bytes that break the reader of records. Sometimes it starts again from a valid record.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    kelmor::TryRecord({reinterpret_cast<const char*>(data), size});
    return 0;
}

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t room);

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t room, unsigned seed)
{
    if (seed % 16) return LLVMFuzzerMutate(data, size, room);
    std::mt19937 random(seed);
    return kelmor::RandomRecord(random).copy(reinterpret_cast<char*>(data), room);
}
