#include "battle/team/TeamItem.h"

#include <algorithm>

namespace kelmor
{

void UITeamItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::teamName, &Self::teamRoot, &Self::troop>();
    type.Button<&Self::btnLoad>(&Self::Load);
    type.Button<&Self::btnSave>(&Self::Save);
    type.Button<&Self::btnEdit>(&Self::Rename);
    type.Text<&Self::btnLoad>("EDITTEAM/LOAD");
    type.Text<&Self::btnSave>("EDITTEAM/SAVE");
}

void UITeamItem::Created() { teamRoot->SetRoom({560, 118}); }

Text UITeamItem::DefaultName() const { return "EDITTEAM/PRESET_TEAM_" + std::to_string(m_index); }

bool UITeamItem::Show(const UITeamListItemBaseInfo& team)
{
    m_index = team.index;
    m_presetName = team.name;
    teamName->SetText(team.name.empty() ? DefaultName() : Text::Plain(team.name));
    btnLoad->GetObject().SetActive(!team.teamList.empty());
    btnEdit->GetObject().SetActive(!team.teamList.empty());
    btnSave->PaintDisabled(!team.canSave);
    teamRoot.Show(team.teamList);
    troop->GetObject().SetActive(team.troop.has_value());
    if (team.troop) troop->Show(*team.troop);
    return true;
}

Process UITeamItem::Rename()
{
    const int index = m_index;
    const auto name = co_await kelmor::Show(UIPresetNameInfo{m_presetName, "EDITTEAM/PRESET_POP_TITLE"});
    if (!name) co_return;
    SendUp(HandleSaveName_, {index, *name == DefaultName().Shown() ? std::string() : *name});
}

} // namespace kelmor
