#include "Evening.h"

#include "app/LessonFinger.h"
#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/flow/CombatMgr.h"
#include "battle/report/GameScreenRaidReport.h"
#include "battle/team/HeroItems.h"
#include "battle/ui/UICombatCommanderBar.h"
#include "battle/ui/UISpellButton.h"
#include "collection/awakening/HeroCouncilScreen.h"
#include "collection/chests/GameScreenChest.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/items/ItemDef.h"
#include "collection/spells/GameScreenSpell.h"
#include "collection/spells/SpellWidgets.h"
#include "collection/troops/TroopPanels.h"
#include "core/ButtonMgr.h"
#include "core/Lessons.h"
#include "engine/Camera.h"
#include "engine/Find.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/SpecialNodes.h"
#include "modes/city/BuildingCtrl.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "shop/GameScreenStore.h"
#include "social/chat/UIChatMessage.h"
#include "ui/GameUI.h"
#include "ui/UIThingCell.h"
#include "ui/UIUtility.h"
#include "ui/hud/HudBar.h"

#include <malloc.h>

#include <fstream>
#include <iostream>
#include <numeric>
#include <ranges>
#include <thread>

extern "C" std::size_t __sanitizer_get_current_allocated_bytes() __attribute__((weak)); // without them it is null

namespace kelmor
{

static unsigned WishedOr(unsigned seed)
{
    const char* wish = std::getenv("KELMOR_SEED");
    return wish ? static_cast<unsigned>(std::atoi(wish)) : seed;
}

EveningTest::EveningTest(unsigned seed) : StrangerTest(WishedOr(seed))
{
    settings["TutorialEnabled"] = "true";
    practice::MsgManorEnterRsp city; // as for a new player
    server.With("somebody new", [&](practice::Player& player) { city = player.Get<practice::MSG_MANOR_ENTER_RSP>(); });
    server.With("player", [&](practice::Player& player) { player.Change<practice::MSG_MANOR_ENTER_RSP>() = city; });
}

const ResCampaignInfo& EveningTest::Next() { return *CampaignMgr::Instance().NextNode(); }

double EveningTest::Megabytes()
{
    if (__sanitizer_get_current_allocated_bytes)
        return static_cast<double>(__sanitizer_get_current_allocated_bytes()) / (1 << 20); // they keep what was freed
    malloc_trim(0);
    std::size_t pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return static_cast<double>(resident) * 4096 / (1 << 20);
}

void EveningTest::FollowTheTutorial()
{
    for (const double end = Clock::Real() + 900; !Lessons::IsDone("TutorialComplete"); Frame()) {
        if (Clock::Real() > end) GiveUp("the tutorial doesn't end");
        if (!FollowLesson()) TapOnlyButton();
    }
    Tell("has learned to play");
}

void EveningTest::GoOn()
{
    if (GameUI::CurrentScreen() == "Manor") Go("buttonBattle", "Campaign");
    const std::string next = Next().name;
    const bool isAgain = !m_won.empty() && m_losses % 3 != 0;
    const Outcome outcome = Fight(isAgain ? m_won : std::string());
    if (outcome == Outcome::BrokenOff) return;
    const bool hasAdvanced = outcome == Outcome::Won && !isAgain;
    if (hasAdvanced) m_won = next;
    m_losses = hasAdvanced ? 0 : m_losses + 1;
    TakeAdvice();
    LookAround();
    SeeWhatIsNew();
    Complaints();                                                     // the log doesn't grow
    if (++m_returns <= 3) m_memory = std::max(m_memory, Megabytes()); // the first may follow a start, with empty caches
}

EveningTest::Outcome EveningTest::Fight(const std::string& again)
{
    if (CampaignNode* tent = WhoWaits(); tent && Chance(5)) {
        VisitTent(*tent);
        return Outcome::BrokenOff;
    }
    CampaignNode* node = again.empty() ? nullptr : CampaignMgr::Instance().GetNode(again);
    const auto isElsewhere = [&] { return node && node->Chapter() != CampaignMgr::Instance().RegionNo(); };
    for (int chapters = 0; isElsewhere() && chapters < 3; ++chapters) {
        Take(node->Chapter() < CampaignMgr::Instance().RegionNo() ? "btnPreviousChapter" : "btnNextChapter");
        Run(5);
    }
    if (node) {
        const auto isOnTheWay = [] { return GameUI::CurrentScreen() != "Campaign"; };
        for (int taps = 0; taps < 3 && !isOnTheWay(); ++taps) { // a notice that appears at this moment would get the tap
            if (!Wait("a free view", [this] { return !HearOut(); }, kNotices)) break;
            TouchNode(*node);
            if (Wait("BattlePveSetup", isOnTheWay, 3)) break;
        }
        Come("BattlePveSetup");
    } else {
        Go("buttonFight", "BattlePveSetup");
    }
    return ChooseOnRoad() ? FightOn() : Outcome::BrokenOff;
}

bool EveningTest::ChooseOnRoad()
{
    const auto isTold = [] { return GameUI::GetCurDialogName() == "InventoryInfo"; };
    EXPECT_TRUE(PlayTest::Press("btnEnterBattle"));
    if (Wait("the team", [&] { return isTold() || GameUI::CurrentScreen() == "BattlePveEditTeam"; }, 3) && isTold()) {
        Note("something lacks");
        m_losses = 1; // an older fight may bring it
        GoHome();
        return false;
    }
    Come("BattlePveEditTeam");
    return true;
}

CampaignNode* EveningTest::WhoWaits()
{
    for (CampaignStandaloneNode* tent : Object::FindAll<CampaignStandaloneNode>())
        if (tent->Chapter() == CampaignMgr::Instance().RegionNo() && tent->IsTriggered()) return tent;
    return nullptr;
}

// Heroes that have fought the mini boss have to rest.
static bool IsSomebodyFree()
{
    return std::ranges::any_of(Object::FindAll<UIBattlePlayerHeroItem>(), [](const UIBattlePlayerHeroItem* hero) {
        return hero->IsActive() && !hero->IsEmpty() && hero->Hero().status != HeroItemStatus::Invalid;
    });
}

void EveningTest::VisitTent(CampaignNode& tent)
{
    const auto isMet = [this] { return !HearOut() && GameUI::CurrentScreen() != "Campaign" && GameUI::IsIdle(); };
    for (int taps = 0; taps < 3 && WhoWaits() == &tent; ++taps) { // news that appears at this moment gets the tap
        TouchNode(tent);
        if (Wait("whoever waits", isMet, 10)) break;
    }
    if (!isMet()) {
        if (WhoWaits() == &tent) GiveUp("nobody is in the tent");
        return; // the enemy has just left
    }
    Note("met " + GameUI::CurrentScreen());
    if (Take("btnEnterBattle") &&
        Wait("the team", [this] { return !HearOut() && CanPress("btnFight"); }, 5) && IsSomebodyFree()) {
        if (FightOn() == Outcome::BrokenOff) return;
        LeaveReport();
    }
    const auto isBack = [this] { // on the road; or at home, if a boss's time was up meanwhile
        const std::string screen = GameUI::CurrentScreen();
        return !HearOut() && (screen == "Campaign" || screen == "Manor") && GameUI::IsIdle();
    };
    for (int steps = 0; steps < 3 && !Wait("the road", isBack, 3); ++steps) PressKey(Key::Back); // the boss has other faces
    if (!isBack()) GiveUp("no way back to the road");
}

void EveningTest::LeaveReport()
{
    const auto isThere = [] { return GameUI::CurrentScreen().find("Report") != std::string::npos; };
    TouchFirst<UIRaidLootItem>("what the boss leaves");
    for (int i = 0; i < 4 && isThere(); ++i) {
        if (i > 0) TouchFirst<UIThingCell>("a reward"); // the player can choose one of several
        Take("ReportConfirm");
        static_cast<void>(Wait("the way back", [&] { return !HearOut() && !isThere(); }, 3));
    }
    if (isThere()) GiveUp("the report can't be left");
}

EveningTest::Outcome EveningTest::FightOn()
{
    ChooseTeam();
    Go("btnFight", "CombatDeploy");
    return Begin();
}

EveningTest::Outcome EveningTest::Begin()
{
    EXPECT_TRUE(Press("buttonStart"));
    return Watch();
}

EveningTest::Outcome EveningTest::Watch()
{
    const double begun = Clock::Game();
    const double enough = Chance(1) ? Whole(5, 60) : 200; // seconds, then the battle is left
    bool isNew = true;
    const auto isOver = [] { return GameUI::CurrentScreen().find("Report") != std::string::npos; };
    while (!isOver() && Clock::Game() < begun + enough) {
        CastSomething();
        if (Clock::Game() - begun > 14 && std::exchange(isNew, false)) Picture(Battle::Current().campaign);
        Run(0.7);
    }
    if (!isOver()) return ComeBackLater("a fight"), Outcome::BrokenOff;

    const proto::MsgCombatEndRsp& result = CombatMgr::Instance().Result();
    const bool isWon = result.result == proto::CombatResult_Victory;
    ++(isWon ? m_today.won : m_today.lost);
    Tell(fmt::format("{:15} {} {} stars, {:3.0f} s", Battle::Current().campaign, isWon ? "won " : "lost", StarsOf(result.score),
                     Clock::Game() - begun));
    Run(4);
    return isWon ? Outcome::Won : Outcome::Lost;
}

void EveningTest::TouchNode(CampaignNode& node)
{
    const auto stands = [&] { return node.NodeState() == CampaignNode::State::BobEnd; };
    if (!Wait("the node", stands, 2)) Complain("nodes rise slowly");
    Touch(Vec2(Camera::Main()->WorldToScreen(node.Top().Position())), "node " + node.GetObject().Name());
}

void EveningTest::ChooseTeam()
{
    Run(0.5);
    const auto isFree = [this] { return !HearOut() && !Seen<UITeamHeroItem>().empty(); };
    if (!Wait("the team", isFree)) GiveUp("nobody can be chosen");
    if (m_losses > 0 && Chance(5)) {
        const auto team = Seen<UITeamHeroItem>();
        const auto& [hero, place] = team[static_cast<std::size_t>(Whole(0, static_cast<int>(team.size()) - 1))];
        if (!hero->IsEmpty()) {
            m_sentAway = hero->heroID();
            Touch(place, "somebody of the team");
            Note("change of team");
        }
    }
    for (const bool isLastChoice : {false, true})
        for (const auto& [hero, place] : Seen<UIBattlePlayerHeroItem>()) {
            if (!hero || hero->IsEmpty() || hero->Hero().status != HeroItemStatus::Common) continue;
            const bool isFull =
                std::ranges::none_of(Seen<UITeamHeroItem>(), [](const auto& one) { return one.first->IsEmpty(); });
            if (!isFull && (isLastChoice || hero->heroID() != m_sentAway)) Touch(place, "a hero");
        }
    m_sentAway.clear();
    CompareNumbers();
    if (!m_hasSpell || !Take("spellSelectBtn")) return;
    if (TouchFirst<UISpellSelectItem>("a spell")) Note("spell taken along");
}

int EveningTest::AtRest(const std::string& label)
{
    int last = NumberOf(label);
    for (int same = 0; same < 2;) {
        Run(0.5);
        const int now = NumberOf(label);
        same = now == last ? same + 1 : 0;
        last = now;
    }
    return last;
}

void EveningTest::CompareNumbers()
{
    const int shown = AtRest("labelPower");
    int sum = 0;
    for (const auto& [hero, place] : Seen<UITeamHeroItem>()) {
        if (hero->IsEmpty()) continue;
        const HeroMgr::Entry own = Me().Get<HeroMgr>().Find(hero->heroID());
        if (m_power[hero->heroID()] <= 0 || !own || own->info.level != hero->Hero().level) return; // all fight as equals
        sum += m_power[hero->heroID()];
    }
    const bool isSame = shown >= sum * 99 / 100 && shown <= sum * 11 / 10; // 10,123 is shown as "10.1K"; spells count as well
    if (sum > 0 && !isSame) Complain(fmt::format("a team of {} and heroes of {}", shown, sum));
}

void EveningTest::CompareWithList(int power)
{
    const std::string& last = HeroSnapshot::Instance().Focused();
    const UIWidget* line = ButtonMgr::GetUI("HeroTempleSelect_" + last);
    const auto* shown = line ? line->GetObject().Get<UIHeroCouncilListItem>() : nullptr;
    if (!shown || power == 0) return;
    const std::string listed = shown->powerValue->GetText(), met = UIUtility::NumFormat(power);
    if (listed != met) Complain(fmt::format("{} has a power of {} in the list and {} in person", last, listed, met));
}

int EveningTest::NumberOf(const std::string& name)
{
    for (const UIView::Shown& shown : std::views::reverse(UIView::All())) // the topmost widget, except for the soldiers
        if (const auto* label = dynamic_cast<UILabel*>(shown.widget);
            label && label->GetObject().Name() == name && !label->GetObject().GetAbove<UITroopStatLess>())
            return static_cast<int>(UIUtility::ParseStats(label->GetText()).value_or(0));
    return 0;
}

void EveningTest::CastSomething()
{
    for (const auto& [card, place] : Seen<UICombatCommanderBarItem>())
        if (card->GetState() == UICombatCommanderBarItem::State::Ready) return Touch(place, "a card");
    if (m_hasSpell && Chance(1) && Take("spellTrigger")) Note("spell cast"), m_hasSpell = false;
}

void EveningTest::TakeAdvice()
{
    for (const char* advice : {"buttonHintPromotion", "buttonHintAbility"})
        if (Chance(5) && CanPress(advice)) {
            Go(advice, "Hero");
            Note("advice taken");
            GrowAll();
            Take("buttonReturn");
            return GoHome();
        }
    Go("Continue", "Campaign");
    Go("btnCity", "Manor");
}

void EveningTest::GrowAll()
{
    if (Chance(3)) CallFromList();
    for (std::set<std::string> seen; seen.insert(HeroSnapshot::Instance().Focused()).second; Take("btnRightRotate")) GrowOne();
}

void EveningTest::CallFromList()
{
    Go("btnList", "HeroCouncil");
    while (Take("Call back")) Note("called"), Come("HeroCouncil");
    ChooseHero();
}
void EveningTest::ChooseHero()
{
    const auto isWithHim = [this] {
        HearOut(); // a message that appears at this moment would get the tap
        return GameUI::CurrentScreen() == "Hero";
    };
    for (int taps = 0; taps < 3 && !isWithHim(); ++taps) {
        TouchFirst<UIHeroCouncilListItem>("a hero");
        if (Wait("the hero", isWithHim, 3)) break;
    }
    Come("Hero");
}

void EveningTest::GrowOne()
{
    if (Take("btnSummon")) Note("called"), Come("Hero");
    for (bool grows = true; std::exchange(grows, false);) {
        for (const auto& [slot, place] : Seen<UIHeroEquipButton>())
            if (slot && slot->Slot().status == HeroEquipItemStatus::Available) {
                Touch(place, "equipment");
                Note("equipment"), grows = true;
            }
        grows |= Helps("buttonPromote", "rank");
        grows |= Helps("buttonEvolve", "star");
        if (Take("btnClose")) grows = true;
    }
    Drink();
    if (!Take("tabSkill")) return; // the hero isn't available yet
    while (Helps("buttonUpgrade", "ability")) {
    }
    if (IsMarked("tabTroops")) CallSoldiers();
    WearRunes();
    Take("tabMain");
    m_power[HeroSnapshot::Instance().Focused()] = AtRest("labelPower");
}

// The list closes up when one kind is used up.
void EveningTest::Drink()
{
    for (std::set<std::string> tasted;;) {
        const auto elixirs = Seen<UIExpItem>();
        const auto* next = FindIn(elixirs, [&](const auto& one) { return tasted.insert(one.first->Shown().id).second; });
        if (!next) return;
        Touch(next->second, "an elixir", 2);
        Take("Yes"); // others could use it, too
        Note("elixirs");
        Take("btnClose");
    }
}

void EveningTest::CallSoldiers()
{
    Take("tabTroops");
    Go("btnTroop", "TroopOverride");
    Drink();
    if (Take("btnSummon")) Note("soldiers"), Come("TroopOverride");
    Go("buttonReturn", "Hero");
    const auto isFollowed = [] {
        const auto leader = HeroSnapshot::Heroes().Find(HeroSnapshot::Instance().Focused());
        return leader && leader->info.troopId != 0;
    };
    if (isFollowed()) return; // the same button would send them away
    TouchFirst<UITroopSelectItem>("soldiers");
    if (Take("btnAssign") && Wait("soldiers who follow", isFollowed, 5)) Note("soldiers who follow");
}

// The first free place and what suits it are chosen already.
void EveningTest::WearRunes()
{
    if (!Take("tabRunes")) return;
    for (int i = 0; i < 6 && Take("btnUse"); ++i) Note("rune");
}

bool EveningTest::Helps(const std::string& button, const std::string& what)
{
    const int before = Growth();
    if (!Take(button) || Growth() == before) return false;
    Note(what);
    return true;
}

int EveningTest::Growth()
{
    int sum = 0;
    for (const auto& hero : Me().Get<HeroMgr>().ReadyHeroes())
        sum += 100 * hero->info.star + hero->info.colorRank +
               std::accumulate(hero->info.abilityLevels.begin(), hero->info.abilityLevels.end(), 0);
    return sum;
}

void EveningTest::OpenChests()
{
    for (const auto& [chest, place] : Seen<UIChestSpot>()) {
        const Ref<GameScreenChest> room = Object::FindAll<GameScreenChest>().front();
        if (chest != room->chestPanel->spot) Touch(place, "a chest");
        Run(1);
        while (room->chestPanel->buttonOpen->IsClickable() && room->chestPanel->Info().CanOpen(1)) {
            Note(room->chestPanel->labelName->GetText());
            Go("buttonOpen", "ChestOpen");
            if (Chance(1)) return ComeBackLater("a chest's opening");
            Run(4);
            Come("ChestOpen"); // a new hero has been presented
            Go("buttonReturn", "Chest");
        }
    }
    Go("buttonReturn", "Manor");
}

void EveningTest::Listen()
{
    constexpr double kQuiet = 2, kPatience = 120;
    const double end = Clock::Real() + kPatience;
    for (double last = Clock::Real(); Clock::Real() < last + kQuiet; Frame()) {
        if (Clock::Real() > end) GiveUp("somebody doesn't stop talking");
        if (HearOut()) last = Clock::Real();
    }
}

void EveningTest::LookAround()
{
    Listen(); // something may have been unlocked, and a lesson leads there
    GoHome();
    const bool hasOverview = HeroSnapshot::Instance().HasOverview();
    Visit("Hero Temple", hasOverview ? "HeroCouncil" : "Hero");
    if (hasOverview) ChooseHero();
    GrowAll();
    if (Chance(1)) return ComeBackLater("an upgrade");
    if (GameUI::CurrentScreen() == "Hero" && hasOverview) {
        const int power = AtRest("labelPower");
        Go("buttonReturn", "HeroCouncil");
        CompareWithList(power);
    }
    Take("buttonReturn");
    GoHome(); // a raid's report may come first
    if (IsCalledTo("Treasury")) {
        Visit("Treasury", "Chest");
        OpenChests();
    }
    if (!m_hasSpell && m_doors.contains("gem mine") && Chance(3)) Brew();
    if (m_doors.contains("emporium") && Me().GetResource(proto::ResGoldCurrency) > 4000 && Chance(4)) GoShopping();
    if (Chance(2)) Chat();
}

void EveningTest::Chat()
{
    if (!Take("buttonChat")) return;
    Run(1);
    Take("tabWorld");
    for (const auto& [line, place] : Seen<UIChatMessage>()) {
        if (line->Msg()->line.type != "instant_replay") continue;
        Touch(place, "a fight that somebody shows");
        if (!Take("Yes")) break;
        Come("CombatNew");
        for (int i = 0; i < 200 && GameUI::CurrentScreen() != "Manor"; ++i) {
            Run(1);
            HearOut();
            if (CanPress("btnLeave")) Take("btnLeave"); // it is over
        }
        Come("Manor");
        return Note("fight watched");
    }
    Take("ChatClose");
    if (Talk()) Note("word said");
}

bool EveningTest::Talk()
{
    GoHome();
    if (!Take("buttonChat")) return false;
    Run(1);
    Take("tabWorld");
    if (TouchFirst<UIChatFace>("a face") && Take("UserMenuChat")) {
        Run(0.5);
        const auto lastHeard = [] {
            int last = 0;
            for (const UIChatMessage* line : Object::FindAll<UIChatMessage>())
                if (line->Msg() && line->Msg()->source == MessageSource::Player && line->Msg()->to.empty())
                    last = std::max(last, line->Msg()->id);
            return last;
        };
        const int before = lastHeard();
        const auto isAnswered = [&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the chat's thread lives by the machine's clock
            return lastHeard() > before;
        };
        if (Type("input", "Good evening") && Take("ChatSend") && !Wait("an answer", isAnswered, 200))
            Complain("nobody answers in the chat");
        Take("tabWorld"); // as it was found
    }
    return Take("ChatClose");
}

bool EveningTest::EnterStore(const std::string& door, const std::string& button)
{
    if (!Enter(door)) return false;
    if (GameUI::CurrentScreen() != "Store") Take(button);
    return Wait("the store", [this] { return !HearOut() && GameUI::CurrentScreen() == "Store" && GameUI::IsIdle(); }, 5);
}

int EveningTest::Buy(int most, bool (*isWanted)(const UIStoreItemInfo& ware))
{
    int bought = 0;
    Run(0.5);
    for (const auto& [ware, place] : Seen<UIStoreItem>()) {
        const auto isForSale = [&] { return ware && ware->Shown().IsForSale(); };
        if (bought == most || !isForSale() || !ware->Shown().price.IsHeld() || !isWanted(ware->Shown())) continue;
        Touch(place, "a ware");
        if (!Take("buttonPurchase")) continue;
        ++bought;
        Note("bought");
        const auto isSold = [&] {
            if (IsInterrupted()) TapOnlyButton();
            return !isForSale();
        };
        if (!Wait("the ware", isSold, 3) && Take("buttonPurchase") && !Wait("the ware", isSold, 5))
            Complain("what was bought is for sale");
    }
    return bought;
}

// Spends gold on equipment for the heroes and on keys.
void EveningTest::GoShopping()
{
    for (int tries = 1; !EnterStore("Emporium", "EmporiumItemStore"); ++tries)
        if (tries == 3) GiveUp("no way to the store");
    Buy(20, [](const UIStoreItemInfo& ware) {
        const ItemDef* item = ItemMgr::GetInfo(ware.thing.id);
        return item && (item->tag == "Equipment" || item->id.ends_with("Key"));
    });
    GoHome();
}

void EveningTest::Brew()
{
    Visit("Brewery", "Spells");
    if (Take("btnSacrifice")) {
        if (!TouchFirst<UIInventoryStoneSacrificeItem>("an ingredient"))
            Take("btnClose");
        else if (Take("btnBrew"))
            Note("spell brewed"), m_hasSpell = true;
    }
    Go("btnClose", "Manor");
}

// Notes the city's open buildings for the report, without temporary ones.
void EveningTest::SeeWhatIsNew()
{
    if (GameUI::CurrentScreen() != "Manor") return;
    const bool isFirstLook = m_doors.empty();
    std::vector<std::string> news;
    const auto see = [&](const std::string& door) {
        if (!door.empty() && m_doors.insert(door).second) news.push_back(door);
    };
    for (const BuildingCtrl* building : Object::FindAll<BuildingCtrl>())
        if (!building->isLock) see(building->GetObject().Name());
    for (UIHudButton* button : Object::FindAll<UIHudButton>()) {
        const Object* time = button->GetObject().Child("time");
        const auto* bar = button->GetObject().GetAbove<UIHudBar>();
        if (button->IsActive() && !(time && time->IsActiveSelf()) && !(bar && bar->isMenu)) see(button->caption);
    }
    if (CanPress("buttonSiege")) see("siege");
    const int won = Me().Get<CampaignRecords>().GetRecordFitlerCount({"star:1"}), since = won - std::exchange(m_nodesWon, won);
    if (news.empty()) return;
    Tell(fmt::format("NEW {}", Join(news, ", ")));
    Picture("NEW " + news.front());
    if (isFirstLook) return;
    if (static_cast<int>(news.size()) > std::max(since, 1)) Complain(fmt::format("new at once: {}", Join(news, ", ")));
    m_today.opened.insert(m_today.opened.end(), news.begin(), news.end());
}

bool EveningTest::IsCalledTo(const std::string& building)
{
    const UIView::Shown* plate = Plate(building);
    return plate && std::ranges::any_of(plate->widget->GetObject().Parent()->Children(),
                                        [](const auto& beside) { return beside->Name() == "notice" && beside->IsActive(); });
}

void EveningTest::GoHome()
{
    const auto isHome = [this] { return !HearOut() && GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle(); };
    for (int steps = 0; steps < 20; ++steps) {
        if (Wait("the city", isHome, 2)) {
            Run(1); // notices and a raid's report come a moment later
            if (isHome()) return;
            continue;
        }
        // A second step back would end the game.
        if (!GameUI::IsAnyDialogOpened() && GameUI::CurrentScreen() == "Manor") continue;
        if (GameUI::CurrentScreen().find("Report") != std::string::npos) { // a raid's report may come anywhere
            LeaveReport();
            continue;
        }
        PressKey(Key::Back);
        EndPause();
        Run(0.7);
        if (GameUI::CurrentScreen() == "ScreenTV") Take("Yes"); // leaving needs a confirmation
    }
    GiveUp("no way home");
}

void EveningTest::EndPause()
{
    for (int tries = 0; Clock::TimeScale() == 0; ++tries) {
        if (tries == 5) GiveUp("the pause doesn't end");
        static_cast<void>(Wait("the buttons", [] { return CanPress("btnLeave"); }, 0.5));
        if (!PlayTest::Press("btnLeave")) PressKey(Key::Back);
    }
}

bool EveningTest::EnterDoor(const std::string& door)
{
    const auto isInside = [] { return GameUI::CurrentScreen() != "Manor" || GameUI::IsAnyDialogOpened(); };
    Run(0.5);
    for (int i = 0; i < 10 && HearOut(); ++i) Run(0.5);
    return (Take(door) || TouchBuilding(door)) && Wait(door.c_str(), isInside, 5);
}

bool EveningTest::Enter(const std::string& door)
{
    GoHome();
    return EnterDoor(door) && Wait(door.c_str(), [] { return GameUI::CurrentScreen() != "Manor"; }, 5);
}

void EveningTest::ComeBackLater(const std::string& from)
{
    Run(1); // wait for the last message
    const int growth = Growth(), gold = Me().GetResource(proto::ResGoldCurrency);
    Start(WallClock::Utc() + TimeSpan::Seconds(Chance(3) ? Whole(8, 20) * 3600 : Whole(60, 3600)));
    m_returns = 0; // caches are empty again
    Tell("comes back from " + from);
    if (Growth() < growth || Me().GetResource(proto::ResGoldCurrency) < gold) Complain("something is lost after " + from);
}

void EveningTest::Tell(const std::string& what)
{
    const int minutes = static_cast<int>((WallClock::Utc() - kBegun).TotalSeconds() / 60);
    std::cout << fmt::format("{}:{:02} {}; player {}, food {}, gold {}, mana {}, power", minutes / 60, minutes % 60, what,
                             Me().Level(), Me().GetResource(proto::ResFoodCurrency), Me().GetResource(proto::ResGoldCurrency),
                             Me().GetResource(proto::ResAbilityCurrency));
    for (const auto& hero : Me().Get<HeroMgr>().ReadyHeroes()) std::cout << ' ' << hero->info.level << '/' << hero->info.power;
    for (const auto& [thing, count] : m_bought) std::cout << fmt::format(", {} {}", count, thing);
    std::cout << std::endl;
    m_bought.clear();
}

} // namespace kelmor
