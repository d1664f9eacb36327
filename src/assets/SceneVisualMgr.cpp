#include "assets/SceneVisualMgr.h"

#include "assets/characters/CharacterDef.h"
#include "core/LevelMgr.h"
#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{

void SceneVisualSettings::Describe(Type<Self>& type) { type.Fields<&Self::brightness, &Self::materials>(); }

void SceneVisualMgr::Describe(Type<Self>& type)
{
    type.Fields<&Self::defaultIndex, &Self::sceneVisualSettings, &Self::materials>();
}

void SceneVisualMgr::Enabled()
{
    s_current = this;
    const std::string wished = LevelMgr::Exists() ? LevelMgr::Instance().LoadingSettingName() : "";
    wished.empty() ? SwitchTo(defaultIndex) : SwitchTo(wished);
}

void SceneVisualMgr::Disabled()
{
    if (s_current == this) s_current = nullptr;
}

void SceneVisualMgr::SwitchTo(std::string_view name)
{
    const auto found = std::ranges::find_if(sceneVisualSettings, [name](const Ref<SceneVisualSettings>& settings) {
        return settings && settings->GetObject().Name() == name;
    });
    if (found == sceneVisualSettings.end()) return LogWarning("SceneVisualSettings not found \"{}\"", name);
    SwitchTo(static_cast<int>(found - sceneVisualSettings.begin()));
}

void SceneVisualMgr::SwitchTo(int index)
{
    if (index < 0 || index >= static_cast<int>(sceneVisualSettings.size()))
        return LogWarning("Invalid scene visual settings index {}", index);
    const Ref<SceneVisualSettings> chosen = sceneVisualSettings[static_cast<std::size_t>(index)];
    if (!chosen) return LogWarning("Scene visual settings is null at index={}", index);
    m_currentIndex = index;
    // First deactivate the others, so that their atmospheres don't overlap with the new one.
    for (const Ref<SceneVisualSettings>& other : sceneVisualSettings)
        if (other && other != chosen) other->GetObject().SetActive(false);
    chosen->GetObject().SetActive(true);
    SetMaterials(*chosen);
    Log("Scene visual settings loaded \"{}\".", chosen->GetObject().Name());
}

void SceneVisualMgr::SetMaterials(const SceneVisualSettings& settings) const
{
    if (materials.empty() || settings.materials.empty()) return;
    if (materials.size() != settings.materials.size())
        LogWarning("[{}] possible error when load: number of material({}) does not match number of settings({}).",
                   SceneVisualSettings::TypeName(), materials.size(), settings.materials.size());
    for (std::size_t i = 0; i < std::min(materials.size(), settings.materials.size()); ++i)
        for (const SceneVisualSettings::MaterialProperty& property : settings.materials[i].properties) {
            if (!materials[i]) continue;
            const MaterialKey key(property.name);
            if (property.type == SceneVisualSettings::ValueType::Color)
                materials[i]->Override(key, property.valueColor);
            else
                materials[i]->Override(key, property.valueFloat);
        }
}

void SceneVisualMgr::LightUp(Object& model)
{
    const bool isLit = s_current && s_current->m_currentIndex >= 0;
    const auto* settings =
        isLit ? s_current->sceneVisualSettings[static_cast<std::size_t>(s_current->m_currentIndex)].Get() : nullptr;
    const float brightness = settings ? settings->brightness : 1;
    for (Renderer* renderer : model.GetAllBelow<Renderer>(true))
        if (renderer->GetObject().Tag() == CharacterDef::TAG_CHARACTER_MODEL)
            CharacterDef::SetBrightness(*renderer, brightness);
}

} // namespace kelmor
