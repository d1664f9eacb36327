#include "app/OnlyTap.h"
#include "assets/LooseBundles.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/HeroItems.h"
#include "battle/ui/UICombatCommanderBar.h"
#include "collection/chests/GameScreenChest.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroPanels.h"
#include "core/LevelMgr.h"
#include "engine/Calendar.h"
#include "engine/Camera.h"
#include "engine/Physics.h"
#include "engine/Screen.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/CampaignNode.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "server/Time.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"

#include <iostream>
#include <numeric>

namespace kelmor
{
namespace
{

struct ServersClock : Component
{
    PLAIN_COMPONENT(ServersClock)
    void Update() override { practice::s_saidTime = WallClock::Utc().ToUnix(); }
};

// A stranger's evening. He sees what the screens show, and has a finger: he fights, upgrades what can be upgraded, opens what
// can be opened, and comes back the next day when there is no food left.
class LongEveningTest : public GameTest, public testing::WithParamInterface<unsigned>
{
protected:
    LongEveningTest()
    {
        UseLooseBundles(SourceFolder("data/bundles"));
        WallClock::Follow(DateTime::Of(2026, 12, 24, 18));
        Object& clock = Object::Make("server's clock");
        clock.KeepOverScenes();
        clock.Add<ServersClock>();
        practice::s_saidTime = WallClock::Utc().ToUnix();
    }
    ~LongEveningTest() override
    {
        WallClock::FollowDevice();
        practice::s_saidTime = 0;
    }

    static Player& Me() { return *PlayerMgr::GetLocalPlayer(); }
    static const ResCampaignInfo& Next() { return *CampaignMgr::Instance().NextNode(); }

    // ---- eyes and finger

    // All of a kind that a finger reaches, as one reads.
    template <class C>
    static std::vector<std::pair<C*, Vec2>> Seen()
    {
        std::vector<std::pair<C*, Vec2>> seen;
        for (const UIView::Shown& shown : UIView::All()) {
            auto* item = shown.widget->GetObject().Get<C>();
            if (!item || !shown.widget->IsTouchable()) continue;
            if (const auto place = UITouch::PlaceOf(shown)) seen.emplace_back(item, *place);
        }
        std::ranges::sort(seen, {}, [](const auto& one) { return std::pair(-one.second.y, one.second.x); });
        return seen;
    }
    void Touch(Vec2 place, double seconds = 0)
    {
        Input::Press(0, place);
        seconds > 0 ? Run(seconds) : Frame();
        Input::Release(0);
        Run(0.5);
    }
    // Whatever offers itself.
    bool Take(const std::string& button)
    {
        if (!CanPress(button)) return false;
        EXPECT_TRUE(Press(button));
        Run(0.5);
        return true;
    }
    // What is told on the way is heard out and tapped away.
    testing::AssertionResult Come(const std::string& screen)
    {
        const auto isThere = [&] {
            const bool isTold = GameUI::IsAnyDialogOpened();
            if (isTold) TapOnlyButton();
            return GameUI::CurrentScreen() == screen && GameUI::IsIdle() && LevelMgr::Instance().IsFinished() && !isTold;
        };
        auto there = Wait(screen.c_str(), isThere, 30);
        if (!there) {
            Screen::Save("/tmp/fail.png");
            there << ", but '" << GameUI::CurrentScreen() << "' and '" << GameUI::GetCurDialogName() << "'";
        }
        return there;
    }
    void Go(const std::string& button, const std::string& screen)
    {
        Run(1);
        const auto pressed = PlayTest::Press(button);
        if (!pressed) Screen::Save("/tmp/fail.png");
        ASSERT_TRUE(pressed);
        ASSERT_TRUE(Come(screen));
    }

    // ---- a fight

    bool Fight(const ResCampaignInfo* again = nullptr)
    {
        const ResCampaignInfo& node = again ? *again : Next();
        if (again) {
            TapNode(node.name);
            if (!HasFatalFailure()) Go("btnEnterBattle", "BattlePveEditTeam");
        } else
            Go("buttonFight", "BattlePveEditTeam");
        if (HasFatalFailure()) return false;
        ChooseTeam();
        Go("btnFight", "CombatDeploy");
        if (HasFatalFailure()) return false;
        EXPECT_TRUE(Press("buttonStart"));
        const double begun = Clock::Game();
        while (GameUI::CurrentScreen() != "CombatReport" && Clock::Game() < begun + 200) {
            for (const auto& [card, place] : Seen<UICombatCommanderBarItem>())
                if (card->GetState() == UICombatCommanderBarItem::State::Ready) {
                    Touch(place);
                    break;
                }
            Run(0.7);
        }
        const proto::MsgCombatEndRsp& result = CombatMgr::Instance().Result();
        const bool isWon = result.result == proto::CombatResult_Victory;
        Tell(fmt::format("{:15} {} {} stars, {:3.0f} s", node.uniqueName, isWon ? "won " : "lost", StarsOf(result.score),
                         Clock::Game() - begun));
        Run(4);
        EXPECT_TRUE(Press("Continue"));
        EXPECT_TRUE(Come("Campaign"));
        return isWon;
    }
    void TapNode(const std::string& name)
    {
        Run(5); // they rise
        for (CampaignNode* node : Object::FindAll<CampaignNode>())
            if (node->keyName == name) Tap(Vec2(Camera::Main()->WorldToScreen(node->GetObject().Position())));
        ASSERT_TRUE(Come("BattlePveSetup"));
    }
    void ChooseTeam()
    {
        Run(1);
        for (const auto& [hero, place] : Seen<UIBattlePlayerHeroItem>())
            if (!hero->IsEmpty() && hero->Hero().status == HeroItemStatus::Common) Touch(place);
    }

