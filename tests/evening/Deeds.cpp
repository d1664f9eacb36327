#include "Deeds.h"

#include "alliance/war/AllianceWarMgr.h"
#include "alliance/war/GameScreenAllianceWar.h"
#include "battle/flow/DeployArea.h"
#include "battle/report/FightHistory.h"
#include "battle/team/HeroItems.h"
#include "battle/team/OpponentCards.h"
#include "engine/Camera.h"
#include "modes/chess/AutoChessMgr.h"
#include "modes/chess/ScreenCombatAutoChessDeploy.h"
#include "modes/siege/SiegeMap.h"
#include "modes/tournament/GameScreenTournament.h"
#include "player/PlayerMgr.h"
#include "shop/GameScreenStore.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

DateTime DeedsTest::NextOf(char day, int hour, int minute)
{
    constexpr std::int64_t kDay = 86'400;
    const std::int64_t today = kBegun.ToUnix() / kDay;
    const std::int64_t days = (day - 'A' - today % 3 + 3) % 3;
    return DateTime::FromUnix((today + days) * kDay + hour * 3600 + minute * 60);
}

DateTime DeedsTest::NextWar()
{
    constexpr std::int64_t kEvery = 1500;
    return DateTime::FromUnix((WallClock::Utc().ToUnix() / kEvery + 1) * kEvery + 60);
}

static bool IsPaidWithoutGems(const UIStoreItemInfo& ware) { return ware.price.thing != GameGemCurrency; }

// ---- ways

bool DeedsTest::Offers(const char* tap, double seconds)
{
    return Wait(tap, [&] { return CanPress(tap) || (HearOut(), false); }, seconds);
}

bool DeedsTest::Walk(std::initializer_list<const char*> taps)
{
    return std::ranges::all_of(taps, [this](const char* tap) { return Offers(tap) && Take(tap); });
}

void DeedsTest::Let(double minutes, const std::function<bool()>& isOver)
{
    for (int seconds = 0; seconds < minutes * 60 && !isOver(); ++seconds) {
        Frame(1);
        if (seconds % 10 == 0) HearOut(), Run(0.5); // leaves time for an answer
    }
}

bool DeedsTest::FightThrough()
{
    if (!Offers("btnFight", 10)) return false;
    if (FightOn() != Outcome::BrokenOff) LeaveReport();
    return true;
}

// ---- bosses

bool DeedsTest::Hunt(const std::string& boss)
{
    if (!Enter(boss) || !Walk({"Choose your team"})) return false;
    if (boss != "TenHeroBoss") return FightThrough();
    if (!Walk({"HeroFill", "HeroesGo"})) return false;
    Take("Yes"); // they are fewer than ten
    Come("CombatDeploy");
    if (Begin() != Outcome::BrokenOff) LeaveReport();
    return true;
}

bool DeedsTest::VisitFestival()
{
    if (!Enter("Festival Ground") && !GameUI::IsAnyDialogOpened()) return false;
    for (const char* on : {"SpecialEventGo", "Their store"})
        if (Take(on)) Run(1);
    if (GameUI::CurrentScreen() == "Store") return Buy(2, &IsPaidWithoutGems), true;
    if (GameUI::CurrentScreen() == "ScreenEvent") Take("Look at them");
    return Walk({"BattleSetupConfirm"}) && FightThrough();
}

bool DeedsTest::MeetOnTheRoad()
{
    GoHome();
    Go("buttonBattle", "Campaign");
    CampaignNode* who = WhoWaits();
    if (who) VisitTent(*who);
    return who;
}

// ---- against others

bool DeedsTest::AvengeHimself()
{
    if (!Enter("Arena") || !Walk({"PvpHistory", "tabDefend"})) return false;
    Run(1);
    if (Seen<UIPvpHistroyItem>().empty()) return false;
    if (Take("btnReplay")) {
        Come("CombatNew");
        if (!Offers("btnLeave", 200)) GiveUp("a fight that doesn't end");
        Take("btnLeave");
        Come("PvpHistory");
    }
    if (!Take("btnRevenge")) return true; // the attack was repelled, or revenge is already taken
    return FightThrough();
}

