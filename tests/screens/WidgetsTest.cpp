#include "assets/ResourceMgr.h"
#include "config/Session.h"
#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Markup.h"
#include "engine/ui/UIRows.h"
#include "proto/alliance.pb.h"
#include "proto/collection.pb.h"
#include "support/ScreensTest.h"
#include "ui/Notices.h"
#include "ui/UIThingCell.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{

using namespace UIUtility;

class WidgetsTest : public ScreensTest
{
protected:
    template <class T>
    T& Make(Vec2 place = Vec2(0))
    {
        Object& object = Object::Make("widget", &root->GetObject());
        object.SetLocalPosition(Vec3(place, 0));
        return object.Add<T>();
    }
    Vec2 On(const UIWidget& widget) const { return root->ToScreen(Vec2(widget.GetObject().LocalPosition())); }
    static void Hold(Vec2 place)
    {
        Input::Press(0, place);
        Frame();
    }
    static void Release()
    {
        Input::Release(0);
        Frame();
    }
};

TEST_F(WidgetsTest, NumbersReadShort)
{
    for (const auto& [value, text] : {std::pair{1234.0, "1.2K"},
                                      {1000.0, "1K"},
                                      {10001.0, "10K"},
                                      {15500.0, "15.5K"},
                                      {999.9, "999"},
                                      {99.96, "100"},
                                      {12.345, "12.3"},
                                      {5.5, "5.5"},
                                      {0.0, "0"},
                                      {-1500.0, "1.5K"},
                                      {1234567.0, "1.23M"},
                                      {3e9, "3000M"}})
        EXPECT_EQ(StatsFormat(value), text) << value;
    EXPECT_EQ(StatsFormat(1234567, true), "1.235M");
    EXPECT_EQ(StatsFormat(1234, true), "1.23K");
    EXPECT_EQ(NumFormat(10000), "10,000");
    EXPECT_EQ(NumFormat(10001), "10K");
    EXPECT_EQ(NumFormat(-50000), "-50,000");
    EXPECT_EQ(FormatValueString(12, UIValueType::Percentage), "12%");
    EXPECT_EQ(FormatValueString(12.0f, UIValueType::Seconds), "12.0");
    for (const auto& [text, value] : {std::pair{"1.5K", 1500.0}, {"2.5亿", 2.5e8}, {"1.5万", 15000.0}, {"x7y", 7.0}})
        EXPECT_EQ(ParseStats(text), value) << text;
    EXPECT_FALSE(ParseStats("none"));
}

TEST_F(WidgetsTest, ChineseCountsInTenThousands)
{
    SessionBase::DropAll();
    Localisation::Clear();
    Localisation::Add("Chinese", "CROWDIN_CODE = zh-cn");
    Localisation::SetLanguage("Chinese");
    EXPECT_EQ(StatsFormat(123456), "12.35万");
    EXPECT_EQ(StatsFormat(123456789), "1.23亿");
    EXPECT_EQ(StatsFormat(4321), "4321");
    SessionBase::DropAll();
}

TEST_F(WidgetsTest, TextsAreNeverCutWithinACharacter)
{
    EXPECT_EQ(LimitLength("abcdefgh", 5), "ab...");
    EXPECT_EQ(LimitLength("abcdefgh", 5, false), "abcde...");
    EXPECT_EQ(LimitLength("abcdefgh", 3), "abcdefgh");
    EXPECT_EQ(LimitLength("a😀😀😀", 5), "a..."); // half a face would remain
    EXPECT_EQ(LimitLength("北境之王", 4), "北境之王");
}

TEST_F(WidgetsTest, AMissingTextShowsItsKey)
{
    EXPECT_EQ(GetLocal("HERO/NAME"), "<HERO/NAME>");
    EXPECT_EQ(GetLocal(Text("RECHANGE_DESC", {"Gems"})), "You don't have enough: Gems. Get more?");
    EXPECT_EQ(GetAllianceTypeStr(proto::AT_OPEN), "Open to all");
    EXPECT_EQ(GetUnitTypeIcon(proto::CAVALRY, 3), "icon_player_cavalry_03");
    EXPECT_EQ(GetAutoChessRankTierIcon(6), "icon_acleague_diamond");
    EXPECT_EQ(GetAutoChessRankTierIcon(7), "icon_acleague_none");
}

