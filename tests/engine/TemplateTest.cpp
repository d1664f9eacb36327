#include "engine/Template.h"
#include "SourceFolder.h"
#include "engine/Color.h"
#include "engine/Curve.h"
#include "engine/Files.h"
#include "engine/LayoutBuilder.h"
#include "engine/Localisation.h"
#include "engine/Resources.h"
#include "engine/Scenes.h"
#include "engine/ui/UIArrangement.h"
#include "engine/ui/UIPictures.h"
#include "support/EngineTest.h"

#include <filesystem>
#include <map>

namespace kelmor
{
namespace
{
std::vector<std::string> s_calls;

enum class Mood
{
    Calm,
    Angry
};

struct Music
{
    std::string clip;
    float fade = 0;
    Ref<Object> from;
    using Members = MemberList<&Music::clip, &Music::fade, &Music::from>;
};

struct INamed
{
    virtual ~INamed() = default;
};

class Lamp : public Component, public INamed
{
    COMPONENT(Lamp)
    int strength = 3;
    void Created() override { s_calls.push_back("lamp created"); }
};
void Lamp::Describe(Type<Self>& type) { type.Fields<&Self::strength>(); }

class House : public Component
{
    COMPONENT(House)
    Ref<Lamp> lamp, attic;
    std::string title;
    int rooms = 1;
    float height = 2.5f;
    bool isOpen = false;
    Mood mood = Mood::Calm;
    Vec3 door{0};
    Color paint;
    Curve smoke;
    Ref<Object> garden;
    Ref<INamed> named;
    std::vector<Ref<Object>> trees;
    std::vector<int> numbers;
    std::vector<Music> music;

    void FieldsSet() override { s_calls.push_back("fields set"); }
    void Created() override { s_calls.push_back("created with " + std::to_string(rooms)); }
    void Started() override { s_calls.push_back("started"); }
    Process WaitFor(SceneLoad load)
    {
        const bool found = co_await load;
        s_calls.push_back(found ? "loaded" : "not found");
    }
};
void House::Describe(Type<Self>& type)
{
    type.Parts<&Self::lamp, &Self::attic>();
    type.Fields<&Self::title, &Self::rooms, &Self::height, &Self::isOpen, &Self::mood, &Self::door, &Self::paint, &Self::smoke,
                &Self::garden, &Self::named, &Self::trees, &Self::numbers, &Self::music>();
}

constexpr const char* kHouse = R"(# A house with everything
House
    position: 5 6
    tag: Home
    [House]
        title: "  Two\nlines: \"here\""
        rooms: 4
        height: 3.5
        isOpen: yes
        mood: Angry
        door: 1 2 3
        paint: FF8000
        smoke: 0 0, 1 10
        garden: yard
        named: yard/torch
        trees: yard/oak, yard/elm
        numbers:
            - 1
            - 2
        music:
            -
                clip: birds
                fade: 0.5
                from: yard
            - wind 2 yard/oak
    lamp
        position: 0 1 0
    yard
        active: no
        oak
        elm
            scale: 2
        torch
            [Lamp]
                strength: 9
)";

class Shelf : public Component
{
    COMPONENT(Shelf)
    Ref<UILabel> title;
    Ref<UISprite> cover;
};
void Shelf::Describe(Type<Self>& type) { type.Parts<&Self::title, &Self::cover>(); }

class TemplateTest : public EngineTest
{
protected:
    TemplateTest() { s_calls.clear(); }

