#include "collection/towers/GameScreenUnitCN.h"

#include "assets/Effects.h"
#include "collection/units/ProgressTables.h"
#include "core/Ask.h"
#include "net/Send.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

// ---- kinds

void UIUnitButton::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::iconLock>();
    type.Button<&Self::button>(&Self::Explain);
}

bool UIUnitButton::Show(const SpellUnitType& kind)
{
    m_type = kind;
    const bool isLocked = GetUnitExistlock(kind).has_value();
    const char* name = kind == SUT_TRAP      ? "icon_thorn_trap"
                       : kind == SUT_BARRIER ? "icon_shield_barrier"
                       : kind == SUT_TOTEM   ? "icon_flag_totem"
                                             : "icon_tower";
    UIUtility::SetImage(*icon, name);
    icon->SetAlpha(isLocked ? 0.45f : 1);
    iconLock->GetObject().SetActive(isLocked);
    button->SetRole(isLocked ? ButtonRole::Quiet : ButtonRole::Chosen); // only towers can be open: the screen shows them
    return true;
}

void UIUnitButton::Explain()
{
    const auto why = GetUnitExistlock(m_type);
    if (why && !why->IsEmpty()) Toast(*why, MessageType::Warning);
}

// ---- growth

void UITowerPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labellv, &Self::labelXP, &Self::progressBarXP, &Self::expItemListView, &Self::labelStarXP,
               &Self::progressBarStarXP, &Self::addStarItems, &Self::towerRank, &Self::labelRankXP, &Self::progressBarRankXP,
               &Self::labelStoneCount, &Self::progressBarStone, &Self::desc, &Self::ablityDesc>();
}

void UITowerPanel::Created()
{
    for (UITextPage* page : {desc.Get(), ablityDesc.Get()}) page->SetRoom({410, 270});
}

static std::string About(const UIHeroAbilityInfo& ability, const std::string& description, const std::string& now,
                         const std::string& nextLevel, const std::string& nextStar)
{
    std::string text;
    const auto add = [&text](const std::string& line) { text += (text.empty() ? "" : "\n") + line; };
    if (!ability.displayName.empty()) add("[F4C869][b]" + Text(ability.displayName).Shown() + "[/b][-]");
    if (!description.empty()) add(Text(description).Shown());
    if (!now.empty()) add(now + "[-]");
    for (const auto& [key, next] :
         {std::pair{"STATS/NEXT_LEVEL_WITH_COLON", nextLevel}, {"STATS/NEXT_STAR_WITH_COLON", nextStar}})
        if (!next.empty()) add("[A7B2C8]" + Text(key).Shown() + "[-] " + next + "[-]");
    return text;
}

// Keeps the scroll position if the text is the same.
static void Write(UITextPage& page, std::string& shown, const std::string& text)
{
    if (text != shown) page.Show(shown = text);
}

// The experience for the next star; 0: there is none.
static int StarNeedOf(const UIAuxiliaryItemDetailInfo& tower)
{
    return tower.starRating < HERO_MAX_STAR ? tower.starMaxExp : 0;
}

void UITowerPanel::Show(const UIAuxiliaryItemDetailInfo& tower)
{
    const bool isOwned = !tower.invalid;
    for (const auto& [group, shows] :
         {std::pair{"growth", isOwned}, {"stars", isOwned}, {"ranks", isOwned}, {"lock", !isOwned}})
        if (Object* object = GetObject().Child(group)) object->SetActive(shows);
    const bool hasNextLevel = isOwned && tower.maxExp > 0;
    Write(*desc, m_desc,
          About(tower.basicSkill, tower.descTag, tower.mainStats, hasNextLevel ? tower.mainStatsNextLevel : "",
                tower.mainStatsNextStar));
    Write(*ablityDesc, m_ability,
          About(tower.specialSkill, "", tower.abilityDesc, hasNextLevel ? tower.abilityDescNextLevel : "",
                tower.abilityDescNextStar));
    if (!isOwned)
        return ShowProgress(*progressBarStone, *labelStoneCount, tower.starExp, GetUnlockStoneCount(tower.starRating));

    labellv->SetText(std::to_string(tower.level));
    ShowProgress(*progressBarXP, *labelXP, tower.curExp, tower.maxExp);
    if (m_shown == tower.id && m_stones < tower.starExp) PlayEffect("fx_ui_hero_craft", progressBarStarXP->GetObject());
    m_shown = tower.id;
    m_stones = tower.starExp;
    ShowProgress(*progressBarStarXP, *labelStarXP, tower.starExp, StarNeedOf(tower));
    towerRank->SetText(Text("TOWER/RANK_NAME_" + std::to_string(tower.colorRank)));
    ShowProgress(*progressBarRankXP, *labelRankXP, tower.rankExp, tower.rankMaxExp);
    const ResUnitPowerUps* items = GetUnitPowerUps(SUT_TOWER);
    const auto offered = [items](std::vector<std::string> ResUnitPowerUps::* list, const char* usual) {
        return items && !(items->*list).empty() ? Join(items->*list, ";") : usual;
    };
    expItemListView->Show(offered(&ResUnitPowerUps::levelPowerUps, "Pattern"), UnitKind::Tower, tower.id);
    addStarItems->GetObject().SetActive(tower.starExp < StarNeedOf(tower)); // further stones have no use
    addStarItems->Show(offered(&ResUnitPowerUps::starRatingPowerUps, "Wildcard"), UnitKind::Tower, tower.id);
}

