#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// The files inside a zip archive or a folder. What a path in it looks like leads nowhere: paths are compared, never
// opened on the disk.
namespace kelmor
{

class Archive
{
public:
    virtual ~Archive() = default;
    virtual std::vector<std::string> Paths() const = 0; // "icons/sword.png"
    virtual std::optional<std::string> Read(const std::string& path) const = 0;

    // Null, with a line in the log, if there is no such thing. Only a zip's index is read.
    static std::unique_ptr<Archive> Open(const std::string& path);
    static std::unique_ptr<Archive> FromBytes(std::shared_ptr<const std::string> bytes);
};

// A zip of files by path. The same files always give the same bytes.
std::string Pack(const std::map<std::string, std::string>& files);

} // namespace kelmor
