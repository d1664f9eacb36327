#pragma once

#include "engine/Object.h"

namespace kelmor
{

// Base for managers that need updates or processes. The manager's object has the name of the class and is kept when the scene
// changes.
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
    // Doesn't create the manager. Returns false while it is being destroyed.
    static bool Exists() { return s_instance && !s_instance->GetObject().IsDestroying(); }

private:
    inline static Ref<T> s_instance;
};

} // namespace kelmor
