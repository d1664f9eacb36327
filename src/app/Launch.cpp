#include "app/Launch.h"

#include "app/Features.h"
#include "config/SheetSource.h"
#include "core/ConfigLayers.h"
#include "core/ScreenHost.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/Scenes.h"

namespace kelmor
{

void Install(const LaunchOptions& options)
{
    Device::Facts().appVersion = "1.0.0";
    Device::Facts().packageId = "kelmor";
    SetResourceFolder(options.game);
    SetSheetSource(std::make_shared<FolderSheets>(options.game + "/sheets"));
    if (!options.kept.empty()) Files::SetFolders(options.kept + "/data", options.kept + "/keys");
    ConfigLayers::SetGiven(options.settings);
    TheGame();
}

void InitBuiltinLocalization()
{
    Localisation::Clear();
    Localisation::AddFolder(GameFolder() + "/texts");
    Localisation::SelectStartLanguage(Preferences::GetText("Language"));
    Log("CurrentLanguage: \"{}\"", Localisation::Language());
}

void Launch() { Scenes::Load("Launcher"); }

void ShowLoading(ITask& task, const std::string& context, bool transition)
{
    const auto passby = std::make_shared<UIScreenLoadingPassby>(task, UIScreenLoadingPassby::TITLE_LAYOUT);
    ScreenHost::Current().SwitchScreen("Loading", transition, passby, context);
}

} // namespace kelmor