    static TemplatePtr From(std::string text, std::string name = "houses/House")
    {
        return Template::From(AssetPtr(new Asset{std::move(name), "GameObject", ".template", std::move(text)}));
    }
    std::string Errors() const
    {
        std::string all;
        for (const LogEntry& entry : log) all += entry.text + "\n";
        return all;
    }
};

void ExpectWhole(const Object& object)
{
    const House* house = object.Get<House>();
    ASSERT_TRUE(house);
    EXPECT_EQ(house->title, "  Two\nlines: \"here\"");
    EXPECT_EQ(house->rooms, 4);
    EXPECT_EQ(house->height, 3.5f);
    EXPECT_TRUE(house->isOpen);
    EXPECT_EQ(house->mood, Mood::Angry);
    EXPECT_EQ(house->door, Vec3(1, 2, 3));
    EXPECT_EQ(house->paint, Color::Hex(0xFF8000));
    EXPECT_EQ(house->smoke.At(0.5f), 5);
    EXPECT_EQ(house->numbers, (std::vector{1, 2}));
    ASSERT_EQ(house->music.size(), 2u);
    EXPECT_EQ(house->music[0].clip, "birds");
    EXPECT_EQ(house->music[0].fade, 0.5f);
    EXPECT_EQ(house->music[1].clip, "wind");
    EXPECT_EQ(house->music[1].from, object.Child("yard/oak"));

    EXPECT_EQ(house->garden, object.Child("yard"));
    EXPECT_EQ(house->music[0].from, object.Child("yard"));
    EXPECT_EQ(house->trees, (std::vector<Ref<Object>>{object.Child("yard/oak"), object.Child("yard/elm")}));
    EXPECT_EQ(house->named.Get(), object.Child("yard/torch")->Get<Lamp>());
    EXPECT_EQ(object.Child("yard/torch")->Get<Lamp>()->strength, 9);
    EXPECT_EQ(house->lamp, object.Child("lamp")->Get<Lamp>()) << "the name of a part says what it is";
    EXPECT_TRUE(house->lamp->GetObject().IsActiveSelf());
    ASSERT_TRUE(house->attic) << "a declared part always exists";
    EXPECT_FALSE(house->attic->GetObject().IsActiveSelf());
    EXPECT_FALSE(object.Child("yard")->IsActiveSelf());
    EXPECT_EQ(object.Child("yard/elm")->LocalScale(), Vec3(2));
    EXPECT_EQ(object.Tag(), "Home");
}

TEST_F(TemplateTest, SetsEveryKindOfField)
{
    const TemplatePtr house = From(kHouse);
    ASSERT_TRUE(house);
    Object& alone = house->Copy();
    EXPECT_EQ(Errors(), "");
    EXPECT_EQ(alone.Name(), "House");
    EXPECT_EQ(alone.LocalPosition(), Vec3(5, 6, 0));
    ExpectWhole(alone);
    EXPECT_EQ(s_calls, (std::vector<std::string>{"fields set", "created with 4", "lamp created"}));

    Object& street = Object::Make("Street");
    street.SetLayer(7);
    Object& below = house->CopyInactive(&street);
    EXPECT_FALSE(below.IsActiveSelf());
    EXPECT_EQ(below.LocalPosition(), Vec3(0));
    EXPECT_EQ(below.Child("yard/oak")->Layer(), 7);
}

TEST_F(TemplateTest, CopiesWholeTrees)
{
    Object& original = From(kHouse)->Copy();
    original.Get<House>()->rooms = 12;
    Object& parent = Object::Make("Parent");
    s_calls.clear();
    Object& copy = CopyOf(original, &parent);
    EXPECT_EQ(s_calls, (std::vector<std::string>{"fields set", "created with 12", "lamp created"}));
    copy.Get<House>()->rooms = 4;
    ExpectWhole(copy);
    EXPECT_EQ(copy.LocalPosition(), Vec3(0));
    EXPECT_EQ(original.Get<House>()->lamp, original.Child("lamp")->Get<Lamp>());
    EXPECT_EQ(Errors(), "");
}

TEST_F(TemplateTest, TellsFileAndLineOfWhatIsWrong)
{
    const struct
    {
        const char* text;
        const char* told;
    } cases[] = {
        {"A\n    [Hose]\n", "House.template:2: there is no component 'Hose'"},
        {"A\n    [House]\n        room: 3\n", "House.template:3: House has no field 'room'"},
        {"A\n    [House]\n        rooms: many\n", "House.template:3: 'many' is no such number"},
        {"A\n    [House]\n        mood: Sad\n", "House.template:3: 'Sad' is no such value"},
        {"A\n    [House]\n        isOpen: 1\n", "House.template:3: '1' should be yes or no"},
        {"A\n    [House]\n        garden: lawn\n", "House.template:3: there is no object 'lawn'"},
        {"A\n    [House]\n        named: B\n    B\n", "House.template:3: 'B' has no such component"},
        {"A\n    [House]\n        music:\n            -\n                song: x\n", "House.template:5: unknown member 'song'"},
        {"A\n    [House]\n        door: 1 2 3 4\n", "House.template:3: '1 2 3 4' should be 3 numbers"},
        {"A\n    [House]\n        music: wind 2\n", "House.template:3: 'wind 2' should have 3 parts"},
        {"A\n    rooms: 3\n", "House.template:2: an object has no field 'rooms'"},
        {"A\n    template: nowhere/Nothing\n", "House.template:2: there is no template 'nowhere/Nothing'"},
        {"A\n    B\n  C\n", "House.template:3: this indentation fits no line above"},
        {"A\n\tB\n", "House.template:2: indent with blanks"},
        {"A\n    [House]\n        rooms:3\n", "House.template:3: a field is written as 'name: value'"},
        {"A\n    - x\n", "House.template:2: a list belongs to a field"},
        {"A\n    [House]\n        B\n            C\n", "House.template:3: only fields stand below a component"},
        {"\xEF\xBB\xBF# saved by another editor\nA\n    [Hose]\n", "House.template:3: there is no component 'Hose'"},
        {"A\n    [House\n        rooms: 3\n", "House.template:2: a component is written as '[Name]'"},
        {"A\n    position:0 20\n", "House.template:2: a field is written as 'name: value'"},
        {"A\n    position 0 20\n", "House.template:2: a field is written as 'name: value'"},
        {"A\n    [UIPanel]\n    [Shelf]\n    titel\n", "House.template:4: 'titel' is empty"},
        {"A\n    B\n        active: no\n", "House.template:2: 'B' is empty"},
        {"A\n    [Figure]\n        parts:\n            Arm:\n", "House.template:4: there is no part 'Arm' yet"},
        {"A\n    [Figure]\n        parts:\n            Arm: 0 0 0\n                ball: rde\n",
         "House.template:5: there is no colour 'rde'"},
    };
    for (const auto& c : cases) {
        log.clear();
        const TemplatePtr house = From(c.text);
        ASSERT_TRUE(house) << c.text;
        house->Copy();
        EXPECT_EQ(log.size(), 1u) << c.text << Errors();
        EXPECT_TRUE(Errors().find(c.told) != std::string::npos) << Errors() << "instead of\n" << c.told;
    }
    log.clear();
    EXPECT_FALSE(From("A\nB\n"));
    EXPECT_NE(Errors().find("House.template:2: a template has one object at the top, not 2"), std::string::npos) << Errors();
    EXPECT_FALSE(From(""));
    EXPECT_EQ(log.size(), 2u);
}

TEST_F(TemplateTest, IsBuiltFromOthersButNotFromItself)
{
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "templates";
    const auto write = [&](const char* name, std::string_view text) {
        std::filesystem::create_directories(folder / "resources");
        EXPECT_TRUE(ReplaceFile((folder / "resources" / name).string(), text));
    };
    write("Home.template", std::string(kHouse) + "    shed\n");
    write("Village.template", R"(Village
    first
        template: Home
        [House]
            rooms: 7
        yard
            active: yes
            elm
                tag: Old
            ash
    second
        template: Home
        active: no
)");
    write("Manor.template", R"(Manor
    template: Home
    wing
        attic
            [Lamp]
                strength: 5
        cellar
    [House]
        garden: wing/cellar
)");
    write("Palace.template", "Palace\n    template: Manor\n    lamp\n        active: no\n");
    write("Mirror.template", "Mirror\n    a\n        template: Mirror\n    b\n        template: Mirror\n");
    SetResourceFolder(folder.string());

    Object& village = FindTemplate("Village")->Copy();
    EXPECT_EQ(Errors(), "");
    const Object& first = *village.Child("first");
    EXPECT_EQ(first.Components().size(), 1u);
    EXPECT_EQ(first.Get<House>()->rooms, 7);
    EXPECT_EQ(first.Get<House>()->height, 3.5f);
    EXPECT_TRUE(first.Child("yard")->IsActive());
    EXPECT_EQ(first.Child("yard/elm")->Tag(), "Old");
    EXPECT_EQ(first.Child("yard")->Children().size(), 4u);
    EXPECT_FALSE(village.Child("second")->IsActive());
    EXPECT_EQ(village.Child("second")->Get<House>()->rooms, 4);

    for (const char* name : {"Manor", "Palace"}) {
        const Object& manor = FindTemplate(name)->Copy();
        const House& house = *manor.Get<House>();
        EXPECT_EQ(house.attic, manor.Child("wing/attic")->Get<Lamp>()) << "a part that the first one lacks";
        EXPECT_EQ(house.attic->strength, 5);
        EXPECT_EQ(house.garden, manor.Child("wing/cellar"));
        EXPECT_EQ(house.music[0].from, manor.Child("yard")) << "its own fields stay";
        EXPECT_FALSE(manor.Child("attic")) << "nobody stands in for it";
        EXPECT_EQ(house.lamp->GetObject().IsActiveSelf(), std::string_view(name) == "Manor");
    }
    EXPECT_EQ(Errors(), "");

    Object& mirror = FindTemplate("Mirror")->Copy();
    EXPECT_EQ(mirror.Children().size(), 2u);
    EXPECT_EQ(Errors(), "Mirror.template:3: the template 'Mirror' contains itself\n"
                        "Mirror.template:5: the template 'Mirror' contains itself\n");
    std::filesystem::remove_all(folder);
}

TEST_F(TemplateTest, ANameMayMeanAComponentOrNothing)
{
    const TemplatePtr house = FindTemplate("buildings/House");
    ASSERT_TRUE(house);
    Object& made = house->Copy();
    EXPECT_EQ(made.Name(), "House");
    EXPECT_TRUE(made.Get<House>()->attic->GetObject().IsActive()) << "nobody arranged it: all parts are shown";
    EXPECT_EQ(FindTemplate("buildings/House"), house);
    EXPECT_FALSE(FindTemplate("buildings/Castle"));
    EXPECT_EQ(Errors(), "");
}

TEST_F(TemplateTest, WidgetsTakeWhatAFileSays)
{
    Object& row = From(R"(Row
    [Shelf]
    [UIArrangement]
        form: Dialog
    title
        [UILabel]
            size: 400 40
            text: Books
            look:
                size: 33
                color: FF0000
                bottom: 0000FF
    cover
        [UISprite]
            name: book
)")
                      ->Copy();
    EXPECT_EQ(Errors(), "");
    const Shelf& shelf = *row.Get<Shelf>();
    EXPECT_EQ(shelf.title->GetText(), "Books");
    EXPECT_EQ(shelf.title->Look().size, 33);
    EXPECT_EQ(shelf.title->Look().color, Color::Hex(0xFF0000));
    EXPECT_EQ(shelf.title->Look().bottom, Color::Hex(0x0000FF));
    EXPECT_EQ(shelf.cover->Name(), "book");
    Frame();
    EXPECT_GT(row.Get<UIArrangement>()->Size().y, 0) << "the arrangement finds whose parts it places";
}

class SceneTest : public TemplateTest
{
protected:
    SceneTest()
    {
        static std::map<std::string, std::string, std::less<>> scenes{
            {"Town", std::string(kHouse) + "Street\n    [House]\n        garden: House/yard\n"},
            {"Sky", "Cloud\n    keepOverScenes: yes\n"},
        };
        Scenes::AddSource([](std::string_view name) {
            const auto scene = scenes.find(name);
            return scene == scenes.end() ? nullptr : AssetPtr(new Asset{scene->first, "Scene", ".scene", scene->second});
        });
    }
};

TEST_F(SceneTest, ReplacesAllButWhatIsKept)
{
    Object::Make("Old");
    Object& manager = Object::Make("Manager");
    manager.KeepOverScenes();
    House& house = manager.Add<House>();
    s_calls.clear();
    EXPECT_TRUE(Scenes::CanLoad("Town"));
    const SceneLoad load = Scenes::Load("Town");
    EXPECT_LT(load.Progress(), 1);
    house.WaitFor(load);
    EXPECT_TRUE(Object::Find("Old"));
    ASSERT_TRUE(Wait("the scene", [&] { return load.IsDone(); }));
    EXPECT_EQ(load.Progress(), 1);
    EXPECT_FALSE(Object::Find("Old"));
    EXPECT_EQ(Object::Find("Street")->Get<House>()->garden, Object::Find("House")->Child("yard"));
    ASSERT_GE(s_calls.size(), 3u);
    EXPECT_EQ(s_calls.back(), "loaded");
    EXPECT_EQ(s_calls[s_calls.size() - 2], "started") << "who waits goes on when the new ones have started";
    EXPECT_EQ(Scenes::Current(), "Town");

    const SceneLoad more = Scenes::Load("Sky", SceneMode::Add);
    ASSERT_TRUE(Wait("the sky", [&] { return more.IsDone(); }));
    EXPECT_TRUE(Object::Find("Street"));
    const SceneLoad again = Scenes::Load("Town");
    ASSERT_TRUE(Wait("the town", [&] { return again.IsDone(); }));
    EXPECT_TRUE(Object::Find("Cloud"));
    EXPECT_EQ(Object::Roots().size(), 4u);
    EXPECT_EQ(Errors(), "");
}

TEST_F(SceneTest, AMissingOneChangesNothing)
{
    EXPECT_FALSE(Scenes::CanLoad("Hell"));
    House& house = Object::Make("Old").Add<House>();
    const SceneLoad load = Scenes::Load("Hell");
    house.WaitFor(load);
    ASSERT_TRUE(Wait("the answer", [&] { return load.IsDone(); }));
    EXPECT_EQ(s_calls.back(), "not found");
    EXPECT_TRUE(Object::Find("Old"));
    EXPECT_EQ(Errors(), "there is no scene 'Hell'\n");
}

TEST_F(TemplateTest, EveryFileOfTheGameIsWhole)
{
    Localisation::AddFolder(SourceFolder("data/texts"));
    const std::filesystem::path resources = SourceFolder("data/resources");
    int scenes = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(resources)) {
        const std::string path = std::filesystem::relative(entry.path(), resources).replace_extension();
        const std::string kind = entry.path().extension();
        log.clear();
        if (kind == ".template") {
            const TemplatePtr made = FindTemplate(path);
            ASSERT_TRUE(made && made->File()) << path;
            made->CopyInactive();
        } else if (kind == ".scene") {
            ++scenes;
            const LayoutFilePtr file = ReadLayout(LoadResource(path, "Scene"));
            ASSERT_TRUE(file) << path;
            LayoutBuilder(*file).Build(nullptr);
        }
        EXPECT_EQ(Errors(), "") << path;
    }
    EXPECT_GT(scenes, 0);
    Localisation::Clear();
}
} // namespace
} // namespace kelmor
