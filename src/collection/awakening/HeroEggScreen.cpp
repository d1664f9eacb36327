#include "collection/awakening/HeroEggScreen.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "config/Configurations.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "net/Answers.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
Message<std::string> HandleSelectProfessionLabel_{"HandleSelectProfessionLabel"};
const Setting<std::string> kProfessions{"AllHeroProfessions",
                                        "PHYSICAL_DEFENDER;PHYSICAL_ARTILLERY;PHYSICAL_FIGHTER;PHYSICAL_SUPPORTER;"
                                        "PHYSICAL_SUPPORTIVE_DEFENDER;MAGICAL_DEFENDER;MAGICAL_ARTILLERY;MAGICAL_FIGHTER;"
                                        "MAGICAL_SUPPORTER;MAGICAL_SUPPORTIVE_DEFENDER"};
} // namespace

// ---- a craft

void UIHeroProfession::Describe(Type<Self>& type)
{
    type.Parts<&Self::label, &Self::texture>();
    type.On(OnClick_, &Self::HandleBtnClick);
}

bool UIHeroProfession::Show(const UIHeroProfessionInfo& info)
{
    m_professionKey = info.profession;
    label->SetText(Text("NEW_HERO_ROLE_" + ToUpper(info.profession)));
    UIUtility::SetImage(*texture, "icon_role_" + ToLower(info.profession));
    return true;
}

void UIHeroProfession::HandleBtnClick() { SendUp(HandleSelectProfessionLabel_, m_professionKey); }

// ---- shells

void UIEggCollectProgress::Describe(Type<Self>& type)
{
    type.Part<&Self::icon>(ShowsTip(&Self::Explain));
    type.Parts<&Self::count>();
    type.Button<&Self::btnUnlock>(&Self::HandleBtnUnlockOnClick);
    type.Text<&Self::btnUnlock>("EGG/MAKE");
}

bool UIEggCollectProgress::Show(const HeroEggStoneProgress& progress)
{
    m_progress = progress;
    const bool isEnough = progress.count >= progress.unlockCount;
    UIUtility::SetImage(*icon, progress.icon);
    count->SetText(std::to_string(progress.count) + " / " + std::to_string(progress.unlockCount));
    count->SetColor(isEnough ? kWhite : theme::kBad);
    btnUnlock->SetClickable(isEnough);
    return true;
}

// ---- which one counts

void UIHeroEggSelectHelper::Describe(Type<Self>& type)
{
    type.Parts<&Self::grid>();
    type.Text<&Self::title>("EGG/SELECT_EGG_ABILITY_TITLE");
    type.Button<&Self::btnClose>(&Self::HandleBtnCloseOnClick);
    type.On(OnTrialAbilityChange_, &Self::HeroEggAbilityChanged);
}

void UIHeroEggSelectHelper::Fill(const UIHeroEggSelectInfo& info)
{
    std::vector<AwakeningTrialAbility> choices;
    for (const HeroEggInfo& one : info.eggs.infos) {
        const ResHeroEgg* egg = MgrResHeroEgg::GetResHeroEggById(one.eggId);
        if (!egg || egg->ability.empty()) continue;
        const UIHeroAbilityInfo ability = CreatAbilityInfo(egg->ability, one.eggLevel);
        choices.push_back({.awakeningType = egg->id,
                           .abilityTitle = Text(ability.displayName).Shown(),
                           .abilityIcon = ability.icon,
                           .abilityDesc = ability.stats1});
    }
    grid.Show(std::move(choices));
    grid->Choose(info.eggs.selectId);
}

void UIHeroEggSelectHelper::HandleBtnCloseOnClick()
{
    Reply(grid->Chosen() == std::string_view(Info().eggs.selectId) ? std::string() : grid->Chosen());
}

// ---- the screen

void GameScreenHeroEgg::Describe(Type<Self>& type)
{
    type.Parts<&Self::professionGrid, &Self::heroGrid, &Self::heroEggGrid, &Self::heroEggProgressGrid, &Self::heroModel,
               &Self::abilityTitle, &Self::abilityLevel, &Self::abilityDescription, &Self::selectEggDescription>();
    type.Part<&Self::abilityIcon>(ShowsTip(&Self::ExplainNextLevel));
    type.Text<&Self::noneAbility>("EGG/HERO_EGG_ABILITY_NONE");
    type.Text<&Self::noneHeroEgg>("EGG/HERO_EGG_LIST_NONE");
    type.Button<&Self::btnBack>(&Self::Back);
    type.Button<&Self::btnOption>(&Self::ChooseEgg);
    type.Text<&Self::btnOption>("EGG/OPTION");
    type.Button<&Self::btnAttach>(&Self::Warm);
    type.Button<&Self::btnIntroduce>(&Self::Introduce);
    type.On(HandleSelectProfessionLabel_, &Self::HandleSelectProfessionLabel);
    type.On(OnItemClicked_, &Self::Select);
}