    // ---- growing

    void Grow()
    {
        OpenBuilding("Hero Temple");
        ASSERT_TRUE(Come("Hero"));
        for (std::set<std::string> seen; seen.insert(HeroSnapshot::Instance().Focused()).second; Take("btnRightRotate"))
            GrowOne();
        Go("buttonReturn", "Manor");
    }
    void GrowOne()
    {
        if (Take("btnSummon")) Note("called");
        for (bool grows = true; std::exchange(grows, false);) {
            for (const auto& [slot, place] : Seen<UIHeroEquipButton>())
                if (slot->Slot().status == HeroEquipItemStatus::Available) {
                    Touch(place);
                    Note("equipment"), grows = true;
                }
            for (const char* button : {"buttonPromote", "buttonEvolve"}) grows |= Helps(button);
            if (Take("btnClose")) grows = true;
        }
        for (const auto& [elixir, place] : Seen<UIExpItem>()) {
            Touch(place, 2);
            Note("elixirs");
            Take("btnClose");
        }
        if (!Take("tabSkill")) return;
        while (Helps("buttonUpgrade")) {
        }
        Take("tabMain");
    }

    // A button may say why it can't.
    bool Helps(const std::string& button)
    {
        const int before = Growth();
        if (!Take(button) || Growth() == before) return false;
        Note(button);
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
        OpenBuilding("Treasury");
        ASSERT_TRUE(Come("Chest"));
        for (int i = 0; i < 3; ++i) {
            const auto chests = Seen<UIChestSpot>();
            if (i > 0) Touch(chests.back().second);
            Run(1);
            const Ref<GameScreenChest> room = Object::FindAll<GameScreenChest>().front();
            if (!room->chestPanel->Info().CanOpen(1)) continue;
            Note("chest " + room->chestPanel->labelName->GetText());
            ASSERT_TRUE(Press("buttonOpen"));
            ASSERT_TRUE(Come("ChestOpen"));
            Run(4);
            ASSERT_TRUE(Come("ChestOpen")); // whoever answered has shown himself
            Run(2);
            ASSERT_TRUE(Come("ChestOpen"));
            Go("buttonReturn", "Chest");
        }
        Go("buttonReturn", "Manor");
    }

    void OpenBuilding(const std::string& name)
    {
        Run(1);
        for (const UIView::Shown& shown : UIView::All())
            if (const auto* label = dynamic_cast<UILabel*>(shown.widget); label && label->GetText() == name) {
                const Box box = UIView::VisibleBox(*label);
                Tap(shown.root->ToScreen(box.Center()) - Vec2(0, 90));
                return;
            }
        FAIL() << "no building '" << name << "'";
    }

    void Tell(const std::string& what)
    {
        const int minutes = static_cast<int>(Clock::Real() / 60);
        std::cout << fmt::format("{}:{:02} {}; player {}, food {}, power", minutes / 60, minutes % 60, what, Me().Level(),
                                 Me().GetResource(proto::ResFoodCurrency));
        for (const auto& hero : Me().Get<HeroMgr>().ReadyHeroes())
            std::cout << ' ' << hero->info.level << '/' << hero->info.power;
        for (const auto& [thing, count] : m_bought) std::cout << fmt::format(" {} {}", count, thing);
        std::cout << std::endl;
        m_bought.clear();
    }
    void Note(const std::string& what) { ++m_bought[what]; }
    std::map<std::string, int> m_bought; // since the last fight
};

TEST_P(LongEveningTest, AStrangerComesIntoTheThirdChapter)
{
    ASSERT_TRUE(EnterCity());
    const double end = (std::getenv("EV") ? std::atof(std::getenv("EV")) : 3) * 3600;
    const ResCampaignInfo* won = nullptr;
    int losses = 0;
    while (Next().chapter < 3 && Clock::Real() < end && !HasFailure()) {
        const ResCampaignInfo& next = Next();
        Go("buttonBattle", "Campaign");
        const bool isAgain = losses % 3 != 0;
        const bool isWon = Fight(isAgain ? won : nullptr);
        if (isWon && !isAgain) won = &next;
        losses = isWon && !isAgain ? 0 : losses + 1;
        if (HasFailure()) return;
        Go("btnCity", "Manor");
        Grow();
        if (HasFailure()) return;
        OpenChests();
    }
    EXPECT_EQ(Next().chapter, 3);
}

INSTANTIATE_TEST_SUITE_P(, LongEveningTest, testing::Values(1u));

} // namespace
} // namespace kelmor
