#pragma once

// Not used yet: keeps inactive objects for reuse.

#include "engine/Object.h"

#include <vector>

namespace kelmor
{

// A pool of inactive objects of one kind. When it is empty, it creates several at once.
class ObjectPool
{
public:
    // Creates copies of `original`, or empty objects if it is null.
    ObjectPool(const Ref<Object>& original, int initNum, int increaseNum, const Ref<Object>& root = {});
    void CreateInstance(int count);
    Object& Get(); // returns an active object; the one stored last comes first
    void Storage(Object& object);
    void Reset(); // destroys the idle objects; objects in use aren't affected

private:
    std::vector<Ref<Object>> m_pool;
    Ref<Object> m_original, m_root;
    bool m_isEmpty; // there was no original from the start
    int m_increaseNum;
};

// Empty named objects for short use as anchors. They survive scene changes and end with the session.
struct EmtpyObjPool
{
    static constexpr int INIT_NUMBER = 20;
    static constexpr int INCREASE_NUMBER = 50;

    static Object& GetRoot();
    static Object& Get(std::string objName);
    static void Recycle(Object& object); // `object` must come from Get
};

// Marks an object of the pool while it is in use.
class EmptyPoolObject : public Component
{
    PLAIN_COMPONENT(EmptyPoolObject)
public:
    void Recycle() { EmtpyObjPool::Recycle(GetObject()); }
    static void NotifyRecycle(Object& root); // recycles all such objects at or below `root`
};

} // namespace kelmor
