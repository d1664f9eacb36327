#include "Stranger.h"

#include "app/LessonFinger.h"
#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/HeroItems.h"
#include "battle/ui/UICombatCommanderBar.h"
#include "battle/ui/UISpellButton.h"
#include "collection/awakening/HeroCouncilScreen.h"
#include "collection/chests/GameScreenChest.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/spells/GameScreenSpell.h"
#include "collection/spells/SpellWidgets.h"
#include "collection/troops/TroopPanels.h"
#include "core/Lessons.h"
#include "engine/Camera.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/SpecialNodes.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "social/chat/UIChatMessage.h"
#include "ui/GameUI.h"
#include "ui/UIThingCell.h"

#include <malloc.h>

#include <fstream>
#include <iostream>
#include <numeric>

extern "C" std::size_t __sanitizer_get_current_allocated_bytes() __attribute__((weak)); // without them it is null

namespace kelmor
{
namespace
{

const DateTime kBegun = DateTime::Of(2026, 12, 24, 18);

double ProcessorTime() { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }
double Megabytes() // of the whole program
{
    if (__sanitizer_get_current_allocated_bytes)
        return static_cast<double>(__sanitizer_get_current_allocated_bytes()) / (1 << 20); // they keep what was freed
    malloc_trim(0);
    std::size_t pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return static_cast<double>(resident) * 4096 / (1 << 20);
}

// A stranger's first evenings with the game, from the first picture into the third chapter. He follows the tutorial, then
// fights, and after each fight does what the screens advise: by chance a little differently each time, as people are.
//     tools/build play test_evening && build/play/test_evening | grep '^[0-9]*:'      the journeys' report
//     KELMOR_SEED=7 ./test LongEvening                                                somebody else
class LongEveningTest : public StrangerTest, public testing::WithParamInterface<unsigned>
{
protected:
    static unsigned Seed()
    {
        const char* wish = std::getenv("KELMOR_SEED");
        return wish ? static_cast<unsigned>(std::atoi(wish)) : GetParam();
    }
    LongEveningTest() : StrangerTest(Seed()) { settings["TutorialEnabled"] = "true"; }

    static Player& Me() { return *PlayerMgr::GetLocalPlayer(); }
    static const ResCampaignInfo& Next() { return *CampaignMgr::Instance().NextNode(); }

    void FollowTheTutorial()
    {
        for (const double end = Clock::Real() + 900; !Lessons::IsDone("TutorialComplete"); Frame()) {
            if (Clock::Real() > end) GiveUp("the tutorial doesn't end");
            if (!FollowLesson()) TapOnlyButton();
        }
        Tell("has learned to play");
    }

    // One fight and what comes after it: on along the road, or after a defeat twice the last node that he could win.
    void GoOn()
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
        Complaints();                                                     // the log doesn't grow
        if (++m_returns <= 3) m_memory = std::max(m_memory, Megabytes()); // the first may follow a start, with empty caches
    }

    // ---- a fight

    enum class Outcome
    {
        Won,
        Lost,
        BrokenOff
    };

