#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "core/Nodes.h"
#include "modes/campaign/CampaignMgr.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

bool DrawMap(const std::filesystem::path& folder)
{
    bool areAllThere = true;
    const auto save = [&](const std::string& name) { areAllThere &= SaveInAllShapes(folder, name); };

    CampaignMgr& campaign = CampaignMgr::Instance();
    SwitchTo(ContextNodeType::Campaign, {key::IgnoreIdle = true});
    if (!ReachScreen("Campaign")) return false;
    constexpr double kStands = 6; // seconds until the camera has arrived and all nodes have appeared
    Run(kStands);
    save("Campaign");
    for (int chapter = 1; chapter <= campaign.ChapterFlag(); ++chapter) {
        campaign.GoTo(chapter, campaign.SelectedDifficulty(), false);
        Run(kStands);
        save(fmt::format("CampaignRegion{}", chapter));
    }
    campaign.SetSelectedDifficulty(CampaignDifficultyElite);
    Run(kStands);
    save("CampaignElite");
    campaign.SetSelectedDifficulty(CampaignDifficultyNormal);
    campaign.OpenCampaign("C1_E4_Normal");
    areAllThere &= ReachScreen("BattlePveSetup");
    Run(1);
    save("BattlePveSetup");
    return areAllThere;
}

} // namespace kelmor
