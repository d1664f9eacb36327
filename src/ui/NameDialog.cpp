#include "ui/NameDialog.h"

#include "engine/Text.h"
#include "engine/draw/Markup.h"
#include "ui/TextInput.h"

namespace kelmor
{

void GameDialogPresetTeamSet::Describe(Type<Self>& type)
{
    type.Parts<&Self::popTitle, &Self::input>();
    type.Button<&Self::btnClose>(&Self::Close);
    type.Button<&Self::btnOK>(&Self::Okay);
    type.Text<&Self::btnOK>("OKAY");
}

void GameDialogPresetTeamSet::Created()
{
    input->limit = 20;
    input->validator = &CharacterValidator::OnInputValidateCommon;
    On(input->onChanged, &Self::Tidy);
    On(input->onSubmit, &Self::Okay);
}

void GameDialogPresetTeamSet::Fill(const UIPresetNameInfo& info)
{
    popTitle->SetText(info.title);
    input->SetSilently(info.defaultText);
}

// Removes markup, line breaks and, from most names, blanks, because they are shown in lists.
void GameDialogPresetTeamSet::Tidy()
{
    std::string text = StripMarkup(input->Value());
    std::erase_if(text, [this](char letter) {
        return (letter == ' ' && !Info().keepsBlanks) || letter == '\t' || letter == '\r' || letter == '\n';
    });
    if (text != input->Value()) input->SetSilently(std::move(text));
}

void GameDialogPresetTeamSet::Okay()
{
    Tidy();
    Reply(std::string(Trim(input->Value())));
}

} // namespace kelmor