    Outcome Fight(const std::string& again) // empty: where the road goes on
    {
        if (CampaignNode* tent = WhoWaits(); tent && Chance(5)) {
            VisitTent(*tent);
            return Outcome::BrokenOff;
        }
        if (CampaignNode* node = again.empty() ? nullptr : CampaignMgr::Instance().GetNode(again))
            Enter(*node, "BattlePveSetup", "BattlePveEditTeam");
        else
            Go("buttonFight", "BattlePveEditTeam");
        return FightOn();
    }
    static CampaignNode* WhoWaits()
    {
        for (CampaignStandaloneNode* tent : Object::FindAll<CampaignStandaloneNode>())
            if (tent->Chapter() == CampaignMgr::Instance().RegionNo() && tent->IsTriggered()) return tent;
        return nullptr;
    }
    void VisitTent(CampaignNode& tent)
    {
        TouchNode(tent);
        const auto isMet = [] { return GameUI::CurrentScreen() != "Campaign" && GameUI::IsIdle(); };
        if (Wait("whoever waits", isMet, 30) && GameUI::CurrentScreen() != "RandomChallengeSetup") {
            Note("left to others"); // a treasure, or a boss
            PressKey(Key::Back);
            return Come("Campaign");
        }
        Note("red tent");
        Come("RandomChallengeSetup");
        Go("btnEnterBattle", "RandomChallengeEditTeam");
        if (FightOn() == Outcome::BrokenOff) return;
        if (GameUI::CurrentScreen() != "CombatReport") TouchFirst<UIThingCell>("a reward"); // one of several is his
        Go("Continue", "Campaign");
    }
    Outcome FightOn()
    {
        ChooseTeam();
        Go("btnFight", "CombatDeploy");
        EXPECT_TRUE(Press("buttonStart"));
        return WatchBattle();
    }
    Outcome WatchBattle()
    {
        const double begun = Clock::Game();
        const double enough = Chance(1) ? Whole(5, 60) : 200; // seconds, then he is called away
        bool isNew = true;
        const auto isOver = [] { return GameUI::CurrentScreen().ends_with("Report"); };
        while (!isOver() && Clock::Game() < begun + enough) {
            CastSomething();
            if (Clock::Game() - begun > 14 && std::exchange(isNew, false)) Picture(Battle::Current().campaign);
            Run(0.7);
        }
        if (!isOver()) return ComeBackLater("a fight"), Outcome::BrokenOff;

        const proto::MsgCombatEndRsp& result = CombatMgr::Instance().Result();
        const bool isWon = result.result == proto::CombatResult_Victory;
        Tell(fmt::format("{:15} {} {} stars, {:3.0f} s", Battle::Current().campaign, isWon ? "won " : "lost",
                         StarsOf(result.score), Clock::Game() - begun));
        Run(4);
        return isWon ? Outcome::Won : Outcome::Lost;
    }

    void TouchNode(CampaignNode& node)
    {
        const auto stands = [&] { return node.NodeState() == CampaignNode::State::BobEnd; };
        if (!Wait("the node", stands, 2)) Complain("nodes rise slowly");
        Touch(Vec2(Camera::Main()->WorldToScreen(node.Top().Position())), "node " + node.GetObject().Name());
    }
    void Enter(CampaignNode& node, const std::string& setup, const std::string& team)
    {
        TouchNode(node);
        Come(setup);
        Go("btnEnterBattle", team);
    }

    // The strongest, until they lose: then somebody else has a try.
    void ChooseTeam()
    {
        Run(0.5);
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

    // Numbers run, and an answer of the server may set them off again.
    int AtRest(const std::string& label)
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

    // The team is as strong as its heroes were in the temple, or a little stronger: whoever was looked at first gains by what
    // the others have learned since.
    void CompareNumbers()
    {
        const int shown = AtRest("labelPower");
        int sum = 0;
        for (const auto& [hero, place] : Seen<UITeamHeroItem>()) {
            if (hero->IsEmpty()) continue;
            if (m_power[hero->heroID()] <= 0) return;
            sum += m_power[hero->heroID()];
        }
        if (shown < sum || shown > sum * 11 / 10) Complain(fmt::format("a team of {} and heroes of {}", shown, sum));
    }
    static int NumberOf(const std::string& name)
    {
        for (const UIView::Shown& shown : UIView::All())
            if (const auto* label = dynamic_cast<UILabel*>(shown.widget); label && label->GetObject().Name() == name) {
                std::string digits = label->GetText();
                std::erase_if(digits, [](char letter) { return letter == ','; });
                return std::atoi(digits.c_str());
            }
        return 0;
    }

    void CastSomething()
    {
        for (const auto& [card, place] : Seen<UICombatCommanderBarItem>())
            if (card->GetState() == UICombatCommanderBarItem::State::Ready) return Touch(place, "a card");
        if (m_hasSpell && Chance(1) && Take("spellTrigger")) Note("spell cast"), m_hasSpell = false;
    }

    // ---- after it

    // Where he is led to after a defeat.
    void TakeAdvice()
    {
        for (const char* advice : {"buttonHintPromotion", "buttonHintAbility"})
            if (Chance(5) && CanPress(advice)) {
                Go(advice, "Hero");
                Note("advice taken");
                GrowAll();
                return Go("buttonReturn", "Manor");
            }
        Go("Continue", "Campaign");
        Go("btnCity", "Manor");
    }

    void GrowAll()
    {
        if (Chance(3)) CallFromList();
        for (std::set<std::string> seen; seen.insert(HeroSnapshot::Instance().Focused()).second; Take("btnRightRotate"))
            GrowOne();
    }
    void CallFromList()
    {
        Go("btnList", "HeroCouncil");
        while (Take("Call back")) Note("called"), Come("HeroCouncil");
        if (HeroSnapshot::Instance().turnsToList)
            Go("buttonReturn", "Hero");
        else
            ChooseHero(); // it is the temple's overview
    }
    void ChooseHero()
    {
        TouchFirst<UIHeroCouncilListItem>("a hero");
        Come("Hero");
    }
    void GrowOne()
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
        if (!Take("tabSkill")) return; // he hasn't come yet
        while (Helps("buttonUpgrade", "ability")) {
        }
        if (IsMarked("tabTroops")) CallSoldiers();
        WearRunes();
        Take("tabMain");
        m_power[HeroSnapshot::Instance().Focused()] = AtRest("labelPower");
    }