// ---- the screen

void GameScreenUnitCN::Describe(Type<Self>& type)
{
    type.Parts<&Self::skillInfo, &Self::overView, &Self::unitManger>();
    type.Part<&Self::tabMain>(IsTab("main", &Self::skillInfo));
    type.Part<&Self::tabStats>(IsTab("stats", &Self::overView));
    type.Part<&Self::resPanel>(ShowsResources({GameGoldCurrency, GameGemCurrency}));
    type.Text<&Self::tabMain>("HERO/TAB_GROWTH");
    type.Text<&Self::tabStats>("HERO/TAB_STATS");
    type.Button<&Self::improveStarBtn>(&Self::ImproveStar);
    type.Text<&Self::improveStarBtn>("HERO/EVOLVE");
    type.Button<&Self::btnRankInfo>(&Self::ExplainRank);
    type.On(OnTabFilterChanged_, &Self::ShowTab);
}

void GameScreenUnitCN::Created()
{
    UnitScreen::Created();
    overView->SetRoom({860, 640});
    unitManger->movement = UIScrollView::Movement::Horizontal;
    unitManger->perLine = 1;
    unitManger->SetRoom({380, 72});
    On(skillInfo->expItemListView->onReleased, &Self::CelebrateHeld);
}

void GameScreenUnitCN::Attach(IUnitsProvider& units)
{
    UnitScreen::Attach(units);
    Follow(TowerMgr::onAuxiliaryLevelUp, &Self::LevelUp);
    Follow(TowerMgr::onAuxiliaryStarUp, &Self::StarUp);
    std::vector<SpellUnitType> kinds;
    for (const SpellUnitType kind : {SUT_TOWER, SUT_TRAP, SUT_BARRIER, SUT_TOTEM, SUT_SPELL})
        if (const ResUnitLock* row = GetUnitLock(kind); row && row->inForging) kinds.push_back(kind);
    unitManger->GetObject().SetActive(!Units().IsDefence() && kinds.size() > 1);
    unitManger.Show(std::move(kinds));
    Send<MSG_SPELL_UNIT_UPDATE_REQ>();
}

void GameScreenUnitCN::Fill(IUnitsProvider& units)
{
    UnitScreen::Fill(units);
    const UIAuxiliaryItemDetailInfo& tower = Units().Current();
    if (!tower.invalid) UnitsProvider::Towers().See(tower.id);
    btnSummon->GetObject().SetActive(tower.invalid && units.Look().canSummon);
    btnSummon->SetText(Text("UNIT/BUILD"));
    const bool isLent = tower.id != tower.type;
    improveStarBtn->GetObject().SetActive(!tower.invalid && !isLent && StarNeedOf(tower) > 0 &&
                                          tower.starExp >= StarNeedOf(tower));
    tabStats->GetObject().SetActive(!tower.invalid);
    if (tower.invalid && overView->IsActive()) GetObject().Get<TabManager>()->SwitchToTab("main");
    if (skillInfo->IsActive()) skillInfo->Show(tower);
    if (overView->IsActive()) overView.Show(Units().GetAuxiliaryItemStats(), {.keepPlace = true});
}

void GameScreenUnitCN::ExplainRank()
{
    const UIAuxiliaryItemDetailInfo& tower = Units().Current();
    if (tower.rankMaxExp == 0) return Toast("TOWER/RANK_MAX_MSG", MessageType::Warning);
    const std::string name = Text(tower.name).Shown();
    Notice("TOWER/INFO_DLG_TITLE", Text("TOWER/INFO_DLG_MSG", {std::to_string(tower.rankMaxExp - tower.rankExp), name, name}));
}

void GameScreenUnitCN::LevelUp(const Tower& tower, const UIHeroLevelUpInfo& info)
{
    if (IsShown(tower.uid)) CelebrateLevel(info, skillInfo->expItemListView->IsHeld());
}

void GameScreenUnitCN::StarUp(const Tower& tower, const UIUnitEvolvedUpInfo& info)
{
    if (IsShown(tower.uid)) Celebrate(info, "UNIT/STAR_INCREASED", "fx_ui_hero_summon_stars");
}

} // namespace kelmor
