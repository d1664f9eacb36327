#include "player/OptionItems.h"

#include "engine/Localisation.h"

namespace kelmor
{

void UITimeZoneItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelName>();
    type.Button<&Self::btnTarget>(&Self::Choose);
}

bool UITimeZoneItem::Show(const UITimeZoneInfo& info)
{
    m_info = info;
    btnTarget->SetRole(info.isChosen ? ButtonRole::Chosen : ButtonRole::Quiet);
    labelName->SetText(Localisation::Get(info.locTagName));
    return true;
}

void UILanguageItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelName>();
    type.Button<&Self::btnTarget>(&Self::Choose);
}

bool UILanguageItem::Show(const ResLanguage& language)
{
    m_language = language.key;
    labelName->SetText(language.text);
    return !language.key.empty() && !language.text.empty();
}

} // namespace kelmor
