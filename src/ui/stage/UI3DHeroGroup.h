#pragma once

#include "assets/ModelSlot.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

// Shows the models of a team in battle positions: rows side by side, columns behind each other. They appear together once all
// have been loaded. Touching a character highlights it.
//     previewTexture->SetModel({{.model = "RIG_MC001_Wolf", .row = 1}, {.model = "RIG_MC001_Rask", .row = 2, .column = 1}});
//     const int index = previewTexture->HeroAt(finger.position);         the index in that list; negative: none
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
        bool isTower = false; // placed behind the heroes, whatever its cell; in their place if there are none
        bool operator==(const HeroInfo&) const = default;
    };
    static constexpr std::size_t STAGE_DISPLAY_LIMIT = 6; // further characters aren't shown
    void SetModel(std::vector<HeroInfo> heroes);
    int HeroAt(Vec2 pixels) const;
    int Count() const; // number of characters shown

private:
    bool StandsBehind(const HeroInfo& hero) const { return hero.isTower && m_hasHeroes; }
    Vec3 PlaceOf(const HeroInfo& hero) const;
    void LookAtAll();
    void Arrived();
    void Press(const bool& isDown);
    void Drag(const Vec2&);
    void Light(float brightness);
    std::vector<HeroInfo> m_heroes;
    bool m_hasHeroes = false; // whether there are any besides towers
    int m_front = 0;          // the front column
    std::vector<int> m_rows;  // occupied rows, in ascending order; empty rows take no room
    float m_apart = 0;        // distance between rows; small characters stand closer
    std::vector<Ref<ModelSlot>> m_slots;
    Ref<Renderer> m_ground;
    Ref<Object> m_pressed;
};

} // namespace kelmor
