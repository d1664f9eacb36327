#include "battle/army/ArmyModels.h"

#include "assets/characters/CharacterLoader.h"
#include "battle/army/Army.h"
#include "collection/heroes/HeroTables.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Random.h"

#include <cmath>

namespace kelmor
{
namespace
{
constexpr int kSoldiers = 12, kInRow = 4;
constexpr float kLies = 2.5f, kSinks = 1.5f; // seconds
const Name kMove{"Move"}, kMoveStart{"MoveStart"}, kAttack{"AttackDefault"}, kAbility{"Ability01"}, kDie{"Die"};

Vec3 PlaceOf(int soldier)
{
    const float row = static_cast<float>(soldier / kInRow), column = static_cast<float>(soldier % kInRow) - (kInRow - 1) / 2.0f;
    return {column * 1.5f + (Chance(soldier, 1) - 0.5f) * 0.3f, 0, -1.9f - 1.4f * row + (Chance(soldier, 2) - 0.5f) * 0.3f};
}
} // namespace

void ArmyModels::Show(Army& army)
{
    m_army = army;
    m_figures.resize(kSoldiers + 1);
    for (std::size_t i = 1; i < m_figures.size(); ++i) m_figures[i].delay = Chance(static_cast<int>(i), 3) * 0.35f;
    On(army.ICO_OnBasicAbilityFired, &ArmyModels::Strike);
    On(army.ICO_OnActiveAbilityExecuted, &ArmyModels::Cast);
    const Hero& hero = army.GetHero();
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    if (!def) return;
    CharacterLoader::BeginLoad(HeroTables::GetModel(*def, hero.info.star, hero.SkinSlot()), LoadType::Combat,
                               [self = Ref(*this)](const Ref<Object>& model, bool) {
                                   if (self)
                                       self->Place(self->m_figures.front(), model, Vec3(0), 0);
                                   else if (model)
                                       CharacterDef::Unload(*model);
                               });
    if (!def->SoldierPrefab.empty()) LoadSoldiers(def->SoldierPrefab);
}

// With the first one all others are there.
void ArmyModels::LoadSoldiers(const std::string& kind)
{
    CharacterLoader::BeginLoad(kind, LoadType::Combat, [self = Ref(*this), kind](const Ref<Object>& first, bool) {
        if (!first) return;
        if (!self) return CharacterDef::Unload(*first);
        for (int i = 0; i < kSoldiers; ++i)
            self->Place(self->m_figures[static_cast<std::size_t>(i) + 1],
                        i == 0 ? first : CharacterDef::Load(kind, LoadType::Combat), PlaceOf(i), (Chance(i, 4) - 0.5f) * 16);
    });
}

void ArmyModels::Place(Figure& figure, const Ref<Object>& model, const Vec3& place, float turn)
{
    if (!model) return;
    const Vec3 size = model->LocalScale();
    model->SetParent(&GetObject(), Keep::Nothing);
    model->SetLocalScale(size);
    model->SetLocalPosition(place);
    model->SetLocalRotation(TurnAbout(kUp, turn));
    model->SetLayerOfTree(GetObject().Layer());
    CharacterDef::SetDyeColor(*model, m_army->ICO_Team == proto::TEAM_FRIEND ? CharacterDef::PLAYER_TROOP_COLOR
                                                                             : CharacterDef::ENEMY_TROOP_COLOR);
    figure.model = model;
    figure.animator = AnimatorProxy(*model);
    if (m_walks) {
        figure.animator.SetBool(kMove, true);
        figure.animator.SetTrigger(kMoveStart);
    }
}

void ArmyModels::Cast() { m_figures.front().animator.SetTrigger(kAbility); }

void ArmyModels::LateUpdate()
{
    if (!m_army) return;
    const auto seconds = static_cast<float>(Clock::Frame());
    // The soldiers are the health one sees.
    const float share = static_cast<float>(m_army->Health()) / static_cast<float>(std::max(m_army->ICO_Stats.MaxHp(), 1));
    const auto standing = static_cast<std::size_t>(std::ceil(share * kSoldiers));
    for (std::size_t i = 0; i < m_figures.size(); ++i)
        if ((i > standing || !m_army->IsAlive()) && !std::exchange(m_figures[i].isDown, true))
            m_figures[i].animator.SetTrigger(kDie);
    if (const bool walks = m_army->IsAlive() && m_army->IsMoving(); std::exchange(m_walks, walks) != walks)
        for (const Figure& figure : m_figures) {
            figure.animator.SetBool(kMove, walks);
            if (walks) figure.animator.SetTrigger(kMoveStart);
        }
    const float before = m_sinceBlow;
    m_sinceBlow += seconds;
    for (Figure& figure : m_figures) {
        if (!figure.isDown && before <= figure.delay && m_sinceBlow > figure.delay) figure.animator.SetTrigger(kAttack);
        if (figure.isDown) Move(figure, seconds);
    }
}

// Into the ground, after a while.
void ArmyModels::Move(Figure& figure, float seconds)
{
    figure.fallen += seconds;
    if (!figure.model || figure.fallen < kLies) return;
    Vec3 place = figure.model->LocalPosition();
    place.y = (kLies - figure.fallen) / kSinks * 1.5f;
    figure.model->SetLocalPosition(place);
    if (figure.fallen < kLies + kSinks) return;
    CharacterDef::Unload(*figure.model);
    figure.model = {};
    figure.animator = {};
}

void ArmyModels::Destroyed()
{
    if (Engine::IsQuitting()) return;
    for (const Figure& figure : m_figures)
        if (figure.model) CharacterDef::Unload(*figure.model);
}

} // namespace kelmor
