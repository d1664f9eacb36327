#include "modes/city/ManorMgr.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/GameCore.h"
#include "core/HalcyraMgr.h"
#include "core/Insist.h"
#include "core/Lessons.h"
#include "core/LevelMgr.h"
#include "core/Refuse.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/CityCamera.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/EnterCityHelper.h"
#include "modes/city/QualityProposal.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "player/UserMgr.h"
#include "proto/city.pb.h"
#include "ui/GameUI.h"
#include "ui/Waiting.h"

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<bool> kRetry{"EnterCityHelperEnabled", false};
const Setting<bool> kThemes{"HolidayCityVisualSettingsEnabled", true}, kSaleTheme{"UseSalePromotionTheme", true};
const Setting<std::string> kHoliday{"Holiday", ""}, kMusic{"MusicCity", ""};
} // namespace

void ManorMgr::Created()
{
    On(BuildingBehavior::Instance().onBuildingSelectionChanged, &ManorMgr::NotifyBuildingSelectionChanged);
    On(Player::OnPlayerItemChanged, &ManorMgr::PlayerItemChanged);
    On(GameModes::Instance().onGameModeChanged, &ManorMgr::OnCityChangeMode);
    On(UserMgr::BuildingName.OnChanged, &ManorMgr::InitBuildingsHUD);
    On(UIRoot::OnScreenResized(), &ManorMgr::InitBuildingsHUD);
    On(GameUI::OnScreenAsked, &ManorMgr::ForgetSelection);
    On(GameUI::OnDialogAsked, &ManorMgr::ForgetSelection);
}

// ---- the way in

void ManorMgr::Request(const std::string& customTag, ManorMode mode)
{
    if (customTag == "PreviewManor") {
        GameUI::SwitchScreen("Empty");
        return BuildingBehavior::Instance().ClearBuildingScene();
    }
    m_mode = mode;
    if (mode == ManorMode::Visit) return;
    if (kRetry) {
        GetObject().GetOrAdd<EnterCityHelper>();
    } else {
        m_entry.Stop();
        m_entry = Enter();
    }
}

Process ManorMgr::Enter()
{
    m_isAnswered = false;
    co_await Insist([this]() -> Task<bool> {
        co_await AskToEnter();
        co_return m_isAnswered || GameModes::Current() != GAMEMODE_MANOR;
    });
}

// Until the answer, the page that the player leaves is still shown. A second tap on its "‹" would lead back by two places.
Outcome<Answer> ManorMgr::AskToEnter() { return Covered(m_entering.Join<MSG_MANOR_ENTER_REQ>()); }

void ManorMgr::HandleManorEnterRsp(const MsgManorEnterRsp& answer)
{
    BuildingBehavior::Instance().ClearBuildingScene();
    BuildingBehavior::Instance().ResetBuildingInst(answer.buildings);
    if (const GameMode mode = GameModes::Current(); mode != GAMEMODE_MANOR && mode != GAMEMODE_NONE) return; // gone elsewhere
    ManorUrl = "City";
    m_triedAgain = false;
    EntryLoading();
    onManorEntered(answer);
}

void ManorMgr::SafeEnterManor(ErrorCode error)
{
    if (error == REQUIRE_UPDATE) return Refuse(error);
    if (!BuildingBehavior::Instance().KnowsBuildings()) return; // it is asked again
    Notice({}, ErrorText(error));
    LogError("Enter Manor (Safe Mode) without update data.");
    ManorUrl = "City";
    m_triedAgain = false;
    EntryLoading();
}

std::string ManorMgr::Holiday()
{
    if (!kSaleTheme) return kHoliday;
    return CityFeatures::s_promotionTheme ? CityFeatures::s_promotionTheme() : "";
}

std::string ManorMgr::Theme()
{
    if (!kThemes) return {};
    if (Me().cityData.Has() && !Me().cityData->useHoilday) return Me().cityData->myCurrentCity;
    return InHoliday(Holiday()) ? Holiday() : "";
}

void ManorMgr::EntryLoading()
{
    m_isAnswered = true;
    if (auto* helper = GetObject().Get<EnterCityHelper>()) helper->OnManorEntered();
    if (kThemes && !std::exchange(m_hasCelebrated, true)) {
        const std::string holiday = Theme().empty() ? Holiday() : Theme();
        if (holiday != "NoHoliday" && CityFeatures::s_celebrate) CityFeatures::s_celebrate(holiday);
    }
    LevelMgr::Instance().LoadWorld(GAMEMODE_MANOR, SceneName(),
                                   {.onLoaded = {*this, &ManorMgr::OnManorLoaded},
                                    .localizedName = Localisation::Get("SCENE_CITY"),
                                    .postLoadTask = *this});
}

