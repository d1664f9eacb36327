/*
 * Fills a dialog with one row per profession, each holding a label, an icon and a grid of hero
 * portraits. Data goes down from the dialog's Fill through the rows to the single cells, and each
 * grid sets its own size from the number of heroes.
 */
#include "collection/units/CommanderWidgets.h"

#include "collection/heroes/HeroTables.h"
#include "ui/UIUtility.h"

namespace kelmor
{

bool UICommanderHero::Show(const std::string& heroId)
{
    // An id without a definition still gets a cell, with an empty name and icon.
    const HeroDef* def = HeroTables::GetDef(heroId);
    return UIThingCell::Show({.thing = proto::GameHero,
                              .id = heroId,
                              .name = def ? Text(def->DisplayName) : Text(),
                              .icon = def ? def->portrait : std::string(),
                              .itemType = UIItemType::Hero});
}

void UICommanderHeroRoot::Describe(Type<Self>& type) { type.Parts<&Self::texture, &Self::label, &Self::grid>(); }

void UICommanderHeroGrid::Show(const std::vector<std::string>& heroes)
{
    constexpr int kPerLine = 5;
    constexpr float kStep = 130;
    // Rounds up: 7 heroes need (7 + 4) / 5 = 2 lines, so the size is 650 x 260. An empty list
    // gives height 0.
    const int lines = (static_cast<int>(heroes.size()) + kPerLine - 1) / kPerLine;
    SetSize({kStep * kPerLine, kStep * static_cast<float>(lines)});
    // Cells of an earlier call have to go first, or the new ones would lie on top of them.
    GetObject().ClearChildren();
    for (int i = 0; i < static_cast<int>(heroes.size()); ++i) {
        auto& hero = Object::Make("hero", &GetObject()).Add<UICommanderHero>();
        const auto column = static_cast<float>(i % kPerLine), line = static_cast<float>(i / kPerLine);
        hero.GetObject().SetLocalPosition(
            {kStep * (column - (kPerLine - 1) / 2.0f), kStep * (static_cast<float>(lines - 1) / 2 - line), 0});
        hero.Show(heroes[static_cast<std::size_t>(i)]);
    }
}

bool UICommanderHeroRoot::Show(const UICommanderHeroes& info)
{
    label->SetText(Text(info.profession));
    // The first hero's role icon stands for the whole profession. If the list is empty or that
    // hero is unknown, the picture isn't touched.
    const HeroDef* first = info.heroes.empty() ? nullptr : HeroTables::GetDef(info.heroes.front());
    if (first) UIUtility::SetImage(*texture, first->RoleIcon, "icon_ability_unknown");
    grid->Show(info.heroes);
    return true;
}

void DialogMiniEventHeroDisplay::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::desc1, &Self::grid>();
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void DialogMiniEventHeroDisplay::Fill(const UICommanderHeroList& list)
{
    title->SetText(Text("COMMANDER/CAN_UNLOCK_CMD_HEROES_LIST"));
    desc1->SetText(Text("COMMANDER/CAN_UNLOCK_CMD_HEROES_NOTE"));
    grid.Show(list.professions);
}

} // namespace kelmor
