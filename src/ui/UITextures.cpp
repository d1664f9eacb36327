#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "config/ObjectCache.h"
#include "config/Session.h"
#include "core/DeviceProbe.h"
#include "core/LevelMgr.h"
#include "engine/Log.h"
#include "engine/Material.h"
#include "engine/Resources.h"
#include "ui/UIUtility.h"

#include <array>

// Loads pictures that are part of the game or in asset bundles.
namespace kelmor::UIUtility
{
namespace
{
constexpr const char* kKind = "Texture2D";
constexpr const char* kUsualBundle = "icons"; // of pictures that no sheet names

const Setting<int> kReportInterval{"TextureCacheReportInterval", 100};

using Textures = ObjectCache<TexturePtr>;
struct State
{
    // Textures dropped from the cache remain valid for their users.
    Textures textures{"UITexture",
                      {.size = DeviceProbe::ForMemory("TextureCacheSize_", 64),
                       .least = DeviceProbe::ForMemory("TextureCacheSizeMin_", 20),
                       .shrinkFactor = DeviceProbe::ForMemory("TextureCacheSizeShrinkFactor_", 0.5f),
                       .reportInterval = kReportInterval},
                      [](const std::string&, const TexturePtr&) { LevelMgr::SetNeedUnloadUnusedAssets(); }};
};
Session<State> s;

TexturePtr BuiltIn(const std::string& path) { return Texture::From(LoadResource("pictures/" + path, kKind)); }

std::string BundleOf(const std::string& path)
{
    const AssetInfo* info = ResourceMgr::GetAssetInfo(path, kKind);
    return info ? info->bundle : kUsualBundle;
}

Textures::CacheEntry Load(const std::string& path)
{
    Textures::CacheEntry entry;
    const AssetInfo* info = ResourceMgr::GetAssetInfo(path, kKind);
    entry.bundle = BundleOf(path);
    entry.obj = BuiltIn(path);
    if (entry.obj) return entry;
    entry.obj = Texture::From(ResourceMgr::Load(entry.bundle, path, kKind, info != nullptr, &entry.isPlaceholder));
    if (entry.obj || !info) return entry;
    const AssetInfo* usual = ResourceMgr::GetAssetInfo("default", "ICON_DEFAULT", kKind);
    if (!usual || usual->placeholderBundle.empty()) return entry;
    entry.isPlaceholder = true;
    entry.obj = Texture::From(ResourceMgr::Load(usual->placeholderBundle, usual->placeholderName, kKind));
    return entry;
}

// Missing pictures aren't cached and are searched again at the next call. A placeholder is dropped once its bundle has been
// loaded.
Textures::CacheEntry Find(const std::string& path)
{
    const Textures::CacheEntry* known = s->textures.TryGet(path);
    if (known && known->isPlaceholder && ResourceMgr::GetLoadedAssetBundle(known->bundle)) {
        s->textures.Remove(path);
        known = nullptr;
    }
    return known ? *known : s->textures.GetEntry(path, Load);
}

void LookAgain(const std::string& bundle)
{
    Atlas::Default()->LookAgain([&bundle](const std::string& name) { return BundleOf(name) == bundle; });
}

// Waits for the bundle of a texture widget's picture. Only the latest request counts.
class UITexturePlaceholder : public Component
{
    PLAIN_COMPONENT(UITexturePlaceholder)
    void Wait(const std::string& path, const std::string& defaultPath, const std::string& bundle)
    {
        if (!bundle.empty() && bundle != m_bundle) ResourceMgr::Prioritize(bundle);
        m_path = path;
        m_defaultPath = defaultPath;
        m_bundle = bundle;
    }

protected:
    void Created() override { On(ResourceMgr::OnProgressChanged, &Self::BundleArrived); }

private:
    void BundleArrived(const std::string& bundle)
    {
        if (m_path.empty() || bundle != m_bundle) return;
        s->textures.Remove(m_path);
        if (auto* texture = GetObject().Get<UITexture>()) SetTexture(*texture, std::string(m_path), std::string(m_defaultPath));
    }
    std::string m_path, m_defaultPath, m_bundle;
};
} // namespace

TexturePtr GetUITexture(const std::string& path) { return path.empty() ? nullptr : Find(path).obj; }

void FillAtlas()
{
    Atlas::Default()->LookElsewhere([](const std::string& name) -> TexturePtr {
        if (TexturePtr own = BuiltIn(name)) return own;
        if (const std::string bundle = BundleOf(name); !ResourceMgr::CanLoad(bundle)) {
            ResourceMgr::Prioritize(bundle);
            return nullptr;
        }
        const Textures::CacheEntry found = Find(name);
        return found.isPlaceholder ? nullptr : found.obj;
    });
    ResourceMgr::OnProgressChanged.Add(&LookAgain);
}

bool SetTexture(UITexture& widget, const std::string& path, const std::string& defaultPath)
{
    const Textures::CacheEntry found = path.empty() ? Textures::CacheEntry() : Find(path);
    const bool isLate = !path.empty() && (!found.obj || found.isPlaceholder);
    if (isLate)
        widget.GetObject().GetOrAdd<UITexturePlaceholder>().Wait(path, defaultPath, found.bundle);
    else if (auto* waiting = widget.GetObject().Get<UITexturePlaceholder>())
        waiting->Wait({}, {}, {});
    TexturePtr shown = found.obj ? found.obj : GetUITexture(defaultPath);
    if (!shown) shown = Atlas::Default()->Find(path);
    if (shown) widget.SetTexture(shown);
    return found.obj != nullptr;
}

void SetIconGray(UITexture& icon, int gray)
{
    static const std::array<MaterialPtr, 3> s_materials = [] {
        const auto make = [](const char* name, float greyness, const Color& color) {
            auto material = std::make_shared<Material>();
            material->name = name;
            material->Set(MaterialKey("_Grey"), greyness);
            material->Set(kMainColor, color);
            return material;
        };
        return std::array<MaterialPtr, 3>{make("MatIconNormal", 0, kWhite), make("MatIconDesaturated", 1, kWhite),
                                          make("MatIconGray", 1, Color::Hex(0x9A9A9A))};
    }();
    if (gray >= 0 && static_cast<std::size_t>(gray) < s_materials.size())
        icon.SetMaterial(s_materials[static_cast<std::size_t>(gray)]);
}

void ShrinkCache()
{
    Log("UIUtility.ShrinkCache");
    if (s->textures.Shrink()) LevelMgr::SetNeedUnloadUnusedAssets();
}

} // namespace kelmor::UIUtility
