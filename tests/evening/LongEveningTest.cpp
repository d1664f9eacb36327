#include "Stranger.h"

#include "app/LessonFinger.h"
#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/HeroItems.h"
#include "battle/ui/UICombatCommanderBar.h"
#include "battle/ui/UISpellButton.h"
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
#include "modes/campaign/map/CampaignNode.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "ui/GameUI.h"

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
//     KELMOR_SEED=7 ./test LongEvening           somebody else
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
            ASSERT_LT(Clock::Real(), end) << "the tutorial doesn't end";
            if (!FollowLesson()) TapOnlyButton();
        }
        Tell("has learned to play");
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
        again.empty() ? Go("buttonFight", "BattlePveEditTeam") : TapNode(again);
        if (HasFatalFailure()) return Outcome::BrokenOff;
        ChooseTeam();
        Go("btnFight", "CombatDeploy");
        if (HasFatalFailure()) return Outcome::BrokenOff;
        EXPECT_TRUE(Press("buttonStart"));
        return WatchBattle();
    }
    Outcome WatchBattle()
    {
        const double begun = Clock::Game();
        const double enough = Chance(1) ? Whole(5, 60) : 200; // seconds, then he is called away
        bool isNew = true;
        while (GameUI::CurrentScreen() != "CombatReport" && Clock::Game() < begun + enough) {
            CastSomething();
            if (Clock::Game() - begun > 14 && std::exchange(isNew, false)) Picture(Battle::Current().campaign);
            Run(0.7);
        }
        if (GameUI::CurrentScreen() != "CombatReport") return ComeBackLater("a fight"), Outcome::BrokenOff;

        const proto::MsgCombatEndRsp& result = CombatMgr::Instance().Result();
        const bool isWon = result.result == proto::CombatResult_Victory;
        Tell(fmt::format("{:15} {} {} stars, {:3.0f} s", Battle::Current().campaign, isWon ? "won " : "lost",
                         StarsOf(result.score), Clock::Game() - begun));
        Run(4);
        return isWon ? Outcome::Won : Outcome::Lost;
    }

    void TapNode(const std::string& name)
    {
        for (CampaignNode* node : Object::FindAll<CampaignNode>()) {
            if (node->keyName != name) continue;
            const auto stands = [&] { return node->NodeState() == CampaignNode::State::BobEnd; };
            if (!Wait("the node", stands, 2)) Complain("nodes rise slowly");
            Touch(Vec2(Camera::Main()->WorldToScreen(node->Top().Position())), "node " + name);
            Come("BattlePveSetup");
            if (!HasFatalFailure()) Go("btnEnterBattle", "BattlePveEditTeam");
            return;
        }
        FAIL() << "no node " << name;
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
        for (const auto& [spell, place] : Seen<UISpellSelectItem>()) {
            Touch(place, "a spell");
            Note("spell taken along");
            break;
        }
    }

    // The team is as strong as its heroes were in the temple.
    void CompareNumbers()
    {
        Run(1); // numbers run
        int sum = 0;
        for (const auto& [hero, place] : Seen<UITeamHeroItem>()) {
            if (hero->IsEmpty()) continue;
            if (m_power[hero->heroID()] <= 0) return;
            sum += m_power[hero->heroID()];
        }
        if (const int shown = NumberOf("labelPower"); shown != sum)
            Complain(fmt::format("a team of {} and heroes of {}", shown, sum));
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
                if (HasFatalFailure()) return;
                Note("advice taken");
                GrowAll();
                return Go("buttonReturn", "Manor");
            }
        Go("Continue", "Campaign");
        if (!HasFatalFailure()) Go("btnCity", "Manor");
    }

    void GrowAll()
    {
        for (std::set<std::string> seen; seen.insert(HeroSnapshot::Instance().Focused()).second; Take("btnRightRotate"))
            GrowOne();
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
        if (Take("tabSkill"))
            while (Helps("buttonUpgrade", "ability")) {
            }
        if (IsMarked("tabTroops")) CallSoldiers();
        if (HasFatalFailure()) return;
        WearRunes();
        Take("tabMain");
        Run(1); // numbers run
        m_power[HeroSnapshot::Instance().Focused()] = NumberOf("labelPower");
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
        if (HasFatalFailure()) return;
        Drink();
        if (Take("btnSummon")) Note("soldiers"), Come("TroopOverride");
        if (HasFatalFailure()) return;
        Go("buttonReturn", "Hero");
        for (const auto& [troop, place] : Seen<UITroopSelectItem>()) {
            Touch(place, "soldiers");
            break;
        }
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
                if (HasFatalFailure()) return;
                if (Chance(1)) return ComeBackLater("a chest's opening");
                Run(4);
                Come("ChestOpen"); // whoever answered has shown himself
                if (HasFatalFailure()) return;
                Go("buttonReturn", "Chest");
                if (HasFatalFailure()) return;
            }
        }
        Go("buttonReturn", "Manor");
    }

    // What waits in the city.
    void LookAround()
    {
        Visit("Hero Temple", "Hero");
        if (HasFatalFailure()) return;
        GrowAll();
        if (Chance(1)) return ComeBackLater("an upgrade");
        Go("buttonReturn", "Manor");
        if (HasFatalFailure()) return;
        if (IsCalledTo("Treasury")) {
            Visit("Treasury", "Chest");
            if (!HasFatalFailure()) OpenChests();
        }
        if (!HasFatalFailure() && !m_hasSpell && Chance(3)) Brew();
    }
    void Brew()
    {
        Visit("Brewery", "Spells");
        if (HasFatalFailure()) return;
        if (Take("btnSacrifice")) {
            const auto ingredients = Seen<UIInventoryStoneSacrificeItem>();
            ingredients.empty() ? static_cast<void>(Take("btnClose")) : Touch(ingredients.front().second, "an ingredient");
            m_hasSpell = !ingredients.empty() && Take("btnBrew");
            if (m_hasSpell) Note("spell brewed");
        }
        Go("btnClose", "Manor");
    }
    static const UIView::Shown* Plate(const std::string& building)
    {
        for (const UIView::Shown& shown : UIView::All())
            if (const auto* label = dynamic_cast<UILabel*>(shown.widget); label && label->GetText() == building) return &shown;
        return nullptr;
    }
    static bool IsCalledTo(const std::string& building)
    {
        const UIView::Shown* plate = Plate(building);
        return plate && std::ranges::any_of(plate->widget->GetObject().Parent()->Children(), [](const auto& beside) {
                   return beside->Name() == "notice" && beside->IsActive();
               });
    }
    void Visit(const std::string& building, const std::string& screen)
    {
        Run(0.5);
        const UIView::Shown* plate = Plate(building);
        ASSERT_TRUE(plate) << building;
        Touch(plate->root->ToScreen(UIView::VisibleBox(*plate->widget).Center()) - Vec2(0, 90), building);
        Come(screen);
    }

    // ---- he has a life

    // Whatever he was doing, what he had is there when he comes back.
    void ComeBackLater(const std::string& from)
    {
        Run(1); // the last deed is told
        const int growth = Growth(), gold = Me().GetResource(proto::ResGoldCurrency);
        Start(WallClock::Utc() + TimeSpan::Seconds(Whole(60, 3600)));
        if (HasFatalFailure()) return;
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
    int m_losses = 0;                    // since the last node that was won for the first time
    std::string m_sentAway;
    std::map<std::string, int> m_power; // as the temple showed it
    bool m_hasSpell = false;
};

