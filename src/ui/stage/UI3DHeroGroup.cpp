#include "ui/stage/UI3DHeroGroup.h"

#include "engine/Geometry.h"
#include "engine/Renderer.h"
#include "engine/ui/UITouch.h"
#include "engine/ui/UITweens.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
constexpr float kRow = 3.6f, kColumn = 3.4f; // closer than in battle: here they are looked at
constexpr float kBeside = 1.35f;             // between two characters
constexpr float kDown = 15;                  // degrees that the eye looks down
constexpr double kFades = 0.5;
constexpr float kLit = 1.45f; // brightness of a touched character
constexpr float kTowerColumn = 4;
constexpr float kTowerShare = 0.5f; // of its height that counts: from afar it looks smaller
} // namespace

Vec3 UI3DHeroGroup::PlaceOf(const HeroInfo& hero) const
{
    if (hero.isTower) return {0, 0, m_hasHeroes ? kTowerColumn * kColumn : 0};
    // A column behind others is shifted if somebody in it would be hidden.
    const auto isCovered = [&](const HeroInfo& one) {
        return one.column == hero.column && std::ranges::any_of(m_heroes, [&](const HeroInfo& other) {
                   return !other.isTower && !other.notShow && other.row == one.row && other.column < one.column;
               });
    };
    const float gap = hero.column % 2 && std::ranges::any_of(m_heroes, isCovered) ? 0.5f : 0;
    const auto row = std::ranges::lower_bound(m_rows, hero.row) - m_rows.begin();
    return {(static_cast<float>(row) + gap) * m_apart, 0, static_cast<float>(hero.column - m_front) * kColumn};
}

void UI3DHeroGroup::Describe(Type<Self>& type)
{
    type.On(OnPress_, &Self::Press);
    type.On(OnDrag_, &Self::Drag);
}

void UI3DHeroGroup::SetModel(std::vector<HeroInfo> heroes)
{
    if (heroes.size() > STAGE_DISPLAY_LIMIT) heroes.resize(STAGE_DISPLAY_LIMIT);
    if (heroes == m_heroes || !MakeScene()) return;
    Press(false);
    m_heroes = std::move(heroes);
    m_hasHeroes = false;
    m_rows.clear();
    float widest = 0;
    for (const HeroInfo& hero : m_heroes) {
        if (hero.isTower || hero.notShow) continue;
        m_front = m_hasHeroes ? std::min(m_front, hero.column) : hero.column;
        m_hasHeroes = true;
        m_rows.push_back(hero.row);
        widest = std::max(widest, CharacterDef::GetInfo(hero.model).boundsX);
    }
    std::ranges::sort(m_rows);
    m_rows.erase(std::ranges::unique(m_rows).begin(), m_rows.end());
    m_apart = std::min(widest + kBeside, kRow);
    while (m_slots.size() < m_heroes.size()) {
        m_slots.emplace_back(Object::Make("hero", &Scene()).Add<ModelSlot>());
        On(m_slots.back()->onShown, &Self::Arrived);
    }
    SetAlpha(0);
    for (std::size_t i = 0; i < m_slots.size(); ++i) {
        const bool isShown = i < m_heroes.size() && !m_heroes[i].notShow;
        m_slots[i]->GetObject().SetActive(isShown);
        if (!isShown) {
            m_slots[i]->Clear();
            continue;
        }
        const HeroInfo& hero = m_heroes[i];
        const CharacterDef::Info& info = CharacterDef::GetInfo(hero.model);
        m_slots[i]->GetObject().SetLocalPosition(PlaceOf(hero));
        m_slots[i]->GetObject().SetLocalRotation(TurnAbout(kUp, 170 + info.viewerRotateAngle));
        m_slots[i]->Show({.model = hero.model,
                          .type = LoadType::Preview,
                          .awakeningType = hero.awakeningType,
                          .side = hero.isEnemy ? CharacterDef::ENEMY_TROOP_COLOR : CharacterDef::PLAYER_TROOP_COLOR});
    }
    Arrived();
}

// Also called for models that don't exist, so that the others don't wait for them.
void UI3DHeroGroup::Arrived()
{
    if (std::ranges::any_of(m_slots, [](const Ref<ModelSlot>& slot) { return slot->IsLoading(); })) return;
    LookAtAll();
    Tweens::Fade(GetObject(), 1, {.seconds = kFades, .name = "Crossfade"});
}

int UI3DHeroGroup::Count() const
{
    return static_cast<int>(std::ranges::count_if(m_slots, [](const Ref<ModelSlot>& slot) { return slot->Model(); }));
}

void UI3DHeroGroup::Press(const bool& isDown)
{
    Light(1);
    m_pressed = nullptr;
    const int who = isDown && UITouch::Current() ? HeroAt(UITouch::Current()->position) : -1;
    if (who >= 0) m_pressed = m_slots[static_cast<std::size_t>(who)]->GetObject();
    Light(kLit);
}

