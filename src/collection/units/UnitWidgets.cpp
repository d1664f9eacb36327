#include "collection/units/UnitWidgets.h"

#include "collection/units/HeroCards.h"
#include "collection/units/UISelectItemListView.h"
#include "collection/units/UnitTips.h"
#include "core/ButtonMgr.h"
#include "engine/draw/Markup.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "ui/Marks.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// ---- the strip

void UIHeroSelectItem::Created()
{
    UIThingCell::Created();
    GetObject().Get<UITipTrigger>()->SetEnabled(false); // the page explains the unit
}

bool UIHeroSelectItem::Show(const UIHeroSelectInfo& hero)
{
    if (GetObject().GetAbove<UISelectItemListView>(true)) ButtonMgr::RegisterUI("HeroListSelect_" + hero.id, *this);
    const bool isOwned = hero.heroState == proto::HERO_STATE_READY;
    SetAlpha(isOwned || hero.CanBeSummoned ? 1 : 0.45f);
    m_hero = hero;
    return ShowHero();
}

bool UIHeroSelectItem::ShowHero()
{
    const bool glows = !m_isChosen && (m_hero.notice || m_hero.CanBeSummoned); // the player already looks at the chosen one
    return UIThingCell::Show({.thing = proto::GameHero,
                              .id = m_hero.id,
                              .icon = m_hero.icon,
                              .frameColor = FrameColorOf(m_hero.colorRank, m_hero.awakeningType, m_hero.towerType),
                              .heroStar = m_hero.starRating,
                              .bgFx = glows,
                              .context = m_hero.heroState == proto::HERO_STATE_READY ? "" : "grey"});
}

void UIHeroSelectItem::Draw(Canvas& canvas, const Rect& area) const
{
    UIThingCell::Draw(canvas, area);
    if (m_hero.isTaken) DrawMark(canvas, "icon_check", {area.Right() - 46, area.Bottom() - 46, 42, 42});
}

void UIHeroSelectItem::SetChosen(bool isChosen)
{
    GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.86f));
    if (std::exchange(m_isChosen, isChosen) != isChosen && !m_hero.id.empty()) ShowHero();
}

// ---- stats

void UIHeroStatEvolvedItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelStat, &Self::labelValueOld, &Self::labelValueNew>();
}

void UIHeroStatEvolvedItem::Set(const std::string& name, const std::string& before, const std::string& after)
{
    labelStat->SetText(name);
    labelValueOld->SetText(before);
    labelValueNew->SetText(after);
}

bool UIHeroStatEvolvedItem::Show(const UIHeroStatEntry& stat)
{
    Set(stat.name, stat.value, stat.exValue);
    return true;
}

bool UIHeroStatLevelupItem::Show(const UIHeroStatChangedEntry& stat)
{
    const char* unit = stat.valueType == UIValueType::Percentage ? "%" : "";
    const auto value = [&](float number) { return UIUtility::StatsFormat(number) + unit; };
    const std::string before = value(stat.oldValue), after = value(stat.newValue);
    const bool isWorse = stat.changedValue() < 0;
    if (!stat.formatStr.empty())
        Set(stat.name, "", stat.formatStr);
    else if (before == after) // large numbers are rounded
        Set(stat.name, "", (isWorse ? "-" : "+") + value(stat.changedValue()));
    else
        Set(stat.name, before, after);
    labelValueNew->SetColor(isWorse ? theme::kBad : theme::kGood);
    return true;
}

void ShowProgress(UIProgress& bar, UILabel& label, int now, int needed)
{
    label.SetText(needed < 1 ? Text("COMBAT/REPORT_CAPPED")
                             : Text::Ready(UIUtility::NumFormat(now) + " / " + UIUtility::NumFormat(needed)));
    bar.Set(needed < 1 ? 1 : std::min(static_cast<float>(now) / static_cast<float>(needed), 1.0f));
}

// ---- the celebration

// Sizes in ui/Changes. Its rows are close together because the unit is visible behind the panel.
static constexpr float kPanelHeight = 560, kPanelHead = 114, kPanelRow = 42, kPanelSkill = 74, kPanelGap = 3;
static constexpr float kSkillAboveEdge = 45, kNewAboveSkill = 99, kOldAboveSkill = 165, kPanelValues = 160;

void UIHeroEvolvePanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelLevelup, &Self::statGrid, &Self::skillName, &Self::skillStatsOld, &Self::skillStatsNew,
               &Self::unlockAllDesc>();
    type.Part<&Self::back>([](Self&, UIWidget& card) { card.SetTouchable(true); }); // protects the buttons behind it from taps
    type.Part<&Self::skillIcon>(ShowsTip(&Self::ExplainSkill));
    type.Button<&Self::btnClose>(&Self::HandleClosePanel);
    type.Part<&Self::btnClose>([](Self&, UIButton& button) { button.TakeBackKey(); }); // because the panel is on top
}

