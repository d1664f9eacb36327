#include "SourceFolder.h"
#include "support/Bench.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/ui/CombatArmyHUD.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRoot.h"

#include <vector>

using namespace kelmor;
using namespace kelmor::proto;

// The displays above twelve fighting armies, with a moving camera and a hit in each frame. Without drawing.
int main()
{
    SetLogLevel(4);
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    SetResourceFolder(SourceFolder("data"));
    Configuration().LoadGameConfig();
    auto& root = Object::Make("UI Root").Add<UIRoot>();
    Object& hud = Object::Make("hud", &root.GetObject());
    hud.Add<UIHudRoot>();
    Object& eye = Object::Make("camera");
    eye.SetTag("MainCamera");
    eye.Add<Camera>();
    eye.SetPosition({0, 40, -60});
    eye.SetRotation(LookAlong(Vec3(0, -0.55f, 1)));

    Battle::Enter().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    Hero hero;
    hero.stats.Set(HeroStatsEnum::Health, 1'000'000);
    std::vector<Army*> armies;
    for (int i = 0; i < 12; ++i) {
        const Team team = i < 6 ? TEAM_FRIEND : TEAM_ENEMY;
        Army& army = Object::Make("army").Add<Army>();
        army.CreateArmyFrom(hero, CommandRunner::CreateHeroId(team), team, i % 6, 0, {.hasSoldiers = false});
        CombatObjMgr::Add(army, army, nullptr);
        army.GetObject().SetPosition({static_cast<float>(i % 6) * 8 - 20, 0, i < 6 ? -4.0f : 4.0f});
        CombatArmyHUD::Create(army);
        armies.push_back(&army);
    }
    std::size_t frame = 0;
    const auto step = [&] {
        const auto turn = static_cast<float>(++frame % 200);
        eye.SetPosition({turn * 0.01f, 40, -60});
        Army& hit = *armies[frame % armies.size()];
        hit.ICO_Stats.SetCurrentHp(hit.ICO_Stats.CurrentHp() > 1000 ? hit.ICO_Stats.CurrentHp() - 100 : 1'000'000);
        CombatObjMgr::onNews()({.army = hit.ICO_Id, .what = CombatNews::Damage, .amount = 100, .damageType = ADT_Physical});
        Engine::Step(1.0 / 60);
    };
    for (int i = 0; i < 300; ++i) step();
    Show("texts that it has shown", static_cast<double>(hud.GetAllBelow<UILabel>().size()), "", AtLeast(12));
    const auto [with, without] = Fastest(
        [&] {
            hud.SetActive(true);
            for (int i = 0; i < 300; ++i) step();
        },
        [&] {
            hud.SetActive(false);
            for (int i = 0; i < 300; ++i) step();
        });
    Show("what stands over 12 armies in a fight, each frame", (with - without) / 300 * 1e3, "ms", AtMost(0.2));
    return Verdict();
}
