#include "assets/Effects.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "core/Ask.h"
#include "core/GameModes.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/CityCamera.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/LifeIsHard.h"
#include "modes/city/life/Decoration.h"
#include "net/Send.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "player/PlayerDialogs.h"
#include "player/PlayerMgr.h"
#include "ui/Dialog.h"
#include "ui/hud/GameUICommon.h"

// The actions for taps on buildings.
namespace kelmor
{

using namespace proto;

namespace
{
struct BuildingAction
{
    BuildingType type;
    const char* tapSound = nullptr;
    ContextNodeType place = ContextNodeType::None; // None: the feature opens its own place, or the building has no inside
    TutorialEventCondition state = TutorialEventCondition::None;
};
constexpr std::array kActions = std::to_array<BuildingAction>({
    {BUILDING_CASTLE, "tap_castle"},
    {BUILDING_HEROTEMPLE, "tap_herotemple", ContextNodeType::HeroTempleSelect, TutorialEventCondition::In_HeroTemple},
    {BUILDING_GEMMINE, "tap_gem_mine", ContextNodeType::Spells},
    {BUILDING_TREASURE, "tap_treasure", ContextNodeType::ChestRoom, TutorialEventCondition::In_ChestBuilding},
    {BUILDING_FORTUNETELLER, "tap_fortune_teller", ContextNodeType::FortuneTeller},
    {BUILDING_TOC, "tap_toc", ContextNodeType::Crusader},
    {BUILDING_DUNGEON, "tap_dungeon", ContextNodeType::RolList},
    {BUILDING_EVENTAREA, "tap_alliance", ContextNodeType::EventArea},
    {BUILDING_FORTRESS, "tap_fortress", ContextNodeType::PvpSetup},
    {BUILDING_SHOP, "tap_emporium", ContextNodeType::Emporium},
    {BUILDING_ALLIANCE, "tap_alliance"},
    {BUILDING_GUINNESS, nullptr, ContextNodeType::GuinnessChallengePreview},
});

constexpr const char* kNamePrompt = "SetPlayerName";

const BuildingAction* FindAction(BuildingType type) { return FindIn(kActions, type, &BuildingAction::type); }

void TellLocked(const ResBuildingInfo& row)
{
    const ResCampaignInfo* node = CampaignMgr::Nodes().Find(row.pveReq);
    const std::string place = node ? CampaignMgr::GetLocalizedFullName(*node) : std::string();
    Toast({row.unlockDescription, {std::to_string(row.playerLevel), place}}, MessageType::Warning);
}
} // namespace

void BuildingBehavior::HandleBuildingSelectionChanged(BuildingType type, bool select, const std::string& context)
{
    if (GameModes::Current() != GAMEMODE_MANOR) return Log("Forbide to enter building when not in manor screen");
    if (GameUICommon::IsManorDialogShow()) return Log("Forbide to enter building when manor dialog show");
    if (context == "tap_building" && GameUI::CurrentScreen() != "Manor")
        return LogWarning("Forbide to enter building when not in Manor Screen!");
    if (const BuildingInst* building = GetInst(type); select && building && building->isLock) {
        if (const ResBuildingInfo* row = building->StaticInfo()) TellLocked(*row);
        if (CityCamera* camera = CityCamera::Instance()) camera->ResetSelection(); // the next tap asks again
        return;
    }
    onBuildingSelectionChanged(type, select, context);
    if (select) CityBuildingGodraysMgr::TapCityGodRayEffect(type);
    if (const BuildingAction* action = FindAction(type); select && action && action->tapSound) PlayUISound(action->tapSound);
}

bool BuildingBehavior::LeadsSomewhere(BuildingType type)
{
    const BuildingAction* action = FindAction(type);
    return type == BUILDING_ALLIANCE || CityFeatures::Of(type).enter || (action && action->place != ContextNodeType::None);
}

void BuildingBehavior::OpenBuildingScreen(BuildingType type, const std::string& context, bool buildingEnter, bool force,
                                          int forceToTab)
{
    const BuildingInst* building = GetInst(type);
    if (!building) return;
    if (buildingEnter && GameModes::Current() != GAMEMODE_MANOR)
        return Log("Forbide to enter building when not in manor screen");
    if (GameUICommon::IsManorDialogShow()) return Log("Forbide to enter building when manor dialog show");
    if (const ResBuildingInfo* row = building->StaticInfo(); building->IsClosed() && row) return TellLocked(*row);

    LifeIsHard::Check(type);
    if (const auto enter = CityFeatures::Of(type).enter) return enter({context, forceToTab});
    const BuildingAction* action = FindAction(type);
    ContextNodeType place = action ? action->place : ContextNodeType::None;
    if (type == BUILDING_ALLIANCE) place = Me().allianceId > 0 ? ContextNodeType::AllianceMain : ContextNodeType::AllianceJoin;
    if (type == BUILDING_HEROTEMPLE && buildingEnter &&
        (HeroSnapshot::Instance().turnsToList || HeroSnapshot::Instance().HasOverview()))
        place = ContextNodeType::HeroTemple;
    if (place == ContextNodeType::None) return LogWarning("Not able to enter {}", EnumName(type));
    if (type == BUILDING_FORTRESS && !Me().pvpInfo.CanPvP()) return Toast(ErrorText(PVP_LEVEL_TOO_LOW), MessageType::Warning);

    NodeParameters parameters{key::BI = context};
    if (type == BUILDING_HEROTEMPLE) parameters = {key::BI = context, key::forceToTab = forceToTab};
    if (!ClientContext::CanEnter(place)) return Toast("CITY/NOT_BUILT");
    if (type == BUILDING_FORTRESS && !Me().hasSetName && !force) return static_cast<void>(PopupSetPlayerName());
    if (type == BUILDING_GUINNESS) return static_cast<void>(Send<MSG_GUINNESS_CHALLENGE_OPEN_REQ>()); // its answer opens it
    if (!SwitchIn(place, std::move(parameters))) return; // the UI is busy: a second tap, mostly
    if (type == BUILDING_FORTRESS)
        Lessons::Add(TutorialEventCondition::In_PvpBuilding);
    else if (action->state != TutorialEventCondition::None)
        Lessons::Enter(action->state);
}

// Asks once for the player's name, because opponents see it. The player can fight without entering one.
Process BuildingBehavior::PopupSetPlayerName()
{
    if (GameModes::Current() != GAMEMODE_MANOR) SwitchOut(ContextNodeType::Manor);
    On(Player::OnPlayerNameChanged, &BuildingBehavior::CloseNamePrompt);
    co_await ShowDialog(kNamePrompt,
                        UISetPlayerNameInfo{[](std::string_view name) { PlayerMgr::Instance().UpdatePlayerName(name); }},
                        "screen_manor_enter_pvp");
    Off(Player::OnPlayerNameChanged, &BuildingBehavior::CloseNamePrompt);
    co_await Until(&GameUI::IsIdle);
    OpenBuildingScreen(BUILDING_FORTRESS, "after_set_playername", true, true);
}

void BuildingBehavior::CloseNamePrompt() { GameUI::CloseDialog(kNamePrompt); }

} // namespace kelmor
