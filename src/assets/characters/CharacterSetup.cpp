#include "assets/characters/BakedControllers.h"
#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXParts.h"
#include "config/SceneTools.h"
#include "core/DeviceProbe.h"
#include "engine/Log.h"
#include "engine/Physics.h"
#include "engine/Text.h"

#include <algorithm>
#include <array>

// Adapts a new model to the place where it is shown, and removes parts that aren't needed there.
namespace kelmor
{
namespace
{
constexpr std::array kHelpers{"HUD", "ACH_Target", "ACH_Camera", "ACH_Cast01",
                              CharacterDef::LEADER_MARK_OBJECT_NAME}; // only used in battles
constexpr std::array kHidden{"MSH_ColorDisc"};

void DestroyChildren(Object& model, std::span<const char* const> names)
{
    for (const char* name : names)
        if (Object* child = model.Child(name)) child->DestroyNow();
}

// Searches for "CTL_HC101_Harl_COMBAT", then "CTL_HC101_Harl", then the same for the model of which this one is a variant.
template <class Get>
auto FindRelated(const std::string& name, LoadType type, Get get) -> decltype(get(name))
{
    const std::string suffix = "_" + ToUpper(EnumName(type));
    const auto find = [&](const std::string& base) {
        auto found = base.empty() ? decltype(get(name))() : get(base + suffix);
        return found || base.empty() ? found : get(base);
    };
    if (auto own = find(name)) return own;
    const std::size_t last = name.rfind('_');
    const bool isSkin = last != name.npos && name.compare(last, 2, "_S") == 0;
    if (auto ofSkin = find(isSkin ? name.substr(0, last) : "")) return ofSkin;
    return find(name.ends_with("_L") ? name.substr(0, name.size() - 2) : "");
}

AnimatorControllerPtr FindControllerOf(const CharacterDef& character, const char* prefix)
{
    const std::string name = prefix + character.prefabName.substr(4);
    auto found =
        FindRelated(name, character.loadType, [&](const std::string& asset) { return character.assets->GetController(asset); });
    if (!found) LogWarning("Failed to load {}", name);
    return found;
}

// Returns false if the device doesn't support it.
bool SetupMovement(Object& model, const CharacterDef& character)
{
    const bool isInCity = character.loadType == LoadType::City; // soldiers only stroll there
    if (auto* animator = model.GetBelow<Animator>(true)) {
        if (auto controller = FindControllerOf(character, "CTL_")) animator->SetController(std::move(controller));
        animator->sendsEvents = character.loadType != LoadType::Viewer;
    } else if (auto* adapter = model.GetBelow<MeshAnimatorAdapter>(true)) {
        if (auto config = FindControllerOf(character, "CFG_")) adapter->config = std::move(config);
        adapter->CreateController(!isInCity);
    } else if (auto* player = model.GetBelow<GIAnimationUnified>(true)) {
        if (!DeviceProbe::IsGpuInstancingSupported()) return false;
        if (isInCity)
            player->GetObject().Add<GIAnimatorControllerCity>();
        else
            player->GetObject().Add<GIAnimatorControllerCombat>();
    }
    if (auto* player = model.GetBelow<BakedPlayer>(true); player && !player->eventReciever) player->eventReciever = model;
    return true;
}

// The material of characters. All renderers share it until one of them is changed.
const MaterialPtr& CharacterMaterial()
{
    static const MaterialPtr material = [] {
        const auto made = std::make_shared<Material>();
        made->name = "Character";
        made->shader = "Kelmor/Character (Fast)";
        made->Set(kMainColor, kWhite);
        made->Set(MaterialKey("_Dye"), CharacterDef::PLAYER_TROOP_COLOR);
        made->Set(MaterialKey("_Brightness"), 1.0f);
        made->Set(MaterialKey("_Decay"), 0.0f);
        return made;
    }();
    return material;
}

// The material of statues.
const MaterialPtr& StatueMaterial()
{
    static const MaterialPtr material = [] {
        const auto made = std::make_shared<Material>(*CharacterMaterial());
        made->name = "Statue";
        made->shader = "Kelmor/Character (Statue)";
        made->Set(kMainColor, Color::Hex(0xA9A69C));
        made->Set(MaterialKey("_Cover"), 0.88f);
        return made;
    }();
    return material;
}
} // namespace

void SetupCharacter(Object& model, CharacterDef& character)
{
    const LoadType type = character.loadType;
    const auto renderers = [&] {
        auto found = model.GetAllBelow<Renderer>(true);
        std::erase_if(
            found, [](const Renderer* renderer) { return renderer->GetObject().Tag() != CharacterDef::TAG_CHARACTER_MODEL; });
        return found;
    }();
    for (Renderer* renderer : renderers)
        if (!renderer->SharedMaterial())
            renderer->SetMaterial(type == LoadType::Statue ? StatueMaterial() : CharacterMaterial());
    if (type != LoadType::CampaignStatue) {
        if (!SetupMovement(model, character)) {
            model.DestroyNow();
            return;
        }
        if (type != LoadType::Combat) DestroyChildren(model, kHelpers);
        DestroyChildren(model, kHidden);
    }
    if (type == LoadType::Preview && !renderers.empty()) { // previews can be touched
        auto& box = renderers.front()->GetObject().Add<BoxCollider>();
        box.isTrigger = true;
        box.size = renderers.front()->GetLook().size;
        box.center = {0, box.size.y / 2, 0};
    }
    if (type == LoadType::Statue || type == LoadType::Preview)
        for (StaticFx* part : model.GetAllBelow<StaticFx>(true))
            part->GetObject().SetActive(type == LoadType::Statue ? part->visibleOnStatue : part->visibleOnPreview);
    CharacterDef::OnSetup()(model, type);
}

} // namespace kelmor