TEST_F(WidgetsTest, EveryKindOfThingHasALook)
{
    struct Case
    {
        proto::GameThing thing;
        const char* id;
        UIItemType type;
        const char* key;
        const char* icon;
        int count = 5;
    };
    using namespace proto;
    for (const auto& [kind, id, type, key, icon, count] :
         {Case{GameGoldCurrency, "", UIItemType::Resource, "_GAMETHING/GOLD_GameGoldCurrency", "icon_resgoldcurrency"},
          {GameExp, "", UIItemType::EXP, "_GAMETHING/PLAYER_EXP_GameExp", "icon_exp"},
          {GameLoot, "Table", UIItemType::Item, "Table_LOOT/Table_GameLoot", "icon_quest_supplies"},
          {GameHeroStone, "", UIItemType::Stone, "_GAMETHING/UNKONW_HERO_STONE_GameHeroStone", "icon_quest_relics"},
          {GameDailyBoost, "", UIItemType::Item, "_GAMETHING/DAILY_BOOST_GameDailyBoost", "icon_daily_buff", 0},
          {GamePortraitFrame, "999", UIItemType::Item, "Frame_999_PLAYER_FRAME_NAME_GamePortraitFrame", ""},
          {GamePlayerBuff, "nothing", UIItemType::Item, "nothing_GAMETHING/UNKNOWN_GamePlayerBuff", ""},
          {GameEventPoint, "", UIItemType::Common, "_GAMETHING/EVENT_POINT_GameEventPoint", "icon_event_star"},
          {GameCashCurrency, "", UIItemType::Common, "_GAMETHING/CASH_GameCashCurrency", "icon_cash_coin"},
          {GameMonthlyPackage, "", UIItemType::Common, "_GAMETHING/MONTHLY_PACKAGE_GameMonthlyPackage", "icon_calendar"}}) {
        const Thing thing = ThingOf(kind, 5, id);
        EXPECT_EQ(thing.Key(), key);
        EXPECT_EQ(thing.icon, icon) << key;
        EXPECT_EQ(thing.itemType, type) << key;
        EXPECT_EQ(thing.count, count) << key;
    }
}

TEST_F(WidgetsTest, NamesOfPlayersColourNothing)
{
    const std::string name = "[FF0000]x[b]";
    EXPECT_EQ(StripMarkup(GetLocal(Text::Plain(name))), name);
    EXPECT_EQ(StripMarkup(GetLocal(Text("RECHANGE_DESC", {name}))), "You don't have enough: [FF0000]x[b]. Get more?");
    EXPECT_EQ(StripMarkup(GetLocal(Text::Ready(name))), "x");
}

