#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Stores the game's local files in one data folder.
//     Files::Append(accountId + "_chat_history.json", line);
// Special characters in names, such as slashes, are encoded. So a name, even one from the server, can't refer to a file outside
// the folder.
namespace kelmor
{

class Files
{
public:
    static bool Exists(std::string_view name);
    static std::optional<std::string> Read(std::string_view name);
    // Accepts any kind of line break; ignores an empty last line.
    static std::vector<std::string> ReadLines(std::string_view name);
    static bool Append(std::string_view name, std::string_view line); // adds a line break
    static bool Replace(std::string_view name, std::string_view bytes);
    static bool Delete(std::string_view name);

    // Sets the folders. The key of the secret store has its own folder, so that a copy of the data folder reveals no secret. By
    // default, the user's standard folders for data and settings are used. Cached content is read again, as after a restart.
    static void SetFolders(const std::string& data, const std::string& keys);
    static std::string Folder();
    static std::string KeyFolder();
    static int Opened(); // number of calls to SetFolders; a change means that cached content is outdated
};

// Replaces a file outside the data folder. If the process is killed, the file has either the old or the new content, never a
// mixture. Only this user can read the file. Takes some milliseconds, because it waits for the disk.
bool ReplaceFile(const std::string& path, std::string_view bytes);
std::optional<std::string> ReadFile(const std::string& path);
std::string EncodeFileName(std::string_view name);
std::uint64_t NameHash(std::string_view name);  // the same on all machines
std::uint32_t Checksum(std::string_view bytes); // CRC-32

} // namespace kelmor
