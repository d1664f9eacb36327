#include "config/ConfigCache.h"
#include "config/SheetSource.h"
#include "core/TipMgr.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "platform/Trace.h"
#include "support/ScreensTest.h"
#include "ui/GameScreenLoading.h"

#include <fstream>
#include <set>

namespace kelmor
{
namespace
{

class Work : public Component, public ITask
{
    PLAIN_COMPONENT(Work)
    bool TaskHasProgress() const override { return hasProgress; }
    float TaskProgress() const override { return progress; }
    std::string TaskDescription() const override { return "Digging"; }
    bool hasProgress = true;
    float progress = 0.5f;
};

class LoadingTest : public ScreensTest
{
protected:
    LoadingTest()
    {
        SetSheetSource(std::make_shared<FolderSheets>(GameFolder() + "/sheets"));
        work = &Object::Make("work").Add<Work>();
    }
    void Show(const char* layout, bool army = false, const char* context = "")
    {
        GameUI::SwitchScreen("Loading", false, std::make_shared<UIScreenLoadingPassby>(*work, layout, army), context);
        Frame();
    }
    UILoadingScreenLayout& Layout() const { return *root->GetObject().GetBelow<GameScreenLoading>()->Layout(); }
    Work* work;
};

TEST_F(LoadingTest, EveryLayoutShowsATipAndAPicture)
{
    for (const char* name : {"TitleScreen", "normal", "BeforeEpicBattle", "AfterIntro", "AfterEpicBattle", "After2ndCut"}) {
        Show(name);
        EXPECT_EQ(Layout().GetObject().Name(), name);
        EXPECT_GT(Layout().labelTip->GetText().size(), 10u) << name;
        EXPECT_FALSE(Layout().labelTip->GetText().starts_with('<')) << name;
        EXPECT_FALSE(Layout().image->Name().empty()) << name;
        EXPECT_EQ(Layout().labelDescription->GetText(), "Digging");
    }
    EXPECT_EQ(Count(LogKind::Error), 0);
    log.clear();
    Show("nowhere");
    EXPECT_EQ(Count(LogKind::Error), 1);
    EXPECT_EQ(Layout().GetObject().Name(), "After2ndCut"); // stays
}

TEST_F(LoadingTest, EachPlaceHasAnotherPicture)
{
    Show("normal");
    UILoadingScreenLayout& layout = Layout();
    for (int i = 0; i < 3; ++i) layout.images.emplace_back(Object::Make("more", &layout.GetObject()).Add<UISprite>());
    layout.background = layout.images.back();
    layout.GetObject().SetActive(false);
    layout.GetObject().SetActive(true);
    std::set<std::string> names{layout.image->Name()};
    for (const Ref<UISprite>& picture : layout.images) names.insert(picture->Name());
    EXPECT_EQ(names.size(), 4u);
    EXPECT_EQ(layout.background->Tint(), TipMgr::ImageInfo().backgroundColor);
}

TEST_F(LoadingTest, TheSameWorkKeepsItsTip)
{
    Show("normal");
    const std::string tip = Layout().labelTip->GetText();
    for (int i = 0; i < 5; ++i) Show("normal", true);
    EXPECT_EQ(Layout().labelTip->GetText(), tip);
    EXPECT_TRUE(Layout().armyObj->IsActive());

    work->progress = 1;
    work->hasProgress = false;
    Frame();
    EXPECT_FALSE(Layout().progressBar->GetObject().IsActive());
    work->hasProgress = true;
    Frame();
    EXPECT_FALSE(Layout().progressBar->GetObject().IsActive()); // not again for what is done
    work->progress = 0.2f;
    Frame();
    EXPECT_TRUE(Layout().progressBar->GetObject().IsActive());
    work->GetObject().DestroyNow();
    Frame();
    EXPECT_EQ(Count(LogKind::Exception), 0);
}

TEST_F(LoadingTest, RecentTipsAreNotRepeated)
{
    const std::string sheets = folder.path + "/sheets";
    std::filesystem::create_directories(sheets);
    std::ofstream(sheets + "/Tip.csv") << "Group,LocTagText,Category,Random Weight\na,A,x,1\na,B,x,1\na,C,y,0\na,,x,9\n";
    std::ofstream(sheets + "/LoadingImage.csv") << "Group,Image,Color,Random Weight\na,first,no colour,2\na,second,112233,1\n";
    SetSheetSource(std::make_shared<FolderSheets>(sheets));
    TipMgr::Init();
    EXPECT_EQ(TipMgr::GetRandomTip("y"), "");
    std::string last;
    for (int i = 0; i < 40; ++i) {
        const std::string tip = TipMgr::GetRandomTip("x");
        EXPECT_NE(tip, last);
        last = tip;
    }
    EXPECT_LE(Split(Preferences::GetText("RecentTips"), ',').size(), 5u);
    EXPECT_EQ(TipMgr::GetImage(0)->backgroundColor, TipMgr::ImageInfo().backgroundColor); // the cell holds none
    EXPECT_EQ(TipMgr::GetImage(2)->image, "second");
    EXPECT_EQ(TipMgr::GetImage(3), nullptr);
    EXPECT_EQ(TipMgr::GetImage(-1), nullptr);
}

} // namespace
} // namespace kelmor
