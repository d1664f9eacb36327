#include "ui/options/PictureOptions.h"

#include "core/Game.h"
#include "core/GameQualities.h"
#include "core/ResolutionSelector.h"
#include "core/Starts.h"
#include "player/UserMgr.h"
#include "ui/GameUI.h"
#include "ui/UIScreenBlur.h"
#include "ui/options/FPSDisplay.h"
#include "ui/options/GameDialogOptions.h"
#include "ui/options/MemoryWarningListener.h"

namespace kelmor
{
namespace
{
void ApplyLevel()
{
    GameQualities::SetLevel(static_cast<QualityLevel>(GameDialogOptions::GetQualityLevel(UserMgr::GraphicQuality)));
}
void Cover(bool covered)
{
    if (covered)
        GameUI::OpenDialog("Black", {}, "", true);
    else
        GameUI::CloseDialog("Black");
}
} // namespace

void RegisterPicture(Game& game)
{
    game.starts.Add("MemoryWarningListener", &MemoryWarningListener::Init);
    game.starts.Add("FPSDisplay", &FPSDisplay::Follow);
    GameQualities::onApplied().Add(
        [](const GameQualities::LevelSettings& settings) { UIScreenBlur::SetAllowed(settings.blur); });
    UserMgr::GraphicQuality.OnChanged.Add(&ApplyLevel);
    ResolutionSelector::s_cover = &Cover;
}

} // namespace kelmor
