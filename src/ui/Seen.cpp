#include "ui/Seen.h"

namespace kelmor
{

std::string Sight::FrontDialog()
{
    constexpr std::string_view kCover = "Connecting";
    std::string front = GameUI::GetCurDialogName();
    if (front != kCover) return front;
    const Dialogs::Entry* next = nullptr;
    for (const auto& dialog : Dialogs::All())
        if (dialog->name != kCover && GameUI::IsDialogOpened(dialog->name) && (!next || dialog->priority < next->priority))
            next = dialog.get();
    return next ? next->name : "";
}

} // namespace kelmor
