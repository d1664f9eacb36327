#include "battle/deploy/DeployHeroInfoPanel.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/deploy/DeployAbilities.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatTracker.h"
#include "battle/ui/UIEnergyGrid.h"
#include "collection/abilities/AbilityLocalizationParser.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroTables.h"
#include "config/Configurations.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Theme.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace kelmor
{
using namespace proto;

// ---- one ability

static constexpr float kIcon = 64, kSide = 10, kNameHigh = 33;

TextBlock UIDeploySkillInfoItem::TextOf(const ArmyAbilityRow& ability)
{
    const float width = ability.isSecret ? kWidth - 28 : kWidth - kIcon - 26 - kSide; // a secret one has no icon
    return {ability.text, {.size = theme::kSmallSize, .color = theme::kText}, {{width, 0}, Overflow::GrowHeight}};
}

float UIDeploySkillInfoItem::HeightOf(const ArmyAbilityRow& ability)
{
    constexpr float kLeast = 116; // room for the icon and its energy
    return std::max(kLeast, std::ceil(TextOf(ability).Size().y) + (ability.isSecret ? 28 : kNameHigh + 18));
}

bool UIDeploySkillInfoItem::Show(const ArmyAbilityRow& ability)
{
    m_ability = ability;
    SetSize({kWidth, HeightOf(ability)});
    Changed();
    return true;
}

void UIDeploySkillInfoItem::Draw(Canvas& canvas, const Rect& area) const
{
    constexpr float kEnergy = 12, kLevel = 54;
    canvas.Fill(Shape::Box(area.Grown(-2), 12),
                (m_ability.isHelp ? theme::kGold : theme::kInset).WithAlpha(m_ability.isHelp ? 0.14f : 0.55f));
    if (m_ability.isSecret) return TextOf(m_ability).Draw(canvas, {area.x + 14, area.y + 14});
    const Rect icon{area.x + 12, area.y + 12, kIcon, kIcon};
    if (const TexturePtr picture = Atlas::Default()->Find(m_ability.icon)) picture->Paint(canvas, icon);
    for (int i = 0; i < m_ability.cells; ++i)
        canvas.Fill(
            Shape::Box({icon.x + 2 + static_cast<float>(i) * (kEnergy + 1), icon.Bottom() + 8, kEnergy - 2, kEnergy}, 3),
            Paint::Down({Color::Hex(0x8FD3FF), Color::Hex(0x3F8FE0)}));
    const Rect words{icon.Right() + 14, area.y + 8, area.width - kIcon - 26 - kSide, area.height - 14};
    const TextBlock name(m_ability.name, {.size = 26, .bold = true, .color = theme::kGold},
                         {{words.width - kLevel, 32}, Overflow::Shrink, 1});
    name.Draw(canvas, {words.x, words.y});
    const TextBlock level(std::to_string(m_ability.level), {.size = 26, .bold = true, .color = theme::kText},
                          {{kLevel, 32}, Overflow::Shrink, 1});
    level.Draw(canvas, {words.Right() - level.Size().x, words.y});
    TextOf(m_ability).Draw(canvas, {words.x, words.y + kNameHigh});
}

// ---- the description of an army

static const Setting<bool> kMayChoose{"NewEnableChangeAwakeningAbilityInDeploy", true};
static constexpr float kHead = 262, kMostHigh = 512; // above the list of abilities; the list, which then scrolls

void UIDeployHeroInfoPanel::Created()
{
    back->SetTouchable(true); // touches don't reach the armies behind it
    abilityList->SetRoom({448, kMostHigh});
}

void UIDeployHeroInfoPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::back, &Self::heroItem, &Self::heroName, &Self::profession, &Self::labelPower, &Self::description,
               &Self::abilityList, &Self::awakeningAbility>();
    type.Button<&Self::btnOption>(&Self::Choose);
    type.Text<&Self::btnOption>("AWAKENING/CHOOSE");
    type.On(OnTrialAbilityChange_, &Self::Select);
}

