#include "engine/DiskCache.h"

#include "engine/Background.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

#include <atomic>
#include <filesystem>

namespace kelmor
{
namespace
{
namespace fs = std::filesystem;
std::atomic<int> s_clearing = 0;

// An entry's path is "9a1f0c22e7d3b845/12.3735928559": hash of the file's name, version, checksum. Names come from the server,
// so they aren't used as paths.
std::string FolderOf(const DiskCache::Key& key) { return fmt::format("{}/{:016x}", key.folder, NameHash(key.name)); }

struct Entry
{
    std::string path;
    std::int32_t version = 0;
    std::uint32_t checksum = 0;
};

std::vector<Entry> CopiesOf(const DiskCache::Key& key)
{
    std::vector<Entry> copies;
    std::error_code none;
    for (const auto& file : fs::directory_iterator(FolderOf(key), none)) {
        const std::string name = file.path().filename();
        const std::size_t dot = name.find('.');
        if (dot == name.npos) continue;
        const auto version = Parse<std::int32_t>(name.substr(0, dot));
        const auto checksum = Parse<std::uint32_t>(name.substr(dot + 1));
        if (version && checksum) copies.push_back({file.path(), *version, *checksum});
    }
    return copies;
}
} // namespace

std::string DiskCache::Folder() { return Files::Folder() + "/cache"; }
bool DiskCache::IsReady() { return s_clearing == 0; }

void DiskCache::Clear()
{
    ++s_clearing;
    RunInBackground(
        [folder = Folder()] {
            std::error_code none;
            fs::remove_all(folder, none);
            --s_clearing;
        },
        [] {});
}

std::string DiskCache::Find(const Key& key)
{
    for (const Entry& copy : CopiesOf(key)) {
        if (copy.version != key.version || (key.checksum != 0 && copy.checksum != key.checksum)) continue;
        const auto bytes = ReadFile(copy.path);
        if (bytes && Checksum(*bytes) == copy.checksum) return copy.path;
        LogWarning("the cached copy of '{}' is damaged and will be fetched again", key.name);
        fs::remove(copy.path);
    }
    return {};
}

std::string DiskCache::Store(const Key& key, std::string_view bytes)
{
    std::string path = fmt::format("{}/{}.{}", FolderOf(key), key.version, Checksum(bytes));
    if (!ReplaceFile(path, bytes)) return {};
    for (const Entry& copy : CopiesOf(key))
        if (copy.path != path) fs::remove(copy.path);
    return path;
}

} // namespace kelmor
