#pragma once

#include "engine/Object.h"

#include <vector>

namespace kelmor
{

// Inactive objects of one kind, handed out on demand; when it runs dry it makes several at once.
class ObjectPool
{
public:
    // Copies of the original, or empty objects without one.
    ObjectPool(const Ref<Object>& original, int initNum, int increaseNum, const Ref<Object>& root = {});
    void CreateInstance(int count);
    Object& Get(); // active; the one stored last comes first
    void Storage(Object& object);
    void Reset(); // destroys the idle ones; whoever has one keeps it

private:
    std::vector<Ref<Object>> m_pool;
    Ref<Object> m_original, m_root;
    bool m_isEmpty; // without an original from the start
    int m_increaseNum;
};

// Empty objects as short-lived anchors with a name. They outlive scenes, and end with the session.
struct EmtpyObjPool
{
    static constexpr int INIT_NUMBER = 20;
    static constexpr int INCREASE_NUMBER = 50;

    static Object& GetRoot();
    static Object& Get(std::string objName);
    static void Recycle(Object& object); // one that came from Get
};

// On such an object while it is handed out.
class EmptyPoolObject : public Component
{
    PLAIN_COMPONENT(EmptyPoolObject)
public:
    void Recycle() { EmtpyObjPool::Recycle(GetObject()); }
    static void NotifyRecycle(Object& root); // all of them at or below it
};

} // namespace kelmor