// The selection and its tool-tip follow the finger from hero to hero.
void UI3DHeroGroup::Drag(const Vec2&)
{
    const int who = UITouch::Current() ? HeroAt(UITouch::Current()->position) : -1;
    if (m_pressed == (who < 0 ? nullptr : &m_slots[static_cast<std::size_t>(who)]->GetObject())) return;
    GetObject().Tell(OnPress_, false);
    GetObject().Tell(OnPress_, true);
}

void UI3DHeroGroup::Light(float brightness)
{
    if (!m_pressed) return;
    for (Renderer* renderer : m_pressed->GetAllBelow<Renderer>()) CharacterDef::SetBrightness(*renderer, brightness);
}

// Moves the camera as near as possible while all heroes and the ground below them are visible.
void UI3DHeroGroup::LookAtAll()
{
    float left = 0, right = 0, top = 1, back = 0;
    bool isFirst = true;
    for (std::size_t i = 0; i < m_heroes.size(); ++i) {
        const HeroInfo& hero = m_heroes[i];
        if (hero.notShow) continue;
        const Vec2 reach = m_slots[i]->Model() ? Diorama::ReachOf(*m_slots[i]->Model()) : Vec2(0);
        const CharacterDef::Info& info = CharacterDef::GetInfo(hero.model);
        const Vec3 place = PlaceOf(hero);
        if (StandsBehind(hero)) {
            top = std::max(top, std::max(info.boundsY, reach.y) * kTowerShare);
            continue;
        }
        const float half = std::max(std::max(info.boundsX, info.boundsZ) / 2 + 1.1f, reach.x + 0.2f);
        left = isFirst ? place.x - half : std::min(left, place.x - half);
        right = isFirst ? place.x + half : std::max(right, place.x + half);
        top = std::max(top, std::max(info.boundsY, reach.y) + place.z * 0.16f);
        back = std::max(back, place.z);
        isFirst = false;
    }
    if (!m_ground) m_ground = Object::Make("ground", &Scene()).Add<Renderer>();
    m_ground->GetObject().SetActive(!isFirst); // no ground without characters
    m_ground->GetObject().SetLocalPosition({(left + right) / 2, -0.02f, back / 2});
    const float wide = right - left + 0.6f, deep = back + std::min(5.4f, wide * 0.7f);
    m_ground->SetLook({.form = Renderer::Form::Disc, .size = {wide, 0, deep}, .color = Color::Hex(0x5A6B8C)});

    const float tangent = std::tan(glm::radians(Eye().fieldOfView / 2));
    const float high = std::max(top * 0.62f, top * 0.46f + std::max(0.8f, 0.18f * deep)); // with the ground's edge before them
    const float away = std::max(((right - left) / 2 + 0.4f) / (tangent * Width() / Height()), high / tangent) + 1;
    const Quat look = TurnAbout(kRight, kDown);
    Eye().GetObject().SetLocalRotation(look);
    Eye().GetObject().SetLocalPosition(Vec3((left + right) / 2, top * 0.46f, 0) - look * kForward * away);
    Eye().farthest = away + back + 20;
}

int UI3DHeroGroup::HeroAt(Vec2 pixels) const
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root || m_heroes.empty()) return -1;
    const Vec4 world = root->GetObject().ToWorld() * Vec4(root->FromScreen(pixels), 0, 1);
    const Vec2 finger(glm::inverse(GetObject().ToWorld()) * world);
    // The distance to the part of the model between these shares of its height.
    const auto distance = [&](std::size_t hero, float from, float to) {
        const Vec3 feet = m_slots[hero]->GetObject().Position();
        const Vec3 up = kUp * CharacterDef::GetInfo(m_heroes[hero].model).boundsY;
        const auto seen = [&](float share) { return (Vec2(Eye().WorldToViewport(feet + up * share)) - 0.5f) * Size(); };
        const Vec2 low = seen(from), way = seen(to) - low;
        const float length = glm::dot(way, way);
        const float share = length > 0 ? std::clamp(glm::dot(finger - low, way) / length, 0.0f, 1.0f) : 0;
        return glm::length(low + way * share - finger);
    };
    const auto nearest = [&](float from, float to) {
        int found = -1;
        float least = Width() / 8;
        for (std::size_t i = 0; i < m_heroes.size(); ++i) {
            const float away = m_heroes[i].notShow ? least : distance(i, from, to);
            if (away >= least) continue;
            least = away;
            found = static_cast<int>(i);
        }
        return found;
    };
    const int atMiddle = nearest(0.5f, 0.5f); // in a group, the heads and feet of others are near, too
    return atMiddle >= 0 ? atMiddle : nearest(0, 1);
}

} // namespace kelmor
