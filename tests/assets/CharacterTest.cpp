#include "assets/AnimatorProxy.h"
#include "assets/AssetTest.h"
#include "assets/LooseBundles.h"
#include "assets/ModelSlot.h"
#include "assets/characters/ColorModifier.h"
#include "assets/characters/MaterialModifiers.h"
#include "config/Version.h"

namespace kelmor
{
namespace
{

std::string ModelFile(std::string_view name)
{
    return std::string(name) + R"(
    [Animator]
    body
        tag: CharacterModel
        [Renderer]
            look:
                form: Nothing
)";
}

constexpr const char* kController = R"(C
    triggers: Go
    states
        Idle
    clips
        Idle
)";

// Uses its own characters: RIG_HC001 is part of the game, RIG_ELF is downloaded later.
struct CharacterTest : AssetTest
{
    CharacterTest()
    {
        for (const char* name : {"RIG_HC001", "RIG_ELF", "RIG_INF"}) {
            const std::string bundle = *KUtility::GetCharacterAssetBundleName(name);
            Write("bundles/" + bundle + "/" + name + ".template", ModelFile(name));
            Write("bundles/" + bundle + "/CTL_" + std::string(name).substr(4) + ".controller", kController);
        }
    }
    int Warnings(std::string_view part) const
    {
        return static_cast<int>(std::ranges::count_if(log, [&](const LogEntry& entry) {
            return entry.kind != LogKind::Log && entry.text.find(part) != std::string::npos;
        }));
    }
};

TEST_F(CharacterTest, ParkedModelsAreUsedAgainAndTheirBundleIsReadOnce)
{
    Pack();
    ASSERT_TRUE(Start());
    Asked();
    Ref<Object> model;
    const auto load = [&] {
        model = nullptr;
        CharacterLoader::BeginLoad("RIG_HC001", LoadType::Combat, [&](const Ref<Object>& made, bool) { model = made; });
        return Wait("the model", [&] { return static_cast<bool>(model); });
    };
    ASSERT_TRUE(load());
    Object* const first = model.Get();
    EXPECT_EQ(AnimatorProxy(*model).IsState("Idle"), true);
    CharacterDef::Unload(*model);
    EXPECT_FALSE(first->IsActive());
    Frame();
    EXPECT_EQ(ResourceMgr::GetLoadedAssetBundle("char_hc001"), nullptr); // no longer used
    log.clear();
    ASSERT_TRUE(load());
    EXPECT_EQ(model.Get(), first);
    const Ref<Object> second = CharacterDef::Load("RIG_HC001", LoadType::Combat);
    EXPECT_TRUE(second && second != model);
    EXPECT_EQ(std::ranges::count_if(log, [](const LogEntry& entry) { return entry.text.starts_with("LoadAllCharacter"); }), 0);
    CharacterDef::RemoveCached("RIG_HC001");
}

// Only one unused model is kept here; the second one is destroyed.
TEST_F(CharacterTest, WhatIsTooManyGoes)
{
    UseLooseBundles(data + "/bundles");
    Configuration().Load("CharacterObjectInstanceSize_Low=1\nCharacterObjectInstanceSize_Medium=1\n"
                         "CharacterObjectInstanceSize_High=1\n",
                         "test");
    const Ref<Object> one = CharacterDef::Load("RIG_HC001", LoadType::City),
                      two = CharacterDef::Load("RIG_HC001", LoadType::City);
    ASSERT_TRUE(one && two);
    CharacterDef::Unload(*one);
    CharacterDef::Unload(*two);
    Frame();
    EXPECT_TRUE(one);
    EXPECT_FALSE(two);
    EXPECT_FALSE(CharacterDef::Load("Harl", LoadType::City));
    EXPECT_FALSE(CharacterDef::Load("RIG_HC001_Other", LoadType::City));
    EXPECT_EQ(Warnings("Bad rig name \"Harl\"."), 1);
}

TEST_F(CharacterTest, ThirtyLoadersWaitAndThreeWork)
{
    Pack();
    ASSERT_TRUE(Start());
    int arrived = 0, accepted = 0;
    for (int i = 0; i < 31; ++i)
        if (CharacterLoader::BeginLoad("RIG_HC001", LoadType::City,
                                       [&](const Ref<Object>& model, bool) { arrived += bool(model); }))
            ++accepted;
    EXPECT_EQ(accepted, 30);
    EXPECT_EQ(Warnings("Too many(>=30) CharacterLoaders."), 1);
    ASSERT_TRUE(Wait("all models", [&] { return arrived == 30; }));
    Frame();
    EXPECT_TRUE(CharacterLoader::IsEmpty());
}

TEST_F(CharacterTest, PlaceholderGivesWayToWhatArrives)
{
    Write("bundles/char_inf/RIG_DEFAULT.template", ModelFile("RIG_DEFAULT"));
    Write("sheets/Asset.csv", "Category,AssetName,AssetBundle,PlaceholderAssetName,PlaceholderAssetBundle,AssetType\n"
                              "characters,RIG_DEFAULT,default,RIG_INF,char_inf,GameObject\n");
    Pack();
    ASSERT_TRUE(Start());
    SetSheetSource(std::make_shared<FolderSheets>(data + "/sheets"));
    ResourceMgr::LoadInfo();

    auto& slot = Object::Make("slot").Add<ModelSlot>();
    slot.Show({.model = "RIG_ELF"});
    ASSERT_TRUE(Wait("the placeholder", [&] { return slot.Model(); }));
    EXPECT_EQ(slot.Model()->Name(), "Viewer_RIG_INF");
    ASSERT_TRUE(ResourceMgr::Instance().BeginAddUpdate());
    ASSERT_TRUE(Wait("the model itself", [&] { return slot.Model() && slot.Model()->Name() == "Viewer_RIG_ELF"; }));
}

