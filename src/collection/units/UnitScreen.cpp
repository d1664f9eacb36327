#include "collection/units/UnitScreen.h"

#include "assets/Effects.h"
#include "engine/Find.h"
#include "engine/Tween.h"
#include "engine/ui/UIRoot.h"
#include "platform/Sound.h"
#include "ui/Press.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

namespace
{
constexpr float kEdge = 30, kCard = 900;       // units: beside the card; its width
constexpr float kBack = 130;                   // up to the right of the button that leads back
constexpr float kStrip = 150;                  // height of the strip
constexpr float kAside = 200, kHalfBody = 290; // how far the unit moves aside for the panel; half its width
constexpr double kListAfter = 0.8;             // seconds after the last change: while an elixir is held the strip can wait
constexpr double kCounts = 0.45;               // seconds that the power counts up
} // namespace

void UnitScreen::Describe(Type<Self>& type)
{
    type.Parts<&Self::selectItemListView, &Self::labelHeroName, &Self::labelProfession, &Self::labelPower,
               &Self::labelPowerGain, &Self::starRating, &Self::heroModel, &Self::panelEvolveup>();
    type.Part<&Self::iconRarity>(ShowsTip(&Self::ExplainRarity));
    type.Button<&Self::buttonReturn>(&Self::Back, "ExitHeroView");
    type.Button<&Self::btnLeftRotate>(&Self::Previous);
    type.Button<&Self::btnRightRotate>(&Self::Next);
    type.Button<&Self::btnSummon>(&Self::Summon, "HeroSummon");
    type.On(OnRisen_, &Self::ShowRisen);
}

void UnitScreen::Created()
{
    heroModel->SetTouchable(true);
    On(selectItemListView->ItemSelectCallBack, &Self::Choose);
    On(UIRoot::OnScreenResized(), &Self::Fit);
}

void UnitScreen::Enabled()
{
    Fit();
    m_isListOld = true;
    m_shown.clear();
    ProviderScreen::Enabled();
}

void UnitScreen::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    Object* who = GetObject().Child("who");
    Object* card = GetObject().Child("card");
    if (!root || !who || !card) return;
    const float half = root->ActiveWidth() / 2, edge = half - kEdge - kCard;
    card->SetLocalPosition({edge + kCard / 2, card->LocalPosition().y, 0});
    who->SetLocalPosition({(edge - half) / 2, who->LocalPosition().y, 0});
    const float room = edge + half;
    labelHeroName->SetSize({std::min(room - 2 * kBack, 500.0f), labelHeroName->Height()});
    const float side = std::min(room / 2 - 64, 360.0f);
    heroModel->GetObject().SetLocalScale(Vec3(std::min(room / (heroModel->Width() - 2 * heroModel->air.x), 1.0f)));
    btnLeftRotate->GetObject().SetLocalPosition({-side, btnLeftRotate->GetObject().LocalPosition().y, 0});
    btnRightRotate->GetObject().SetLocalPosition({side, btnRightRotate->GetObject().LocalPosition().y, 0});
    selectItemListView->SetRoom({2 * half, kStrip});
    m_aside = std::clamp(room / 2 - kHalfBody, 0.0f, kAside);
    Vec3 changes = panelEvolveup->GetObject().LocalPosition();
    changes.x = m_aside > 0 ? -1.2f * m_aside : card->LocalPosition().x - who->LocalPosition().x; // narrow: over the card
    panelEvolveup->GetObject().SetLocalPosition(changes);
    if (GetProvider()) selectItemListView->Select(GetProvider()->Focused(), true);
}

void UnitScreen::Attach(IUnitsProvider& units)
{
    Follow(units.onChanged, &Self::Changed);
    Follow(units.onListRefresh, &Self::ListChanged);
    Follow(units.onHeroFocus, &Self::ShowAnother);
    panelEvolveup->HandleClosePanel();
}

// ---- the strip

void UnitScreen::ListChanged()
{
    Cancel(&Self::ShowList);
    Later(kListAfter, &Self::ShowList);
}

void UnitScreen::ShowList()
{
    m_isListOld = true;
    Changed();
}

void UnitScreen::ShowAnother()
{
    panelEvolveup->HandleClosePanel();
    Changed();
}

// ---- the unit

