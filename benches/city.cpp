#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "app/Features.h"
#include "assets/LooseBundles.h"
#include "config/ServerTime.h"
#include "config/SheetSource.h"
#include "core/GameModes.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Screen.h"
#include "engine/ui/UIFollow.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/CityCamera.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/ManorMgr.h"
#include "modes/city/UIBuildingHUD.h"
#include "modes/city/life/DayTime.h"
#include "modes/city/life/Walkers.h"
#include "modes/city/life/Weather.h"
#include "modes/festival/SpecialEventMgr.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <vector>

using namespace kelmor;
using namespace kelmor::proto;

namespace
{

void Idle()
{
    Engine::Step(1.0 / 60);
    Use(Screen::Changes());
}

} // namespace

int main()
{
    UseTwoProcessors();
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    Engine::Begin();
    TheGame();
    Localisation::AddFolder(GameFolder() + "/texts");
    SetSheetSource(std::make_shared<FolderSheets>(GameFolder() + "/sheets"));
    KUtility::UpdateTime();
    UseLooseBundles(SourceFolder("data/bundles"));
    PlayerMgr::Load();
    PlayerMgr::Instance().UpdatePlayer("me");
    BuildingBehavior::Init();

    ScreenAtHome();
    for (int i = 0; i < 60; ++i) Idle();
    const auto [without] = Fastest(&Idle);

    MsgManorEnterRsp answer;
    for (int type = BUILDING_CASTLE; type < BUILDING_END; ++type) {
        answer.buildings.push_back({BuildingType(type), false});
        CityFeatures::Of(BuildingType(type)).hasNews = [] { return true; };
    }
    GameModes::Instance().Open("the city is here");
    GameModes::Instance().ChangeGameMode(GAMEMODE_MANOR);
    ManorMgr::Instance().HandleManorEnterRsp(answer);
    for (int i = 0; i < 300; ++i) Idle();
    GameUI::SwitchScreen("Manor", false, ManorMgr::Instance());
    for (int i = 0; i < 300; ++i) Idle();
    const auto plates = Object::FindAll<UIBuildingHUD>();
    const auto shown = std::ranges::count_if(plates, [](const UIBuildingHUD* plate) { return plate->IsActive(); });
    Show("name plates over the city", static_cast<double>(shown), "", AtLeast(13));

    const auto [idle] = Fastest(&Idle);
    Show("a frame of an idle city", idle * 1e3, "ms", AtMost(0.2));
    Show("what the city adds to it", (idle - without) * 1e3, "ms", AtMost(0.2));

    // Walking people, clouds and the time of day.
    const auto walkers = Object::FindAll<CityVisualEntity>();
    Show("who walks through the city", static_cast<double>(walkers.size()), "", AtLeast(7));
    for (CloudMgr* sky : Object::FindAll<CloudMgr>()) sky->generateSpeed = 60;
    for (int i = 0; i < 60; ++i) Idle();
    std::vector<Ref<Object>> life;
    for (CityVisualEntity* walker : walkers) life.emplace_back(walker->GetObject());
    for (CloudController* cloud : Object::FindAll<CloudController>()) life.emplace_back(cloud->GetObject());
    Show("clouds", static_cast<double>(life.size() - walkers.size()), "", AtLeast(7)); // in good weather
    const Vec3 place = life.back()->LocalPosition();
    Idle();
    Show("they drift", life.back()->LocalPosition() != place, "", AtLeast(1));
    const auto [alive] = Fastest(&Idle);
    const auto rest = [&](bool rests) {
        for (const auto& one : life) // some clouds have left
            if (one) one->SetActive(!rests);
        for (auto* sky : Object::FindAll<CloudMgr>()) sky->SetEnabled(!rests);
        for (auto* clock : Object::FindAll<DayTimeSimulator>()) clock->SetEnabled(!rests);
    };
    rest(true);
    const auto [still] = Fastest(&Idle);
    rest(false);
    Show("what they add to a frame", (alive - still) * 1e3, "ms", AtMost(0.05));

    // Checks whether the festival ground has to change, while a festival is running.
    SpecialEvent festival{.eventState = START};
    festival.endTime = KUtility::NowMilliSec() + 3'600'000;
    SpecialEventMgr::Instance().Set(festival);
    const auto [ground] = Fastest([] { SpecialEventMgr::Instance().CheckEvent(); });
    Show("a look at who has the festival ground", ground * 1e3, "ms", AtMost(0.01));

    int frame = 0;
    const auto glide = [&] {
        if (frame++ % 60 == 0) CityCamera::Instance()->FocusTo({frame % 120 < 60 ? -1.0f : 1.0f, 0.5f});
        Idle();
    };
    const auto [gliding] = Fastest(glide);
    Show("a frame with the camera on its way", gliding * 1e3, "ms", AtMost(0.2));

    const FrameTime swiped =
        DrawFrames(300, [](int frame) { CityCamera::Instance()->MoveCamera({frame % 100 < 50 ? 0.02f : -0.02f, 0}); });
    Show("a frame of a swiped city on two processors", swiped.real * 1e3, "ms", AtMost(1000.0 / 30));
    Show("and of both processors' time", swiped.processors * 1e3, "ms", AtMost(65));
    return Verdict();
}
