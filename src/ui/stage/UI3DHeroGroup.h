#pragma once

#include "assets/ModelSlot.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

// Several in person, as they stand in battle: rows side by side, columns one behind the other. They appear together, as soon
// as all are there who exist; a finger on somebody lights him up.
//     previewTexture->SetModel({{.model = "RIG_MC001_Wolf", .row = 1}, {.model = "RIG_MC001_Rask", .row = 2, .column = 1}});
//     const int who = previewTexture->HeroAt(finger.position);         his place in that list; below 0: nobody
class UI3DHeroGroup : public UISceneView
{
    COMPONENT(UI3DHeroGroup)
    struct HeroInfo
    {
        std::string model;
        std::string awakeningType{};
        int row = 0, column = 0;
        bool isEnemy = false;
        bool notShow = false;
        bool isTower = false; // stands behind them all, whatever its cell; alone in their place
        bool operator==(const HeroInfo&) const = default;
    };
    static constexpr std::size_t STAGE_DISPLAY_LIMIT = 6; // the first ones
    void SetModel(std::vector<HeroInfo> heroes);
    int HeroAt(Vec2 pixels) const;
    int Count() const; // how many stand there

private:
    bool StandsBehind(const HeroInfo& hero) const { return hero.isTower && m_hasHeroes; }
    Vec3 PlaceOf(const HeroInfo& hero) const;
    void LookAtAll();
    void Arrived();
    void Press(const bool& isDown);
    void Light(float brightness);
    std::vector<HeroInfo> m_heroes;
    bool m_hasHeroes = false; // beside towers
    int m_front = 0;          // the column of the nearest
    std::vector<Ref<ModelSlot>> m_slots;
    Ref<Renderer> m_ground;
    Ref<Object> m_pressed;
};

} // namespace kelmor