std::vector<ArmyAbilityRow> UIDeployHeroInfoPanel::AbilitiesOf(const Army& army)
{
    std::vector<ArmyAbilityRow> rows;
    const auto add = [&rows](const Ability& ability, const Army& by, bool isHelp, bool isOwn) {
        const AbilityData& data = ability.Data();
        const std::string text = AbilityLocalizationParser::LocalizeAbilityData(data.Stats1, ability.Level(), &by.ICO_Stats,
                                                                                by.ICO_TroopTacitParam());
        if (data.Icon.empty() || text.empty()) return;
        rows.push_back({.icon = data.Icon,
                        .name = UIUtility::GetLocal(Text(data.DisplayName)),
                        .text = text,
                        .level = ability.Level(),
                        .cells = isHelp ? 0 : data.EnergyCost / static_cast<int>(UIEnergyGrid::ENERGY_DIVIDER),
                        .isHelp = isHelp,
                        .isOwn = isOwn});
    };
    for (const DeployAbilities::Help& help : DeployAbilities::HelpFor(army)) add(*help.ability, *help.by, true, false);
    if (const Ability& shot = army.abilities[AS_Default]; army.ICO_IsTower() && shot) add(shot, army, false, true);
    // The active ability first, then the passive ones.
    for (const AbilitySlot slot : {AS_Active, AS_Passive1, AS_Passive2, AS_Passive3, AS_Awaken, AS_Synergy, AS_Profession,
                                   AS_SoloCmd, AS_TeamCmd, AS_HeroEgg})
        if (const Ability& ability = army.abilities[static_cast<std::size_t>(slot)])
            add(ability, army, false, slot <= AS_Passive3);
    return rows;
}

static std::optional<UIBattlePlayerHeroInfo> CardOf(const Hero& hero)
{
    return CreateUIBattlePvePlayerHeroInfo(HeroItemStatus::Common, hero.Id(),
                                           {.level = hero.info.level,
                                            .star = hero.info.star,
                                            .color = hero.info.colorRank,
                                            .skinSlot = hero.SkinSlot(),
                                            .awakeningType = SelectedAwakening(hero.info)});
}

std::vector<UIDeployArmyInfo> UIDeployHeroInfoPanel::GetArmyHeros()
{
    std::vector<UIDeployArmyInfo> armies;
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        const auto card = army->ICO_Team == TEAM_FRIEND ? CardOf(army->GetHero()) : std::nullopt;
        if (!card) continue;
        UIDeployArmyInfo& info = armies.emplace_back(UIDeployArmyInfo{.army = army->ICO_Id, .hero = *card});
        for (const DeployAbilities::Help& help : DeployAbilities::HelpFor(*army))
            info.effects.push_back(help.ability->Data().Icon);
    }
    return armies;
}

// Whether the player only learns an enemy's strength in the fight.
static bool IsSecretBoss(const Army& army)
{
    constexpr std::array kModes{BATTLE_MODE_ALLIANCE_CAMPAIGN, BATTLE_MODE_DAILY_CHALLENGE, BATTLE_MODE_WORLDBOSS,
                                BATTLE_MODE_TEN_HERO};
    return army.ICO_Team == TEAM_ENEMY && (army.IsBoss || army.PartnerType) && Contains(kModes, Battle::Current().mode->mode);
}

