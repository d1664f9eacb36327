#pragma once

#include "engine/Renderer.h"

// A scene that can be seen in several lights. Each is an object with whatever belongs to it, such as its sun:
//     Meadows
//         [SceneVisualMgr]
//             sceneVisualSettings: Day, Evening
//         Day
//             [SceneVisualSettings]
//                 ambient: A3B6D2
//             sun
//                 [Light]
//         Evening
// The level "battle/Meadows@Evening" shows it so; without a name it is the default one. Later it is changed by
//     if (SceneVisualMgr* lights = SceneVisualMgr::Current()) lights->SwitchTo("Evening");
namespace kelmor
{

// One light of a scene: its air, what else it changes, and all that lies below its object.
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
    struct MaterialInfo // of the manager's material at the same place in its list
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
    std::vector<Ref<Renderer>> materials; // of the scene: what its settings may change

    void SwitchTo(int index);
    void SwitchTo(std::string_view name);
    int CurrentIndex() const { return m_currentIndex; }          // -1: none yet
    static SceneVisualMgr* Current() { return s_current.Get(); } // of the scene that is shown; null: it has one light only

    // A character comes into the scene that is shown: as bright as its light makes everybody.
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
