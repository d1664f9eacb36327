#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// Assets in one archive: an ordinary zip file, or a folder while they are being worked on. Data, never code.
// An asset is named by its path without the extension, which tells its kind:
//     "icons/sword.png"  is  "icons/sword" of kind "Texture2D"
namespace kelmor
{

struct Asset
{
    std::string name;
    std::string kind;
    std::string extension; // in lower case, with its dot
    std::string bytes;
};
using AssetPtr = std::shared_ptr<const Asset>;

inline constexpr std::string_view kAnyKind = "Object";

class Bundle
{
public:
    // Reads the index only. Null, with a line in the log, if this is no archive.
    static std::shared_ptr<const Bundle> Open(const std::string& path);
    static std::shared_ptr<const Bundle> FromBytes(std::shared_ptr<const std::string> bytes);

    // Null if there is none. As long as somebody holds an asset, everybody gets the same one.
    AssetPtr Load(std::string_view name, std::string_view kind = kAnyKind) const;
    std::vector<AssetPtr> LoadAll() const;
    bool Has(std::string_view name, std::string_view kind = kAnyKind) const;
    std::vector<std::string> Names() const;

    // Closed with its last holder; assets already taken out stay.
    ~Bundle();
    Bundle(const Bundle&) = delete;
    Bundle& operator=(const Bundle&) = delete;

private:
    struct Inside;
    static std::shared_ptr<const Bundle> Of(std::unique_ptr<class Archive> archive);
    explicit Bundle(std::unique_ptr<Inside> inside);
    std::unique_ptr<Inside> m_inside;
};

} // namespace kelmor
