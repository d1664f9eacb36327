#include "battle/ui/UICombatSide.h"

#include "ui/UIUtility.h"

namespace kelmor
{

void UICombatSide::Describe(Type<Self>& type) { type.Parts<&Self::labelName, &Self::portrait, &Self::portraitFrame>(); }

void UICombatSide::Show(const std::string& name, const std::string& icon, const std::string& frame)
{
    GetObject().SetActive(!name.empty());
    labelName->SetText(Text::Plain(name));
    for (const auto& [part, picture] : {std::pair{&portrait, &icon}, {&portraitFrame, &frame}}) {
        (*part)->GetObject().SetActive(!picture->empty());
        if (!picture->empty()) UIUtility::SetImage(**part, *picture);
    }
}

} // namespace kelmor