// Reduces the panel's height to its content.
void UIHeroEvolvePanel::Fit(float height)
{
    const float fitting = std::min(height, kPanelHeight);
    back->SetSize({back->Width(), fitting});
    back->GetObject().SetLocalPosition({0, (kPanelHeight - fitting) / 2, 0});
}

void UIHeroEvolvePanel::Show(const char* what, int before, int after, const UIHeroStatsChangedInfo& info, const Text& title)
{
    std::vector<UIHeroStatChangedEntry> rows = info.stats;
    if (*what)
        rows.insert(
            rows.begin(),
            {.name = Text(what).Shown(), .oldValue = static_cast<float>(before), .newValue = static_cast<float>(after)});
    labelLevelup->SetText(title);
    Fit(kPanelHead + kPanelRow * static_cast<float>(rows.size()));
    statGrid->gap = kPanelGap;
    statGrid.Show(std::move(rows));
    for (UIWidget* part : std::initializer_list<UIWidget*>{skillIcon.Get(), skillName.Get(), skillStatsOld.Get(),
                                                           skillStatsNew.Get(), unlockAllDesc.Get()})
        part->GetObject().SetActive(false);
    GetObject().SetActive(true);
    Cancel(&UIHeroEvolvePanel::HandleClosePanel);
    if (!info.isQuiet) PlayUISound("hero_level_up");
}

// Shown after each elixir. It closes by itself.
void UIHeroEvolvePanel::Show(const UIHeroLevelUpInfo& info, const Text& title)
{
    constexpr double kStays = 2.5;
    Show("STATS/LEVEL", info.levelOld, info.levelNew, info, title);
    Later(kStays, &UIHeroEvolvePanel::HandleClosePanel);
}

void UIHeroEvolvePanel::Show(const UIHeroEvolvedInfo& info, const Text& title)
{
    UIHeroStatsChangedInfo changes = info;
    changes.stats.insert(changes.stats.begin(), {.name = Text("HERO/POWER").Shown(),
                                                 .oldValue = static_cast<float>(info.powerOld),
                                                 .newValue = static_cast<float>(info.powerNew)});
    Show("STATS/STAR", info.starOld, info.starNew, changes, title);
}

void UIHeroEvolvePanel::Show(const UIHeroPromotedInfo& info, const Text& title)
{
    Show(info.hide ? "" : "STATS/RANK", info.colorRankOld, info.colorRankNew, info, title);
    m_explained = info.disablePress ? std::nullopt : info.newSkill;
    if (!info.unlockAll.empty()) {
        const float height = std::min(back->Height() + kPanelSkill, kPanelHeight);
        Fit(height);
        unlockAllDesc->GetObject().SetLocalPosition({0, kPanelHeight / 2 - height + kSkillAboveEdge, 0});
        unlockAllDesc->SetText(info.unlockAll);
        unlockAllDesc->GetObject().SetActive(true);
        return;
    }
    if (!info.newSkill) return;
    const bool isChanged = !info.oldSkillStats.empty() && info.oldSkillStats != info.newSkill->stats1;
    const float height = std::min(back->Height() + kPanelSkill + (isChanged ? kPanelValues : 0), kPanelHeight);
    Fit(height);
    for (const auto& [part, above] :
         std::initializer_list<std::pair<UIWidget*, float>>{{skillIcon.Get(), 0},
                                                            {skillName.Get(), 0},
                                                            {skillStatsNew.Get(), kNewAboveSkill},
                                                            {skillStatsOld.Get(), kOldAboveSkill}}) {
        const Vec3 place = part->GetObject().LocalPosition();
        part->GetObject().SetLocalPosition({place.x, kPanelHeight / 2 - height + kSkillAboveEdge + above, place.z});
    }
    UIUtility::SetImage(*skillIcon, info.newSkill->icon, "icon_ability_unknown");
    skillName->SetText(Text(info.newSkill->displayName));
    skillIcon->GetObject().SetActive(true);
    skillName->GetObject().SetActive(true);
    if (!isChanged) return;
    skillStatsOld->SetText(StripMarkup(info.oldSkillStats)); // in the colours of before and now
    skillStatsNew->SetText(StripMarkup(info.newSkill->stats1));
    skillStatsOld->GetObject().SetActive(true);
    skillStatsNew->GetObject().SetActive(true);
}

Tip UIHeroEvolvePanel::ExplainSkill() { return m_explained ? Tip(UIProfessionAbility{*m_explained}) : Tip(); }

} // namespace kelmor