void UnitScreen::Fill(IUnitsProvider& units)
{
    const UnitLook who = units.Look();
    if (std::exchange(m_isListOld, false))
        selectItemListView->Show(m_shown.empty() ? units.GetAllHeroInfo() : units.GetInPlace());
    for (const Ref<UIButton>& arrow : {btnLeftRotate, btnRightRotate})
        arrow->GetObject().SetActive(selectItemListView->Records().size() > 1);
    const bool isAnother = m_shown != who.id;
    if (isAnother) selectItemListView->Select(who.id, m_shown.empty());
    labelHeroName->SetText(Text(who.name));
    labelProfession->SetText(Text(who.profession));
    starRating->SetStars(who.star);
    iconRarity->GetObject().SetActive(!who.iconRarity.empty());
    UIUtility::SetImage(*iconRarity, who.iconRarity);
    ShowWho(who);
    btnSummon->GetObject().SetActive(!who.isOwned);
    btnSummon->SetRole(who.canSummon ? ButtonRole::Main : ButtonRole::Usual);
    btnSummon->SetText(Text(who.canSummon ? "HERO/SUMMON" : "HERO/PREVIEW"));
    ShowPower(who);
    m_shown = who.id;
}

// Counts up to the new power and shows the difference.
void UnitScreen::ShowPower(const UnitLook& who)
{
    labelPower->GetObject().SetActive(who.isOwned);
    const int gain = who.power - std::exchange(m_power, who.power);
    if (m_shown != who.id || gain == 0) {
        if (m_shown == who.id) return;
        Tweens::Stop(labelPower->GetObject(), "Power");
        Tweens::Stop(labelPowerGain->GetObject(), "Fade");
        labelPowerGain->SetAlpha(0);
        return WritePower(static_cast<float>(who.power));
    }
    Tweens::Value(labelPower->GetObject(), static_cast<float>(who.power - gain), static_cast<float>(who.power),
                  {.seconds = kCounts, .ease = Ease::OutQuad, .name = "Power"})
        .OnStep(*this, &Self::WritePower);
    if (gain < 0) return;
    labelPowerGain->SetText("+" + UIUtility::NumFormat(gain));
    Tweens::Value(labelPowerGain->GetObject(), 1.0f, 0.0f, {.seconds = 1.4, .ease = Ease::InCubic, .name = "Fade"})
        .OnStep(*labelPowerGain, &UILabel::SetAlpha);
}

void UnitScreen::WritePower(float power) { labelPower->SetText(UIUtility::NumFormat(static_cast<int>(std::lround(power)))); }

Tip UnitScreen::ExplainRarity()
{
    const std::string text = GetProvider()->Look().locTagRarityDesc;
    return text.empty() ? Tip() : Tip(UIResTipsInfo{text});
}

// ---- what has risen

void UnitScreen::Rejoice(const char* effect)
{
    if (std::exchange(m_effect, effect) == effect && m_burst.IsPlaying()) return; // many at once would hide the unit
    m_burst = PlayEffect(effect, heroModel->GetObject());
    heroModel->Cheer();
}

void UnitScreen::CelebrateLevel(const UIHeroLevelUpInfo& info, bool isHeld)
{
    if (!isHeld) return Celebrate(info, "HERO/LEVEL_UP", "fx_ui_hero_ability_levelup");
    if (!m_held || m_held->id != info.id) {
        m_held = info;
    } else {
        m_held->levelNew = info.levelNew;
        for (const UIHeroStatChangedEntry& now : info.stats) {
            auto* stat = FindIn(m_held->stats, now.name, &UIHeroStatChangedEntry::name);
            if (!stat)
                m_held->stats.push_back(now);
            else
                stat->newValue = now.newValue;
        }
    }
    PlayUISound("hero_add_xp_item_press"); // the panel at the end plays the fanfare
    Rejoice("fx_ui_hero_ability_levelup");
}

// The panel doesn't cover the unit if there is room for both.
void UnitScreen::Update()
{
    const float aside = panelEvolveup->IsActive() ? m_aside : 0;
    if (std::exchange(m_stands, aside) == aside) return;
    Vec3 place = heroModel->GetObject().LocalPosition();
    place.x = aside;
    Tweens::Move(heroModel->GetObject(), place, {.seconds = 0.2, .ease = Ease::OutQuad, .name = "Aside"});
}

void UnitScreen::CelebrateHeld()
{
    const auto all = std::exchange(m_held, {});
    if (all && IsActive() && IsShown(all->id)) panelEvolveup->Show(*all, "HERO/LEVEL_UP");
}

} // namespace kelmor
