#include "app/Features.h"

#include "assets/Feature.h"
#include "collection/items/ItemKinds.h"
#include "collection/items/Sources.h"
#include "collection/units/UseItem.h"
#include "config/AbTest.h"
#include "core/ButtonMgr.h"
#include "core/DeviceProbe.h"
#include "core/Feature.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Renderer.h"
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

namespace kelmor
{
namespace
{
// The picture as the player wants it, or as his device can.
void ApplyQuality()
{
    using Detail = SceneLook::Detail;
    const int level = UserMgr::GraphicQuality;
    UserMgr::GraphicQuality.OnChanged.Add(&ApplyQuality); // counts once
    SceneLook::detail = level <= static_cast<int>(QualityLevel::Low)      ? Detail::Low
                        : level == static_cast<int>(QualityLevel::Medium) ? Detail::Usual
                                                                          : Detail::Full;
}

void RegisterFeatures(Game& game)
{
    ButtonMgr::GuardButtons();
    game.starts.Add("AbTestMgr", &AbTestMgr::Init);
    game.starts.Add("GameQualities", &ApplyQuality);
    RegisterConnection(game.answers);
    RegisterCore(game.answers, game.starts);
    RegisterAssets(game.starts);
    RegisterAccounts(game.answers, game.starts);
    RegisterAnalytics(game.answers);
    RegisterUI(game);
    RegisterServerChoice(game);
    RegisterPlayer(game.answers, game.playerData, game.starts);
    Feature::RegisterAll(game); // all that stand above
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
    static Game game{Answers::Instance(), starts, playerData, screens, dialogs, things, notices, nodes, uses,
                     itemKinds,           sources};
    static const bool isRegistered = (RegisterFeatures(game), true);
    static_cast<void>(isRegistered);
    return game;
}

} // namespace kelmor