bool DeedsTest::TouchFortress(int slot)
{
    for (const SiegeTowerNode* fortress : Object::FindAll<SiegeTowerNode>()) {
        if (fortress->slot != slot || !SiegeMap::Shown()) continue;
        Touch(Vec2(Camera::Main()->WorldToScreen(fortress->GetObject().Position() + Vec3(0, 5, 0))), "a fortress");
        return true;
    }
    return false;
}

bool DeedsTest::GuardCity()
{
    if (!Enter("buttonSiege") || !Walk({"SiegeOwnMap"})) return false;
    Come("Siege");
    int guarded = 0;
    for (const int slot : {1, 2}) {
        if (!TouchFortress(slot)) return false;
        if (Take("SiegeCollect")) Note("obsidian brought home");
        if (!SiegeMgr::Instance().GetOwnDefense().fortresseDefenses[static_cast<std::size_t>(slot)].IsEmpty()) continue;
        if (!Walk({"SiegeDefTeam"})) continue; // not built yet
        Come("DefenderDeploy");
        Run(1); // without defenders the team screen opens
        if (GameUI::CurrentScreen() != "DefenderDeploy") {
            Come("BattleFortressEditTeam");
            ChooseTeam();
            Go("btnFight", "DefenderDeploy");
        }
        Go("CombatStart", "Siege");
        ++guarded;
    }
    if (guarded > 0) Note("fortresses guarded");
    return true;
}

bool DeedsTest::RaidCity()
{
    if (!Enter("buttonSiege") || !Offers("SiegeOpponent_0") || !Walk({"SiegeOpponent_0", "SiegeFightOpponent"})) return false;
    if (Offers("buttonConfirm", 2)) static_cast<void>(PlayTest::Press("buttonConfirm"));
    Come("Siege");
    for (const int slot : {1, 0}) { // heroes have to rest after fighting for a fortress
        if (!TouchFortress(slot) || !Take("SiegeFight") || !FightThrough()) break;
        if (GameUI::CurrentScreen() != "Siege") return true; // the citadel has fallen, or the player was led away
        Run(1);
    }
    if (Take("SiegeRetreat") && Offers("Yes", 3)) Take("Yes");
    Run(1);
    LeaveReport();
    return true;
}

bool DeedsTest::ReadOfRaids()
{
    if (!Enter("buttonSiege") || !Walk({"SiegeHistory", "tabDefend"})) return false;
    Run(1);
    if (Seen<UIPvpHistroyItem>().empty()) return false;
    if (Take("btnDetail")) Run(1), Take("buttonClose");
    if (Take("btnRevenge")) Note("revenge for a raid");
    return true;
}

bool DeedsTest::WatchTv()
{
    if (!Enter("Tv")) return false;
    const bool hasLiked = Offers("TvHeart", 60) && Take("TvHeart"); // when they fight
    Run(30);                                                        // others say what they think of it
    GoHome();
    return hasLiked;
}

bool DeedsTest::PlayChess()
{
    if (!Enter("AutoChess") || !Walk({"ChessEnter"})) return false;
    Come("AutoChessDeploy");
    Run(8); // the camera arrives
    int row = 0;
    for (const auto& [card, place] : Seen<UIBattleAutoChessDeployItem>()) {
        if (row > 4 || !card || !card->ChessId()) break;
        const Vec2 to(Camera::Main()->WorldToScreen(DeployArea::GridToWorld({0, row}) + Vec3(0, 1, 0)));
        Input::Press(0, place);
        for (int i = 1; i <= 12; ++i) {
            Input::Move(0, glm::mix(place, to, static_cast<float>(i) / 12));
            Frame();
        }
        Input::Release(0);
        Run(0.5);
        row += 2;
    }
    if (!Take("ChessFight")) return false;
    if (Watch() != Outcome::BrokenOff) LeaveReport();
    return true;
}

