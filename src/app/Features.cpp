#include "app/Features.h"

#include "assets/Feature.h"
#include "assets/characters/BakedControllers.h"
#include "battle/army/ArmyTexts.h"
#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemKinds.h"
#include "collection/items/Sources.h"
#include "collection/units/UseItem.h"
#include "config/AbTest.h"
#include "core/ButtonMgr.h"
#include "core/DeviceProbe.h"
#include "core/Feature.h"
#include "core/Game.h"
#include "core/GameQualities.h"
#include "core/Nodes.h"
#include "net/Answers.h"
#include "net/Feature.h"
#include "platform/KAccount.h"
#include "platform/KBi.h"
#include "player/Feature.h"
#include "player/PlayerData.h"
#include "player/UserMgr.h"
#include "ui/Feature.h"
#include "ui/Notices.h"
#include "ui/Screens.h"
#include "ui/Things.h"
#include "ui/accounts/Feature.h"
#include "ui/stage/Stages.h"

#include <algorithm>

namespace kelmor
{
namespace
{
// Applies the graphics quality to features that src/core can't reach.
void ShowBuffTexts() { ArmyTexts::s_showsBuffs = GameQualities::Settings().displayBuffText && !UserMgr::HideCombatBuffLabel; }
void ApplyQuality(const GameQualities::LevelSettings& settings)
{
    HeroTables::SetTroopCapFactor(settings.troopCapFactor);
    KMeshAnimator::s_frameInterval = std::max(
        {settings.meshAnimationFrameGenerateInterval, DeviceProbe::ForMemory("MeshAnimationFrameGenerateInterval_", 1), 1});
    ShowBuffTexts();
}

void RegisterFeatures(Game& game)
{
    ButtonMgr::GuardButtons();
    game.starts.Add("AbTestMgr", &AbTestMgr::Init);
    GameQualities::onApplied().Add(&ApplyQuality);
    UserMgr::HideCombatBuffLabel.OnChanged.Add(&ShowBuffTexts);
    RegisterConnection(game.answers);
    RegisterCore(game.answers, game.starts);
    RegisterAssets(game.starts);
    RegisterAccounts(game.answers, game.starts);
    RegisterAnalytics(game.answers);
    RegisterUI(game);
    RegisterServerChoice(game);
    RegisterPlayer(game.answers, game.playerData, game.starts);
    Feature::RegisterAll(game); // those declared with `Feature`
}
} // namespace

Game& TheGame()
{
    static Starts starts;
    static PlayerDataSteps playerData;
    static Screens screens;
    static Dialogs dialogs;
    static Things things;
    static Notices notices;
    static Nodes nodes;
    static ItemUses uses;
    static ItemKinds itemKinds;
    static ItemSources sources;
    static Stages stages;
    static Game game{Answers::Instance(), starts,  playerData, screens, dialogs, things, notices, nodes, uses,
                     itemKinds,           sources, stages};
    static const bool isRegistered = (RegisterFeatures(game), true);
    static_cast<void>(isRegistered);
    return game;
}

} // namespace kelmor