void GameScreenHeroEgg::Created()
{
    professionGrid->movement = UIScrollView::Movement::Horizontal;
    professionGrid->SetRoom({1340, 84});
    heroGrid->centered = true;
    heroGrid->SetRoom({400, 130});
    heroEggGrid->movement = UIScrollView::Movement::Horizontal;
    heroEggProgressGrid->SetRoom({410, 540});
}

void GameScreenHeroEgg::Attach(IHeroInfoProvider& heroes)
{
    Follow(heroes.onChanged, &Self::Changed);
    m_opened = m_hero = heroes.Focused();
    m_isOther = true;
    const HeroDef* def = HeroMgr::GetDef(m_opened);
    std::vector<UIHeroProfessionInfo> professions;
    for (std::string& profession : Split(*kProfessions, ';')) professions.push_back({std::move(profession)});
    m_curProfession = def && !def->RoleEggName.empty() ? def->RoleEggName : professions.front().profession;
    professionGrid.Show(std::move(professions));
    professionGrid->Choose(m_curProfession);
}

std::vector<UIHeroSelectInfo> GameScreenHeroEgg::HeroesOf(std::string_view profession) const
{
    std::vector<UIHeroSelectInfo> heroes;
    for (const HeroMgr::Entry& hero : HeroSnapshot::Heroes().ReadyHeroes())
        if (auto info = HeroSnapshot::GetHeroSelectInfo(hero->Id());
            info && info->level >= HeroEggUnlockLevel() && (profession == "All" || info->roleEggName == profession))
            heroes.push_back(std::move(*info));
    return Ordered(std::move(heroes),
                   [&](const UIHeroSelectInfo& hero) { return std::tuple(hero.id != m_opened, -hero.power, Folded(hero.id)); });
}

void GameScreenHeroEgg::Fill(IHeroInfoProvider&)
{
    const RowsOptions options{.keepPlace = !std::exchange(m_isOther, false)};
    std::vector<UIHeroSelectInfo> heroes = HeroesOf(m_curProfession);
    if (!Contains(heroes, m_hero, &UIHeroSelectInfo::id)) m_hero = heroes.empty() ? std::string() : heroes.front().id;
    heroGrid.Show(std::move(heroes), options);
    heroGrid->Choose(m_hero);
    const HeroMgr::Entry hero = Chosen();
    const HeroDef* def = HeroMgr::GetDef(m_hero);
    heroModel->Show({.name = def && hero ? HeroMgr::GetModel(*def, hero->info.star, hero->SkinSlot()) : std::string()});
    ShowAbility(hero.get());
    ShowEggs(hero.get(), options);
    heroEggProgressGrid.Show(GetHeroEggStoneProgress(m_curProfession), options);
}

void GameScreenHeroEgg::ShowAbility(const Hero* hero)
{
    const auto ability =
        hero ? CreateEggAbilityInfo(hero->info, Me().Get<TroopOverrideMgr>().BondFactor(hero->info)) : std::nullopt;
    for (UIWidget* part :
         std::initializer_list<UIWidget*>{abilityIcon.Get(), abilityTitle.Get(), abilityLevel.Get(), abilityDescription.Get()})
        part->GetObject().SetActive(ability.has_value());
    noneAbility->GetObject().SetActive(!ability);
    btnOption->GetObject().SetActive(hero && hero->info.egg->infos.size() > 1);
    if (!ability) return;
    UIUtility::SetImage(*abilityIcon, ability->icon, "icon_ability_unknown");
    abilityTitle->SetText(Text(ability->displayName));
    abilityLevel->SetText(Text("HERO/LEVEL", {std::to_string(ability->level)}));
    abilityDescription->SetText(ability->stats1);
}