bool DeedsTest::PlayTournament()
{
    if (!Enter("Tournament")) return false;
    TournamentMgr& tournament = TournamentMgr::Instance();
    if (GameUI::CurrentScreen() == "TournamentHeroSelect") {
        if (!Walk({"HeroFill", "HeroesGo"})) return false;
        if (Offers("btnOkay", 3)) Take("btnOkay");
        Come("Tournament");
    }
    const auto step = [&] { return tournament.GetLastSquad() ? tournament.GetLastSquad()->squadPhase.Get() : TSP_NONE; };
    Let(3, [&] { return step() == TSP_BAN; });
    if (step() != TSP_BAN) return false;
    for (const auto& [hero, place] : Seen<UITournamentHeroItem>()) {
        Touch(place, "somebody who shall stay away");
        break;
    }
    if (!Walk({"TournamentBan"})) return false;
    Let(3, [&] { return step() == TSP_DEPLOY; });
    for (const char* defence : {"TournamentDefence_1", "TournamentDefence_2"}) {
        if (!Walk({defence})) return false;
        Come("BattleFortressEditTeam");
        ChooseTeam();
        Go("btnFight", "DefenderDeploy");
        Go("CombatStart", "Tournament");
    }
    if (!Walk({"TournamentReady"})) return false;
    Let(3, [&] { return step() == TSP_BATTLE; });
    for (const char* attack : {"TournamentAttack_1", "TournamentAttack_2"})
        if (Walk({attack}) && FightThrough()) Note("round of the tournament");
    return true;
}

// ---- with the alliance

bool DeedsTest::SitDown()
{
    if (!Enter("Alliance Hall")) return false;
    if (GameUI::CurrentScreen() == "Alliance") return true;
    return Walk({"AllianceJoin_The Long Table"}) && Wait(
                                                        "a chair",
                                                        [this] {
                                                            HearOut();
                                                            return GameUI::CurrentScreen() == "Alliance";
                                                        },
                                                        10);
}

bool DeedsTest::WageWar(int attacks)
{
    if (!Enter("Alliance Hall") || !Walk({"War"}) || !Walk({"EnterAllianceWar"})) return false;
    Come("AllianceWarMap");
    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    Let(3, [&] { return wars.GetPhase() == AllianceWarMgr::Phase::Fight; });
    for (; attacks > 0 && !wars.IsOver(); --attacks) {
        if (!Walk({"All places"})) break;
        for (const char* whose : {"tabNeutral", "tabOpp"})
            for (const char* tier : {"tier1", "tier2", "tier3"})
                if (!CanPress("Go there")) Take(whose), Take(tier);
        if (!Walk({"Go there", "WarAttack"})) break;
        if (Offers("Yes", 2)) Take("Yes"); // another member is attacking the same place
        if (!FightThrough()) break;
        if (GameUI::CurrentScreen() == "Manor") return true; // the player was led away
        Note("place attacked");
        if (Offers("btnFight", 3)) { // the place is taken and needs defenders
            ChooseTeam();
            Go("btnFight", "DefenderDeploy");
            Go("CombatStart", "AllianceWarMap");
        }
    }
    Let(40, [&] { return wars.IsOver(); });
    if (!wars.IsOver()) GiveUp("the war doesn't end");
    const bool isWon = wars.GetOwnAllianceInfo()->win;
    m_hasLostWar |= !isWon;
    Note(isWon ? "war won" : "war lost");
    if (GameUI::CurrentScreen() != "AllianceWarMap") PressKey(Key::Back), Come("AllianceWarMap");
    return Walk({"To the hall"});
}

bool DeedsTest::HuntWithFriends()
{
    if (!Enter("Alliance Hall") || !Walk({"Hunts", "RaidChapter_11"})) return false;
    if (Offers("RaidDonate", 3)) return Take("RaidDonate") && (Note("mana given"), true);
    return Walk({"RaidAttack", "BattleSetupConfirm"}) && FightThrough();
}

// ---- wares

int DeedsTest::Shop()
{
    struct Place
    {
        const char *door, *store;
    };
    int bought = 0;
    for (const Place& place : {Place{"Emporium", "EmporiumItemStore"},
                               {"Arena", "btnRedeem"},
                               {"buttonSiege", "btnRedeem"},
                               {"Crusader Tower", "TocRedeem"},
                               {"Alliance Hall", "btnShop"},
                               {"AutoChess", "btnShop"}})
        if (EnterStore(place.door, place.store)) bought += Buy(2, &IsPaidWithoutGems);
    GoHome();
    return bought;
}

} // namespace kelmor
