#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemKinds.h"
#include "core/Game.h"
#include "core/Starts.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/UnitDisplayInfo.h"
#include "modes/city/life/CityThemes.h"
#include "modes/city/life/Holiday.h"
#include "modes/city/life/Walkers.h"
#include "net/Answers.h"
#include "player/PlayerData.h"

namespace kelmor
{

using namespace proto;

const Feature cityLife = [](Game& game) {
    game.dialogs.Add<DialogSelectCityTheme>("CityTheme", {.prefab = "Game/dialog_citytheme"}).sample = [] {
        Show(UICityThemeList{{"Theme_Home", "Theme_Winter", "Theme_Feast"}});
    };
    game.answers.On(MSG_CHANGE_THEME_RSP, &MgrResCityTheme::HandleChanegeThemeRsp);
    game.itemKinds.Add("Theme", {.apply = [] { Show(UICityThemeList{MgrResCityTheme::Owned()}); }});
    game.starts.Add("ManorUnitMgr", &ManorUnitMgr::Init);
    CityFeatures::s_walkers = []() -> ITask* { return CityTroopVisual::Instance(); };
    CityFeatures::s_celebrate = &HolidayController::Init;
    CityFeatures::s_promotionTheme = &MgrResCityTheme::Holiday;
    CityFeatures::s_themeMusic = &MgrResCityTheme::GetCityMusic;
    HeroTables::OnRaceAsked.Add(&HolidayMgr::Celebrate);
    game.playerData.At(LoadStep::Holiday, [](Player&, MsgPlayerDataRsp& data) {
        if (data.holidayAbility.Has() && data.holidayAbilityLevel.Has() && data.holidayRemainingTime.Has() &&
            !data.holidayRace.empty())
            HolidayMgr::Init(data.holidayAbility, data.holidayAbilityLevel, data.holidayRemainingTime, data.holidayRace);
    });
};

} // namespace kelmor
