#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "assets/LooseBundles.h"
#include "assets/SceneVisualMgr.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/flow/CreateArmy.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "collection/heroes/HeroRows.h"
#include "config/Configurations.h"
#include "engine/Guard.h"
#include "engine/Resources.h"
#include "engine/Template.h"

namespace kelmor
{
namespace
{
Army* Place(const char* id, proto::Team team, int row, int column)
{
    return CreateArmy({.hero = MakeHero(NewHero(id, 3)),
                       .id = CommandRunner::CreateHeroId(team),
                       .team = team,
                       .row = row,
                       .column = column});
}
} // namespace

bool DrawCamera(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    Configuration().LoadGameConfig();
    FXMgr::Install();
    SetScreen(1920, 1080);

    const TemplatePtr meadows = FindTemplate("scenes/battle/Meadows");
    if (!meadows) return false;
    Battle::Enter().mode = &ModeOf(proto::BATTLE_MODE_CAMPAIGN);
    CombatTimebase::Instance();
    Object& field = meadows->Copy();
    const Guard cleared = [&field] {
        CombatObjMgr::Clear();
        field.DestroyNow();
    };
    Army *hero = nullptr, *foe = nullptr;
    int row = 0;
    for (const char* id : {"HC001", "HC003", "HC004", "HC005", "HC012"}) hero = Place(id, proto::TEAM_FRIEND, row++, 0);
    row = 0;
    for (const char* id : {"HC010", "HC006", "HC007", "HC008", "HC011"}) foe = Place(id, proto::TEAM_ENEMY, row++, 0);
    if (!hero || !foe) return false;

    bool areAllThere = true;
    const auto draw = [&](const char* name, double after) {
        Run(after);
        areAllThere &= SaveShot(folder, name);
    };
    CombatCameraControl::Watch();
    CombatCameraControl* camera = CombatCameraControl::Instance();
    if (!camera || !camera->BeginDeploy(IFieldCamera::Walk::Attack, [] {}, [] {})) return false;
    draw("Flight", 1);
    draw("Deploy", 8);
    camera->EndDeploy();
    draw("Glide", 0.3);
    draw("Normal", 1.5);
    draw("Everybody", 8);
    const AbilityDataFXPack look{.PresentationTime = 1.2f};
    camera->Begin(*hero, look, {*foe});
    draw("CloseUpHero", 0.9);
    camera->End([] {});
    Run(4);
    camera->Begin(*foe, look, {*hero});
    draw("CloseUpEnemy", 0.9);
    camera->End([] {});
    Run(4);
    if (auto* lights = field.Get<SceneVisualMgr>()) lights->SwitchTo("Evening");
    CombatCameraControl::SetMarketingCamera();
    draw("Free", 0.1);
    return areAllThere;
}

} // namespace kelmor
