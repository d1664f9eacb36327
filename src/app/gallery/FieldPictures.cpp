#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "battle/CombatObjMgr.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/CombatSetup.h"
#include "battle/team/EditTeam.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "modes/chess/ScreenCombatAutoChessDeploy.h"
#include "modes/siege/SiegeMgr.h"
#include "net/CombatMessage.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
constexpr const char *kAttack = "CombatDeploy", *kDefence = "DefenderDeploy", *kNobody = "BattlePveEditTeam_empty",
                     *kSoldiers = "BattlePveEditTeam_soldiers", *kNothing = "BattlePveSetup_empty", *kCity = "Siege",
                     *kBoard = "AutoChessDeploy";

// Drags the player's first army to the cell of the second.
void CarryOne()
{
    std::vector<Army*> own = CombatObjMgr::GetAllArmies();
    std::erase_if(own, [](const Army* army) { return army->ICO_Team != proto::TEAM_FRIEND; });
    const Camera* camera = Camera::Main();
    if (own.size() < 2 || !camera) return;
    const Vec2 from(camera->WorldToScreen(own[0]->Position())), to(camera->WorldToScreen(own[1]->Position()));
    Gestures::Press(0, from, false);
    for (int i = 1; i <= 20; ++i) {
        Gestures::Move(0, glm::mix(from, to, static_cast<float>(i) / 20));
        Engine::Step(1.0 / 60);
    }
    Run(1);
}

// Taps an army to show its information.
bool TouchOne(proto::Team team)
{
    const Camera* camera = Camera::Main();
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        if (army->ICO_Team != team || !camera) continue;
        Gestures::Press(0, Vec2(camera->WorldToScreen(army->Position())), false);
        Gestures::Release(0);
        Run(0.5);
        return true;
    }
    return false;
}

bool DrawDeploying(const std::filesystem::path& folder, const char* screen)
{
    constexpr double kFlight = 6; // of the camera
    // Leaving the battlefield leads back to the city.
    if (!SwitchTo(ContextNodeType::Manor) || !ReachScreen("Manor")) return false;
    if (screen == kAttack)
        CombatMessage::SendCampaignCombatInitReq("C2_E4", proto::CampaignDifficultyNormal, "");
    else
        SwitchIn(ContextNodeType::DefendDeploy);
    if (!ReachScreen(screen)) return false;
    Run(kFlight);
    CarryOne();
    bool isSaved = SaveShot(folder, screen);
    Gestures::Release(0);
    Run(1);
    for (const auto& [team, name] : {std::pair{proto::TEAM_FRIEND, "_own"}, {proto::TEAM_ENEMY, "_enemy"}})
        if (TouchOne(team)) isSaved &= SaveShot(folder, std::string(screen) + name);
    CombatMgr::Instance().AbortDeploy();
    return isSaved && ReachScreen("Manor");
}

// The player's siege buildings, and a raid on those of another player.
bool DrawSiege(const std::filesystem::path& folder)
{
    SiegeMgr& siege = SiegeMgr::Instance();
    bool isSaved = true;
    const auto draw = [&](int slot, const char* name) {
        if (slot >= 0) siege.Select(slot);
        Run(1);
        isSaved &= SaveShot(folder, std::string(kCity) + name);
    };
    if (!SwitchTo(ContextNodeType::Manor) || !ReachScreen("Manor") || !SwitchIn(ContextNodeType::SiegeSetup) ||
        !ReachScreen("SiegeSetup"))
        return false;
    Run(1);
    const std::vector<UISiegePlayerDetailInfo> others = siege.GetMatchList();
    siege.EnterOwnerView();
    if (!ReachScreen(kCity) || others.empty()) return false;
    draw(-1, "");
    draw(1, "_menu");
    SwitchOut();
    if (!ReachScreen("SiegeSetup")) return false;
    siege.EnterOpponentView(others[0].playerID);
    Run(1);
    if (Object* yes = Object::Find("buttonConfirm")) yes->Tell(OnClick_);
    if (!ReachScreen(kCity)) return false;
    draw(-1, "_raid");
    draw(1, "_aim");
    draw(0, "_citadel");
    SwitchOut();
    if (!ReachScreen("SiegeSetup")) return false;
    draw(-1, "Setup_raid");
    siege.EndRaid();
    Run(6); // until all animations have ended
    draw(-1, "_retreat");
    if (!SwitchTo(ContextNodeType::Manor) || !ReachScreen("Manor") || !SwitchIn(ContextNodeType::SiegeSetup) ||
        !ReachScreen("SiegeSetup"))
        return false;
    draw(-1, "Setup_lost");
    return SwitchTo(ContextNodeType::Manor) && ReachScreen("Manor") && isSaved;
}

