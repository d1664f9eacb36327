#include "engine/Screen.h"
#include "engine/draw/Picture.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "support/EngineTest.h"

#include <cstdlib>

namespace kelmor
{
namespace
{

struct Mail
{
    std::string id, subject;
    int lines = 1;
    const std::string& Key() const { return id; }
};

class MailRow : public Component
{
    COMPONENT(MailRow)
    Ref<UISprite> icon;
    Ref<UILabel> subject, content;
    Ref<UIButton> buttonRead;
    bool Show(const Mail& mail)
    {
        ++shown;
        key = mail.id;
        subject->SetText(mail.subject);
        icon->SetName("icon_item_" + mail.id);
        std::string text;
        for (int i = 0; i < mail.lines; ++i) text += (i ? "\n" : "") + std::string("Line");
        content->SetText(text);
        return mail.lines > 0;
    }
    std::string key;
    int shown = 0;
};
void MailRow::Describe(Type<Self>& type) { type.Parts<&Self::icon, &Self::subject, &Self::content, &Self::buttonRead>(); }

// Cards side by side, of two kinds.
struct Card
{
    std::string name;
    bool isLarge = false;
    const std::string& Key() const { return name; }
};
class SmallCard : public UIWidget
{
    PLAIN_COMPONENT(SmallCard)
    SmallCard() { SetSize({300, 200}); }
    static const TypeInfo& CellFor(const Card& card);
    virtual bool Show(const Card& card)
    {
        name = card.name;
        return true;
    }
    void SetChosen(bool is) { isChosen = is; }
    std::string name;
    bool isChosen = false;
};
class LargeCard : public SmallCard
{
    PLAIN_COMPONENT(LargeCard)
    LargeCard() { SetSize({500, 200}); }
};
const TypeInfo& SmallCard::CellFor(const Card& card) { return card.isLarge ? TypeOf<LargeCard>() : TypeOf<SmallCard>(); }

class MailScreen : public Component
{
    COMPONENT(MailScreen)
    Ref<UILabel> title;
    Rows<MailRow> mails;
};
void MailScreen::Describe(Type<Self>& type) { type.Parts<&Self::title, &Self::mails>(); }

class RowsTest : public EngineTest
{
protected:
    RowsTest()
    {
        root = &Object::Make("root");
        root->SetLayer(LayerNumber("UI"));
        root->Add<UIRoot>();
        Object* made = MakeUI("", TypeOf<MailScreen>(), *root, UIForm::Screen);
        made->SetActive(true);
        screen = made->Get<MailScreen>();
        screen->title->SetText("Mail");
    }
    static std::vector<Mail> Mails(int count)
    {
        std::vector<Mail> mails;
        for (int i = 0; i < count; ++i) mails.push_back({std::to_string(i), "Letter " + std::to_string(i), 1});
        return mails;
    }
    Object* root;
    MailScreen* screen;
};

TEST_F(RowsTest, TheLastLineIsFilledFromTheStart)
{
    auto& cards = Object::Make("cards", root).Add<UIRows<SmallCard>>();
    cards.perLine = 4;
    cards.SetRoom({1400, 600});
    cards.Show({{"a"}, {"b"}, {"c"}, {"d"}, {"e"}}, {.fillLine = true});
    Frame();
    EXPECT_EQ(cards.Count(), 8u);
    EXPECT_NE(cards.Cell(7), nullptr);
}

TEST_F(RowsTest, AThousandRowsLiveOnAFewCells)
{
    std::vector<Mail> mails = Mails(1000);
    mails[1].lines = 4;
    mails[2].lines = 0; // leaves itself out
    screen->mails.Show(mails);
    Frame();
    EXPECT_LT(screen->mails->Cells(), 16u);
    const auto top = [&](int index) {
        const Object& object = screen->mails->Cell(index)->GetObject();
        return object.LocalPosition().y + object.Get<UIArrangement>()->Size().y / 2;
    };
    const float row = top(0) - top(1);
    EXPECT_GT(top(1) - top(3), row + 60); // the higher one pushes, the missing one takes no room
    EXPECT_FALSE(screen->mails->Cell(2)->GetObject().IsActive());
    if (const char* folder = std::getenv("KELMOR_PICTURES")) {
        Picture picture(1920, 1080);
        Screen::Draw(picture);
        picture.Save(std::filesystem::path(folder) / "rows.png");
    }

    screen->mails->ScrollTo(700);
    Frame();
    ASSERT_NE(screen->mails->Cell(700), nullptr);
    EXPECT_EQ(screen->mails->Cell(700)->key, "700");
    EXPECT_EQ(screen->mails->Cell(0), nullptr);
    EXPECT_LT(screen->mails->Cells(), 18u);
}

TEST_F(RowsTest, AListThatGetsShorterStaysInItsFrame)
{
    screen->mails.Show(Mails(60));
    Frame();
    screen->mails->ScrollTo(59);
    Frame();
    ASSERT_NE(screen->mails->Cell(59), nullptr);
    for (const int count : {3, 1}) {
        screen->mails.Show(Mails(count), {.keepPlace = true});
        Frame();
        EXPECT_NE(screen->mails->Cell(count - 1), nullptr) << count;
        EXPECT_FALSE(screen->mails->Restrict(true)) << count;
    }
}

TEST_F(RowsTest, TheEndOfAListIsStillThereAfterItGotWider)
{
    auto& cards = Object::Make("cards", root).Add<UIRows<SmallCard>>();
    cards.SetRoom({1000, 600});
    cards.Show(std::vector<Card>(60, Card{"card"}));
    Frame();
    cards.ScrollTo(59);
    Frame();
    ASSERT_NE(cards.Cell(59), nullptr);
    cards.SetRoom({1900, 600}); // with twice as many cards in a line, the list is half as long
    Frame();
    EXPECT_NE(cards.Cell(59), nullptr);
}

TEST_F(RowsTest, ANewListScrollsToItsRow)
{
    screen->mails.Show(Mails(60));
    screen->mails->ScrollTo(40);
    Frame();
    ASSERT_NE(screen->mails->Cell(40), nullptr);
    EXPECT_EQ(screen->mails->Cell(0), nullptr);
    screen->mails.Show(Mails(60));
    Frame();
    EXPECT_NE(screen->mails->Cell(0), nullptr);
}

TEST_F(RowsTest, RowsThatAreReadStayWhereTheyAre)
{
    const RowsOptions held{.keepPlace = true, .keepRows = true};
    std::vector<Mail> mails = Mails(60);
    for (std::size_t i = 0; i < mails.size(); ++i) mails[i].lines = 1 + static_cast<int>(i) % 4;
    const auto place = [&](const std::string& key) {
        for (const MailRow* row : Object::FindAll<MailRow>())
            if (row->key == key) return row->GetObject().LocalPosition().y + screen->mails->GetObject().LocalPosition().y;
        return -10'000.0f;
    };
    const auto add = [&](const char* key) {
        mails.insert(mails.begin(), {key, "New", 3});
        screen->mails.Show(mails, held);
        Frame();
    };
    screen->mails.Show(mails, held);
    Frame();
    add("at the top");
    EXPECT_NE(screen->mails->Cell(0), nullptr) << "the latest is shown at once";

    screen->mails->ScrollTo(30);
    Frame();
    screen->mails->ScrollBy({0, 20});
    Frame();
    const float before = place("31");
    add("above");
    EXPECT_NEAR(place("31"), before, 1);
    for (int step = 1; step <= 30; ++step) { // rows of other heights come from above
        screen->mails->ScrollBy({0, -10});
        Frame();
        EXPECT_NEAR(place("31"), before - static_cast<float>(10 * step), 1) << step;
    }
}

TEST_F(RowsTest, ARecordKeepsItsCell)
{
    screen->mails.Show(Mails(5));
    Frame();
    MailRow* second = screen->mails->Cell(1);
    std::vector<Mail> mails = Mails(5);
    std::swap(mails[1], mails[3]);
    screen->mails.Show(mails, {.fillTo = 6, .keepPlace = true});
    Frame();
    EXPECT_EQ(screen->mails->Cell(3), second);
    EXPECT_EQ(screen->mails->Count(), 6u);
    screen->mails.Show({});
    Frame();
    EXPECT_EQ(screen->mails->Cell(0), nullptr);
}

TEST_F(RowsTest, CardsOfTwoKindsStandSideBySide)
{
    auto& cards = Object::Make("cards", root).Add<UIRows<SmallCard>>();
    cards.movement = UIScrollView::Movement::Horizontal;
    cards.gap = 0;
    cards.snaps = true;
    cards.SetRoom({900, 220});
    std::vector<Card> records;
    for (int i = 0; i < 100; ++i) records.push_back({"card" + std::to_string(i), i % 10 == 2});
    cards.Choose("card2");
    cards.Show(records);
    Frame();
    Frame();
    EXPECT_LT(cards.Cells(), 6u);
    ASSERT_NE(cards.Cell(2), nullptr);
    EXPECT_NE(dynamic_cast<LargeCard*>(cards.Cell(2)), nullptr);
    EXPECT_TRUE(cards.Cell(2)->isChosen);
    EXPECT_FALSE(cards.Cell(1)->isChosen);
    EXPECT_EQ(Vec2(cards.Cell(2)->GetObject().LocalPosition()), Vec2(850, 0));

    cards.SetRoom({900, 30}); // lower than any of them
    Frame();
    EXPECT_EQ(Vec2(cards.Cell(1)->GetObject().LocalPosition()), Vec2(450, 0));

    cards.ScrollTo(50);
    Frame();
    EXPECT_EQ(cards.Cell(50)->name, "card50");
    cards.Choose("card51");
    EXPECT_TRUE(cards.Cell(51)->isChosen);

    static int s_centered;
    s_centered = -1;
    cards.onCentered.Add([](int index) { s_centered = index; });
    cards.ScrollBy({-130, 0});
    Frame();
    cards.onDragEnd();
    Run(1.5);
    EXPECT_EQ(s_centered, 51);
    const Box seen = cards.Frame().FinalClip();
    EXPECT_NEAR(cards.Cell(51)->GetObject().LocalPosition().x, seen.Center().x, 1);
}

} // namespace
} // namespace kelmor
