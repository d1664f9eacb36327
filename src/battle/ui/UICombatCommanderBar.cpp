#include "battle/ui/UICombatCommanderBar.h"

#include "assets/Effects.h"
#include "battle/Battle.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/army/Army.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "collection/abilities/AbilityLocalizationParser.h"
#include "collection/awakening/AwakeningMgr.h"
#include "collection/heroes/HeroTables.h"
#include "collection/units/HeroCards.h"
#include "collection/units/UnitTips.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/ButtonMgr.h"
#include "engine/Engine.h"
#include "engine/Template.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITrigger.h"
#include "platform/Sound.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
constexpr float kSpacing = 205, kCardHeight = 200;
constexpr std::size_t kAtFullSize = 5; // more heroes than these are drawn smaller
const Setting<bool> kChessStars{"ShowChessHeroFrameStar", false};

int StarsOnCard(const Army& army)
{
    const BattleModeRow* mode = Battle::Current().mode;
    return kChessStars && mode && mode->mode == proto::BATTLE_MODE_AUTOCHESS ? army.GetHero().info.star : 0;
}
} // namespace

void UIReadyRim::Draw(Canvas& canvas, const Rect& area) const
{
    for (int i = 4; i >= 0; --i) {
        const auto wide = static_cast<float>(i) * 3;
        canvas.Outline(Shape::Box(area.Grown(wide - 2), theme::kButtonRadius + wide),
                       theme::kGold.WithAlpha(i == 0 ? 1 : 0.16f), i == 0 ? 5 : 6);
    }
}

void UIRankFrame::SetColor(const Color& color)
{
    if (std::exchange(m_color, color) != color) Changed();
}

void UIRankFrame::Draw(Canvas& canvas, const Rect& area) const
{
    const Shape edge = Shape::Box(area.Grown(-3), 12);
    canvas.Outline(edge, theme::kNight.WithAlpha(0.6f), 8);
    canvas.Outline(edge, Paint::Down({m_color.Mixed(kWhite, 0.35f), m_color}), 5);
}

void UICombatCommanderBarItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconHero, &Self::iconAbility, &Self::hpBar, &Self::energyGrid, &Self::highlight, &Self::cooldownRoot,
               &Self::labelAbilityName, &Self::iconHero3D, &Self::iconFrame, &Self::starRating, &Self::mask>();
    type.Button<&Self::button>(&Self::Click);
    type.Part<&Self::button>(ShowsTip(&Self::AbilityTip, kLongPress));
}

void UICombatCommanderBarItem::Started() { On(button->GetObject().GetOrAdd<UITrigger>().onClick, &Self::Touch); }

void UICombatCommanderBarItem::SetInfo(Army& army)
{
    m_id = army.ICO_Id;
    button->SetName("CombatHero_" + std::string(army.ICO_HeroId()));
    ButtonMgr::RegisterUI("CombatHeroMask_" + std::string(army.ICO_HeroId()), *mask);
    const Hero& hero = army.GetHero();
    if (const HeroDef* def = HeroTables::GetDef(hero.Id())) {
        iconHero->SetName(HeroTables::GetPortrait(*def, hero.SkinSlot()));
        m_model = HeroTables::GetTorsoModel(*def, hero.SkinSlot());
    }
    m_awakening = AwakeningMgr::GetAwakeningDisplayed(hero.info);
    iconFrame->SetColor(FrameColorOf(hero.info.colorRank, m_awakening));
    const int stars = StarsOnCard(army);
    starRating->GetObject().SetActive(stars > 0);
    starRating->SetStars(stars);
    const AbilityData& ability = army.ActiveAbility().Data();
    iconAbility->SetName(ability.Icon);
    labelAbilityName->SetText(Text(ability.DisplayName));
    energyGrid->SetTotal(static_cast<float>(ability.EnergyCost));
    UpdateEnergy(EnergyMgr::Of(proto::TEAM_FRIEND).CurrentEnergy());
    for (UIWidget* part : std::initializer_list<UIWidget*>{&*iconHero, &*button, &*iconFrame}) part->SetAlpha(1);
    Enter(State::Idle);
}

void UICombatCommanderBarItem::UpdateEnergy(float current)
{
    if (m_state == State::Death) return;
    energyGrid->SetCurrent(current);
    const bool isShort = energyGrid->Current() < energyGrid->Total();
    iconHero->SetGrey(isShort);
    iconAbility->SetGrey(isShort && m_state != State::Casting);
}

UICombatCommanderBarItem::State UICombatCommanderBarItem::Next(Army& army) const
{
    const Ability& ability = army.ActiveAbility();
    if (!army.IsAlive()) return State::Death;
    if (army.ActiveAbilityInProgress() || AbilityQueue::IsQueued(m_id)) return State::Casting;
    if (ability.GetCooldownElapsed() < ability.GetCooldown()) return State::Cooldown;
    return ability.CanBegin() && AbilityQueue::CanTrigger() ? State::Ready : State::Idle;
}

void UICombatCommanderBarItem::Update()
{
    Army* army = CombatObjMgr::GetArmy(m_id);
    if (!army || m_state == State::Death) return;
    hpBar->SetHP(army->Health(), army->ICO_Stats.MaxHp(), army->ICO_Stats.ExtendHp());
    if (const State next = Next(*army); next != m_state) Enter(next);
    if (m_state == State::Ready) {
        m_breath += static_cast<float>(Clock::RealFrame());
        // In steps, because smaller changes are invisible.
        highlight->SetAlpha(std::round((0.75f + 0.25f * std::cos(m_breath * 4)) * 16) / 16);
    }
    if (m_state == State::Cooldown) {
        const Ability& ability = army->ActiveAbility();
        const float left = 1 - ability.GetCooldownElapsed() / std::max(ability.GetCooldown(), 0.01f);
        const int pixels = static_cast<int>(std::clamp(left, 0.0f, 1.0f) * iconHero->Height());
        if (std::exchange(m_rest, pixels) != pixels) cooldownRoot->SetSize({iconHero->Width(), static_cast<float>(pixels)});
    }
}