    // The list closes up when one kind is used up.
    void Drink()
    {
        for (std::set<std::string> tasted;;) {
            const auto elixirs = Seen<UIExpItem>();
            const auto next =
                std::ranges::find_if(elixirs, [&](const auto& one) { return tasted.insert(one.first->Shown().id).second; });
            if (next == elixirs.end()) return;
            Touch(next->second, "an elixir", 2);
            Note("elixirs");
            Take("btnClose");
        }
    }

    void CallSoldiers()
    {
        Take("tabTroops");
        Go("btnTroop", "TroopOverride");
        Drink();
        if (Take("btnSummon")) Note("soldiers"), Come("TroopOverride");
        Go("buttonReturn", "Hero");
        TouchFirst<UITroopSelectItem>("soldiers");
        if (Take("btnAssign")) Note("soldiers who follow");
    }
    // The first free place and what suits it are chosen already.
    void WearRunes()
    {
        if (!Take("tabRunes")) return;
        for (int i = 0; i < 6 && Take("btnUse"); ++i) Note("rune");
    }

    // A button may say why it can't.
    bool Helps(const std::string& button, const std::string& what)
    {
        const int before = Growth();
        if (!Take(button) || Growth() == before) return false;
        Note(what);
        return true;
    }
    static int Growth()
    {
        int sum = 0;
        for (const auto& hero : Me().Get<HeroMgr>().ReadyHeroes())
            sum += 100 * hero->info.star + hero->info.colorRank +
                   std::accumulate(hero->info.abilityLevels.begin(), hero->info.abilityLevels.end(), 0);
        return sum;
    }

