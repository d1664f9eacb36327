#include "battle/team/TeamItem.h"

#include "engine/draw/Markup.h"
#include "ui/TextInput.h"

#include <algorithm>

namespace kelmor
{

void UITeamItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::teamName, &Self::teamRoot>();
    type.Button<&Self::btnLoad>(&Self::Load);
    type.Button<&Self::btnSave>(&Self::Save);
    type.Button<&Self::btnEdit>(&Self::Rename);
    type.Text<&Self::btnLoad>("EDITTEAM/LOAD");
    type.Text<&Self::btnSave>("EDITTEAM/SAVE");
}

void UITeamItem::Created() { teamRoot->SetRoom({560, 116}); }

Text UITeamItem::DefaultName() const { return "EDITTEAM/PRESET_TEAM_" + std::to_string(m_index); }

bool UITeamItem::Show(const UITeamListItemBaseInfo& team)
{
    m_index = team.index;
    m_presetName = team.name;
    teamName->SetText(team.name.empty() ? DefaultName() : Text::Plain(team.name));
    btnLoad->GetObject().SetActive(!team.teamList.empty());
    btnEdit->GetObject().SetActive(!team.teamList.empty());
    teamRoot.Show(team.teamList);
    return true;
}

Process UITeamItem::Rename()
{
    const int index = m_index;
    const auto name = co_await kelmor::Show(UIPresetTeamNameInfo{m_presetName});
    if (!name) co_return;
    SendUp(HandleSaveName_, {index, *name == DefaultName().Shown() ? std::string() : *name});
}

// ---- its name

void GameDialogPresetTeamSet::Describe(Type<Self>& type)
{
    type.Parts<&Self::popTitle, &Self::input>();
    type.Button<&Self::btnClose>(&Self::Close);
    type.Button<&Self::btnOK>(&Self::Okay);
    type.Text<&Self::popTitle>("EDITTEAM/PRESET_POP_TITLE");
    type.Text<&Self::btnOK>("OKAY");
}

void GameDialogPresetTeamSet::Created()
{
    input->limit = 20;
    input->validator = &CharacterValidator::OnInputValidateCommon;
    On(input->onChanged, &Self::Tidy);
    On(input->onSubmit, &Self::Okay);
}

void GameDialogPresetTeamSet::Fill(const UIPresetTeamNameInfo& info) { input->SetSilently(info.defaultText); }

// No blanks, and no markup: names are shown beside each other.
void GameDialogPresetTeamSet::Tidy()
{
    std::string text = StripMarkup(input->Value());
    std::erase_if(text, [](char letter) { return letter == ' ' || letter == '\t' || letter == '\r' || letter == '\n'; });
    if (text != input->Value()) input->SetSilently(std::move(text));
}

void GameDialogPresetTeamSet::Okay()
{
    Tidy();
    Reply(input->Value());
}

} // namespace kelmor
