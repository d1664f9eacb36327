#pragma once

#include <filesystem>

namespace kelmor
{

// Saves pictures of all registered screens and dialogs with their samples, and of the overlays, in the shapes of a phone, a
// wide phone and a tablet: "1920x1080/Store.png". False if one can't be shown or saved, or has flaws (engine/ui/UIFlaws.h);
// these are logged. `only`: name of a single screen or dialog.
bool DrawGallery(const std::filesystem::path& folder, const std::string& only = {});
// Looks for flaws without saving pictures.
bool CheckGallery(const struct ScreenShape& shape);

} // namespace kelmor
