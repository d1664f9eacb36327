#pragma once

#include "engine/Renderer.h"

// A scene with several kinds of light, such as day and evening. Each has an object that contains everything belonging to it,
// for example the sun:
//     Meadows
//         [SceneVisualMgr]
//             sceneVisualSettings: Day, Evening
//         Day
//             [SceneVisualSettings]
//                 ambient: A3B6D2
//             sun
//                 [Light]
//         Evening
// The level "battle/Meadows@Evening" begins with that light, "battle/Meadows" with the default one. To change it later:
//     if (SceneVisualMgr* lights = SceneVisualMgr::Current()) lights->SwitchTo("Evening");
namespace kelmor
{

// One light of a scene: atmosphere, changes to materials, and all objects below it.
class SceneVisualSettings : public Atmosphere
{
    COMPONENT(SceneVisualSettings)

    float brightness = 1; // of all characters
    enum class ValueType
    {
        Float,
        Color
    };
    struct MaterialProperty
    {
        std::string name; // begins with "_"
        ValueType type = ValueType::Float;
        float valueFloat = 0;
        Color valueColor = kBlack;
        using Members = MemberList<&MaterialProperty::name, &MaterialProperty::type, &MaterialProperty::valueFloat,
                                   &MaterialProperty::valueColor>;
    };
    struct MaterialInfo // for the material with the same index in the manager's list
    {
        std::string name;
        std::vector<MaterialProperty> properties;
        using Members = MemberList<&MaterialInfo::name, &MaterialInfo::properties>;
    };
    std::vector<MaterialInfo> materials;
};

class SceneVisualMgr : public Component
{
    COMPONENT(SceneVisualMgr)

    int defaultIndex = 0;
    std::vector<Ref<SceneVisualSettings>> sceneVisualSettings;
    std::vector<Ref<Renderer>> materials; // the scene's renderers whose materials the lights can change

    void SwitchTo(int index);
    void SwitchTo(std::string_view name);
    int CurrentIndex() const { return m_currentIndex; }          // -1: none yet
    static SceneVisualMgr* Current() { return s_current.Get(); } // of the current scene; null if it has only one light

    // Adjusts a character that is added to the scene to the current brightness.
    static void LightUp(Object& model);

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void SetMaterials(const SceneVisualSettings& settings) const;
    int m_currentIndex = -1;
    inline static Ref<SceneVisualMgr> s_current;
};

} // namespace kelmor