void UIDeployHeroInfoPanel::Show(const Army* army)
{
    GetObject().SetActive(army != nullptr);
    if (!army) return;
    const Hero& hero = army->GetHero();
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    if (const auto card = CardOf(hero)) heroItem->Show(*card);
    heroName->SetText(def ? Text(def->DisplayName) : Text());
    profession->SetText(def && !def->Profession.empty() ? Text(def->Profession) : Text());
    const int power = PowerOfArmy(*army);
    const bool isSecret = IsSecretBoss(*army);
    labelPower->SetText(isSecret || power < 1 ? "???" : UIUtility::NumFormat(power));
    const Ability& shot = army->abilities[AS_Default];
    const std::string about = army->ICO_IsTower() && shot ? shot.Data().Description // its values are below
                              : !def                      ? std::string()
                              : def->Preamble.empty()     ? def->Description
                                                          : def->Preamble;
    description->SetText(about.empty() ? Text() : Text(about));
    const bool isOther = std::exchange(m_army, army->ICO_Id) != army->ICO_Id;
    const Battle& battle = Battle::Current();
    btnOption->GetObject().SetActive(
        kMayChoose && army->ICO_Team == TEAM_FRIEND && !battle.isDefence && battle.mode->mode != BATTLE_MODE_TOURNAMENT &&
        hero.info.awakening->awakenings.size() > 1 && Me().Get<HeroMgr>().Find(hero.info.id)); // not those of a hired hero
    if (isOther) awakeningAbility->Close();
    std::vector<ArmyAbilityRow> abilities = AbilitiesOf(*army);
    auto* first = FindIn(abilities, &ArmyAbilityRow::isOwn);
    if (isSecret && battle.mode->mode != BATTLE_MODE_DAILY_CHALLENGE && first) {
        first->isSecret = true;
        std::erase_if(abilities, [](const ArmyAbilityRow& ability) { return ability.isOwn && !ability.isSecret; });
    }
    float rows = 0;
    for (const ArmyAbilityRow& ability : abilities) rows += UIDeploySkillInfoItem::HeightOf(ability) + abilityList->gap;
    back->SetSize({back->Width(), kHead + std::min(rows, kMostHigh) + (abilities.empty() ? 0.0f : 10.0f)});
    abilityList.Show(std::move(abilities), {.keepPlace = !isOther});
}

void UIDeployHeroInfoPanel::Choose()
{
    if (const Army* army = CombatObjMgr::GetArmy(m_army)) awakeningAbility->Show(army->GetHero().info);
}

// The army is created anew with the awakening and selected again.
void UIDeployHeroInfoPanel::Select(const std::string& type)
{
    const Army* before = CombatObjMgr::GetArmy(m_army);
    if (!before) return;
    if (SelectedAwakening(before->GetHero().info) == type) return awakeningAbility->Close();
    const std::string hero = before->GetHero().info.id;
    CombatMgr::Instance().ChangeAwakening(hero, type);
    DeployMgr::onPlaced();
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND && army->ICO_HeroId() == hero) DeployMgr::Current()->SelectArmy(army);
}

// ---- all of them

void UICombatDeployHeroItem::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

bool UICombatDeployHeroItem::Show(const UIDeployArmyInfo& info)
{
    SetTouchable(true);
    m_army = info.army;
    m_effects = info.effects;
    SetInfo(info.hero);
    return true;
}

void UICombatDeployHeroItem::SetChosen(bool isChosen)
{
    if (std::exchange(m_isChosen, isChosen) != isChosen) Changed();
}

void UICombatDeployHeroItem::Draw(Canvas& canvas, const Rect& area) const
{
    constexpr float kEffects = 46;
    const Rect card{area.x + kEffects, area.y, area.width - kEffects, area.height};
    UIBattleHeroItem::Draw(canvas, card);
    if (m_isChosen) canvas.Outline(Shape::Box(card.Grown(-1), 14), theme::kGold, 5);
    const float size = std::min(38.0f, (card.height - 2) / static_cast<float>(std::max<std::size_t>(m_effects.size(), 1)));
    for (float y = card.y + 2; const std::string& effect : m_effects) {
        const Rect disc{area.x + 2, y, size, size};
        canvas.Fill(Shape::Oval(disc), theme::kPanelTop);
        if (const TexturePtr picture = Atlas::Default()->Find(effect)) picture->Paint(canvas, disc.Grown(-2));
        canvas.Outline(Shape::Oval(disc), theme::kGold, 2.5f);
        y += disc.height;
    }
}

} // namespace kelmor
