#include "Stranger.h"

#include "Sounds.h"
#include "app/LessonFinger.h"
#include "app/OnlyTap.h"
#include "assets/LooseBundles.h"
#include "core/LevelMgr.h"
#include "engine/Screen.h"
#include "engine/ui/UIFlaws.h"
#include "engine/ui/UIPictures.h"
#include "server/Time.h"
#include "ui/GamePanelMessage.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

namespace kelmor
{
namespace
{
constexpr double kPatience = 1; // seconds until a tap has to show

struct ServersClock : Component
{
    PLAIN_COMPONENT(ServersClock)
    void Update() override { practice::s_saidTime = WallClock::Utc().ToUnix(); }
};

// The clips themselves are made for ./play only: here it is enough that they would be.
bool IsMissingClip(const std::string& warning)
{
    static constexpr std::string_view kUnplayed = "Sound - unable to play variation: ";
    if (!warning.starts_with(kUnplayed)) return false;
    static const std::vector<sounds::Sound> all = sounds::All();
    const std::string name = warning.substr(kUnplayed.size());
    return std::ranges::any_of(all, [&](const sounds::Sound& sound) { return sound.name.starts_with(name); });
}
// Two armies that chase each other disagree for a moment. The same check corrects them.
bool IsCorrected(const std::string& warning) { return warning.starts_with("TargetMM Safety Check"); }
// On a busy machine, the server may answer too late. The client asks again by itself.
bool IsRepeated(const std::string& warning) { return warning.starts_with("Connection failed: timeout. Retry"); }
bool IsToldSomething()
{
    const auto* messages = GameUI::Front<GamePanelMessage>();
    return messages && messages->Count() > 0;
}
} // namespace

StrangerTest::StrangerTest(unsigned seed) : m_whims(seed) { Random::Seed(seed); }

StrangerTest::~StrangerTest()
{
    WallClock::FollowDevice();
    practice::s_saidTime = 0;
}

void StrangerTest::Start(DateTime now)
{
    Close();
    UseLooseBundles(SourceFolder("data/bundles"));
    WallClock::Follow(now);
    practice::s_saidTime = now.ToUnix();
    Object& clock = Object::Make("server's clock");
    clock.KeepOverScenes();
    clock.Add<ServersClock>();
    if (EnterCity()) return;
    Complain("the city isn't reached");
    throw Stuck();
}

// ---- eyes

bool StrangerTest::IsMarked(const std::string& button)
{
    for (const UIView::Shown& shown : UIView::All())
        if (const auto* dot = dynamic_cast<UINotice*>(shown.widget); dot && dot->Shows())
            if (const Object* parent = dot->GetObject().Parent(); parent && parent->Name() == button) return true;
    return false;
}

std::string StrangerTest::Face()
{
    std::string face = GameUI::CurrentScreen() + GameUI::GetCurDialogName();
    for (const UIView::Shown& shown : UIView::All()) {
        const Box box = UIView::VisibleBox(*shown.widget);
        if (box.IsEmpty()) continue;
        face += fmt::format("\n{:.0f} {:.0f} {:.1f}", box.left, box.bottom, shown.widget->FinalAlpha());
        if (const auto* label = dynamic_cast<const UILabel*>(shown.widget)) face += label->GetText();
        if (const auto* sprite = dynamic_cast<const UISprite*>(shown.widget)) face += sprite->Name();
        if (const auto* tab = dynamic_cast<const UIToggle*>(shown.widget); tab && tab->IsOn()) face += '+';
    }
    return face;
}

void StrangerTest::Look()
{
    if (IsToldSomething()) return; // that passes
    if (!m_looked.insert(GameUI::CurrentScreen() + "/" + GameUI::GetCurDialogName()).second) return;
    if (FindFlaws().empty()) return;
    Run(1); // until a dialog has its full size
    for (const std::string& fault : FindFlaws()) Complain(fault);
}

void StrangerTest::Complain(const std::string& about)
{
    const std::string place = GameUI::CurrentScreen() + " " + GameUI::GetCurDialogName();
    if (!m_complaints.insert(place + ": " + about).second) return;
    Picture(about);
}

void StrangerTest::GiveUp(const std::string& why)
{
    Complain("stuck: " + why);
    throw Stuck();
}

void StrangerTest::Picture(std::string name)
{
    std::ranges::replace(name, '/', ' ');
    if (const char* folder = std::getenv("KELMOR_PICTURES")) Screen::Save(fmt::format("{}/{}.png", folder, name));
}

const std::set<std::string>& StrangerTest::Complaints()
{
    for (const LogEntry& entry : log)
        if (entry.kind >= LogKind::Warning && !IsMissingClip(entry.text) && !IsCorrected(entry.text) && !IsRepeated(entry.text))
            m_complaints.insert("log: " + entry.text);
    log.clear();
    return m_complaints;
}

// ---- touches

void StrangerTest::Touch(Vec2 place, const std::string& what, double seconds)
{
    LookAt(place);
    const std::string before = Face();
    const auto isAnswered = [&] { return Face() != before || IsToldSomething(); };
    Input::Press(0, place);
    bool answers = Wait("an answer", isAnswered, std::min(seconds, kPatience));
    if (seconds > 0) Run(seconds);
    Input::Release(0);
    answers = answers || Wait("an answer", isAnswered, kPatience);
    if (!answers && !IsInterrupted()) Complain("nothing answers a tap on " + what);
    Run(0.4);
}

// The button with this name, if there is only one.
static const UIButton* FindButton(const std::string& name)
{
    const UIButton* found = nullptr;
    for (const UIView::Shown& shown : UIView::All())
        if (const auto* button = dynamic_cast<const UIButton*>(shown.widget); button && button->GetObject().Name() == name)
            if (std::exchange(found, button)) return nullptr;
    return found;
}

bool StrangerTest::Take(const std::string& button)
{
    if (!CanPress(button)) return false;
    if (const UIButton* one = FindButton(button)) {
        if (!one->IsClickable()) return false; // it is grey
        const auto* tab = dynamic_cast<const UIToggle*>(one);
        if (tab && tab->Group() != 0 && tab->IsOn()) return true; // open already
    }
    const std::string before = Face();
    if (const auto isPressed = PlayTest::Press(button); !isPressed) {
        EXPECT_FALSE(CanPress(button)) << isPressed.message(); // else it has gone while the finger waited
        return false;
    }
    if (!Wait("an answer", [&] { return Face() != before || IsToldSomething(); }, kPatience) && !IsInterrupted())
        Complain("nothing answers " + button);
    Run(0.4);
    return true;
}

bool StrangerTest::HearOut()
{
    if (!GameUI::IsAnyDialogOpened()) return FollowLesson(); // a lesson has started
    if (GameUI::IsIdle()) Look();
    if (CanPress("buttonNo")) static_cast<void>(PlayTest::Press("buttonNo")); // declines to go elsewhere
    TapOnlyButton();
    return true;
}

bool StrangerTest::IsInterrupted()
{
    const std::string& dialog = GameUI::GetCurDialogName();
    return dialog == "CityNotice" || dialog == "Prompt";
}

void StrangerTest::Come(const std::string& screen)
{
    const auto isThere = [&] {
        return !HearOut() && GameUI::CurrentScreen() == screen && GameUI::IsIdle() && LevelMgr::Instance().IsFinished();
    };
    do {
        if (!Wait(screen.c_str(), isThere, 30)) GiveUp("no way to " + screen);
        Run(0.5);
    } while (IsInterrupted()); // by the next notice
    Look();
}

const UIView::Shown* StrangerTest::Plate(const std::string& building)
{
    for (const UIView::Shown& shown : UIView::All())
        if (const auto* label = dynamic_cast<UILabel*>(shown.widget); label && label->GetText() == building) return &shown;
    return nullptr;
}

// The city is larger than the screen.
const UIView::Shown* StrangerTest::LookFor(const std::string& building)
{
    const auto isInView = [&] {
        const UIView::Shown* plate = Plate(building);
        const Vec2 place = plate ? plate->root->ToScreen(UIView::VisibleBox(*plate->widget).Center()) : Vec2(0);
        return place.x > 250 && place.x < 1670 && place.y > 200 && place.y < 800;
    };
    constexpr Vec2 kMiddle(960, 560);
    constexpr Vec2 kUp(0, -400), kDown(0, 400), kLeft(500, 0), kRight(-500, 0); // the directions, once around
    for (const Vec2 by : {Vec2(0), kDown, kDown, kLeft, kLeft, kLeft, kUp, kUp, kUp, kUp, kRight, kRight, kRight, kRight,
                          kRight, kDown, kDown, kDown, kDown}) {
        if (by != Vec2(0)) Swipe(kMiddle, kMiddle + by), Run(0.7);
        if (isInView()) break;
    }
    return Plate(building);
}

bool StrangerTest::TouchBuilding(const std::string& name)
{
    const UIView::Shown* plate = LookFor(name);
    if (plate) Touch(plate->root->ToScreen(UIView::VisibleBox(*plate->widget).Center()), name);
    return plate;
}

void StrangerTest::Visit(const std::string& building, const std::string& screen)
{
    const std::string before = GameUI::CurrentScreen();
    const auto isOnTheWay = [&] { return GameUI::CurrentScreen() != before; };
    for (int taps = 0; taps < 3 && !isOnTheWay(); ++taps) { // a merchant may be announced in the very moment
        if (!Wait("a free view", [this] { return !HearOut(); }, kNotices)) break;
        Run(0.5);
        if (!TouchBuilding(building)) GiveUp("no " + building);
        if (Wait(screen.c_str(), isOnTheWay, 3)) break;
    }
    Come(screen);
}

void StrangerTest::Go(const std::string& button, const std::string& screen)
{
    Run(0.5);
    const std::string before = GameUI::CurrentScreen();
    const auto isFree = [&] { return !HearOut() && CanPress(button); };
    const auto isOnTheWay = [&] {
        HearOut();
        return GameUI::CurrentScreen() != before;
    };
    for (int taps = 0; taps < 3 && !isOnTheWay(); ++taps) { // a message that appears at this moment would get the tap
        if (!Wait(button.c_str(), isFree, kNotices)) GiveUp("no " + button);
        static_cast<void>(PlayTest::Press(button));
        if (Wait(screen.c_str(), isOnTheWay, 3)) break;
    }
    Come(screen);
}

} // namespace kelmor