TEST_F(WidgetsTest, AThingTellsHowManyThereAre)
{
    auto& cell = Make<UIThingCell>();
    for (const auto& [thing, amount] : {std::pair{Thing{.count = 1}, "1"},
                                        {{.count = 0}, ""},
                                        {{.count = 12'500}, "12.5K"},
                                        {{.count = 1, .itemType = UIItemType::Hero}, ""},
                                        {{.thing = proto::GamePlayerBuff, .count = 1}, ""},
                                        {{.count = 0, .context = "raid"}, "0"},
                                        {{.count = 120, .context = "mission"}, "???"}}) {
        cell.Show(thing);
        EXPECT_EQ(cell.Amount(), amount);
    }
}

TEST_F(WidgetsTest, AHeldThingExplainsItself)
{
    auto& cell = Make<UIThingCell>({300, 100});
    cell.Show(ThingOf(proto::GameFoodCurrency, 5));
    Frame();
    Hold(On(cell));
    ASSERT_NE(Tips::Shown(), nullptr);
    auto& tip = dynamic_cast<UIPopLootCommonPanel&>(*Tips::Shown());
    EXPECT_EQ(tip.labelTitle->GetText(), "Food");
    EXPECT_GT(tip.labelInfo->GetText().size(), 20u);
    Run(0.5);
    Release();
    EXPECT_EQ(Tips::Shown(), nullptr);

    Hold(On(cell));
    Release();
    Run(2.5);
    EXPECT_NE(Tips::Shown(), nullptr) << "a tap leaves time to read it";
    Hold(root->ToScreen(UIView::VisibleBox(*tip.item).Center())); // outside a tool-tip, it has one of its own
    Release();
    Run(4); // a long text stays longer
    EXPECT_EQ(Tips::Shown(), nullptr);

    Hold(On(cell));
    EXPECT_NE(Tips::Shown(), nullptr);
    GameUI::OpenDialog("MoreTips");
    EXPECT_EQ(Tips::Shown(), nullptr);
    GameUI::CloseDialog("MoreTips");
    Release();
    Run(0.5);

    Hold(On(cell));
    EXPECT_NE(Tips::Shown(), nullptr);
    cell.GetObject().DestroyNow();
    EXPECT_EQ(Tips::Shown(), nullptr); // closed together with its widget
    Release();
}

struct Chooser : Component
{
    COMPONENT(Chooser)
    void Choose(const Thing&) { ++chosen; }
    int chosen = 0;
};
void Chooser::Describe(Type<Self>& type) { type.On(OnItemClicked_, &Self::Choose); }

TEST_F(WidgetsTest, ATapThatUsesAThingDoesNotExplainIt)
{
    auto& chooser = Make<Chooser>();
    auto& cell = Object::Make("cell", &chooser.GetObject()).Add<UIThingCell>();
    cell.Show(ThingOf(proto::GameFoodCurrency, 5));
    Frame();
    Hold(root->ToScreen(Vec2(0)));
    EXPECT_EQ(Tips::Shown(), nullptr);
    Release();
    EXPECT_EQ(chooser.chosen, 1);
    EXPECT_EQ(Tips::Shown(), nullptr);
    Hold(root->ToScreen(Vec2(0)));
    Run(0.5);
    EXPECT_NE(Tips::Shown(), nullptr);
    Release();
    EXPECT_EQ(chooser.chosen, 1);
}

class Explained : public Component
{
    COMPONENT(Explained)
    Ref<UIButton> button;
    int taps = 0;

private:
    void Tap() { ++taps; }
    Tip Explain() { return UIResTipsInfo{Text::Plain("why")}; }
};
void Explained::Describe(Type<Self>& type)
{
    type.Button<&Self::button>(&Self::Tap);
    type.Part<&Self::button>(ShowsTip(&Self::Explain, 0.4));
}

TEST_F(WidgetsTest, ALongPressIsNoTap)
{
    auto& explained = Make<Explained>();
    Frame();
    const Vec2 place = root->ToScreen(Vec2(0));
    Hold(place);
    Release();
    EXPECT_EQ(explained.taps, 1);
    Hold(place);
    Run(0.5);
    EXPECT_NE(Tips::Shown(), nullptr);
    Release();
    EXPECT_EQ(explained.taps, 1);
    EXPECT_EQ(Tips::Shown(), nullptr);

    Clock::SetTimeScale(2); // as in a battle at double speed
    Hold(place);
    for (int i = 0; i < 15; ++i) Frame(); // a quarter of a second
    Release();
    EXPECT_EQ(explained.taps, 2);
}

int s_asked = 0;
bool s_hasNews = false;

TEST_F(WidgetsTest, AMarkIsAskedSeldomAndShowsForItsChildren)
{
    Notices notices;
    notices.Add("SampleMenu");
    notices.Add("SampleMail", [] { return ++s_asked, s_hasNews; }, "SampleMenu");
    auto& button = Make<UIButton>();
    ShowsNotice::On(button, "SampleMenu");
    const auto* mark = button.GetObject().GetBelow<UINotice>();
    Run(0.5);
    EXPECT_FALSE(mark->Shows());
    s_hasNews = true;
    Run(1);
    EXPECT_FALSE(mark->Shows());
    Notices::Touch("SampleMail");
    EXPECT_TRUE(mark->Shows());
    s_hasNews = false;
    Run(3.1);
    EXPECT_FALSE(mark->Shows());
    EXPECT_LE(s_asked, 4);
    button.GetObject().SetActive(false);
    s_asked = 0;
    Run(10);
    EXPECT_EQ(s_asked, 0);
}

TEST_F(WidgetsTest, APictureComesWhenItsBundleDoes)
{
    static std::set<std::string> s_arrived;
    s_arrived.clear();
    ResourceMgr::SetExternalLoader(
        [](std::string_view, std::string_view name, std::string_view) -> AssetPtr {
            if (!s_arrived.contains(std::string(name))) return nullptr;
            return std::make_shared<Asset>(Asset{std::string(name), "Texture2D", ".png", ""});
        },
        nullptr);
    auto& texture = Make<UITexture>();
    EXPECT_FALSE(SetTexture(texture, "early"));
    EXPECT_TRUE(texture.GetTexture()->IsEmblem());
    s_arrived = {"early", "other"};
    ResourceMgr::OnProgressChanged("icons");
    EXPECT_EQ(GetUITexture("early"), texture.GetTexture()); // not missing for ever

    EXPECT_FALSE(SetTexture(texture, "late"));
    EXPECT_TRUE(SetTexture(texture, "other"));
    s_arrived.insert("late");
    ResourceMgr::OnProgressChanged("icons");
    EXPECT_EQ(texture.GetTexture()->Name(), "other"); // the latest request counts
    ResourceMgr::SetExternalLoader(nullptr, nullptr);
    SessionBase::DropAll();
}

TEST_F(WidgetsTest, ASpriteShowsThePictureOfItsBundleOnceItIsThere)
{
    Picture red(8, 8);
    Canvas(red).Fill(Rect{0, 0, 8, 8}, Color{1, 0, 0, 1});
    ASSERT_TRUE(red.Save(folder.path + "/red.png"));
    static bool s_hasArrived;
    s_hasArrived = false;
    ResourceMgr::SetExternalLoader(
        [bytes = ReadFile(folder.path + "/red.png").value()](std::string_view, std::string_view name, std::string_view) {
            return s_hasArrived && name == "icon_red"
                       ? std::make_shared<Asset>(Asset{std::string(name), "Texture2D", ".png", bytes})
                       : nullptr;
        },
        nullptr);
    auto& sprite = Make<UISprite>();
    EXPECT_TRUE(SetImage(sprite, "icon_red")); // an emblem
    const auto isRed = [] {
        Frame();
        Picture screen(192, 108);
        Screen::Draw(screen);
        const Color middle = screen.At(96, 54);
        return middle.r > 0.95f && middle.g < 0.05f && middle.b < 0.05f;
    };
    EXPECT_FALSE(isRed());
    s_hasArrived = true;
    ResourceMgr::OnProgressChanged("icons");
    EXPECT_TRUE(isRed());
    ResourceMgr::SetExternalLoader(nullptr, nullptr);
    SessionBase::DropAll();
}

struct Line
{
    int number = 0;
};
class LineCell : public UIWidget
{
    PLAIN_COMPONENT(LineCell)
    LineCell() { SetSize({300, 100}); }
    bool Show(const Line& line)
    {
        shown.push_back(line.number);
        return true;
    }
    static inline std::vector<int> shown;
};

TEST_F(WidgetsTest, AListOfOneStaysAListOfOne)
{
    auto& rows = Make<UIRows<LineCell>>();
    rows.SetRoom({200, 400}); // narrower than a cell
    Frame();
    LineCell::shown.clear();
    rows.Show({{7}});
    Frame();
    for (int i = 0; i < 20; ++i) {
        rows.ScrollBy({0, 150});
        Frame();
    }
    EXPECT_EQ(std::set<int>(LineCell::shown.begin(), LineCell::shown.end()), std::set<int>{7});
    EXPECT_EQ(rows.Cells(), 1u);
    Run(1);
    EXPECT_NEAR(rows.Share().y, 0, 0.01);
    rows.Show(std::vector<Line>(10000));
    Frame();
    EXPECT_LT(rows.Cells(), 10u);
}

} // namespace
} // namespace kelmor
