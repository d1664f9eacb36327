#include "boot/BootTest.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "core/Restart.h"
#include "engine/Device.h"
#include "engine/Localisation.h"
#include "engine/Random.h"
#include "engine/ui/UIView.h"
#include "player/PlayerMgr.h"

#include <ctime>
#include <numeric>
#include <random>
#include <set>

extern "C" std::size_t __sanitizer_get_current_allocated_bytes() __attribute__((weak)); // without them it is null

namespace kelmor
{
namespace
{

constexpr int kRounds = 40;
constexpr double kLongestFrame = 1; // seconds of the processor: far beyond what the sanitizers make of a dear one
constexpr std::size_t kMoreObjects = 4000, kMoreMemory = 60'000'000; // kept dialogs, worlds, characters

double Spent()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}
std::size_t Memory() { return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : 0; }

// Only faults that the server has caused on purpose may appear in the log.
bool IsConsequence(const LogEntry& entry)
{
    static constexpr const char* kKnown[] = {
        "ProbeNetwork(", "DidReceiveMemoryWarning", "Enter Manor (Safe Mode)",
        "Network Error: ", "Asset manifest CRC has invalid format", "Exception parsing response",
        "Failed to load AssetBundle \"http", "Failed to load all assets of character assetbundle",
        "You should let social authenticated", ", which has opened it", // dialogs open in any order
        // Errors that garbled bytes can cause:
        "The data ends inside a field", "goes beyond the data", "longer than ten bytes", "has the unknown wire type",
        "can't be read from wire type", "neither false nor true", "is mapped to the wire-value", "nested too deeply",
        "ends without a beginning", " ends as group ", "No field has the header"};
    const auto isMeant = [&](const char* known) { return entry.text.find(known) != std::string::npos; };
    return entry.kind < LogKind::Error || (entry.kind == LogKind::Error && std::ranges::any_of(kKnown, isMeant));
}

// Random actions of a player against a server with random faults. When the server works again and all dialogs have been
// answered, the city must be in order.
//     KELMOR_SEED=500 ./test LongMonkey           other random games
class LongMonkeyTest : public BootTest, public testing::WithParamInterface<unsigned>
{
protected:
    LongMonkeyTest()
    {
        voice.reset(); // the game speaks for itself
        std::filesystem::copy(game + "/texts/English", game + "/texts/Elvish");
        PackAssets(game, assets);
        if (const char* first = std::getenv("KELMOR_SEED")) m_seed += static_cast<unsigned>(std::atoi(first));
        m_random.seed(m_seed);
        Random::Seed(m_seed);
        knowsStory = OneIn(2);
    }
    ~LongMonkeyTest() override { Device::Reset(); }

    void PlayWildly()
    {
        struct Deed
        {
            int chance;
            void (LongMonkeyTest::*Do)();
        };
        using Self = LongMonkeyTest;
        static constexpr Deed kDeeds[]{{60, &Self::Tap},    {8, &Self::Press},   {10, &Self::Swipe},    {5, &Self::Pinch},
                                       {5, &Self::Hold},    {10, &Self::GoBack}, {3, &Self::Type},      {3, &Self::GoAway},
                                       {3, &Self::Resize},  {10, &Self::Spoil},  {2, &Self::Close},     {3, &Self::Restart},
                                       {2, &Self::Kill},    {1, &Self::Set},     {1, &Self::Translate}, {1, &Self::Connect},
                                       {1, &Self::LevelUp}, {5, &Self::Open},    {4, &Self::Travel},    {1, &Self::Warn}};
        for (int left = Whole(20, 150); left > 0; --left) {
            int chosen = Whole(1, std::accumulate(std::begin(kDeeds), std::end(kDeeds), 0,
                                                  [](int sum, const Deed& deed) { return sum + deed.chance; }));
            const Deed* deed = kDeeds;
            while ((chosen -= deed->chance) > 0) ++deed;
            (this->*deed->Do)();
            Play(OneIn(10) ? Whole(30, 300) : Whole(0, 20));
        }
    }

    testing::AssertionResult ComesBack()
    {
        Did("calm");
        server.Calm();
        server.Set([](practice::Settings& all) { all.status = "on"; });
        DeviceFacts& facts = Device::Facts();
        facts.network = Network::Local;
        facts.screenWidth = 1920, facts.screenHeight = 1080;
        for (const int finger : {0, 1, 2}) Input::Release(finger);
        const double begun = Clock::Real();
        for (int calm = 0; calm < 180; calm = IsInCity() ? calm + 1 : 0) {
            if (Clock::Real() > begun + 200)
                return testing::AssertionFailure()
                       << "stays on the screen '" << GameUI::CurrentScreen() << "' with the dialog '"
                       << GameUI::GetCurDialogName() << "', client " << EnumName(ClientState()) << "\n"
                       << Story();
            if (Clock::Frames() % 60 == 0) Answer();
            Play();
        }
        return testing::AssertionSuccess();
    }