TEST_P(LongEveningTest, AStrangerComesIntoTheThirdChapter)
{
    const double begun = ProcessorTime();
    Start(kBegun);
    if (!HasFatalFailure()) FollowTheTutorial();
    double memory = 0; // at the first returns to the city
    int returns = 0;
    std::string won; // last
    for (int fights = 0; !HasFatalFailure() && Next().chapter < 3 && fights < 100; ++fights) {
        const std::string next = Next().name;
        if (GameUI::CurrentScreen() == "Manor") Go("buttonBattle", "Campaign");
        if (HasFatalFailure()) break;
        const bool isAgain = !won.empty() && m_losses % 3 != 0;
        const Outcome outcome = Fight(isAgain ? won : std::string());
        if (HasFatalFailure()) break;
        if (outcome == Outcome::BrokenOff) continue;
        if (outcome == Outcome::Won && !isAgain) won = next;
        m_losses = outcome == Outcome::Won && !isAgain ? 0 : m_losses + 1;
        TakeAdvice();
        if (!HasFatalFailure()) LookAround();
        Complaints();
        if (++returns <= 3) memory = std::max(memory, Megabytes()); // the first may follow a start, with empty caches
    }
    for (const std::string& complaint : Complaints()) ADD_FAILURE() << complaint;
    if (HasFatalFailure()) return;
    EXPECT_EQ(Next().chapter, 3);
    const double spent = ProcessorTime() - begun, kept = Megabytes();
    std::cout << fmt::format("{:.0f} s of processor time; {:.0f} MB, {:.0f} at the first returns to the city\n", spent, kept,
                             memory);
    EXPECT_LE(kept, memory * 1.1);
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