    void OpenChests()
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
                Come("ChestOpen"); // whoever answered has shown himself
                Go("buttonReturn", "Chest");
            }
        }
        Go("buttonReturn", "Manor");
    }

    // Something has opened, and a lesson leads him there. Then he goes home.
    void FollowLessons()
    {
        constexpr double kQuiet = 2, kPatience = 120;
        const double end = Clock::Real() + kPatience;
        for (double last = Clock::Real(); Clock::Real() < last + kQuiet; Frame()) {
            if (Clock::Real() > end) GiveUp("a lesson doesn't end");
            if (FollowLesson()) last = Clock::Real();
        }
        for (int i = 0; i < 5 && GameUI::CurrentScreen() != "Manor"; ++i) {
            PressKey(Key::Back);
            Run(2);
        }
    }

    // What waits in the city.
    void LookAround()
    {
        FollowLessons();
        const bool hasOverview = HeroSnapshot::Instance().HasOverview();
        Visit("Hero Temple", hasOverview ? "HeroCouncil" : "Hero");
        if (hasOverview) ChooseHero();
        GrowAll();
        if (Chance(1)) return ComeBackLater("an upgrade");
        if (hasOverview) Go("buttonReturn", "HeroCouncil");
        Go("buttonReturn", "Manor");
        if (IsCalledTo("Treasury")) {
            Visit("Treasury", "Chest");
            OpenChests();
        }
        if (!m_hasSpell && Chance(3)) Brew();
        if (Chance(2)) Chat();
    }
    // Reads what others say, and answers somebody; a fight that they show is watched to its end.
    void Chat()
    {
        if (!Take("buttonChat")) return;
        Run(1);
        for (const auto& [line, place] : Seen<UIChatMessage>()) {
            if (line->Msg()->line.type != "instant_replay") continue;
            Touch(place, "a fight that somebody shows");
            if (!Take("Yes")) return;
            Come("CombatNew");
            for (int i = 0; i < 200 && GameUI::CurrentScreen() != "Manor"; ++i) {
                Run(1);
                HearOut();
                if (CanPress("btnLeave")) Take("btnLeave"); // it is over
            }
            Come("Manor");
            return Note("fight watched");
        }
        if (TouchFirst<UIChatFace>("a face") && Take("buttonChat")) {
            Run(0.5);
            Type("input", "Good evening");
            Take("buttonSend");
            Note("word said");
            Take("tabWorld"); // as it was found
        }
        Take("buttonToggle");
    }
    void Brew()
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
    static bool IsCalledTo(const std::string& building)
    {
        const UIView::Shown* plate = Plate(building);
        return plate && std::ranges::any_of(plate->widget->GetObject().Parent()->Children(), [](const auto& beside) {
                   return beside->Name() == "notice" && beside->IsActive();
               });
    }
    // ---- he has a life

    // Whatever he was doing, what he had is there when he comes back.
    void ComeBackLater(const std::string& from)
    {
        Run(1); // the last deed is told
        const int growth = Growth(), gold = Me().GetResource(proto::ResGoldCurrency);
        Start(WallClock::Utc() + TimeSpan::Seconds(Chance(3) ? Whole(8, 20) * 3600 : Whole(60, 3600)));
        Tell("comes back from " + from);
        EXPECT_GE(Growth(), growth) << from;
        EXPECT_GE(Me().GetResource(proto::ResGoldCurrency), gold) << from;
    }

    // ---- the report

    void Tell(const std::string& what)
    {
        const int minutes = static_cast<int>((WallClock::Utc() - kBegun).TotalSeconds() / 60);
        std::cout << fmt::format("{}:{:02} {}; player {}, food {}, gold {}, mana {}, power", minutes / 60, minutes % 60, what,
                                 Me().Level(), Me().GetResource(proto::ResFoodCurrency),
                                 Me().GetResource(proto::ResGoldCurrency), Me().GetResource(proto::ResAbilityCurrency));
        for (const auto& hero : Me().Get<HeroMgr>().ReadyHeroes())
            std::cout << ' ' << hero->info.level << '/' << hero->info.power;
        for (const auto& [thing, count] : m_bought) std::cout << fmt::format(", {} {}", count, thing);
        std::cout << std::endl;
        m_bought.clear();
    }
    void Note(const std::string& what) { ++m_bought[what]; }

    std::map<std::string, int> m_bought; // since the last fight
    std::string m_won;                   // last
    int m_losses = 0;                    // since then
    std::string m_sentAway;
    std::map<std::string, int> m_power; // as the temple showed it
    bool m_hasSpell = false;
    int m_returns = 0; // to the city
    double m_memory = 0;
};

TEST_P(LongEveningTest, AStrangerComesIntoTheThirdChapter)
{
    const double begun = ProcessorTime();
    try {
        Start(kBegun);
        FollowTheTutorial();
        for (int i = 0; Next().chapter < 3 && i < 100; ++i) GoOn();
        EXPECT_EQ(Next().chapter, 3);
        const double kept = Megabytes();
        std::cout << fmt::format("{:.0f} s of processor time; {:.0f} MB, {:.0f} at the first returns to the city\n",
                                 ProcessorTime() - begun, kept, m_memory);
        EXPECT_LE(kept, m_memory + 8) << "more than the levels and people that he has met since";
    } catch (const Stuck&) { // he has said where
    }
    for (const std::string& complaint : Complaints()) ADD_FAILURE() << complaint;
}

TEST_P(LongEveningTest, WhoNeverUpgradesStopsInTheFirstChapter)
{
    Start(kBegun);
    if (!HasFatalFailure()) FollowTheTutorial();
    for (Outcome last = Outcome::Won; !HasFatalFailure() && last != Outcome::Lost && Next().chapter == 1;) {
        if (GameUI::CurrentScreen() == "Manor") Go("buttonBattle", "Campaign");
        if (!HasFatalFailure()) last = Fight({});
        if (last == Outcome::Won && !HasFatalFailure()) Go("Continue", "Campaign");
    }
    EXPECT_EQ(Next().chapter, 1);
    EXPECT_GE(Next().numstr, "1-4") << "but not at once";
}

INSTANTIATE_TEST_SUITE_P(, LongEveningTest, testing::Range(1u, 6u));

} // namespace
} // namespace kelmor
