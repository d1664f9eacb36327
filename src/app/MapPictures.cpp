#include "app/MapPictures.h"

#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "modes/campaign/CampaignMgr.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

bool DrawMap(const std::filesystem::path& folder)
{
    const auto run = [](double seconds) {
        for (const double end = Clock::Real() + seconds; Clock::Real() < end;) Engine::Step(1.0 / 60);
    };
    const auto reach = [](const char* screen) {
        const auto isThere = [&] {
            return GameUI::CurrentScreen() == screen && GameUI::IsIdle() && LevelMgr::Instance().IsFinished();
        };
        for (const double end = Clock::Real() + 30; !isThere() && Clock::Real() < end;) Engine::Step(1.0 / 60);
        return isThere();
    };
    bool areAllThere = true;
    const auto save = [&](const std::string& name) {
        for (const auto& [width, height] : {std::pair{1920, 1080}, std::pair{2048, 1536}}) {
            Device::Facts().screenWidth = width;
            Device::Facts().screenHeight = height;
            for (int frame = 0; frame < 3; ++frame) Engine::Step(1.0 / 60);
            const std::filesystem::path shape = folder / fmt::format("{}x{}", width, height);
            std::filesystem::create_directories(shape);
            areAllThere &= Screen::Save(shape / (name + ".png"));
        }
    };

    CampaignMgr& campaign = CampaignMgr::Instance();
    SwitchTo(ContextNodeType::Campaign, {key::IgnoreIdle = true});
    if (!reach("Campaign")) {
        LogError("no map to be drawn");
        return false;
    }
    constexpr double kStands = 6; // seconds: the camera is there, and all nodes have risen
    run(kStands);
    save("Campaign");
    for (int chapter = 1; chapter <= campaign.ChapterFlag(); ++chapter) {
        campaign.GoTo(chapter, campaign.SelectedDifficulty(), false);
        run(kStands);
        save(fmt::format("CampaignRegion{}", chapter));
    }
    campaign.SetSelectedDifficulty(CampaignDifficultyElite);
    run(kStands);
    save("CampaignElite");
    campaign.SetSelectedDifficulty(CampaignDifficultyNormal);
    campaign.OpenCampaign("C1_E4_Normal");
    areAllThere &= reach("BattlePveSetup");
    run(1);
    save("BattlePveSetup");
    return areAllThere;
}

} // namespace kelmor
