#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// Reads the files in a zip archive or a folder. Paths inside a zip are only compared, never opened on the disk, so a malicious
// path does no harm.
namespace kelmor
{

class Archive
{
public:
    virtual ~Archive() = default;
    virtual std::vector<std::string> Paths() const = 0; // "icons/sword.png"
    virtual std::optional<std::string> Read(const std::string& path) const = 0;

    // Returns null and logs a warning if the archive doesn't exist or is invalid. Of a zip, only the index is read.
    static std::unique_ptr<Archive> Open(const std::string& path);
    static std::unique_ptr<Archive> FromBytes(std::shared_ptr<const std::string> bytes);
};

// Creates a zip from files by path. The same files always give the same bytes.
std::string Pack(const std::map<std::string, std::string>& files);

} // namespace kelmor