    std::string Story() const
    {
        std::string all;
        for (const std::string& deed : m_story) all += deed + "\n";
        return all;
    }

    unsigned m_seed = GetParam();

private:
    int Whole(int from, int to) { return std::uniform_int_distribution(from, to)(m_random); } // both included
    float Real(float to) { return std::uniform_real_distribution(0.0f, to)(m_random); }
    bool OneIn(int times) { return Whole(1, times) == 1; }
    template <class List>
    const auto& Any(const List& list)
    {
        return std::begin(list)[Whole(0, static_cast<int>(std::size(list)) - 1)];
    }
    template <class E>
    E AnyOf()
    {
        return E(Any(EnumEntries<E>()).value);
    }

    void Did(std::string what)
    {
        m_story.push_back(fmt::format("{:7.2f} {}", Clock::Real(), what));
        if (m_story.size() > 50) m_story.erase(m_story.begin());
    }
    void Play(int frames = 1)
    {
        for (int frame = 0; frame < frames; ++frame) {
            const double before = Spent();
            Frame();
            EXPECT_LE(Spent() - before, kLongestFrame) << Story();
            if (Engine::IsQuitting()) Kill(); // the player wished it, or the game
        }
    }

    // ---- fingers

    Vec2 Place()
    {
        std::vector<Vec2> places;
        for (const UIView::Shown& shown : UIView::All())
            if (const Box seen = UIView::VisibleBox(*shown.widget); shown.widget->IsTouchable() && !seen.IsEmpty())
                places.push_back(shown.root->ToScreen(seen.Center()));
        const DeviceFacts& facts = Device::Facts();
        const Vec2 place =
            places.empty() || OneIn(3) ? Vec2(Real(float(facts.screenWidth)), Real(float(facts.screenHeight))) : Any(places);
        const UIWidget* top = UITouch::Topmost(place);
        Did(fmt::format("finger on {} at {:.0f} {:.0f}", top ? top->GetObject().Name() : "the world", place.x, place.y));
        return place;
    }
    void Tap()
    {
        Input::Press(0, Place());
        if (OneIn(2)) Play();
        Input::Release(0);
    }
    void Press()
    {
        Input::Press(0, Place());
        Play(Whole(20, 120));
        Input::Release(0);
    }
    void Hold() { Input::Press(Whole(0, 2), Place()); } // and forgets it
    void Swipe()
    {
        const Vec2 from = Place(), way = Place() - from;
        Input::Press(0, from);
        for (int step = 1, steps = Whole(1, 15); step <= steps; ++step) {
            Input::Move(0, from + way * (float(step) / float(steps)));
            Play();
        }
        Input::Release(0);
    }
    void Pinch()
    {
        Input::Press(1, Place());
        Swipe();
        Input::Release(1);
    }

    // ---- the device

    void GoBack()
    {
        Did("back");
        PressKey(Key::Back);
    }
    void Type()
    {
        Did("types");
        Input::Type("Ö[b]{0}%s\n");
        Input::Press(OneIn(2) ? Key::Enter : Key::Tab);
    }
    void GoAway()
    {
        const float seconds = OneIn(5) ? 1000 : Real(60);
        Did(fmt::format("away for {:.0f} s", seconds));
        Engine::Focus(false);
        Engine::Pause();
        if (OneIn(2)) Input::Clear();
        Engine::Step(0, seconds);
        Engine::Resume();
        Engine::Focus(true);
    }
    void Resize()
    {
        static constexpr std::pair<int, int> kShapes[]{{1920, 1080}, {2048, 1536}, {800, 480}, {2960, 1440}, {1080, 1920}};
        const auto& [width, height] = Any(kShapes);
        Did(fmt::format("a screen of {} x {}", width, height));
        Device::Facts().screenWidth = width;
        Device::Facts().screenHeight = height;
    }
    void Connect()
    {
        Device::Facts().network = Network(Whole(0, 2));
        Did(fmt::format("network {}", int(Device::Facts().network)));
    }
    void Warn()
    {
        Did("low memory");
        Device::WarnOfLowMemory("low");
    }
    void Translate()
    {
        Did("another language");
        ChangeLanguage(Localisation::Language() == "English" ? "Elvish" : "English");
    }
    void Restart()
    {
        Did("restart");
        kelmor::Restart("a wish", OneIn(2) ? 0 : Real(5));
    }
    void Kill()
    {
        Did("starts anew");
        Start();
    }
    void Set()
    {
        static constexpr const char* kSwitches[]{"GameAccountEnabled",     "ServerGroupSelectionEnabled",
                                                 "ServerSelectionEnabled", "ServerLocatorEnabled",
                                                 "EnterCityHelperEnabled", "NetworkErrorRetryPrompt"};
        const char* name = Any(kSwitches);
        settings[name] = OneIn(2) ? "true" : "false";
        Did(fmt::format("{}={}", name, settings[name]));
        Kill();
    }

