#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Fetched files that are kept: Fetch asks it when it is given a version or a checksum. An entry is known by the file's
// name, version and checksum, not by its address, which changes from day to day.
namespace kelmor
{

class DiskCache
{
public:
    static bool IsReady(); // not while it is being cleared
    static void Clear();

    struct Key
    {
        std::string folder; // where the entries lie
        std::string name;
        std::int32_t version = 0;
        std::uint32_t checksum = 0; // 0: any
    };
    static std::string Folder();
    // For workers. The path of an unharmed copy, or nothing: a damaged one is deleted.
    static std::string Find(const Key& key);
    // Replaces the copies of other versions. The path, or nothing if it can't be written.
    static std::string Store(const Key& key, std::string_view bytes);
};

} // namespace kelmor