void UICombatCommanderBarItem::Enter(State state)
{
    const State before = std::exchange(m_state, state);
    const bool isReady = state == State::Ready;
    button->SetClickable(isReady);
    highlight->GetObject().SetActive(isReady);
    cooldownRoot->GetObject().SetActive(state == State::Cooldown);
    labelAbilityName->GetObject().SetActive(state == State::Casting);
    iconAbility->GetObject().SetActive(state != State::Death);
    m_breath = 0;
    m_rest = -1;
    if (isReady && before != state) {
        PlayUISound("combat_ability_ready");
        PlayEffect("fx_ui_abilityready", button->GetObject());
    }
    if (state == State::Casting) {
        iconHero3D->Enter(m_model, m_awakening);
        SendUp(OnHeroCasts_, m_id);
    } else if (before == State::Casting)
        iconHero3D->Leave();
    if (state != State::Death) return;
    hpBar->SetHP(0, 1);
    iconHero->SetAlpha(0.25f);
    button->SetAlpha(0.6f);
    iconFrame->SetAlpha(0.6f);
    iconHero->SetGrey(true);
    energyGrid->SetCurrent(0);
}

// If there is enough energy but the hero can't start the ability, the player is told the reason.
void UICombatCommanderBarItem::Touch()
{
    Army* army = CombatObjMgr::GetArmy(m_id);
    if (!army || m_state != State::Idle || energyGrid->Current() < energyGrid->Total()) return;
    const Ability& ability = army->ActiveAbility();
    if (army->ICO_Stats.IsStunned() || army->ICO_Stats.IsSlienced())
        Toast("COMBAT/CANT_MOVE", MessageType::Normal, 1.5f);
    else if (ability.Data().RequiresTarget && !ability.AiHasTarget)
        Toast("COMBAT/NOBODY_NEAR", MessageType::Normal, 1.5f);
}

void UICombatCommanderBarItem::Click()
{
    PlayUISound("combat_trigger_ability_click");
    if (CombatCameraControl* camera = CombatCameraControl::Instance()) camera->ResumeAutoCenter();
    TriggerCommanderAbility(m_id);
}

// Shown during a long press: the ability with the hero's current strength.
Tip UICombatCommanderBarItem::AbilityTip()
{
    Army* army = CombatObjMgr::GetArmy(m_id);
    if (!army || m_state == State::Casting) return {};
    const Ability& ability = army->ActiveAbility();
    const AbilityData& data = ability.Data();
    UIArmyAbilityInfo info;
    info.ability = {.abilityName = data.DisplayName, .abilityEnergyCost = data.EnergyCost, .abilityIcon = data.Icon};
    info.detail = AbilityLocalizationParser::LocalizeAbilityData(data.Stats1, ability.Level(), &army->ICO_Stats,
                                                                 army->ICO_TroopTacitParam());
    info.isEnergyCost = true;
    return info;
}

// ---- the row

void UICombatCommanderBar::Created() { On(UIRoot::OnScreenResized(), &Self::Fit); }

void UICombatCommanderBar::Preload()
{
    std::vector<Army*> armies;
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == proto::TEAM_FRIEND && army->ICO_ActiveAbility()) armies.push_back(army);
    const TemplatePtr card = FindTemplate("Game/combat_card");
    while (card && m_items.size() < armies.size())
        m_items.emplace_back(*card->Copy(&GetObject()).Get<UICombatCommanderBarItem>());
    m_count = std::min(armies.size(), m_items.size());
    for (std::size_t i = 0; i < m_items.size(); ++i) {
        m_items[i]->GetObject().SetActive(i < m_count);
        if (i < m_count) m_items[i]->SetInfo(*armies[i]);
    }
    Fit();
}

// The size and places of the cards.
void UICombatCommanderBar::Fit()
{
    constexpr float kBeside = 400; // the buttons on the right, and as much on the left
    const UIRoot* root = UIRoot::Above(GetObject());
    const auto count = static_cast<float>(m_count);
    const float room = root && m_count > 0 ? (root->ActiveWidth() - kBeside) / (kSpacing * count) : 1;
    const float size = m_count <= kAtFullSize ? 1.0f : std::min(room, 0.8f);
    for (std::size_t i = 0; i < m_count; ++i) {
        const float place = static_cast<float>(i) - (count - 1) / 2;
        m_items[i]->GetObject().SetLocalScale(Vec3(size));
        m_items[i]->GetObject().SetLocalPosition({place * kSpacing * size, (size - 1) * kCardHeight / 2, 0});
    }
}

void UICombatCommanderBar::OnEnergyChanged(float current)
{
    for (const auto& item : m_items)
        if (item->GetObject().IsActive()) item->UpdateEnergy(current);
}

UICombatCommanderBarItem* UICombatCommanderBar::GetCommanderItem(int army) const
{
    for (const auto& item : m_items)
        if (item->GetObject().IsActive() && item->Id() == army) return item.Get();
    return nullptr;
}

} // namespace kelmor