void GameScreenHeroEgg::ShowEggs(const Hero* hero, RowsOptions options)
{
    std::vector<Thing> eggs = GetHeroEggs(m_curProfession);
    auto chosen = std::ranges::find(eggs, m_eggId, &Thing::id);
    if (chosen == eggs.end()) {
        constexpr double kPause = 0.5; // a hasty second tap must not warm an egg that the player hasn't selected
        if (!m_eggId.empty()) m_mayWarm = Clock::Real() + kPause;
        chosen = eggs.begin();
    }
    m_eggId = eggs.empty() ? std::string() : chosen->id;
    const std::string key = eggs.empty() ? std::string() : chosen->Key();
    noneHeroEgg->GetObject().SetActive(eggs.empty());
    const float cells = static_cast<float>(eggs.size()) * (120 + heroEggGrid->gap) - heroEggGrid->gap;
    heroEggGrid->SetRoom({std::clamp(cells, 120.0f, 470.0f), 130}); // few eggs stand in the middle
    heroEggGrid.Show(std::move(eggs), options);
    heroEggGrid->Choose(key);
    const HeroEggData none, &his = hero ? *hero->info.egg : none;
    const ResHeroEgg* egg = MgrResHeroEgg::GetResHeroEggById(m_eggId);
    const bool isWarm = IsMaxLevel(m_eggId, his);
    std::string about = isWarm ? Text("EGG/LEVEL_UP_TIP_CONTENT").Shown() : GetHeroEggNextDesc(m_eggId, his);
    if (egg && (isWarm || GetEggLevel(m_eggId, his.infos) + 1 < egg->maxAbilityLevel)) // else the next level is the last
        about += (about.empty() ? "" : "\n") + GetHeroEggAbilityDesc(m_eggId);
    selectEggDescription->SetText(m_eggId.empty() ? Text("EGG/HERO_EGG_LIST_NONE_DESCRIPTION") : Text::Ready(about));
    btnAttach->GetObject().SetActive(hero && !m_eggId.empty() && !isWarm);
    btnAttach->SetText(Text(GetEggLevel(m_eggId, his.infos) > 0 ? "HERO/LEVEL_UP" : "EGG/ATTACH"));
}

void GameScreenHeroEgg::HandleSelectProfessionLabel(const std::string& profession)
{
    if (HeroesOf(profession).empty()) {
        Notice("RULE/TIPS", {"EGG/NOT_ANY_PROFESSION_HERO", {std::to_string(HeroEggUnlockLevel())}});
        return;
    }
    m_curProfession = profession;
    m_isOther = true;
    professionGrid->Choose(profession);
    Changed();
}

void GameScreenHeroEgg::Select(const Thing& thing)
{
    (thing.thing == GameHero ? m_hero : m_eggId) = thing.id;
    Changed();
}

void GameScreenHeroEgg::Warm()
{
    if (Clock::Real() >= m_mayWarm) AttachHeroEgg(m_eggId, m_hero);
}

Tip GameScreenHeroEgg::ExplainNextLevel()
{
    const HeroMgr::Entry hero = Chosen();
    const ResHeroEgg* egg = hero ? MgrResHeroEgg::GetResHeroEggById(hero->info.egg->selectId) : nullptr;
    if (!egg || IsMaxLevel(egg->id, *hero->info.egg)) return {};
    const int level = GetEggLevel(egg->id, hero->info.egg->infos);
    return UIResTipsInfo{
        Text::Ready(Text("STATS/NEXT_LEVEL_WITH_COLON").Shown() + "\n" + GetAbilityStat1Local(egg->ability, level + 1))};
}

void GameScreenHeroEgg::Introduce()
{
    Notice("EGG/INTRODUCE_TITLE", {"EGG/INTRODUCE_CONTENT", {std::to_string(HeroEggUnlockLevel())}});
}

Process GameScreenHeroEgg::ChooseEgg()
{
    const HeroMgr::Entry hero = Chosen();
    if (!hero) co_return;
    const std::string egg = co_await Show(UIHeroEggSelectInfo{*hero->info.egg});
    if (!egg.empty()) SelectHeroEgg(egg, std::string(hero->Id()));
}

const Feature heroEggs = [](Game& game) {
    game.screens.Add<GameScreenHeroEgg>("HeroEgg", {.prefab = "Game/screen_heroegg", .indoors = true, .place = "alliance"});
    game.dialogs.Add<UIHeroEggSelectHelper>("HeroEggSelect").sample = [] {
        Show(
            UIHeroEggSelectInfo{{.infos = {{.eggId = "Egg_Defender", .eggLevel = 3}, {.eggId = "Egg_Supporter", .eggLevel = 1}},
                                 .selectId = "Egg_Defender"}});
    };
    game.nodes.Add(ContextNodeType::HeroEgg, {.passby = &HeroSnapshot::Instance});
    game.answers.On(MSG_UNLOCK_HERO_EGG_RSP, &HeroEggMgr::UpdateItem);
    game.answers.On(MSG_SELECT_HERO_EGG_RSP, &HeroEggMgr::UpdateHero);
    game.answers.On(MSG_COST_HERO_EGG_RSP, &HeroEggMgr::UpdateHero);
};

} // namespace kelmor
