#include "support/PlayerAtHome.h"

#include "SourceFolder.h"
#include "app/Features.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/SheetSource.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/ui/UIFollow.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

namespace kelmor
{

Player& PlayerAtHome()
{
    SetLogLevel(3);
    SetResourceFolder(SourceFolder("data"));
    Engine::Begin();
    TheGame();
    Device::Facts().screenWidth = 1920;
    Device::Facts().screenHeight = 1080;
    Localisation::AddFolder(GameFolder() + "/texts");
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Configuration().LoadGameConfig();
    KUtility::UpdateTime();
    PlayerMgr::Load();
    PlayerMgr::Instance().UpdatePlayer("me");
    return *PlayerMgr::GetLocalPlayer();
}

UIRoot& ScreenAtHome()
{
    UIRoot& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("over the world", &root.GetObject()).Add<UIHudRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    return root;
}

} // namespace kelmor
