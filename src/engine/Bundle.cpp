#include "engine/Bundle.h"

#include "engine/Archive.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace kelmor
{
namespace
{
std::string KindOf(const std::string& extension)
{
    static const std::map<std::string_view, const char*> kinds{
        {".png", "Texture2D"},       {".jpg", "Texture2D"},
        {".ogg", "AudioClip"},       {".wav", "AudioClip"},
        {".flac", "AudioClip"},      {".mp3", "AudioClip"},
        {".template", "GameObject"}, {".scene", "Scene"},
        {".material", "Material"},   {".controller", "AnimatorOverrideController"},
        {".tree", "BehaviorTree"},
    };
    const auto kind = kinds.find(extension);
    return kind == kinds.end() ? "TextAsset" : kind->second;
}
} // namespace

struct Bundle::Inside
{
    struct Entry
    {
        std::string name, kind, extension, path;
        std::weak_ptr<const Asset> asset;
    };
    std::unique_ptr<Archive> archive;
    std::vector<Entry> entries; // sorted by name
    std::mutex lock;

    explicit Inside(std::unique_ptr<Archive> from) : archive(std::move(from))
    {
        for (std::string& path : archive->Paths()) {
            const std::size_t file = path.rfind('/') + 1; // 0 without a folder
            const std::size_t dot = path.rfind('.');
            const bool extended = dot != std::string::npos && dot > file;
            const std::string extension = extended ? ToLower(path.substr(dot)) : "";
            entries.push_back({path.substr(0, extended ? dot : path.size()), KindOf(extension), extension, path, {}});
        }
        std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.path < b.path; });
        std::stable_sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
    }

    Entry* Find(std::string_view name, std::string_view kind)
    {
        auto entry = std::lower_bound(entries.begin(), entries.end(), name,
                                      [](const Entry& entry, std::string_view name) { return entry.name < name; });
        for (; entry != entries.end() && entry->name == name; ++entry)
            if (kind == kAnyKind || kind == entry->kind) return &*entry;
        return nullptr;
    }

    AssetPtr Take(Entry& entry)
    {
        const std::lock_guard guard(lock);
        if (AssetPtr held = entry.asset.lock()) return held;
        auto bytes = archive->Read(entry.path);
        if (!bytes) {
            LogError("the asset '{}' is damaged", entry.path);
            return nullptr;
        }
        const AssetPtr asset(new Asset{entry.name, entry.kind, entry.extension, std::move(*bytes)});
        entry.asset = asset;
        return asset;
    }
};

Bundle::Bundle(std::unique_ptr<Inside> inside) : m_inside(std::move(inside)) {}
Bundle::~Bundle() = default;

std::shared_ptr<const Bundle> Bundle::Of(std::unique_ptr<Archive> archive)
{
    if (!archive) return nullptr;
    return std::shared_ptr<const Bundle>(new Bundle(std::make_unique<Inside>(std::move(archive))));
}
std::shared_ptr<const Bundle> Bundle::Open(const std::string& path) { return Of(Archive::Open(path)); }
std::shared_ptr<const Bundle> Bundle::FromBytes(std::shared_ptr<const std::string> bytes)
{
    return Of(Archive::FromBytes(std::move(bytes)));
}

AssetPtr Bundle::Load(std::string_view name, std::string_view kind) const
{
    Inside::Entry* entry = m_inside->Find(name, kind);
    return entry ? m_inside->Take(*entry) : nullptr;
}

std::vector<AssetPtr> Bundle::LoadAll() const
{
    std::vector<AssetPtr> assets;
    for (Inside::Entry& entry : m_inside->entries)
        if (AssetPtr asset = m_inside->Take(entry)) assets.push_back(std::move(asset));
    return assets;
}

bool Bundle::Has(std::string_view name, std::string_view kind) const { return m_inside->Find(name, kind) != nullptr; }

std::vector<std::string> Bundle::Names() const
{
    std::vector<std::string> names;
    for (const Inside::Entry& entry : m_inside->entries) names.push_back(entry.name);
    return names;
}

} // namespace kelmor
