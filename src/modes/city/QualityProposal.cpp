#include "modes/city/QualityProposal.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/GameQualities.h"
#include "core/LogReflector.h"
#include "core/QualityTuner.h"
#include "core/ResolutionSelector.h"
#include "engine/Localisation.h"
#include "engine/Process.h"
#include "engine/TextFormat.h"
#include "modes/city/ManorMgr.h"
#include "player/UserMgr.h"
#include "ui/options/GameDialogOptions.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
const Setting<bool> kReport{"EnableQualityLevelBI", true}, kOffer{"EnableSetQualityLevelByPerformanceTuner", false};
constexpr const char* kMonitor = "PerformanceTuner";

Process AskForLevel(ManorMgr&, QualityLevel proposed, std::string levels)
{
    const char* question =
        GameQualities::ImproveQualityLevel() ? "IMPROVE_QUALITY_LEVEL_CONTENT" : "REDUCE_QUALITY_LEVEL_CONTENT";
    const std::string name = GameDialogOptions::GetQualityTextWithBold(static_cast<int>(proposed));
    const Text text = Text::Ready(Format(Localisation::Get(question), name));
    const bool isWanted = co_await Ask("SET_QUALITY_LEVEL_NAME", text);
    if (isWanted) {
        UserMgr::GraphicQuality = static_cast<int>(proposed);
        QualityTuner::UpdateFidelityParameters();
        ResolutionSelector::SwitchIfRequired();
    }
    ClientBehaviorMonitorMgr::ReportBehavior(kMonitor, isWanted ? "ChangeQualityLevel" : "NotChangeQualityLevel", {levels});
    GameQualities::Propose(QualityLevel::Unknown);
}
} // namespace

void OfferQualityLevel()
{
    if (!GameQualities::PromptQualityLevelValid()) return;
    const QualityLevel proposed = GameQualities::Proposed();
    const std::string levels = fmt::format("{};{}", EnumName(GameQualities::Level()), EnumName(proposed));
    if (kReport) ClientBehaviorMonitorMgr::ReportBehavior(kMonitor, "QualityLevel", {levels});
    if (!kOffer) return GameQualities::Propose(QualityLevel::Unknown);
    if (GameQualities::HasPromptQualityLevel()) return;
    GameQualities::SavePromptQualityLevel();
    AskForLevel(ManorMgr::Instance(), proposed, levels);
}

} // namespace kelmor
