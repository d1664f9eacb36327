#include "collection/heroscreen/AbilityPanel.h"

#include "core/Ask.h"
#include "engine/Find.h"
#include "engine/Tween.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "ui/ButtonHabits.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// ---- one of them

UIHeroAbilityPanelItem::UIHeroAbilityPanelItem()
{
    SetSize({424, 144});
    SetTouchable(true);
}

void UIHeroAbilityPanelItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelName, &Self::labelLevel, &Self::labelStats, &Self::labelUnlockInfo, &Self::labelCost>();
    type.Button<&Self::buttonUpgrade>(&Self::Upgrade);
    type.Part<&Self::buttonUpgrade>(RepeatsWhileHeld);
    type.On(OnClick_, &Self::Press);
}

bool UIHeroAbilityPanelItem::Show(const UIHeroAbilityInfo& ability)
{
    m_info = ability;
    const bool isOpen = !ability.IsLocked();
    UIUtility::SetImage(*icon, ability.icon, "icon_ability_unknown");
    icon->SetGrey(!isOpen);
    icon->SetAlpha(isOpen ? 1 : 0.6f);
    labelName->SetText(Text(ability.displayName));
    labelLevel->SetText(isOpen && ability.level > 0 ? Text("HERO/LEVEL", {std::to_string(ability.level)}) : Text());
    labelStats->SetText(isOpen ? ability.stats1 : std::string());
    labelUnlockInfo->SetText(isOpen ? std::string() : ability.unlockInfo);
    labelCost->Show(Price{proto::GameAbilityCurrency, ability.cost});
    labelCost->GetObject().SetActive(isOpen && ability.cost > 0);
    buttonUpgrade->GetObject().SetActive(isOpen && (ability.upgradable || !ability.unupgradableInfo.empty()));
    buttonUpgrade->PaintDisabled(!ability.upgradable);
    buttonUpgrade->SetName("HeroAddAbility_" + ability.id);
    return true;
}

void UIHeroAbilityPanelItem::Upgrade()
{
    if (!m_info.upgradable) {
        buttonUpgrade->GetObject().Get<UIButtonPresser>()->Stop(); // once is enough
        return Toast(m_info.unupgradableInfo, MessageType::Warning);
    }
    SendUp(OnButtonAbilityUpgradeClicked_, m_info.id);
}

void UIHeroAbilityPanelItem::Celebrate()
{
    const auto* presser = buttonUpgrade->GetObject().Get<UIButtonPresser>();
    PlayUISound(presser && presser->IsRepeating() ? "hero_add_xp_item_press" : "hero_skills_add_click");
    if (!m_burst.IsPlaying()) m_burst = PlayEffect("fx_ui_hero_ability_levelup", icon->GetObject());
}

// ---- what it does

void UIHeroAbilityInfoPopup::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelSkillName, &Self::labelLevel, &Self::labelDescription, &Self::labelStats,
               &Self::labelNext, &Self::labelNextStats, &Self::labelScale, &Self::energyGrid>();
    type.Button<&Self::buttonPreview>(&Self::Preview);
}

void UIHeroAbilityInfoPopup::Created()
{
    m_curPos = labelStats->GetObject().LocalPosition();
    m_nextPos = labelNextStats->GetObject().LocalPosition();
}

void UIHeroAbilityInfoPopup::Show(const UIHeroAbilityInfo& info)
{
    const bool isAnother = m_info.name != info.name, rises = !isAnother && m_info.level < info.level && IsActive();
    m_info = info;
    if (isAnother) { // stops the animation of the previous ability
        m_rising.Stop();
        Reset();
    }
    UIUtility::SetImage(*icon, info.icon, "icon_ability_unknown");
    labelSkillName->SetText(Text(info.displayName));
    labelLevel->SetText(info.level > 0 ? Text("HERO/LEVEL", {std::to_string(info.level)}) : Text());
    labelDescription->SetText(Text(info.description));
    labelScale->SetText(info.stats3);
    energyGrid->SetCost((info.energyCost + 9) / 10);
    energyGrid->GetObject().SetActive(info.energyCost > 0);
    buttonPreview->GetObject().SetActive(info.energyCost > 0);
    labelNext->SetText(Text(info.isAutoChessHero ? "ABILITY/NEXT_STAR" : "ABILITY/NEXT_LEVEL"));
    if (rises && !m_isRising)
        m_rising = Rise();
    else if (!m_isRising)
        WriteStats();
}

void UIHeroAbilityInfoPopup::WriteStats()
{
    labelStats->SetText(m_info.stats1);
    labelNextStats->SetText(m_info.stats2);
    labelNext->GetObject().SetActive(!m_info.stats2.empty());
}

// The old line fades, the next one moves to its place, and a new one appears below. At the end, the latest values are shown.
Process UIHeroAbilityInfoPopup::Rise()
{
    m_isRising = true;
    const auto fade = [](UILabel& label, float from, float to, double seconds) {
        Tweens::Value(label.GetObject(), from, to, {.seconds = seconds, .ease = Ease::OutQuad, .name = "Fade"})
            .OnStep(label, &UIWidget::SetAlpha);
    };
    fade(*labelStats, 1, 0, 0.5);
    co_await Seconds(0.6);
    fade(*labelNext, 1, 0, 0.1);
    Tweens::Move(labelNextStats->GetObject(), m_curPos, {.seconds = 0.5, .ease = Ease::InQuad, .name = "Up"});
    co_await Seconds(0.5);
    Reset();
    WriteStats();
    fade(*labelNextStats, 0, 1, 0.4);
    fade(*labelNext, 0, 1, 0.4);
}

void UIHeroAbilityInfoPopup::Reset()
{
    if (!std::exchange(m_isRising, false)) return;
    for (UILabel* label : {labelStats.Get(), labelNextStats.Get(), labelNext.Get()}) {
        Tweens::Stop(label->GetObject(), "Fade");
        Tweens::Stop(label->GetObject(), "Up");
        label->SetAlpha(1);
    }
    labelStats->GetObject().SetLocalPosition(m_curPos);
    labelNextStats->GetObject().SetLocalPosition(m_nextPos);
    WriteStats();
}

// ---- all of them

void UIHeroAbilityPanel::Describe(Type<Self>& type) { type.Parts<&Self::items, &Self::infoPopup>(); }

const UIHeroAbilityInfo* UIHeroAbilityPanel::Find(std::string_view id) const
{
    return FindIn(items->Records(), id, &UIHeroAbilityInfo::id);
}

void UIHeroAbilityPanel::Show(std::vector<UIHeroAbilityInfo> abilities)
{
    items.Show(std::move(abilities), {.keepPlace = true});
    if (!items->Records().empty()) ShowPopPanel(Find(items->Chosen()) ? items->Chosen() : items->Records().front().id);
}

void UIHeroAbilityPanel::ShowPopPanel(const std::string& id)
{
    const UIHeroAbilityInfo* info = Find(id);
    if (!info) return;
    items->Choose(id);
    infoPopup->Show(*info);
}

void UIHeroAbilityPanel::PlayLevelUpFX(const std::string& id)
{
    const UIHeroAbilityInfo* info = Find(id);
    UIHeroAbilityPanelItem* item = info ? items->Cell(static_cast<int>(info - items->Records().data())) : nullptr;
    if (item) item->Celebrate();
}

} // namespace kelmor