float ManorMgr::TaskProgress() const
{
    if (m_isAsking) return 0;
    const ITask* walkers = CityFeatures::s_walkers ? CityFeatures::s_walkers() : nullptr;
    return walkers ? walkers->TaskProgress() : 1;
}

void ManorMgr::OnManorLoaded(bool failed)
{
    if (failed) {
        if (!std::exchange(m_triedAgain, true))
            EntryLoading();
        else
            AskToLoadAgain();
        return;
    }
    GameUI::s_manorInit = true;
    if (m_mode == ManorMode::Manage) BuildingBehavior::Instance().ResetBuildingScene();
    EntryLoadedIdle();
    m_cityTagForFx = true;
    GameCore::CheckTimescale();
    onCityLoaded();
    m_uncovering.Stop();
    m_uncovering = TellWhenSeen();
}

// Questions have to wait, because the loading screen closes them when it goes.
Process ManorMgr::TellWhenSeen()
{
    co_await Until([] { return GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle(); });
    OfferQualityLevel();
    onCitySeen();
}

Process ManorMgr::AskToLoadAgain()
{
    m_isAsking = true;
    co_await Notice("CITY/LOAD_FAILED_TITLE", "CITY/LOAD_FAILED_TEXT", {.yes = "CITY/LOAD_AGAIN", .onTop = true});
    m_isAsking = false;
    if (GameModes::Current() == GAMEMODE_MANOR) EntryLoading();
}

void ManorMgr::EntryLoadedIdle()
{
    BuildingBehavior& buildings = BuildingBehavior::Instance();
    for (int type = BUILDING_CASTLE; type < BUILDING_END; ++type) buildings.CheckFeatureUnlock(BuildingType(type), true);
    buildings.CheckUnlockBuilding();
    Lessons::Enter(TutorialEventCondition::In_Manor); // first, so that no lesson for the map begins in the city
    Lessons::Trigger(TutorialEventTrigger::ManorEntry);
    ShowNamePlatesSoon();
    buildings.PlayBuildingUnlock();
    PlayCityMusic();
    SetAmbience(true);
    HalcyraMgr::StartTimedSnapshot("CityEnter");
}

void ManorMgr::PlayCityMusic()
{
    const Player& me = Me();
    std::string music;
    if (me.cityData.Has() && CityFeatures::s_themeMusic)
        music = CityFeatures::s_themeMusic(me.cityData->useHoilday ? me.cityData->hoilday : me.cityData->myCurrentCity);
    PlayMusic(music.empty() ? std::string(kMusic) : music);
}

void ManorMgr::OnCityChangeMode(GameMode, GameMode newMode)
{
    if (newMode == GAMEMODE_MANOR) return;
    m_cityTagForFx = false;
    UpdateNotices();
}

// ---- indoors

void ManorMgr::OnEnterState()
{
    On(GameUI::OnScreenSwitchBegin, &ManorMgr::HandleOnScreenSwitchBegin);
    On(GameUI::OnDialogOpened, &ManorMgr::UpdateIndoors);
    On(GameUI::OnDialogClosed, &ManorMgr::UpdateIndoors);
}

void ManorMgr::OnExitState()
{
    Off(GameUI::OnScreenSwitchBegin, &ManorMgr::HandleOnScreenSwitchBegin);
    Off(GameUI::OnDialogOpened, &ManorMgr::UpdateIndoors);
    Off(GameUI::OnDialogClosed, &ManorMgr::UpdateIndoors);
    m_isIndoors = false;
    SetAmbience(false);
}

void ManorMgr::HandleOnScreenSwitchBegin(const std::string&, const std::string& newScreen)
{
    m_screen = newScreen;
    UpdateIndoors();
    if (m_isIndoors) SetAmbience(false); // ends the sounds of the place before; the new one may start its own
    if (m_cityTagForFx && newScreen == "Manor") Lessons::Enter(TutorialEventCondition::In_Manor); // out of a building
}

void ManorMgr::UpdateIndoors()
{
    const auto* screen = Screens::Find(m_screen);
    const bool isIndoors = (screen && screen->indoors) || std::ranges::any_of(Dialogs::All(), [](const auto& dialog) {
                               return dialog->indoors && GameUI::IsDialogOpened(dialog->name);
                           });
    if (std::exchange(m_isIndoors, isIndoors) != isIndoors) SetAmbience(!isIndoors);
}

void ManorMgr::ForgetSelection()
{
    if (CityCamera* camera = CityCamera::Instance()) camera->ResetSelection();
}

} // namespace kelmor
