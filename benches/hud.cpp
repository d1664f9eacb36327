#include "support/Bench.h"

#include "app/Features.h"
#include "config/ServerTime.h"
#include "config/SheetSource.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Screen.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/hud/GameUICommon.h"

using namespace kelmor;

namespace
{

class BenchCity : public Component, public IGameScreen
{
    PLAIN_COMPONENT(BenchCity)
};

struct Boosts final : Living, IUICommonBuffInfoProvider
{
    std::vector<UICommonBuffInfo> GetBuffs() override
    {
        std::vector<UICommonBuffInfo> buffs;
        for (const char* name : {"gold", "food", "mana", "hxp"})
            buffs.push_back({.Id = name, .icon = std::string("icon_buff_") + name, .leftTime = 3600, .locDesc = "BUFF/GOLD"});
        return buffs;
    }
};

void Idle()
{
    Engine::Step(1.0 / 60);
    Use(Screen::Changes());
}

} // namespace

int main()
{
    SetLogLevel(3);
    SetResourceFolder(KELMOR_DATA);
    Engine::Begin();
    Game& game = TheGame();
    game.screens.Add<BenchCity>("Manor", {.seeThrough = true});
    game.notices.Add("Bench", [] { return true; });
    // Everything that the HUD can show, each with its mark.
    for (int i = 0; i <= static_cast<int>(HudButton::Forum); ++i)
        HudButtons::Of(static_cast<HudButton>(i)) = {.press = [] {}, .notice = "Bench"};
    Device::Facts().screenWidth = 1920;
    Device::Facts().screenHeight = 1080;
    Localisation::AddFolder(GameFolder() + "/texts");
    SetSheetSource(std::make_shared<FolderSheets>(GameFolder() + "/sheets"));
    KUtility::UpdateTime();
    PlayerMgr::Load();
    PlayerMgr::Instance().UpdatePlayer("me");

    UIRoot& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    GameUI::SwitchScreen("Manor");
    for (int i = 0; i < 60; ++i) Idle();
    const auto [without] = Fastest(&Idle);

    GameUICommon::Begin();
    GameUICommon& hud = *GameUICommon::Current();
    Boosts boosts;
    hud.SetCommonBuff(&boosts);
    for (int i = 0; i < 60; ++i) Idle();
    const auto [with] = Fastest(&Idle);
    Show("widgets that the HUD shows", static_cast<double>(hud.GetObject().GetAllBelow<UIWidget>().size()), "", AtLeast(30));
    Show("an idle frame's HUD", (with - without) * 1e3, "ms", AtMost(0.05));

    const std::size_t objects = Object::Count();
    const auto [push] = Fastest([&] { boosts.OnBuffInfoUpdate(); });
    Show("the same boosts once more", push * 1e3, "ms", AtMost(0.05));
    Show("objects made by that", static_cast<double>(Object::Count() - objects), "", AtMost(0));
    return Verdict();
}
