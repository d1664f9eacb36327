/*
 * Tries the helpers that keep, delay and order things: caches and pools, delayed destruction and
 * movement, resource loading, flow locks, work flows and searches in the object tree. Capacities
 * are small enough to trace by hand, and many cases note what happens in a vector or a string, so
 * that the order can be compared as a whole. Where time matters, the test moves it on itself with
 * Frame.
 */
#include "config/Delayed.h"
#include "config/Flow.h"
#include "config/ObjectCache.h"
#include "config/ObjectPool.h"
#include "config/ResourceLoader.h"
#include "config/SceneTools.h"
#include "engine/Physics.h"
#include "tests/config/ConfigTest.h"

namespace kelmor
{
namespace
{
using testing::ElementsAre;
using testing::IsEmpty;

class CacheTest : public ConfigTest
{
protected:
    using Texts = ObjectCache<std::shared_ptr<std::string>>;
    static std::shared_ptr<std::string> Load(const std::string& key) { return std::make_shared<std::string>(key); }
    Texts::Unload NoteGone()
    {
        return [this](const std::string& key, const auto&) { gone.push_back(key); };
    }
    std::vector<std::string> gone;
};

TEST_F(CacheTest, WhatWasUsedLeastRecentlyGoesFirst)
{
    Texts cache("t", {.size = 2, .reportInterval = 4}, NoteGone());
    cache.Get("a", Load);
    cache.Get("b", Load);
    cache.Get("a", Load);
    log.clear();
    // a was used again after b, so b goes when c needs its place. This is also the fourth Get, at
    // which the cache reports: one hit, the second a, out of four makes 0.25.
    cache.Get("c", Load);
    EXPECT_THAT(gone, ElementsAre("b"));
    EXPECT_THAT(TakeLog(), ElementsAre("Cache_t HitRatio=0.25 Count=2"));
    EXPECT_TRUE(cache.Has("a"));
    EXPECT_TRUE(cache.Shrink());
    EXPECT_FALSE(cache.Shrink());
    EXPECT_THAT(gone, ElementsAre("b", "a"));
    cache.Clear();
    EXPECT_THAT(gone, ElementsAre("b", "a", "c"));
    EXPECT_FALSE(cache.Remove("c"));
}

TEST_F(CacheTest, AFailureIsNeverKept)
{
    Texts cache("t");
    int tries = 0;
    // The first try fails and the second loads. If the third Get called the loader again, tries
    // would rise to 3.
    const auto load = [&](const std::string& key) { return ++tries < 2 ? nullptr : Load(key); };
    EXPECT_EQ(cache.Get("a", load), nullptr);
    EXPECT_NE(cache.Get("a", load), nullptr);
    EXPECT_NE(cache.Get("a", load), nullptr);
    EXPECT_EQ(tries, 2);

    ObjectCache<Ref<Object>> objects("o");
    const auto make = [](const std::string& key) { return Ref<Object>(Object::Make(key)); };
    objects.Get("x", make)->DestroyNow();
    EXPECT_TRUE(objects.Get("x", make)) << "one that somebody else destroyed is loaded anew";
}

TEST_F(CacheTest, ACheckerAndALockKeepThings)
{
    bool mayB = true;
    Texts cache("t", {.size = 2}, NoteGone(),
                [&](const std::string& key, const auto&) { return key == "c" || (key == "b" && mayB); });
    // The checker answers whether an entry may be removed: c may, b while mayB is set, a and d may
    // not. When c comes, the oldest is a, which has to stay, so b goes in its stead.
    for (const char* key : {"a", "b", "c"}) cache.Get(key, Load);
    EXPECT_THAT(gone, ElementsAre("b"));
    mayB = false;
    cache.Get("b", Load); // a may not be removed, so c is
    EXPECT_THAT(gone, ElementsAre("b", "c"));
    // With nothing removable the cache grows beyond its size of 2 rather than refuse d.
    cache.Get("d", Load); // none may be removed
    EXPECT_TRUE(cache.Has("d") && cache.Has("a"));

    Texts locked("t", {.size = 1}, NoteGone());
    locked.SetLocked(true);
    gone.clear();
    for (const char* key : {"a", "b", "c"}) locked.Get(key, Load);
    EXPECT_THAT(gone, IsEmpty());
    // Unlocking makes up for the removals at once: with a size of 1 just c, the latest, stays.
    locked.SetLocked(false);
    EXPECT_THAT(gone, ElementsAre("a", "b"));
}

TEST_F(CacheTest, IdleInstancesComeBackInTheirOrder)
{
    GameObjectCache cache("models", {.size = 2}, 2,
                          [this](const std::string& key, Object& object) { gone.push_back(key + object.Name()); });
    Object* const objects[] = {&Object::Make("1"), &Object::Make("2"), &Object::Make("3")};
    for (Object* object : objects) cache.Return("a", *object); // the third stays outside
    EXPECT_EQ(cache.Get("a"), objects[0]);
    objects[1]->DestroyNow();
    EXPECT_FALSE(cache.Has("a"));
    EXPECT_EQ(cache.Get("a", [&](const std::string&) { return Ref<Object>(objects[2]); }), objects[2]);
    cache.Return("a", *objects[2]);
    cache.Return("b", *objects[0]);
    cache.Return("a", *objects[0]); // giving back is no use
    // a is older than b, and giving an object back doesn't make it newer. So the third key, c,
    // puts a out with both its idle instances, which gives a3 and then a1.
    cache.Return("c", *objects[0]);
    EXPECT_THAT(gone, ElementsAre("a3", "a1"));
}

TEST_F(CacheTest, PoolsHandOutTheLastOneStored)
{
    Object& root = Object::Make("root");
    ObjectPool pool(nullptr, 0, 2, root);
    Object& first = pool.Get();
    // The pool makes two at a time: one is handed out and the other waits. Reset destroys the one
    // that waits, which the next frame shows, and leaves first alone as it is in use.
    EXPECT_EQ(root.Children().size(), 2u);
    EXPECT_TRUE(first.IsActive());
    pool.Storage(first);
    EXPECT_FALSE(first.IsActive());
    EXPECT_EQ(&pool.Get(), &first);
    pool.Reset();
    Frame();
    EXPECT_THAT(root.Children(), ElementsAre(&first));
    // With a step of zero the pool has no way to make an object, and it throws instead of
    // returning anything.
    EXPECT_THROW(ObjectPool(nullptr, 0, 0).Get(), std::logic_error);

    first.Add<EmptyPoolObject>();
    ObjectPool copies(first, 1, 1);
    EXPECT_NE(copies.Get().Get<EmptyPoolObject>(), nullptr);
}

TEST_F(CacheTest, TheRootOfEmptyObjectsEndsWithTheSession)
{
    Object& anchor = EmtpyObjPool::Get("anchor");
    const Ref<Object> root = EmtpyObjPool::GetRoot();
    EXPECT_EQ(root->Children().size(), 20u);
    EXPECT_EQ(anchor.Name(), "anchor");
    // Once moved out into a scene, the anchor comes back to the root when the scene is recycled,
    // and its EmptyPoolObject is removed.
    anchor.SetParent(&Object::Make("scene"));
    EmptyPoolObject::NotifyRecycle(*anchor.Parent());
    EXPECT_EQ(anchor.Parent(), root.Get());
    EXPECT_EQ(anchor.Get<EmptyPoolObject>(), nullptr);

    SessionBase::DropAll();
    Frame();
    EXPECT_FALSE(root);
    EmtpyObjPool::Get("new");
    EXPECT_EQ(std::ranges::count(Object::Roots(), "EmptyObjPoolRoot", &Object::Name), 1);
}

class Target : public Component
{
    PLAIN_COMPONENT(Target)
};

TEST_F(CacheTest, DelayedDestructionForgetsNobodyDueAtTheSameTime)
{
    Object& object = Object::Make("host");
    const Ref<Component> one = object.Add<Target>(), two = object.Add<Target>(), three = object.Add<Target>();
    // All three are due at the same moment, but a frame deals with one of them, and the destroyer
    // stays enabled until the last is done. The third, scheduled with true, is disabled instead of
    // destroyed.
    DelayedDestroy* const destroyer = DelayedDestroy::Schedule(one, 1);
    DelayedDestroy::Schedule(two, 1);
    DelayedDestroy::Schedule(three, 1, true);
    Frame(0.5);
    EXPECT_TRUE(one);
    Frame(0.5);
    EXPECT_FALSE(one);
    EXPECT_TRUE(two) << "one a frame";
    Frame();
    EXPECT_FALSE(two);
    EXPECT_TRUE(destroyer->IsEnabled());
    Frame();
    EXPECT_FALSE(three->IsEnabled());
    EXPECT_FALSE(destroyer->IsEnabled());
    EXPECT_EQ(DelayedDestroy::Schedule(one, 1), nullptr);
}

TEST_F(CacheTest, LerpersWaitAndThenArrive)
{
    DelayedLerper lerper;
    lerper.LerpSpeed = 0.1f;
    Vec3 place{0};
    lerper.SetTarget({5, 0, 0});
    double waited = 0;
    for (; place.x == 0; waited += 0.1) {
        Frame(0.1);
        // Called in every later step of the wait. If it began the wait anew, place would stay at 0
        // and the loop wouldn't end.
        if (waited > 0.15) lerper.SetTarget({10, 0, 0}); // doesn't begin anew
        place = lerper.Lerp(place, 0.1);
    }
    EXPECT_NEAR(waited, 0.5, 0.11);
    for (int i = 0; i < 50 && lerper.IsActive(); ++i) {
        Frame(0.1);
        place = lerper.Lerp(place, 0.1);
    }
    EXPECT_FALSE(lerper.IsActive());
    EXPECT_NEAR(place.x, 10, 0.04);
}

TEST_F(CacheTest, ResourcesThatArriveLaterAreFound)
{
    static AssetPtr clouds;
    SetBundleLoad([](std::string_view bundle, std::string_view name, std::string_view) {
        return bundle == "city" && name == "clouds" ? clouds : nullptr;
    });
    ResourceLoader<std::size_t> sizes("city");
    const auto size = [](const AssetPtr& asset) { return asset->bytes.size(); };
    // Nothing found gives 0 and isn't remembered, so the asset is found once it is there. A size
    // that was found is remembered, even after the asset is gone.
    EXPECT_EQ(sizes.Get("clouds", size), 0u);
    clouds = std::make_shared<Asset>(Asset{.name = "clouds", .bytes = "1234"});
    EXPECT_EQ(sizes.Get("clouds", size), 4u);
    clouds = nullptr;
    EXPECT_EQ(sizes.Get("clouds", size), 4u);
    SetBundleLoad(nullptr);
}

TEST_F(CacheTest, FlowLocksTellOfTheFirstAndTheLast)
{
    std::string told;
    std::string* const out = &told;
    FlowLockCtrl locks;
    locks.lockingChanged.Add([out](bool locking) { *out += locking ? '+' : '-'; });
    locks.Lock("a");
    locks.Lock("a");
    locks.Release("a");
    // Locks are counted by name: a was locked twice and needs two releases, while releasing b,
    // which was never locked, changes nothing.
    locks.Release("b");
    EXPECT_EQ(told, "+");
    locks.Release("a");
    EXPECT_FALSE(locks.IsLocking());
    locks.Lock("a");
    locks.Reset();
    locks.Lock("a");
    // Reset frees the locks without telling, so there is no minus between the last two.
    EXPECT_EQ(told, "+-++");
}

class TextFlow : public AutoFlow<std::string>
{
    PLAIN_COMPONENT(TextFlow)
public:
    std::string done;
    std::function<void()> back;

private:
    // Returning false means that the work wasn't taken and is offered again in the next frame.
    // With nextActionInNextUpdate false, as for slow, the flow stands still until backToFlow is
    // called.
    bool DoCurrentWork(const std::string& work, std::function<void()> backToFlow, bool& nextActionInNextUpdate) override
    {
        // Reads the last letter of done, so a refused work has to come after another one.
        if (work == "refused" && done.back() != '?') return done += '?', false;
        done += work[0];
        nextActionInNextUpdate = work != "slow";
        back = std::move(backToFlow);
        return true;
    }
};

TEST_F(CacheTest, FlowsDoOneWorkAfterAnother)
{
    auto& flow = Object::Make("flow").Add<TextFlow>();
    bool finished = false;
    flow.Reset([&] { finished = true; });
    for (const char* work : {"a", "b", "slow", "refused"}) flow.Flow(work);
    EXPECT_EQ(flow.done, "a");
    Frame();
    EXPECT_EQ(flow.done, "ab");
    Frame();
    Frame();
    EXPECT_EQ(flow.done, "abs");
    // Calling back goes straight on to the next work without waiting for a frame. That one is
    // refused once and taken in the next frame, and the end is told one frame later.
    flow.back();
    EXPECT_EQ(flow.done, "abs?");
    Frame();
    EXPECT_EQ(flow.done, "abs?r");
    EXPECT_FALSE(finished);
    Frame();
    EXPECT_TRUE(finished);
    EXPECT_FALSE(flow.IsWorking() || flow.FlowCutDownProbe());
}

TEST_F(CacheTest, FindsCopiesAndMovesInTheTree)
{
    Object& root = Object::Make("root");
    Object& hidden = Object::Make("hidden", &root);
    Object::Make("leaf", &hidden);
    Object& shown = Object::Make("shown", &root);
    Object& leaf = Object::Make("leaf", &shown);
    hidden.SetActive(false);
    EXPECT_EQ(KUtility::FindChild(root, "root"), &root);
    // The other leaf was made first but lies under a hidden object, which the search passes over.
    EXPECT_EQ(KUtility::FindChild(root, "leaf"), &leaf);
    shown.SetLocalPosition({1, 2, 3});
    KUtility::MoveChildren(shown, root);
    EXPECT_EQ(leaf.Parent(), &root);
    EXPECT_EQ(leaf.Position(), Vec3(1, 2, 3));

    auto& from = root.Add<DelayedDestroy>();
    auto& to = leaf.Add<DelayedDestroy>();
    from.selfDestruction = true;
    EXPECT_EQ(KUtility::GetCopyOf(to, from), &to);
    EXPECT_TRUE(to.selfDestruction);
    EXPECT_EQ(KUtility::GetCopyOf(root.Add<EmptyPoolObject>(), from), nullptr);
}

TEST_F(CacheTest, RemembersTheGroundsHeight)
{
    const auto ground = [](const char* layer, float height) -> Object& {
        Object& object = Object::Make(layer);
        object.SetLayer(LayerNumber(layer));
        object.SetLocalPosition({0, height, 0});
        object.Add<GroundCollider>();
        return object;
    };
    ground("Path Grid", 3);
    Object& terrain = ground("EnvTerrain", 5);
    EXPECT_EQ(KUtility::SampleTerrainHeight({900, 0, 0}), 0) << "no ground there, which isn't remembered";
    EXPECT_FLOAT_EQ(KUtility::SampleTerrainHeight({1, 0, 1}, false), 3);
    // There is no ground at 900, so this 3 comes from memory.
    EXPECT_FLOAT_EQ(KUtility::SampleTerrainHeight({900, 0, 0}), 3);
    EXPECT_FLOAT_EQ(KUtility::SampleTerrainHeight({1, 0, 1}, false, false), 3) << "the first call has chosen the ground";
    SessionBase::DropAll();
    // After the end of the session the ground is chosen anew: true takes EnvTerrain at 5, where
    // false took Path Grid at 3.
    EXPECT_FLOAT_EQ(KUtility::SampleTerrainHeight({1, 0, 1}, true, false), 5);
    terrain.DestroyNow();
    ground("EnvTerrain", 7);
    EXPECT_FLOAT_EQ(KUtility::SampleTerrainHeight({1, 0, 1}), 7) << "another scene";
}

TEST_F(CacheTest, FindsCharactersAndWhatBearsTheTag)
{
    Object& root = Object::Make("root");
    auto& figure = root.Add<Renderer>();
    figure.SetLook({.form = Renderer::Form::Figure});
    Object::Make("box", &root).Add<Renderer>();
    Object& tagged = Object::Make("tagged", &root);
    tagged.SetTag("CharacterModel");
    auto& crown = tagged.Add<Renderer>();
    // figure is found by its form and crown by the tag of its object; the box has neither and is
    // left out.
    EXPECT_THAT(KUtility::FindRenderersWithTagOrSMR(root, "CharacterModel"), ElementsAre(&figure, &crown));
}

} // namespace
} // namespace kelmor
