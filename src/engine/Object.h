#pragma once

#include "engine/Component.h"
#include "engine/Vector.h"

#include <memory>

namespace kelmor
{

// Returns the number of a named layer, 0 to 31. The engine defines some; a new name gets the next free number.
int LayerNumber(std::string_view name);

enum class Keep
{
    World,
    Local,
    Nothing
}; // Nothing: position zero, no rotation, scale 1

// A node in the scene tree, with a name, a position, children and components.
class Object final : public Living
{
public:
    // Creates an object that is active if its parent is. It gets the parent's layer.
    static Object& Make(std::string name, Object* parent = nullptr);
    // For layouts: the object stays inactive until SetActive, so that everything can be set first.
    static Object& MakeInactive(std::string name, Object* parent = nullptr);

    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    const std::string& Tag() const { return m_tag; }
    void SetTag(std::string tag) { m_tag = std::move(tag); }
    int Layer() const { return m_layer; }
    void SetLayer(int layer) { m_layer = layer; }
    void SetLayerOfTree(int layer);
    std::string Who() const override;

    // Activates or deactivates the object. Activating a tree first sets all flags, then calls every missing Created, parents
    // first, then every Enabled.
    void SetActive(bool active);
    bool IsActiveSelf() const { return m_activeSelf; }
    bool IsActive() const { return m_active; }

    // Destroys the object at the end of the frame; until then it stays active and can be used. DestroyNow destroys it at once.
    // In both cases the memory remains valid until the end of the frame, so running methods can finish, but they can't add
    // anything to the object.
    void Destroy();
    void DestroyNow();
    void ClearChildren(); // at once, from last to first
    bool IsDestroying() const;
    void KeepOverScenes() { m_kept = true; } // for roots; children share the fate of their parent
    bool IsKeptOverScenes() const { return m_kept; }

    Object* Parent() const { return m_parent; }
    void SetParent(Object* parent, Keep keep = Keep::World);
    const std::vector<Object*>& Children() const { return m_children; }
    int Place() const; // index among its siblings
    void SetPlace(int place);
    bool IsBelow(const Object& ancestor) const; // or the same object
    Object* Child(std::string_view path) const; // "a/b/c"; also finds inactive objects

    template <class T>
    T& Add()
    {
        return static_cast<T&>(Add(TypeOf<T>()));
    }
    // Adds a component. Its missing parts are created as active objects below this one. If the object is active, Created and
    // Enabled are called before this returns.
    Component& Add(const TypeInfo& type);
    // For layouts: adds a component without its parts. Call BindParts once all fields are set.
    Component& AddBare(const TypeInfo& type);
    // Finds a component's missing parts below its object by name and type, or creates them. `hideMissing`: whether created
    // parts are hidden.
    static void BindParts(Component& component, bool hideMissing);

    // T may be a class or an interface. GetBelow searches in the order of the hierarchy, beginning with this object.
    template <class T>
    T* Get() const
    {
        for (Component* component : m_components)
            if (T* found = As<T>(component)) return found;
        return nullptr;
    }
    template <class T>
    T& GetOrAdd()
    {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    template <class T>
    T* GetAbove(bool withInactive = false) const // the nearest, beginning with this object
    {
        for (const Object* object = this; object; object = object->m_parent)
            if (withInactive || object->m_active)
                if (T* found = object->Get<T>()) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAllBelow(bool withInactive = false) const
    {
        std::vector<T*> found;
        Walk([&](const Object& object) {
            if (!withInactive && !object.m_active) return false;
            for (Component* component : object.m_components)
                if (T* match = As<T>(component)) found.push_back(match);
            return true;
        });
        return found;
    }
    template <class T>
    T* GetBelow(bool withInactive = false) const
    {
        const auto found = GetAllBelow<T>(withInactive);
        return found.empty() ? nullptr : found.front();
    }
    const std::vector<Component*>& Components() const { return m_components; }

    // Visits this object and all its descendants, parents first. If the visitor returns false, the descendants of that object
    // are skipped.
    void Walk(const std::function<bool(const Object&)>& visit) const;

    // Finds an active object that isn't about to be destroyed.
    static Object* Find(std::string_view name);
    static Object* FindByTag(std::string_view tag);
    template <class T>
    static std::vector<T*> FindAll()
    {
        std::vector<T*> found;
        for (Object* root : Roots())
            for (T* match : root->GetAllBelow<T>()) found.push_back(match);
        return found;
    }
    static const std::vector<Object*>& Roots();
    static std::size_t Count(); // number of existing objects

    // Returns a number that changes whenever an object on this layer is activated, deactivated, moved in the tree or destroyed,
    // or may have changed its position. Compare it to avoid searching the tree for changes.
    static std::uint64_t TreeChanges(int layer);
    static std::uint64_t MovesOnLayer(int layer);

    // Sends a message to this object's components. Returns false if there is no handler.
    template <class Argument>
    bool Tell(const Message<Argument>& message, const std::type_identity_t<Argument>& argument)
    {
        return Tell(message.Number(), &argument);
    }
    bool Tell(const Message<>& message) { return Tell(message.Number(), nullptr); }
    bool Tell(MessageNumber message, const void* argument, bool alsoInactive = false);
    bool SendUp(MessageNumber message, const void* argument);

    const Vec3& LocalPosition() const { return m_position; }
    const Quat& LocalRotation() const { return m_rotation; }
    const Vec3& LocalScale() const { return m_scale; }
    void SetLocalPosition(const Vec3& position);
    void SetLocalRotation(const Quat& rotation); // all zeros: no rotation
    void SetLocalScale(const Vec3& scale);
    Vec3 Position() const { return Vec3(ToWorld()[3]); }
    Quat Rotation() const;
    Vec3 Scale() const;
    void SetPosition(const Vec3& position);
    void SetRotation(const Quat& rotation);
    const Matrix& ToWorld() const;
    // Returns a number that changes whenever this object's position in the world may have changed.
    std::uint32_t Moves() const;

private:
    friend class World;
    friend class Component;

    explicit Object(std::string name);
    ~Object() override;

    template <class T>
    static T* As(Component* component)
    {
        if constexpr (std::is_same_v<T, Component>)
            return component;
        else
            return dynamic_cast<T*>(component);
    }
    void FollowParent();
    void MarkActive(bool active);
    void Touch();
    void Unlink();

    std::string m_name, m_tag;
    Object* m_parent = nullptr;
    std::vector<Object*> m_children;
    std::vector<Component*> m_components;
    Vec3 m_position{0};
    Quat m_rotation{1, 0, 0, 0};
    Vec3 m_scale{1};
    mutable Matrix m_toWorld{1};
    std::uint32_t m_moves = 0;
    std::uint8_t m_layer = 0;
    mutable bool m_placeKnown = false;
    bool m_activeSelf = true;
    bool m_active = false;
    bool m_marked = false;
    bool m_ending = false;
    bool m_kept = false;
};

} // namespace kelmor