// Waiting for additional bundles that never arrive doesn't delay a restart.
TEST_F(CharacterTest, WaitingEndsWithARestartOrACancel)
{
    Pack();
    ASSERT_TRUE(Start());
    bool isCalled = false;
    const auto wait = [&] {
        return CharacterLoader::BeginLoad("RIG_ELF", LoadType::City, [&](const Ref<Object>&, bool) { isCalled = true; },
                                          {.strategy = CharacterLoader::AssetStrategy::Wait});
    };
    wait()->Cancel();
    Run(0.1);
    EXPECT_TRUE(CharacterLoader::IsEmpty());
    wait();
    Run(0.1);
    EXPECT_FALSE(CharacterLoader::IsEmpty());
    EXPECT_TRUE(RestartHold::Any());
    SetRestarting(true);
    Run(0.1);
    EXPECT_FALSE(RestartHold::Any());
    SetRestarting(false);
    EXPECT_FALSE(isCalled);
}

TEST_F(CharacterTest, LatestWishCounts)
{
    UseLooseBundles(data + "/bundles");
    auto& slot = Object::Make("slot").Add<ModelSlot>();
    for (const char* model : {"RIG_HC001", "RIG_INF", "RIG_HC001", "RIG_ELF"}) slot.Show({.model = model});
    EXPECT_TRUE(slot.IsLoading());
    Run(0.3);
    ASSERT_TRUE(slot.Model());
    EXPECT_EQ(slot.Model()->Name(), "Viewer_RIG_ELF");
    EXPECT_EQ(slot.GetObject().Children().size(), 1u);
    slot.Show({.model = "nobody"});
    EXPECT_FALSE(slot.Model());
    EXPECT_FALSE(slot.IsLoading());
}

// ---- looks

TEST_F(CharacterTest, SomeEffectsBelongToStatuesAlone)
{
    Write("bundles/" + *KUtility::GetCharacterAssetBundleName("RIG_HC001") + "/RIG_HC001.template",
          ModelFile("RIG_HC001") + R"(    moss
        active: no
        [StaticFx]
            visibleOnStatue: yes
)");
    UseLooseBundles(data + "/bundles");
    for (const LoadType type : {LoadType::Statue, LoadType::Preview, LoadType::Viewer})
        EXPECT_EQ(CharacterDef::Load("RIG_HC001", type)->Child("moss")->IsActiveSelf(), type == LoadType::Statue)
            << EnumName(type);
}

TEST_F(CharacterTest, TintsBelongToTheirOwners)
{
    UseLooseBundles(data + "/bundles");
    const Ref<Object> model = CharacterDef::Load("RIG_HC001", LoadType::Combat),
                      other = CharacterDef::Load("RIG_HC001", LoadType::Combat);
    const auto color = [](const Ref<Object>& of) { return ColorText(of->GetBelow<Renderer>(true)->MainColor()); };
    const int poison = 0, haste = 0;
    ColorModifier::Modify(*model, Color::Hex(0x00FF00), &poison);
    ColorModifier::Modify(*model, Color::Hex(0xFF0000), &haste);
    ColorModifier::Revert(*model, &poison);
    EXPECT_EQ(color(model), "FF0000");
    EXPECT_EQ(color(other), "FFFFFF");
    ColorModifier::Revert(*model, &haste);
    EXPECT_EQ(color(model), "FFFFFF");

    // A model that returns to the pool leaves its tints behind, whether they are its own or those of a soldier's object.
    Object& soldier = Object::Make("soldier");
    other->SetParent(&soldier, Keep::Nothing);
    ColorModifier::Modify(*model, Color::Hex(0xFF0000), &poison);
    ColorModifier::Modify(soldier, Color::Hex(0xFF0000), &poison);
    for (const Ref<Object>& tinted : {model, other}) {
        EXPECT_EQ(color(tinted), "FF0000");
        CharacterDef::Unload(*tinted);
        EXPECT_EQ(color(tinted), "FFFFFF");
    }
    ColorModifier::Modify(soldier, Color::Hex(0xFF0000), &haste);
    EXPECT_EQ(color(other), "FFFFFF") << "it no longer belongs to the soldier";
}

struct Paint : MaterialModifier
{
    PLAIN_COMPONENT(Paint)
    inline static float s_next = 0;
    void ApplyMaterial(std::span<Renderer* const> renderers) override
    {
        for (Renderer* renderer : renderers) renderer->OwnMaterial()->Set(MaterialKey("_Coat"), ++s_next);
    }
};

TEST_F(CharacterTest, MaterialsComeBackInAnyOrder)
{
    Object& house = Object::Make("house");
    auto& renderer = house.Add<Renderer>();
    renderer.OwnMaterial()->Set(MaterialKey("_Coat"), 0.0f);
    const auto coat = [&] { return renderer.SharedMaterial()->Number(MaterialKey("_Coat")); };
    Paint::s_next = 0;
    auto& first = house.Add<Paint>();
    auto& second = house.Add<Paint>();
    auto& third = house.Add<Paint>();
    EXPECT_EQ(coat(), 3);
    first.DestroyNow();
    EXPECT_EQ(coat(), 3);
    third.DestroyNow();
    EXPECT_EQ(coat(), 2);
    second.DestroyNow();
    EXPECT_EQ(coat(), 0);
}

} // namespace
} // namespace kelmor
