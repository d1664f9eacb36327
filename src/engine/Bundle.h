#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// A set of assets: a zip file, or a folder during development. Bundles contain data, never code. An asset's name is its path
// without the extension; the extension determines its kind:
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
    // Reads only the index. Returns null and logs a warning if this isn't an archive.
    static std::shared_ptr<const Bundle> Open(const std::string& path);
    static std::shared_ptr<const Bundle> FromBytes(std::shared_ptr<const std::string> bytes);

    // Returns null if there is none. While an asset is in use, each call returns the same instance.
    AssetPtr Load(std::string_view name, std::string_view kind = kAnyKind) const;
    std::vector<AssetPtr> LoadAll() const;
    bool Has(std::string_view name, std::string_view kind = kAnyKind) const;
    std::vector<std::string> Names() const;

    // Assets that were loaded remain valid.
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
