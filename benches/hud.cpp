#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"

#include "app/Features.h"
#include "config/ServerTime.h"
#include "config/SheetSource.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/hud/GameUICommon.h"
#include "ui/hud/HudSample.h"

using namespace kelmor;

namespace
{

class BenchCity : public Component, public IGameScreen
{
    PLAIN_COMPONENT(BenchCity)
};

constexpr int kFrames = 600; // ten seconds, in which notices and countdowns are updated
void Idle() { LaidOutFrames(kFrames); }

} // namespace

int main()
{
    SetLogLevel(3);
    SetResourceFolder(SourceFolder("data"));
    Engine::Begin();
    Game& game = TheGame();
    game.screens.Add<BenchCity>("Manor", {.seeThrough = true});
    Device::Facts().screenWidth = 1920;
    Device::Facts().screenHeight = 1080;
    Localisation::AddFolder(GameFolder() + "/texts");
    SetSheetSource(std::make_shared<FolderSheets>(GameFolder() + "/sheets"));
    KUtility::UpdateTime();
    PlayerMgr::Load();

    UIRoot& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    GameUI::SwitchScreen("Manor");
    Idle();
    const auto [without] = Fastest(&Idle);

    HudSample sample;
    const GameUICommon& hud = *GameUICommon::Current();
    Idle();
    const auto [with] = Fastest(&Idle);
    Show("widgets that the HUD shows", static_cast<double>(hud.GetObject().GetAllBelow<UIWidget>().size()), "", AtLeast(25));
    Show("an idle frame's HUD", (with - without) / kFrames * 1e3, "ms", AtMost(0.05));

    const std::size_t objects = Object::Count();
    const auto [push] = Fastest([&] { sample.boosts.OnBuffInfoUpdate(); });
    Show("the same boosts once more", push * 1e3, "ms", AtMost(0.05));
    Show("objects made by that", static_cast<double>(Object::Count() - objects), "", AtMost(0));
    return Verdict();
}
