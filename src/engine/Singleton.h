#pragma once

#include "engine/Object.h"

namespace kelmor
{

// A manager that needs frames or processes: one object named after the class, kept over scenes.
//     class SoundMgr : public Singleton<SoundMgr> { PLAIN_COMPONENT(SoundMgr) ... };
template <class T>
class Singleton : public Component
{
public:
    static T& Instance()
    {
        if (!Exists()) {
            Object& object = Object::Make(T::TypeName());
            object.KeepOverScenes();
            s_instance = object.Add<T>();
        }
        return *s_instance;
    }
    // Never makes one; one that is being destroyed counts as absent.
    static bool Exists() { return s_instance && !s_instance->GetObject().IsDestroying(); }

private:
    inline static Ref<T> s_instance;
};

} // namespace kelmor
