#include "engine/World.h"

#include "engine/Log.h"

#include <algorithm>
#include <glm/ext/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <utility>

namespace kelmor
{
namespace
{
std::vector<std::string>& Layers()
{
    static auto* layers = new std::vector<std::string>{
        "Default",       "Path Grid", "EnvTerrain", "LOS Targeting", "AbilityPresentation", "HeroViewer",
        "GameModelView", "Hidden",    "UI"};
    return *layers;
}

void NeedAlive(const Object* parent)
{
    if (parent && !parent->IsAlive()) ThrowDeadReference(typeid(Object));
}

Quat Sound(const Quat& rotation) { return rotation == Quat(0, 0, 0, 0) ? Quat(1, 0, 0, 0) : glm::normalize(rotation); }
} // namespace

int LayerNumber(std::string_view name)
{
    auto& layers = Layers();
    const auto found = std::find(layers.begin(), layers.end(), name);
    if (found != layers.end()) return static_cast<int>(found - layers.begin());
    if (layers.size() == 32) {
        LogError("no layer left for '{}'", name);
        return 0;
    }
    layers.emplace_back(name);
    return static_cast<int>(layers.size()) - 1;
}

// ---- creation

Object::Object(std::string name) : m_name(std::move(name)) {}
Object::~Object() = default;

Object& Object::MakeInactive(std::string name, Object* parent)
{
    NeedAlive(parent);
    auto& object = *new Object(std::move(name));
    World& world = World::Get();
    ++world.objects;
    object.m_activeSelf = false;
    object.m_parent = parent;
    if (parent) object.m_layer = parent->m_layer;
    (parent ? parent->m_children : world.roots).push_back(&object);
    return object;
}

Object& Object::Make(std::string name, Object* parent)
{
    Object& object = MakeInactive(std::move(name), parent);
    object.SetActive(true);
    return object;
}

Component& Object::AddBare(const TypeInfo& type)
{
    NeedAlive(this);
    if (!type.make) throw std::logic_error(fmt::format("'{}' is abstract: '{}' can't have one", type.name, m_name));
    Component& component = *type.make();
    World::Get().Adopt(component, *this);
    m_components.push_back(&component);
    return component;
}

Component& Object::Add(const TypeInfo& type)
{
    Component& component = AddBare(type);
    BindParts(component, false);
    World::Get().Create(component);
    World::Get().Switch(component);
    return component;
}

void Object::BindParts(Component& component, bool hideMissing)
{
    Object& owner = component.GetObject();
    for (const PartInfo& part : component.GetType().parts) {
        Component* found = part.get(component);
        if (!found) {
            const TypeInfo& type = part.type();
            owner.Walk([&](const Object& object) {
                if (!found && &object != &owner && object.m_name == part.name)
                    for (Component* candidate : object.m_components)
                        if (!found && candidate->GetType().Is(type)) found = candidate;
                return !found;
            });
            if (!found) {
                Object& child = MakeInactive(std::string(part.name), &owner);
                found = &child.Add(type);
                if (!hideMissing) child.SetActive(true);
            }
            part.set(component, *found);
        }
        for (const auto& whenBound : part.whenBound) whenBound(component, *found);
    }
}

std::string Object::Who() const { return fmt::format("object '{}'", m_name); }

void Object::SetLayerOfTree(int layer)
{
    m_layer = static_cast<std::uint8_t>(layer);
    for (Object* child : m_children) child->SetLayerOfTree(layer);
}

// ---- activation

void Object::SetActive(bool active)
{
    if (m_activeSelf == active || !IsAlive()) return;
    m_activeSelf = active;
    FollowParent();
}

// Reused lists for nested calls of FollowParent, because pooled objects are activated and deactivated in every frame.
static std::vector<std::vector<Component*>> s_lists;

void Object::FollowParent()
{
    World& world = World::Get();
    // While the program ends, new objects stay inactive. Otherwise, two managers that use each other could create each other
    // for ever.
    const bool active = m_activeSelf && (!m_parent || m_parent->m_active) && !world.quitting;
    if (active == m_active) return;
    ++world.treeChanges[m_layer];
    std::vector<Component*> components;
    if (!s_lists.empty()) {
        components = std::move(s_lists.back());
        s_lists.pop_back();
    }
    const auto collect = [&] {
        Walk([&](const Object& object) {
            if (object.m_active) components.insert(components.end(), object.m_components.begin(), object.m_components.end());
            return object.m_active;
        });
    };
    if (active) {
        MarkActive(true);
        collect();
        for (Component* component : components) world.Create(*component);
    } else {
        collect();
        MarkActive(false);
        for (Component* component : components) world.StopProcesses(*component);
    }
    for (Component* component : components) world.Switch(*component);
    components.clear();
    s_lists.push_back(std::move(components));
}

void Object::MarkActive(bool active)
{
    m_active = active;
    for (Object* child : m_children)
        if (child->m_activeSelf && child->m_active != active) child->MarkActive(active);
}

// ---- destruction

void Object::Destroy()
{
    if (m_marked || !IsAlive()) return;
    m_marked = true;
    World::Get().doomedObjects.push_back(*this);
}

void Object::DestroyNow()
{
    if (m_ending || !IsAlive()) return;
    m_marked = m_ending = true;
    m_activeSelf = false;
    FollowParent();
    World::Get().End(*this);
}

void Object::ClearChildren()
{
    while (!m_children.empty()) {
        Object* last = m_children.back();
        last->DestroyNow();
        if (!m_children.empty() && m_children.back() == last) break; // already being destroyed further up the call stack
    }
}

bool Object::IsDestroying() const
{
    for (const Object* object = this; object; object = object->m_parent)
        if (object->m_marked || !object->IsAlive()) return true;
    return false;
}

// ---- tree

void Object::Unlink()
{
    World& world = World::Get();
    ++world.treeChanges[m_layer];
    std::erase(m_parent ? m_parent->m_children : world.roots, this);
    m_parent = nullptr;
}

void Object::SetParent(Object* parent, Keep keep)
{
    if (parent == m_parent || !IsAlive()) return;
    NeedAlive(parent);
    if (parent && parent->IsBelow(*this)) throw std::logic_error(fmt::format("'{}' can't be put below itself", m_name));
    const Vec3 position = Position();
    const Quat rotation = Rotation();
    const Vec3 scale = Scale();
    Unlink();
    m_parent = parent;
    (parent ? parent->m_children : World::Get().roots).push_back(this);
    if (keep == Keep::World) {
        const Vec3 outer = parent ? parent->Scale() : Vec3(1);
        for (int i = 0; i < 3; ++i) m_scale[i] = outer[i] == 0 ? 1 : scale[i] / outer[i];
        SetRotation(rotation);
        SetPosition(position);
    } else if (keep == Keep::Nothing) {
        m_position = Vec3(0);
        m_rotation = Quat(1, 0, 0, 0);
        m_scale = Vec3(1);
    }
    Touch();
    FollowParent();
}

int Object::Place() const
{
    const auto& siblings = m_parent ? m_parent->m_children : World::Get().roots;
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Object::SetPlace(int place)
{
    if (!IsAlive()) return;
    auto& siblings = m_parent ? m_parent->m_children : World::Get().roots;
    ++World::Get().treeChanges[m_layer];
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + std::clamp(place, 0, static_cast<int>(siblings.size())), this);
}

bool Object::IsBelow(const Object& ancestor) const
{
    for (const Object* object = this; object; object = object->m_parent)
        if (object == &ancestor) return true;
    return false;
}

Object* Object::Child(std::string_view path) const
{
    const std::size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (Object* child : m_children) {
        if (child->m_name != name) continue;
        if (slash == std::string_view::npos) return child;
        if (Object* found = child->Child(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

void Object::Walk(const std::function<bool(const Object&)>& visit) const
{
    if (!visit(*this)) return;
    for (std::size_t i = 0; i < m_children.size(); ++i) m_children[i]->Walk(visit);
}

const std::vector<Object*>& Object::Roots() { return World::Get().roots; }
std::size_t Object::Count() { return World::Get().objects; }
std::uint64_t Object::TreeChanges(int layer) { return World::Get().treeChanges[static_cast<std::size_t>(layer)]; }
std::uint64_t Object::MovesOnLayer(int layer) { return World::Get().moves[static_cast<std::size_t>(layer)]; }

namespace
{
Object* FindWhere(const std::vector<Object*>& objects, const auto& matches)
{
    for (Object* object : objects) {
        if (!object->IsActive() || object->IsDestroying()) continue;
        if (matches(*object)) return object;
        if (Object* found = FindWhere(object->Children(), matches)) return found;
    }
    return nullptr;
}
} // namespace

Object* Object::Find(std::string_view name)
{
    return FindWhere(Roots(), [name](const Object& object) { return object.Name() == name; });
}
Object* Object::FindByTag(std::string_view tag)
{
    return FindWhere(Roots(), [tag](const Object& object) { return object.Tag() == tag; });
}

// ---- messages

bool Object::Tell(MessageNumber message, const void* argument, bool alsoInactive)
{
    if ((!m_active && !alsoInactive) || !IsAlive()) return false;
    // Handlers may change the list of components and send further messages. So first collect the handlers, then call them.
    struct Call
    {
        Component* component;
        const HandlerInfo* handler;
    };
    static std::vector<Call> s_calls; // nested calls add theirs at the end
    const std::size_t begin = s_calls.size();
    for (Component* component : m_components)
        for (const HandlerInfo& handler : component->GetType().handlers)
            if (handler.message == message) s_calls.push_back({component, &handler});
    const std::size_t end = s_calls.size();
    for (std::size_t i = begin; i < end; ++i) {
        const auto [component, handler] = s_calls[i];
        if (!component->IsAlive()) continue;
        try {
            handler->call(*component, argument);
        } catch (...) {
            LogFailure(fmt::format("{}, {}", component->Who(), MessageName(message)));
        }
    }
    s_calls.resize(begin);
    return end > begin;
}

bool Object::SendUp(MessageNumber message, const void* argument)
{
    std::vector<Object*> path; // a handler may move an object, but the original ancestors still get the message
    for (Object* object = this; object; object = object->m_parent) path.push_back(object);
    bool heard = false;
    for (Object* object : path) heard |= object->Tell(message, argument);
    return heard;
}

// ---- position

void Object::Touch()
{
    if (!m_placeKnown) return; // the position hasn't been read since the last change, here and below
    m_placeKnown = false;
    ++m_moves;
    ++World::Get().moves[m_layer];
    for (Object* child : m_children) child->Touch();
}

std::uint32_t Object::Moves() const
{
    ToWorld();
    return m_moves;
}

const Matrix& Object::ToWorld() const
{
    if (!m_placeKnown) {
        const Matrix local =
            glm::translate(Matrix(1), m_position) * glm::mat4_cast(m_rotation) * glm::scale(Matrix(1), m_scale);
        m_toWorld = m_parent ? m_parent->ToWorld() * local : local;
        m_placeKnown = true;
    }
    return m_toWorld;
}

Quat Object::Rotation() const { return m_parent ? m_parent->Rotation() * m_rotation : m_rotation; }
Vec3 Object::Scale() const { return m_parent ? m_parent->Scale() * m_scale : m_scale; }

// Many objects get the same position again in every frame. This isn't a change, so nothing below has to be updated.
void Object::SetLocalPosition(const Vec3& position)
{
    if (std::exchange(m_position, position) != position) Touch();
}
void Object::SetLocalRotation(const Quat& rotation)
{
    const Quat sound = Sound(rotation);
    if (std::exchange(m_rotation, sound) != sound) Touch();
}
void Object::SetLocalScale(const Vec3& scale)
{
    if (std::exchange(m_scale, scale) != scale) Touch();
}
void Object::SetPosition(const Vec3& position)
{
    SetLocalPosition(m_parent ? Vec3(glm::inverse(m_parent->ToWorld()) * Vec4(position, 1)) : position);
}
void Object::SetRotation(const Quat& rotation)
{
    SetLocalRotation(m_parent ? glm::inverse(m_parent->Rotation()) * Sound(rotation) : rotation);
}

} // namespace kelmor
