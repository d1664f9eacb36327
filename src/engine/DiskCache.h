#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// A cache on the disk for downloaded files. Fetch uses it if it is given a version or a checksum. Entries are identified by
// file name, version and checksum, not by address, because addresses change daily.
namespace kelmor
{

class DiskCache
{
public:
    static bool IsReady(); // false while the cache is being cleared
    static void Clear();

    struct Key
    {
        std::string folder; // where the entries are stored
        std::string name;
        std::int32_t version = 0;
        std::uint32_t checksum = 0; // 0: any
    };
    static std::string Folder();
    // Returns the path of a valid copy, or an empty string. Deletes damaged copies. May be called in worker threads.
    static std::string Find(const Key& key);
    // Replaces copies of other versions. Returns the path, or an empty string if the file can't be written.
    static std::string Store(const Key& key, std::string_view bytes);
};

} // namespace kelmor
