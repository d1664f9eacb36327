#pragma once

#include "assets/Effects.h"
#include "core/GameModes.h"
#include "core/ITask.h"
#include "modes/city/ICityInfoProvider.h"
#include "net/Pending.h"
#include "player/Player.h"

#include <map>

namespace kelmor
{

class BuildingCtrl;

// Loads the city and provides data for its screens.
class ManorMgr : public Singleton<ManorMgr>, public IClientState, public ICityInfoProvider, public ITask
{
    PLAIN_COMPONENT(ManorMgr)
public:
    enum class ManorMode
    {
        Manage,
        Visit
    };

    // ---- the way in
    void OnEnterState() override;
    void OnExitState() override;
    void Request(const std::string& customTag) override { Request(customTag, ManorMode::Manage); }
    void Request(const std::string& customTag, ManorMode mode);
    Outcome<Answer> AskToEnter();
    void HandleManorEnterRsp(const proto::MsgManorEnterRsp& answer);
    void SafeEnterManor(proto::ErrorCode error); // after a refusal: enters with the buildings as last known
    static bool InHoliday(const std::string& holiday) { return !holiday.empty() && holiday != "NoHoliday"; }
    // The city's scene. With a theme for a holiday or by the player's choice: "City@NAME".
    std::string SceneName() const { return ManorUrl + (Theme().empty() ? "" : "@" + Theme()); }
    std::string ManorUrl; // the scene without its look

    // The loading screen stays until the city is ready, or while the player is asked whether to try again.
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override;
    std::string TaskDescription() const override { return {}; }

    static void PlayCityMusic();

    // For features that show something in the city.
    Event<const proto::MsgManorEnterRsp&> onManorEntered; // the server's answer; the scene is loading
    Event<> onCityLoaded;                                 // the scene has loaded; the loading screen may still cover it
    Event<> onCitySeen;                                   // the loading screen has gone, and questions can be asked

    // ---- what the screens show
    void ForceUpdateHUD() override { InitBuildingsHUD(); }
    void ToggleBuildingGuides(bool change, bool show) override;
    void ResetSelection() override;
    const UIBuildingInfo* GetBuildingInfo(proto::BuildingType type) override;
    void NotifyBuildingStatusChanged(proto::BuildingType type) { onBuildingStatusChanged(type); }

    void InitBuildingsHUD();
    void ShowNamePlatesSoon(); // in a second
    void UpdateBuildingHUD(proto::BuildingType type);

    // ---- notices: effects over buildings where something waits for the player
    void UpdateNotices();
    static bool HasNews(); // whether the city has news; shown on screens outside the city

protected:
    void Created() override;
    void Update() override;

private:
    static constexpr int FX_FREE_UPDATE_RATE = 100; // frames

    Process Enter();
    static std::string Holiday(); // from the shop's sale or the settings
    static std::string Theme();
    void EntryLoading();
    void OnManorLoaded(bool failed);
    Process AskToLoadAgain();
    void EntryLoadedIdle();
    Process TellWhenSeen();
    void OnCityChangeMode(proto::GameMode oldMode, proto::GameMode newMode);
    void HandleOnScreenSwitchBegin(const std::string& oldScreen, const std::string& newScreen);
    void UpdateIndoors();
    void NotifyBuildingSelectionChanged(proto::BuildingType type, bool selected, const std::string& context);
    void PlayerItemChanged(std::string_view item, Player::ItemEvent change);
    void ForgetSelection();

    ManorMode m_mode = ManorMode::Manage;
    Pending m_entering;
    Process m_entry, m_uncovering;
    bool m_isAnswered = false; // the last request
    bool m_triedAgain = false; // after a load that failed
    bool m_isAsking = false;   // whether to try once more
    bool m_hasCelebrated = false;
    std::string m_screen;     // the current screen, or the next one during a switch
    bool m_isIndoors = false; // indoors the city's sounds are muted

    proto::BuildingType m_buildingSelectionType = proto::BUILDING_NONE;
    std::map<proto::BuildingType, UIBuildingInfo> m_UIBuildingInfos;
    bool m_showBuildingNames = true;

    bool m_cityTagForFx = false; // the city is loaded and the player is in it
    int m_hudFreeUpdateCounter = 0;
    std::map<proto::BuildingType, EffectHandle> m_notices;
};

} // namespace kelmor
