#pragma once

#include <filesystem>

namespace kelmor
{

// Draws every registered screen and dialog with its sample, and what lies over them, in the shape of a phone and of a tablet,
// so that a person sees at once what each is: "1920x1080/Store.png". False if one of them doesn't show, can't be written or
// has flaws that a program can find (engine/ui/UIFlaws.h): the log tells them.
bool DrawGallery(const std::filesystem::path& folder, const std::string& only = {}); // one screen or dialog by its name
bool CheckGallery(); // screens and dialogs, without drawing them

} // namespace kelmor
