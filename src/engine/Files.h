#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the game keeps on this device, below one data folder.
//     Files::Append(accountId + "_chat_history.json", line);
// A name is only a name: whatever else stands in it (a slash, a server's "..") is encoded, so none leads out.
namespace kelmor
{

class Files
{
public:
    static bool Exists(std::string_view name);
    static std::optional<std::string> Read(std::string_view name);
    static std::vector<std::string> ReadLines(std::string_view name); // any line break; a last empty line doesn't count
    static bool Append(std::string_view name, std::string_view line); // adds the line break
    static bool Replace(std::string_view name, std::string_view bytes);
    static bool Delete(std::string_view name);

    // The key of the protected store lies in a folder of its own, so that a copy of the data alone tells no secret.
    // Without this call the user's own folders for data and settings are used. What was kept in memory is read anew,
    // as after a restart.
    static void SetFolders(const std::string& data, const std::string& keys);
    static std::string Folder();
    static std::string KeyFolder();
    static int Opened(); // how often SetFolders was called, for whoever keeps something in memory
};

// For files elsewhere, by path. A kill at any moment leaves the old or the new content, never half of it.
// Readable by this user only. Waits for the disk, some milliseconds.
bool ReplaceFile(const std::string& path, std::string_view bytes);
std::optional<std::string> ReadFile(const std::string& path);
std::string EncodeFileName(std::string_view name);
std::uint64_t NameHash(std::string_view name);  // the same on every machine
std::uint32_t Checksum(std::string_view bytes); // CRC-32

} // namespace kelmor