    // ---- what features do

    void Open()
    {
        // The first can't be closed; the next ones search for other servers, the last one for debug information.
        static const std::set<std::string> kLeftOut{"Connecting", "SelectServer", "LoginServerSelect", "Log"};
        const Dialogs::Entry& dialog = *Any(Dialogs::All());
        if (!dialog.sample || kLeftOut.contains(dialog.name) || !GameUI::IsReady()) return;
        if (!PlayerMgr::GetLocalPlayer()) return; // nearly all of them show the player's data
        Did("dialog " + dialog.name);
        dialog.sample();
    }
    void Travel()
    {
        if (ClientState() != ClientControl::State::Idle) return;
        const auto place = AnyOf<ContextNodeType>();
        if (place == ContextNodeType::Battle) return; // only an answer of the server leads there
        Did("to " + EnumName(place));
        if (place <= ContextNodeType::ThreadHeader)
            SwitchOut();
        else
            OneIn(2) ? SwitchIn(place) : SwitchTo(place);
    }

    // ---- the server

    void Spoil()
    {
        static constexpr const char* kWhere[]{"", "", "", "", "login", "manifest", ".ab", "status"};
        const std::pair<const char*, Fault> kinds[]{{"late", {.delay = Real(40)}},
                                                    {"lost", {.lose = true}},
                                                    {"unanswered", {.drop = true}},
                                                    {"twice", {.repeat = true}},
                                                    {"cut off", {.cut = std::size_t(Whole(0, 300))}},
                                                    {"garbled", {.garble = true}},
                                                    {"not found", {.status = 404}},
                                                    {"refused", {.refuse = AnyOf<proto::ErrorCode>()}},
                                                    {"for nothing", {.fail = AnyOf<proto::ErrorCode>()}},
                                                    {"again", {.fail = proto::RETRY_REQUIRED}},
                                                    {"too late", {.expire = true}}};
        auto [name, fault] = Any(kinds);
        fault.on = Any(kWhere), fault.skip = Whole(0, 2), fault.times = Whole(1, 3);
        Did(fmt::format("'{}' {} {} times, after {}", fault.on, name, fault.times, fault.skip));
        server.Next(fault);
    }
    void Close()
    {
        Did("closed");
        server.Set([](practice::Settings& all) { all.status = "closed"; });
    }
    void LevelUp()
    {
        const int level = Whole(1, 40);
        Did(fmt::format("level {}", level));
        server.With("player", [&](practice::Player& player) {
            player.Change<practice::MSG_PLAYER_DATA_RSP>().level = level;
            player.Send<practice::MSG_GAME_DATA_UPDATE_NTY>({.data = proto::GameDataSync{.level = level}});
        });
    }

    // ---- the way back

    static bool IsInCity()
    {
        return GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle() && !GameUI::IsAnyDialogOpened() && !IsRestarting() &&
               LevelMgr::Instance().IsFinished();
    }
    // Goes back, or presses a random button of the open dialog or screen.
    void Answer()
    {
        if (GameUI::CurrentScreen() == "Manor" && !GameUI::IsAnyDialogOpened()) return;
        if (OneIn(2)) return GoBack();
        std::vector<Vec2> buttons;
        for (const UIView::Shown& shown : UIView::All()) {
            const auto* button = dynamic_cast<UIButton*>(shown.widget);
            if (!button || !button->IsClickable()) continue;
            if (const auto place = UITouch::PlaceOf(shown)) buttons.push_back(*place);
        }
        if (buttons.empty()) return;
        Did("an answer");
        Input::Press(0, Any(buttons));
        Play();
        Input::Release(0);
    }

    std::mt19937 m_random;
    std::vector<std::string> m_story; // the last deeds
};

TEST_P(LongMonkeyTest, TheCityComesBack)
{
    SCOPED_TRACE(fmt::format("KELMOR_SEED={} of the first game", m_seed - GetParam()));
    Start();
    ASSERT_TRUE(ComesBack());
    const std::size_t objects = Object::Count(), memory = Memory();
    for (int round = 0; round < kRounds && !HasFailure(); ++round) {
        PlayWildly();
        ASSERT_TRUE(ComesBack());
        EXPECT_LE(Object::Count(), objects + kMoreObjects) << Story();
        for (const LogEntry& entry : log) EXPECT_TRUE(IsConsequence(entry)) << entry.text << "\n" << Story();
        log.clear();
        EXPECT_LE(Memory(), memory + kMoreMemory) << Story();
    }
}

INSTANTIATE_TEST_SUITE_P(, LongMonkeyTest, testing::Range(0u, 8u));

} // namespace
} // namespace kelmor
