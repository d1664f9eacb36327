#include "assets/characters/CharacterDef.h"

#include "assets/Effects.h"
#include "assets/ResourceMgr.h"
#include "assets/SceneVisualMgr.h"
#include "assets/characters/ColorModifier.h"
#include "config/ObjectCache.h"
#include "config/SceneTools.h"
#include "config/SheetTable.h"
#include "config/Version.h"
#include "core/DeviceProbe.h"
#include "core/GameCore.h"
#include "core/LevelMgr.h"
#include "engine/Find.h"
#include "engine/Text.h"

#include <optional>

namespace kelmor
{

void SetupCharacter(Object& model, CharacterDef& character); // CharacterSetup.cpp

namespace
{
using AssetsPtr = std::shared_ptr<const CharacterAssets>;

struct State
{
    std::optional<ObjectCache<AssetsPtr>> assets; // by bundle
    std::optional<GameObjectCache> models;        // idle models by place and name
    Ref<Object> parking;
    Event<Object&, LoadType> onSetup;
    Event<> onTryUnload;
};
Session<State> s;

const Setting<int> kModelReport{"CharacterObjectCacheReportInterval", 100},
    kAssetReport{"CharacterAssetCacheReportInterval", 20};
const Setting<bool> kCheckUse{"CharacterAssetCacheCheckRefCount", true};

void DescribeCharacter(Columns<CharacterDef::Info>& column)
{
    using Info = CharacterDef::Info;
    column("RIG Name", &Info::name).Needed().Key();
    column("Viewer Camera Offset", &Info::viewerCameraOffset);
    column("Viewer Rotate Angle", &Info::viewerRotateAngle);
    column("Viewer Scale", &Info::viewerScale);
    column("Combat Scale", &Info::combatScale);
    column("TOC Scale", &Info::crusaderScale);
    column("Preview Scale", &Info::previewScale);
    column("Icon Mask Texture", &Info::iconMaskTexture);
    column("Bounds X", &Info::boundsX);
    column("Bounds Y", &Info::boundsY);
    column("Bounds Z", &Info::boundsZ);
    column("Emote FX Pack", &Info::emoteFXPack);
}
const SheetTable<CharacterDef::Info> kCharacters{"Character", &DescribeCharacter};

// An effect that restarts when its object becomes visible again.
class LastingEffect : public Component
{
    PLAIN_COMPONENT(LastingEffect)
    std::string name;

protected:
    void Enabled() override { PlayEffect(name, GetObject()); }
};

GameObjectCache& Models()
{
    if (!s->models) {
        const CacheLimits limits{.size = DeviceProbe::ForMemory("CharacterObjectCacheSize_", 0),
                                 .least = DeviceProbe::ForMemory("CharacterObjectCacheSizeMin_", 5),
                                 .shrinkFactor = DeviceProbe::ForMemory("CharacterObjectCacheSizeShrinkFactor_", 0.5f),
                                 .reportInterval = kModelReport};
        s->models.emplace("CharacterModel", limits, DeviceProbe::ForMemory("CharacterObjectInstanceSize_", 0));
    }
    return *s->models;
}

ObjectCache<AssetsPtr>& Assets()
{
    if (!s->assets) {
        const CacheLimits limits{.size = DeviceProbe::ForMemory("CharacterAssetCacheSize_", 0),
                                 .least = DeviceProbe::ForMemory("CharacterAssetCacheSizeMin_", 5),
                                 .shrinkFactor = DeviceProbe::ForMemory("CharacterAssetCacheSizeShrinkFactor_", 0.5f),
                                 .reportInterval = kAssetReport};
        ObjectCache<AssetsPtr>::MayGo isUnused;
        if (kCheckUse) isUnused = [](const std::string&, const AssetsPtr& assets) { return assets.use_count() == 1; };
        s->assets.emplace(
            "CharacterAsset", limits, [](const std::string&, const AssetsPtr&) { LevelMgr::SetNeedUnloadUnusedAssets(); },
            isUnused);
    }
    return *s->assets;
}

AssetsPtr ReadBundle(const std::string& bundle)
{
    const std::vector<AssetPtr> loaded = ResourceMgr::LoadAll(bundle);
    if (loaded.empty()) return nullptr;
    Log("LoadAllCharacterAssets path={} loadedObjs.Length={}", bundle, loaded.size());
    return std::make_shared<const CharacterAssets>(loaded);
}

Ref<Object> MakeModel(std::string_view model, LoadType type, const std::string& key)
{
    const auto bundle = KUtility::GetCharacterAssetBundleName(model);
    if (!bundle) {
        LogError("Bad rig name \"{}\".", model);
        return {};
    }
    const AssetsPtr assets = Assets().Get(*bundle, &ReadBundle);
    if (!assets) {
        LogError("Failed to load all assets of character assetbundle \"{}\".", *bundle);
        return {};
    }
    const TemplatePtr made = assets->GetModel(model);
    if (!made) {
        LogError("Failed to load rig  \"{}\" from all assets of character assetbundle \"{}\".", model, *bundle);
        return {};
    }
    Object& object = made->CopyInactive();
    object.SetName(key);
    auto& character = object.GetOrAdd<CharacterDef>();
    character.assets = assets;
    character.prefabName = model;
    character.loadType = type;
    character.originalScale = object.LocalScale();
    SetupCharacter(object, character);
    return object.IsDestroying() || !object.IsAlive() ? Ref<Object>() : Ref<Object>(object);
}

float ScaleFor(const CharacterDef::Info& info, LoadType type, bool giaFallback)
{
    static const Setting<float> kFallbackScale{"GpuInstancingFallbackModelScale", 0.65f};
    switch (type) {
    case LoadType::Combat:
        return info.combatScale * (giaFallback ? kFallbackScale : 1);
    case LoadType::Viewer:
    case LoadType::Summoned:
    case LoadType::Statue:
    case LoadType::Icon:
        return info.viewerScale;
    case LoadType::TOC:
        return info.crusaderScale;
    case LoadType::Preview:
        return info.previewScale;
    default:
        return 1;
    }
}
} // namespace

// ---- assets

CharacterAssets::CharacterAssets(const std::vector<AssetPtr>& assets)
{
    for (const AssetPtr& asset : assets) m_assets.insert_or_assign(asset->name, asset);
}

const AssetPtr* CharacterAssets::Find(std::string_view name, std::string_view kind) const
{
    const auto found = m_assets.find(name);
    return found != m_assets.end() && found->second->kind == kind ? &found->second : nullptr;
}

TemplatePtr CharacterAssets::GetModel(std::string_view name) const
{
    const AssetPtr* asset = Find(name, "GameObject");
    if (!asset) return nullptr;
    TemplatePtr& model = m_models[asset->get()];
    if (!model) model = Template::From(*asset);
    return model;
}

// For leaders, whose clips are all played by states. A misspelt one would replace nothing.
static void WarnOfUnplayed(const AnimatorController& controller)
{
    if (!controller.asset->name.starts_with("CTL_")) return;
    std::vector<bool> plays(controller.clips.size());
    for (const auto& layer : controller.layers)
        for (const auto& state : layer.states)
            if (state.clip >= 0) plays[static_cast<std::size_t>(state.clip)] = true;
    for (std::size_t i = 0; i < plays.size(); ++i)
        if (!plays[i])
            LogWarning("{}.controller: no state plays the clip '{}'", controller.asset->name, controller.clips[i].name.Text());
}

AnimatorControllerPtr CharacterAssets::GetController(std::string_view name) const
{
    const AssetPtr* asset = Find(name, kControllerKind);
    if (!asset) return nullptr;
    AnimatorControllerPtr& controller = m_controllers[asset->get()];
    if (!controller) {
        controller = AnimatorController::From(*asset);
        WarnOfUnplayed(*controller);
    }
    return controller;
}

// ---- loading

Ref<Object> CharacterDef::Load(std::string_view model, LoadType type, std::string_view awakeningType, bool giaFallback)
{
    const Ref<Object> object =
        Models().Get(ToCacheKey(model, type), [&](const std::string& key) { return MakeModel(model, type, key); });
    if (!object) return {};
    const auto& character = *object->Get<CharacterDef>();
    object->SetLocalScale(character.originalScale * ScaleFor(GetInfo(model), type, giaFallback));
    SetupAwakening(*object, awakeningType);
    if (type == LoadType::Combat || type == LoadType::City) SceneVisualMgr::LightUp(*object);
    object->SetActive(true);
    return object;
}

void CharacterDef::Unload(Object& model)
{
    static const int kDefaultLayer = LayerNumber("Default");
    if (!s->parking) {
        s->parking = Object::Make("CharacterRoot", GameCore::Exists() ? &GameCore::Instance().GetObject() : nullptr);
        s->parking->KeepOverScenes();
    }
    ColorModifier::Clear(model);
    model.SetLayer(kDefaultLayer);
    SetupAwakening(model, {}); // removes the effect
    model.SetActive(false);
    model.SetParent(s->parking.Get(), Keep::Nothing);
    const std::string key = model.Name();
    if (!Models().Return(key, model)) model.Destroy();
}

void CharacterDef::SetupAwakening(Object& model, std::string_view awakeningType)
{
    constexpr const char* kEffect = "AwakeningFX";
    auto* character = model.Get<CharacterDef>();
    if (!character || character->awakeningType == awakeningType) return;
    if (Object* old = model.Child(kEffect)) old->Destroy();
    character->awakeningType = awakeningType;
    if (awakeningType.empty() || !s_awakeningEffect) return;
    const std::string effect = s_awakeningEffect(awakeningType);
    if (effect.empty()) return;
    Object& place = Object::MakeInactive(kEffect, &model);
    place.Add<LastingEffect>().name = effect;
    place.SetActive(true);
}

// ---- the sheet

void CharacterDef::Init() { kCharacters.Find(""); }

const CharacterDef::Info& CharacterDef::GetInfo(std::string_view model)
{
    static const Info kDefault;
    if (const Info* own = kCharacters.Find(model)) return *own;
    const std::size_t skin = model.rfind("_S");
    const bool isSkin = skin != model.npos && model.find('_', skin + 1) == model.npos;
    const Info* base = isSkin ? kCharacters.Find(model.substr(0, skin)) : nullptr;
    return base ? *base : kDefault;
}

// ---- caches

Event<Object&, LoadType>& CharacterDef::OnSetup() { return s->onSetup; }
Event<>& CharacterDef::OnTryUnload() { return s->onTryUnload; }

std::string CharacterDef::ToCacheKey(std::string_view model, LoadType type)
{
    return fmt::format("{}_{}", EnumName(type), model);
}
bool CharacterDef::IsBundleCached(std::string_view bundle) { return s->assets && s->assets->Has(bundle); }
bool CharacterDef::IsPrefabCached(std::string_view model)
{
    const auto bundle = KUtility::GetCharacterAssetBundleName(model);
    return bundle && IsBundleCached(*bundle);
}

void CharacterDef::RemoveCached(std::string_view model, LoadType type)
{
    if (s->models) s->models->Remove(ToCacheKey(model, type));
}
void CharacterDef::RemoveCached(std::string_view model)
{
    for (int type = 1; type < static_cast<int>(LoadType::Count); ++type) RemoveCached(model, static_cast<LoadType>(type));
}
void CharacterDef::RemoveCachedContains(std::string_view part)
{
    if (s->models) s->models->RemoveAllContains(part);
}
void CharacterDef::ClearCache()
{
    if (s->models) s->models->Clear();
    if (s->assets) s->assets->Clear();
}
void CharacterDef::LockCache() { Assets().SetLocked(true); }
void CharacterDef::UnlockCache() { Assets().SetLocked(false); }

void CharacterDef::ShrinkCache()
{
    Log("CharacterDef.ShrinkCache");
    const bool areFewerModels = s->models && s->models->Shrink(), areFewerAssets = s->assets && s->assets->Shrink();
    if (areFewerModels || areFewerAssets) LevelMgr::SetNeedUnloadUnusedAssets();
}
void CharacterDef::TryUnload()
{
    Log("CharacterDef.TryUnload");
    s->onTryUnload();
}

bool CharacterDef::UseGiaFallback()
{
    static const Setting<bool> kFallback{"GpuInstancingNotSupportedFallbackEnabled", false};
    return !DeviceProbe::IsGpuInstancingSupported() && kFallback;
}

// ---- look

template <class Value>
static void Override(Renderer& renderer, MaterialKey key, const Value& value)
{
    if (const MaterialPtr material = renderer.SharedMaterial(); material && material->Has(key)) renderer.Override(key, value);
}
void CharacterDef::SetColor(Renderer& renderer, const Color& color) { Override(renderer, kMainColor, color); }
void CharacterDef::SetDyeColor(Renderer& renderer, const Color& color)
{
    static const MaterialKey kDye{"_Dye"};
    Override(renderer, kDye, color);
}
void CharacterDef::SetBrightness(Renderer& renderer, float brightness)
{
    static const MaterialKey kBrightness{"_Brightness"};
    Override(renderer, kBrightness, brightness);
}
void CharacterDef::SetDecay(Renderer& renderer, float decay)
{
    static const MaterialKey kDecay{"_Decay"};
    Override(renderer, kDecay, decay);
}
void CharacterDef::SetDyeColor(Object& model, const Color& color)
{
    for (Renderer* renderer : KUtility::FindRenderersWithTagOrSMR(model, TAG_CHARACTER_MODEL)) SetDyeColor(*renderer, color);
}
void CharacterDef::SetBustDyeColor(Object& model, const Color& color)
{
    for (Renderer* renderer : model.GetAllBelow<Renderer>(true)) SetDyeColor(*renderer, color);
}

bool CharacterDef::IsNormalCharacterShader(std::string_view shader)
{
    constexpr std::string_view kShaders[] = {"Kelmor/Character (Fast)", "Kelmor/Character (Blend, Reflective)",
                                             "Kelmor/Character (Blend, Scroll)", "Kelmor/Character (Fast, Distort)"};
    return Contains(kShaders, shader);
}

} // namespace kelmor
