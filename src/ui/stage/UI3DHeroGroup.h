#pragma once

#include "assets/ModelSlot.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

// Several in person, as they stand in battle: rows side by side, columns one behind the other.
//     previewTexture->SetModel({{.model = "RIG_MC001_Wolf", .row = 1}, {.model = "RIG_MC001_Rask", .row = 2, .column = 1}});
//     const int who = previewTexture->HeroAt(finger.position);         his place in that list; below 0: nobody
class UI3DHeroGroup : public UISceneView
{
    PLAIN_COMPONENT(UI3DHeroGroup)
    struct HeroInfo
    {
        std::string model;
        std::string awakeningType{};
        int row = 0, column = 0;
        bool isEnemy = false;
        bool notShow = false;
        bool operator==(const HeroInfo&) const = default;
    };
    void SetModel(std::vector<HeroInfo> heroes);
    int HeroAt(Vec2 pixels) const;

private:
    void LookAtAll();
    std::vector<HeroInfo> m_heroes;
    std::vector<Ref<ModelSlot>> m_slots;
    Ref<Renderer> m_ground;
};

} // namespace kelmor
