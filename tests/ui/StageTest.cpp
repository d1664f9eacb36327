#include "app/Features.h"
#include "assets/AnimatorProxy.h"
#include "assets/LooseBundles.h"
#include "assets/ModelSlot.h"
#include "config/SheetSource.h"
#include "engine/Puppet.h"
#include "engine/ui/UIRoot.h"
#include "support/EngineTest.h"
#include "ui/Press.h"
#include "ui/UIThingCell.h"
#include "ui/stage/UI3DHeroGroup.h"
#include "ui/stage/UI3DIcon.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{
namespace
{

constexpr const char* kHeroes[]{"RIG_HC101_Harl",  "RIG_HC101_Maren", "RIG_HC101_Tilo", "RIG_HC101_Jorun",
                                "RIG_HC101_Runa",  "RIG_HC101_Wenna", "RIG_HC101_Osk",  "RIG_HC101_Borek",
                                "RIG_HC101_Gisla", "RIG_HC101_Vigga", "RIG_HC101_Sael", "RIG_HC101_Torge"};

struct StageTest : EngineTest
{
    StageTest() : view(Object::Make("view", &Object::Make("UI Root").Add<UIRoot>().GetObject()).Add<UIStage>())
    {
        TheGame();
        SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
        UseLooseBundles(SourceFolder("data/bundles"));
        view.viewer = "HeroViewer";
    }
    ~StageTest() override { SetSheetSource(nullptr); }
    LoadType Shown() const { return view.Model() ? view.Model()->Get<CharacterDef>()->loadType : LoadType::Invalid; }
    [[nodiscard]] testing::AssertionResult Arrives()
    {
        return Wait("him", [&] { return !view.IsLoading() && !view.IsBursting(); });
    }
    UIStage& view;
};

TEST_F(StageTest, WhoeverIsCalledBreaksOutOfHisStatueAndGreets)
{
    view.Show({.name = kHeroes[0], .as = LoadType::Statue, .greets = true});
    ASSERT_TRUE(Arrives());
    view.Show({.name = kHeroes[0], .greets = true});
    EXPECT_TRUE(view.IsBursting());
    EXPECT_EQ(Shown(), LoadType::Statue) << "he isn't there yet";
    EXPECT_EQ(AnimatorProxy(*view.Model()).Speed(), 0) << "stone doesn't breathe";
    ASSERT_TRUE(Arrives());
    EXPECT_EQ(Shown(), LoadType::Viewer);
    EXPECT_EQ(AnimatorProxy(*view.Model()).Speed(), 1);
    const auto greets = [&] { return AnimatorProxy(*view.Model()).IsState("EmoteSummoned"); };
    Run(0.9);
    EXPECT_FALSE(greets());
    Run(0.2);
    EXPECT_TRUE(greets());

    // If the animation is interrupted, the hero is still shown as alive.
    view.Show({.name = kHeroes[1], .as = LoadType::Statue});
    ASSERT_TRUE(Arrives());
    view.Show({.name = kHeroes[1]});
    Run(0.2);
    view.GetObject().SetActive(false);
    Run(0.2);
    view.GetObject().SetActive(true);
    ASSERT_TRUE(Arrives());
    EXPECT_EQ(Shown(), LoadType::Viewer);
}

TEST_F(StageTest, WhoCheersTwiceStandsStillThen)
{
    view.Show({.name = kHeroes[0], .left = "RIG_INF_Pikeman"});
    ASSERT_TRUE(Arrives());
    const Ref<ModelSlot> beside = Object::Find("left")->Get<ModelSlot>();
    ASSERT_TRUE(Wait("his soldier", [&] { return beside->Model() != nullptr; }));
    for (int i = 0; i < 2; ++i) {
        view.Cheer();
        Run(0.5);
        EXPECT_TRUE(AnimatorProxy(*view.Model()).IsState("Victory"));
        EXPECT_TRUE(AnimatorProxy(*beside->Model()).IsState("Victory"));
    }
    Run(4);
    EXPECT_FALSE(AnimatorProxy(*view.Model()).IsState("Victory"));
    EXPECT_TRUE(AnimatorProxy(*beside->Model()).IsState("Idle"));
}

TEST_F(StageTest, AStatueOfNobodyWhoLivesEndsAllTheSame)
{
    view.Show({.name = kHeroes[0], .as = LoadType::Statue});
    ASSERT_TRUE(Arrives());
    view.Show({.name = kHeroes[0]});
    view.Show({.name = "RIG_HC101_Nobody"}); // another model is requested meanwhile
    ASSERT_TRUE(Arrives());
    EXPECT_FALSE(view.Model());
    view.Show({.name = kHeroes[2]});
    ASSERT_TRUE(Arrives());
    EXPECT_TRUE(view.Model());
}

TEST_F(StageTest, FiftyStatuesLeaveNothingBehind)
{
    const auto left = [&] {
        view.GetObject().SetActive(false);
        Run(2);
        CharacterDef::TryUnload();
        CharacterDef::ClearCache();
        Frame();
        return Object::Count();
    };
    const auto look = [&](int count) {
        view.GetObject().SetActive(true);
        for (int i = 0; i < count; ++i) {
            const char* hero = kHeroes[i % std::size(kHeroes)];
            view.Show({.name = hero, .as = LoadType::Statue, .left = "RIG_INF_Footman", .right = "RIG_INF_Footman"});
            Run(i % 3 * 0.05);                         // some never arrive
            if (i % 5 == 0) view.Show({.name = hero}); // called
            Run(i % 4 * 0.2);
        }
    };
    look(6);
    const std::size_t before = left();
    look(50);
    EXPECT_EQ(left(), before);
}

TEST_F(StageTest, WhoStoodOnAStageIsThereAtOnceForTheNextWhoWantsHim)
{
    std::vector<Stage*> all;
    const std::string viewer = "HeroIconPortraitViewer";
    while (Stage* stage = Stages::Borrow(viewer, kHeroes[all.size() % std::size(kHeroes)])) {
        stage->Show({.name = kHeroes[all.size() % std::size(kHeroes)]});
        all.push_back(stage);
    }
    EXPECT_EQ(all.size(), 15u);
    ASSERT_TRUE(Wait("all", [&] { return std::ranges::none_of(all, &Stage::IsLoading); }));
    for (const int one : {3, 7, 5}) Stages::Return(*all[static_cast<std::size_t>(one)]);
    Stage* same = Stages::Borrow(viewer, kHeroes[7]);
    EXPECT_EQ(same, all[7]);
    EXPECT_TRUE(same->Model());
    EXPECT_EQ(Stages::Borrow(viewer, "RIG_MC001_Wolf"), all[3]) << "the one that was left longest ago";
    EXPECT_FALSE(all[3]->Model());
    CharacterDef::TryUnload(); // memory runs low
    EXPECT_FALSE(all[5]->Model());
    EXPECT_TRUE(all[7]->Model());
}

// A wide weapon keeps the camera away from a narrow picture.
TEST_F(StageTest, AModelFillsThePictureOfEachUserOfItsStage)
{
    const auto distance = [this](Vec2 size, float scale) {
        view.GetObject().SetActive(false);
        view.SetSize(size);
        view.Show({.name = "RIG_HC101_Tilo", .scale = scale});
        view.GetObject().SetActive(true);
        EXPECT_TRUE(Arrives());
        return glm::length(view.Model()->GetAbove<Stage>()->Eye().GetObject().LocalPosition());
    };
    const float wide = distance({400, 400}, 1);
    EXPECT_GT(distance({100, 400}, 1), wide * 1.5f);
    EXPECT_NEAR(distance({400, 400}, 1), wide, wide * 0.02f);
    EXPECT_GT(distance({400, 400}, 2), wide * 1.5f);
    EXPECT_NEAR(distance({400, 400}, 1), wide, wide * 0.02f);
    view.SetSize({100, 400}); // while it is shown
    EXPECT_GT(glm::length(view.Model()->GetAbove<Stage>()->Eye().GetObject().LocalPosition()), wide * 1.5f);
}

// As in the hall of fame, where the host holds a hammer towards the camera, and on the season's page, where the hero greets.
TEST_F(StageTest, NoWeaponIsCutOffAtTheSides)
{
    view.viewer = "HeroPreviewer";
    const struct
    {
        StageWish wish;
        Vec2 size;
        int frames;
    } cases[]{{{.name = "RIG_HC101_Borek"}, {500, 800}, 1},
              {{.name = "RIG_HC101_Tilo", .greets = true, .turned = -30}, {800, 640}, 240}};
    for (const auto& one : cases) {
        view.SetSize(one.size);
        view.Show(one.wish);
        ASSERT_TRUE(Arrives());
        const Camera& eye = view.Model()->GetAbove<Stage>()->Eye();
        float farthest = 0; // from the middle; 0.5 is the picture's edge
        for (int frame = 0; frame < one.frames; ++frame) {
            Frame();
            if (frame % 6 > 0) continue;
            for (const Puppet* body : view.Model()->GetAllBelow<Puppet>()) {
                std::vector<Matrix> places;
                PlaceParts(*body->Shape(), body->Poses(), body->GetObject().ToWorld(), places);
                for (const PuppetShape::Face& face : body->Shape()->faces)
                    for (std::size_t i = 0; i < static_cast<std::size_t>(face.count); ++i) {
                        const Vec3 point(places[static_cast<std::size_t>(face.part)] * Vec4(face.corners[i], 1));
                        farthest = std::max(farthest, std::abs(eye.WorldToViewport(point).x - 0.5f));
                    }
            }
        }
        EXPECT_LE(farthest, 0.5f) << one.wish.name;
    }
}

// The card was closed while its model was still loading, and is opened again.
TEST_F(StageTest, APortraitShowsTheFaceThoughItsModelArrivedUnseen)
{
    auto& card = Object::Make("card", view.GetObject().Parent()).Add<UIWidget>();
    card.SetSize({170, 170});
    card.GetObject().Add<UI3DIcon>().SetModel(kHeroes[4], {});
    const auto stages = Object::FindAll<Stage>();
    const auto own = std::ranges::find_if(stages, [](const Stage* stage) { return stage->Wish().name == kHeroes[4]; });
    ASSERT_NE(own, stages.end());
    card.GetObject().SetActive(false);
    ASSERT_TRUE(Wait("the model", [&] { return (*own)->Model(); }));
    card.GetObject().SetActive(true);
    Frame();
    EXPECT_TRUE((*own)->Eye().isOrthographic);
}

TEST_F(StageTest, OnlyWhatHappensOnAStageDrawsItAnew)
{
    Stage& stage = *Stages::Borrow("", kHeroes[0]);
    int drawn = 0;
    stage.Picture(Vec2(200))->OnChanged().Add(view, [&drawn] { ++drawn; });
    stage.SetMoving(false);
    stage.Show({.name = kHeroes[0]});
    ASSERT_TRUE(Wait("him", [&] { return stage.Model(); }));
    Run(0.1);
    drawn = 0;
    const Ref<Object> walker = CharacterDef::Load(kHeroes[1], LoadType::City);
    for (int i = 0; i < 20; ++i) {
        walker->SetLocalPosition({static_cast<float>(i), 0, 0});
        Frame();
    }
    EXPECT_EQ(drawn, 0);
    stage.Turn(10);
    Frame();
    EXPECT_EQ(drawn, 1);
}

// The same model serves both sides, one after the other.
TEST_F(StageTest, NobodyKeepsTheColoursOfTheOtherSide)
{
    auto& slot = Object::Make("slot").Add<ModelSlot>();
    const auto shows = [&](const Color& side) {
        slot.Show({.model = kHeroes[0], .side = side});
        if (!Wait("him", [&] { return !slot.IsLoading(); })) return false;
        const Renderer* body = slot.Model()->GetBelow<Renderer>();
        const Color worn = body->Overrides().GetColor(MaterialKey("_Dye"));
        slot.Clear();
        return worn == side;
    };
    EXPECT_TRUE(shows(CharacterDef::ENEMY_TROOP_COLOR));
    EXPECT_TRUE(shows(CharacterDef::PLAYER_TROOP_COLOR));
}

// Scenes overlap while one follows the other.
TEST_F(StageTest, TheAirComesBackInWhateverOrderScenesEnd)
{
    const SceneLook before = SceneLook::Current();
    auto& city = Object::Make("city").Add<Atmosphere>();
    auto& cellar = Object::Make("cellar").Add<Atmosphere>();
    city.SetEnabled(false);
    cellar.SetEnabled(false);
    cellar.ambient = kBlack;
    cellar.SetEnabled(true);
    city.SetEnabled(true);
    cellar.SetEnabled(false);
    EXPECT_EQ(SceneLook::Current().ambient, city.ambient);
    city.SetEnabled(false);
    EXPECT_EQ(SceneLook::Current().ambient, before.ambient);
}

TEST_F(StageTest, ATeamShowsAllWhoExist)
{
    auto& group = Object::Make("group", view.GetObject().Parent()).Add<UI3DHeroGroup>();
    std::vector<UI3DHeroGroup::HeroInfo> team;
    for (int i = 0; i < 7; ++i)
        team.push_back({.model = i == 2 ? "RIG_HC101_Nobody" : kHeroes[i], .row = i % 5, .column = i / 5});
    group.SetModel(team);
    EXPECT_EQ(group.Alpha(), 0);
    ASSERT_TRUE(Wait("the team", [&] { return group.Alpha() == 1; }));
    EXPECT_EQ(group.Count(), 5);
}

TEST_F(StageTest, TheToolTipFollowsTheFingerFromHeroToHero)
{
    auto& group = Object::Make("group", view.GetObject().Parent()).Add<UI3DHeroGroup>();
    group.SetSize({800, 600});
    group.SetTouchable(true);
    std::vector<int> told;
    group.GetObject().Add<UITipTrigger>().Set([&] {
        told.push_back(group.HeroAt(UITouch::Current()->position));
        return Tip(UIResTipsInfo{"HERO/LOOKS"});
    });
    group.SetModel({{.model = kHeroes[0], .row = 0}, {.model = kHeroes[1], .row = 1}});
    ASSERT_TRUE(Wait("the team", [&] { return group.Alpha() == 1; }));

    const Vec2 middle = UIRoot::Above(group.GetObject())->ToScreen({0, 0});
    std::map<int, Vec2> places;
    for (float x = -400; x < 400; x += 10) places[group.HeroAt(middle + Vec2(x, 0))] = middle + Vec2(x, 0);
    ASSERT_TRUE(places.contains(0) && places.contains(1));
    UITouch::Down(0, places[0]);
    for (int step = 1; step <= 10; ++step) {
        UITouch::Move(0, glm::mix(places[0], places[1], static_cast<float>(step) / 10));
        Frame();
    }
    UITouch::Up(0);
    EXPECT_EQ(told.front(), 0);
    EXPECT_EQ(told.back(), 1);
}

TEST_F(StageTest, ALargeModelAnswersFromHeadToFoot)
{
    auto& group = Object::Make("group", view.GetObject().Parent()).Add<UI3DHeroGroup>();
    group.SetSize({800, 600});
    group.SetModel({{.model = "RIG_MC001_GlassGiant"}});
    ASSERT_TRUE(Wait("the giant", [&] { return group.Alpha() == 1; }));
    const UIRoot* root = UIRoot::Above(group.GetObject());
    for (const float height : {-200.0f, 0.0f, 200.0f}) EXPECT_EQ(group.HeroAt(root->ToScreen({0, height})), 0) << height;
    EXPECT_EQ(group.HeroAt(root->ToScreen({390, 0})), -1);
}

} // namespace
} // namespace kelmor
