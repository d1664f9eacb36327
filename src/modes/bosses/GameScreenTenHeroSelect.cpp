#include "modes/bosses/GameScreenTenHeroSelect.h"

#include "core/Ask.h"
#include "core/Nodes.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void GameScreenTenHeroSelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelHeroName, &Self::profession, &Self::labelPower, &Self::labelTime, &Self::viewer,
               &Self::selectItemListView>();
    type.Button<&Self::btnBack>(&Self::Back);
    type.Button<&Self::btnLeft>(&Self::Left);
    type.Button<&Self::btnRight>(&Self::Right);
    type.Button<&Self::btnSelect>(&Self::Select, "TenHeroSelect");
    type.Button<&Self::btnAutoSelect>(&Self::AutoSelect, "TenHeroFill");
    type.Button<&Self::btnApply>(&Self::Apply, "TenHeroGo");
    type.Text<&Self::btnAutoSelect>("TENHERO/FILL");
    type.Text<&Self::btnApply>("TENHERO/GO");
    type.On(OnHeroReserveClicked_, &Self::ShowHero);
}

void GameScreenTenHeroSelect::Created()
{
    btnBack->TakeBackKey();
    On(UIRoot::OnScreenResized(), &Self::Fit);
    Fit();
}

void GameScreenTenHeroSelect::Fit()
{
    if (const UIRoot* root = UIRoot::Above(GetObject()))
        selectItemListView->SetRoom({std::min(root->ActiveWidth() - 64, 1780.0f), 372});
}

void GameScreenTenHeroSelect::Attach(BattleEditTeamBasicSnapshot& team)
{
    Follow(team.OnHeroActiveAbilityUpdate, &Self::Changed); // whoever comes or goes
}

void GameScreenTenHeroSelect::Fill(BattleEditTeamBasicSnapshot& team)
{
    m_heroes = team.GetReserveHeros();
    if (std::ranges::find(m_heroes, m_shown, &UIBattlePlayerHeroInfo::id) == m_heroes.end())
        m_shown = m_heroes.empty() ? std::string() : m_heroes.front().id;
    const int count = team.GetSeletedCount(), most = team.teamSlotLimit();
    labelTitle->SetText(Text("TENHERO/TITLE", {std::to_string(count), std::to_string(most)}));
    labelTime->Show(team.Until(), {}, &Self::Back);
    btnAutoSelect->PaintDisabled(count >= most);
    btnApply->GetObject().SetActive(count > 0);
    selectItemListView.Show(m_heroes, {.fillLine = true, .keepPlace = true});

    const auto hero = std::ranges::find(m_heroes, m_shown, &UIBattlePlayerHeroInfo::id);
    if (hero == m_heroes.end()) return;
    const bool isIn = hero->status == HeroItemStatus::Selected;
    labelHeroName->SetText(Text(team.GetHeroTips(m_shown).name));
    profession->SetText(Text(hero->heroProfession));
    labelPower->SetText(UIUtility::NumFormat(hero->power));
    viewer->Show({.name = hero->heroModel, .as = LoadType::Viewer, .awakeningType = hero->awakeningType});
    btnSelect->SetText(Text(isIn ? "TENHERO/LEAVE" : "TENHERO/TAKE"));
    btnSelect->SetRole(isIn ? ButtonRole::Quiet : ButtonRole::Usual);
    btnSelect->PaintDisabled(hero->status == HeroItemStatus::Invalid || (!isIn && count >= most));
}

void GameScreenTenHeroSelect::ShowHero(const std::string& id)
{
    m_shown = id;
    Changed();
}

void GameScreenTenHeroSelect::Step(int places)
{
    const int count = static_cast<int>(m_heroes.size());
    const auto shown = std::ranges::find(m_heroes, m_shown, &UIBattlePlayerHeroInfo::id);
    if (count > 0) ShowHero(m_heroes[static_cast<std::size_t>((shown - m_heroes.begin() + places + count) % count)].id);
}

void GameScreenTenHeroSelect::Select()
{
    if (const auto team = GetProvider()) team->HeroSelected(m_shown);
}

// The strongest of those who are free.
void GameScreenTenHeroSelect::AutoSelect()
{
    const auto team = GetProvider();
    for (const UIBattlePlayerHeroInfo& hero : std::vector(m_heroes))
        if (team && team->GetSeletedCount() < team->teamSlotLimit() && hero.status == HeroItemStatus::Common)
            team->HeroSelected(hero.id);
}

void GameScreenTenHeroSelect::Back()
{
    BattleEditTeamBasicSnapshot* team = GetProvider();
    team ? static_cast<void>(team->TurnBack()) : SwitchOut();
}

Process GameScreenTenHeroSelect::Apply()
{
    const Ref<BattleEditTeamBasicSnapshot> team(GetProvider());
    if (!team) co_return;
    const int left = team->teamSlotLimit() - team->GetSeletedCount();
    const bool isAnybodyFree = std::ranges::count(m_heroes, HeroItemStatus::Common, &UIBattlePlayerHeroInfo::status) > 0;
    if (left > 0 && isAnybodyFree &&
        !co_await Ask("TENHERO/JOIN_BATTLE_TITLE", Text("TENHERO/NOT_ENOUGH_HERO_CONFIRM", {std::to_string(left)})))
        co_return;
    if (!team) co_return;
    const Price price = team->Cost();
    if (co_await Ask("TENHERO/JOIN_BATTLE_TITLE", "TENHERO/JOIN_BATTLE_CONFIRM",
                     {.costIcon = price.Icon(), .cost = price.amount}) &&
        team)
        team->TurnForward();
}

} // namespace kelmor