// The battle chess board, and a card being dragged onto it.
bool DrawChess(const std::filesystem::path& folder)
{
    constexpr double kFlight = 8; // of the camera
    if (!SwitchTo(ContextNodeType::Manor) || !ReachScreen("Manor") || !SwitchIn(ContextNodeType::AutoChessMain) ||
        !ReachScreen("AutoChessMain") || !AutoChessMgr::Instance().EnterBoard() || !ReachScreen(kBoard))
        return false;
    Run(kFlight);
    bool isSaved = SaveShot(folder, kBoard);
    for (const UIView::Shown& shown : UIView::All()) {
        const auto* card = dynamic_cast<const UIBattleAutoChessDeployItem*>(shown.widget);
        const auto from = card && card->ChessId() > 0 ? UITouch::PlaceOf(shown) : std::nullopt;
        if (!from) continue;
        const Vec2 to(Camera::Main()->WorldToScreen(DeployArea::GridToWorld({0, 2}) + Vec3(0, 1, 0)));
        UITouch::Down(0, *from);
        for (int i = 1; i <= 12; ++i) {
            UITouch::Move(0, glm::mix(*from, to, static_cast<float>(i) / 12));
            Engine::Step(1.0 / 60);
        }
        Run(1.5);
        isSaved &= SaveShot(folder, std::string(kBoard) + "_air");
        UITouch::Up(0);
        Run(1.5);
        isSaved &= SaveShot(folder, std::string(kBoard) + "_piece");
        break;
    }
    CombatMgr::Instance().AbortDeploy();
    return SwitchTo(ContextNodeType::Manor) && ReachScreen("Manor") && isSaved;
}

struct NoPlace : IBattleBaseSetupInfoProvider, PassbyRecord
{
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override { return UICampaignBaseInfo{}; }
    bool Back() override { return false; }
    bool EnterEdit() override { return false; }
};

// Set-up pages without a choice, and a team that leads soldiers.
bool DrawSetUp(const std::filesystem::path& folder, const char* name)
{
    const std::string screen(name, std::string_view(name).find('_'));
    Passby data = std::make_shared<NoPlace>();
    if (name != kNothing) {
        data = DataOfScreen(screen);
        auto* team = data.As<BattleEditTeamBasicSnapshot>();
        if (team && name == kNobody)
            for (const std::string& hero : team->HeroIdList()) team->HeroSelected(hero);
        if (team && name == kSoldiers) team->DeployTroop(team->GetAuxiliaryList(proto::TROOP).at(0).id);
    }
    GameUI::SwitchWhenIdle(screen, data);
    Run(1);
    return SaveShot(folder, name);
}
} // namespace

bool IsDrawnOnField(const std::string& screen) { return screen == kAttack || screen == kDefence || screen == kBoard; }

bool DrawOnField(const std::filesystem::path& folder, const std::string& only)
{
    bool allThere = true;
    for (const char* name : {kNobody, kSoldiers, kNothing})
        if (only.empty() || only == name) allThere &= DrawSetUp(folder, name);
    if (only.empty() || only == kCity) allThere &= DrawSiege(folder);
    if (only.empty() || only == kBoard) allThere &= DrawChess(folder);
    for (const char* name : {kAttack, kDefence})
        if (only.empty() || only == name) allThere &= DrawDeploying(folder, name);
    return allThere;
}

} // namespace kelmor
