#include "config/ObjectPool.h"

#include "config/Session.h"
#include "engine/Template.h"

#include <memory>
#include <stdexcept>

namespace kelmor
{
namespace
{
struct State
{
    // Otherwise each session would leave its root object behind.
    ~State()
    {
        if (root) root->Destroy();
    }
    Ref<Object> root;
    std::unique_ptr<ObjectPool> pool;
};
Session<State> s;
} // namespace

ObjectPool::ObjectPool(const Ref<Object>& original, int initNum, int increaseNum, const Ref<Object>& root)
    : m_original(original), m_root(root), m_isEmpty(!original), m_increaseNum(increaseNum)
{
    CreateInstance(initNum);
}

void ObjectPool::CreateInstance(int count)
{
    for (int i = 0; i < count; ++i) Storage(m_isEmpty ? Object::MakeInactive("EmptyObjs") : CopyOf(*m_original));
}

Object& ObjectPool::Get()
{
    for (;;) {
        if (m_pool.empty()) CreateInstance(m_increaseNum);
        if (m_pool.empty()) throw std::logic_error("a pool that is empty and may not grow");
        const Ref<Object> object = m_pool.back();
        m_pool.pop_back();
        if (!object) continue; // destroyed elsewhere
        object->SetActive(true);
        return *object;
    }
}

void ObjectPool::Storage(Object& object)
{
    object.SetParent(m_root.Get());
    object.SetActive(false);
    m_pool.emplace_back(object);
}

void ObjectPool::Reset()
{
    for (const Ref<Object>& object : m_pool)
        if (object) object->Destroy();
    m_pool.clear();
}

Object& EmtpyObjPool::GetRoot()
{
    if (!s->root) {
        s->root = Object::Make("EmptyObjPoolRoot");
        s->root->KeepOverScenes();
    }
    return *s->root;
}

Object& EmtpyObjPool::Get(std::string objName)
{
    if (!s->pool) s->pool = std::make_unique<ObjectPool>(nullptr, INIT_NUMBER, INCREASE_NUMBER, GetRoot());
    Object& object = s->pool->Get();
    object.SetName(std::move(objName));
    object.Add<EmptyPoolObject>();
    return object;
}

void EmtpyObjPool::Recycle(Object& object)
{
    if (auto* mark = object.Get<EmptyPoolObject>()) mark->DestroyNow();
    if (s->pool)
        s->pool->Storage(object);
    else
        object.Destroy(); // it belongs to an earlier session
}

void EmptyPoolObject::NotifyRecycle(Object& root)
{
    for (EmptyPoolObject* mark : root.GetAllBelow<EmptyPoolObject>()) mark->Recycle();
}

} // namespace kelmor
