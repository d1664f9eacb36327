#include "engine/LayoutBuilder.h"

#include "engine/Color.h"
#include "engine/Curve.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/ui/UIPanel.h"

#include <array>
#include <map>

namespace kelmor
{
namespace
{
using Kind = LayoutLine::Kind;

const LayoutLine* FieldOf(const LayoutLine& line, std::string_view name)
{
    for (const LayoutLine& below : line.below)
        if (below.kind == Kind::Field && below.name == name) return &below;
    return nullptr;
}

// "position 0 20" would be an object with this name.
bool IsFieldWithoutColon(std::string_view name)
{
    constexpr std::array kFields{"position ", "rotation ", "scale ", "layer ", "tag ", "active ", "template "};
    return std::ranges::any_of(kFields, [name](std::string_view field) { return name.starts_with(field); });
}

std::vector<const LayoutFile*> s_building; // files being built, the outermost first
} // namespace

void LayoutBuilder::Report(int line, std::string_view what) const { LogError("{}:{}: {}", m_file.name, line, what); }

std::pair<std::string_view, int> LayoutBuilder::PlaceOf(const FieldText& field)
{
    return {field.m_builder->m_file.name, field.m_line->number};
}

bool LayoutBuilder::IsActive(const LayoutLine& object)
{
    const LayoutLine* active = FieldOf(object, "active");
    return !active || ReadFlag(active->value).value_or(true);
}

void LayoutBuilder::TellFieldsSet(Component& component)
{
    try {
        component.FieldsSet();
    } catch (...) {
        LogFailure(component.Who());
    }
}

void LayoutBuilder::PutAsCopy(Object& copy, Object* parent)
{
    if (!parent) return;
    copy.SetLocalPosition(Vec3(0));
    copy.SetLocalRotation(kNoTurn);
    copy.SetLocalScale(Vec3(1));
    copy.SetLayerOfTree(parent->Layer());
}

std::vector<LayoutBuilder::Built> LayoutBuilder::Build(Object* parent)
{
    MakeObjects(parent);
    AddNamedParts();
    for (const Made& made : m_made)
        if (made.line && !made.isKnown) made.by->SetFields(*made.component, *made.line);
    BindParts();
    for (const Made& made : m_made) {
        if (!made.line || made.line->below.empty()) continue;
        if (made.isKnown) made.by->SetFields(*made.component, *made.line);
        TellFieldsSet(*made.component);
    }
    ReportUnseen();
    return m_roots;
}

void LayoutBuilder::MakeObjects(Object* parent)
{
    s_building.push_back(&m_file);
    const Guard made = [] { s_building.pop_back(); };
    for (const LayoutLine& line : m_file.roots) m_roots.push_back(Make(line, parent, false));
}

LayoutBuilder::Built LayoutBuilder::MakeObject(const LayoutLine& line, Object* parent, bool& isKnown)
{
    if (const LayoutLine* from = FieldOf(line, "template")) {
        const TemplatePtr source = FindTemplate(from->value);
        if (source && source->File() && Contains(s_building, source->File())) {
            Report(from->number, fmt::format("the template '{}' contains itself", from->value));
        } else if (source) {
            isKnown = true;
            Object& object = source->File() ? MakeFrom(*source->File(), parent) : source->CopyInactive(parent);
            object.SetName(line.name);
            return {&object, source->IsActive()};
        } else {
            Report(from->number, fmt::format("there is no template '{}'", from->value));
        }
    }
    if (isKnown && parent)
        if (Object* known = parent->Child(line.name)) return {known, known->IsActiveSelf()};
    isKnown = false;
    return {&Object::MakeInactive(line.name, parent), true};
}

// Creates only the objects. The rest waits until the outer file has added its own objects, which may be parts of the template's
// components.
Object& LayoutBuilder::MakeFrom(const LayoutFile& file, Object* parent)
{
    LayoutBuilder& other = *m_templates.emplace_back(std::make_shared<LayoutBuilder>(file));
    other.MakeObjects(parent);
    m_made.insert(m_made.end(), other.m_made.begin(), other.m_made.end());
    m_empty.insert(m_empty.end(), other.m_empty.begin(), other.m_empty.end());
    Object& object = *other.m_roots.front().object;
    PutAsCopy(object, parent);
    return object;
}

// Below the copy of a template, a line can change existing objects.
LayoutBuilder::Built LayoutBuilder::Make(const LayoutLine& line, Object* parent, bool isKnown)
{
    Built made = MakeObject(line, parent, isKnown);
    Object& object = *made.object;
    std::map<std::string_view, int> counts;
    for (const LayoutLine& below : line.below) {
        if (below.kind == Kind::Component) {
            AddComponent(object, below, isKnown ? counts[below.name]++ : -1);
        } else if (below.kind == Kind::Field) {
            SetProperty(made, below);
        } else if (IsFieldWithoutColon(below.name)) {
            Report(below.number, "a field is written as 'name: value'");
        } else {
            const Built child = Make(below, &object, isKnown);
            child.object->SetActive(child.isActive);
        }
    }
    if (object.Components().empty() && object.Children().empty()) m_empty.push_back({object, &line, this});
    return made;
}

void LayoutBuilder::AddComponent(Object& object, const LayoutLine& line, int nth)
{
    const TypeInfo* type = FindType(line.name);
    if (!type || !type->make) {
        Report(line.number, fmt::format("there is no component '{}'{}", line.name, type ? " of its own: it is abstract" : ""));
        return;
    }
    for (Component* component : object.Components()) {
        if (nth < 0 || component->GetType().cppType != type->cppType || nth-- > 0) continue;
        m_made.push_back({*component, &line, true, this});
        return;
    }
    m_made.push_back({object.AddBare(*type), &line, false, this});
}

void LayoutBuilder::SetProperty(Built& made, const LayoutLine& field)
{
    Object& object = *made.object;
    const FieldText text(*this, object, field, field.value);
    const auto vector = [&](auto set) {
        if (Vec3 value; ReadField(text, value)) (object.*set)(value);
    };
    if (field.name == "position")
        vector(&Object::SetLocalPosition);
    else if (field.name == "scale")
        vector(&Object::SetLocalScale);
    else if (field.name == "rotation") {
        if (Quat turn; ReadField(text, turn)) object.SetLocalRotation(turn);
    } else if (field.name == "layer")
        object.SetLayerOfTree(LayerNumber(field.value));
    else if (field.name == "tag")
        object.SetTag(text.Text());
    else if (field.name == "active")
        ReadField(text, made.isActive);
    else if (field.name == "keepOverScenes") {
        if (bool keeps; ReadField(text, keeps) && keeps) object.KeepOverScenes();
    } else if (field.name != "template")
        text.Refuse(fmt::format("an object has no field '{}'; those of a component stand below its [name]", field.name));
}

// Objects with the name of a declared part get the part's component automatically.
void LayoutBuilder::AddNamedParts()
{
    for (std::size_t i = 0; i < m_made.size(); ++i) {
        if (m_made[i].isKnown) continue;
        const Component& component = *m_made[i].component;
        for (const PartInfo& part : component.GetType().parts) {
            const TypeInfo& type = part.type();
            Object* named = nullptr;
            bool isThere = false;
            component.GetObject().Walk([&](const Object& object) {
                if (object.Name() != part.name || &object == &component.GetObject()) return !isThere;
                if (!named) named = const_cast<Object*>(&object);
                for (const Component* candidate : object.Components()) isThere |= candidate->GetType().Is(type);
                return !isThere;
            });
            if (named && !isThere && type.make) m_made.push_back({named->AddBare(type), nullptr, false, this});
        }
    }
}

// Begins with the lowest objects, because a component may use its parts as soon as it gets them.
void LayoutBuilder::BindParts()
{
    std::vector<const Component*> fresh;
    for (const Made& made : m_made)
        if (!made.isKnown) fresh.push_back(made.component.Get());
    std::ranges::sort(fresh);
    const auto bind = [&fresh](const Object& object, const auto& again) -> void {
        for (std::size_t i = object.Children().size(); i-- > 0;) again(*object.Children()[i], again);
        for (std::size_t i = object.Components().size(); i-- > 0;)
            if (Component& component = *object.Components()[i]; std::ranges::binary_search(fresh, &component))
                Object::BindParts(component, true);
    };
    for (auto root = m_roots.rbegin(); root != m_roots.rend(); ++root) bind(*root->object, bind);
}

// Reports empty objects of the interface below a component with parts, and those that are only switched off: most often a part
// or an object of the template was meant. Others are places for what is added later, which a field names.
void LayoutBuilder::ReportUnseen() const
{
    const auto isNamed = [](const std::vector<LayoutLine>& lines, const std::string& name, const auto& again) -> bool {
        return std::ranges::any_of(lines, [&](const LayoutLine& line) {
            return line.value.find(name) != name.npos || again(line.below, name, again);
        });
    };
    const auto mayBePart = [](const Object& object) {
        if (!object.GetAbove<UIPanel>(true) && !object.GetAbove<UIWidget>(true)) return false;
        for (const Object* above = &object; above; above = above->Parent())
            for (const Component* component : above->Components())
                if (!component->GetType().parts.empty()) return true;
        return false;
    };
    for (const auto& [object, line, by] : m_empty) {
        if (!object || !object->Components().empty() || !object->Children().empty()) continue;
        if (!FieldOf(*line, "active") && !mayBePart(*object)) continue;
        if (isNamed(by->m_file.roots, line->name, isNamed)) continue;
        by->Report(line->number, fmt::format("'{}' is empty: no part and nothing in a template has this name", line->name));
    }
}

void LayoutBuilder::SetFields(Component& component, const LayoutLine& line)
{
    const TypeInfo& type = component.GetType();
    for (const LayoutLine& field : line.below) {
        const FieldText text(*this, component.GetObject(), field, field.value);
        if (const FieldInfo* known = type.Field(field.name)) {
            known->read(known->at(component), text);
        } else if (const PartInfo* part = type.Part(field.name)) {
            Component* found = nullptr;
            for (Component* candidate : text.FindComponents())
                if (!found && candidate->GetType().Is(part->type())) found = candidate;
            found ? part->set(component, *found)
                  : void(text.Refuse(fmt::format("'{}' is no {}", field.value, part->type().name)));
        } else if (bool enabled; field.name == "enabled") {
            if (ReadField(text, enabled)) component.SetEnabled(enabled);
        } else {
            std::string known;
            for (const FieldInfo& own : type.fields) known += fmt::format("{}{}", known.empty() ? "; it has " : ", ", own.name);
            text.Refuse(fmt::format("{} has no field '{}'{}", type.name, field.name, known));
        }
    }
}

Object* LayoutBuilder::Find(Object& from, const std::string& path) const
{
    if (path == ".") return &from;
    for (Object* object = &from; object; object = object->Parent())
        if (Object* found = object->Child(path)) return found;
    const std::size_t slash = path.find('/');
    for (std::size_t i = 0; i < m_roots.size(); ++i) // the object may have another name than the root of its template
        if (std::string_view(path).substr(0, slash) == m_file.roots[i].name)
            return slash == path.npos ? m_roots[i].object : m_roots[i].object->Child(std::string_view(path).substr(slash + 1));
    return nullptr;
}

// ---- field texts

std::string FieldText::Text() const { return Unquoted(m_text); }

std::vector<FieldText> FieldText::Items() const
{
    std::vector<FieldText> items;
    for (const LayoutLine& line : m_line->below)
        if (line.kind == Kind::Item) items.push_back({*m_builder, *m_from, line, line.value});
    if (items.empty() && !m_text.empty())
        for (const std::string& piece : Split(m_text, ','))
            items.push_back({*m_builder, *m_from, *m_line, std::string(Trim(piece))});
    return items;
}

std::vector<FieldText> FieldText::Words() const
{
    std::vector<FieldText> words;
    for (std::string& word : Split(m_text, ' '))
        if (!word.empty()) words.push_back({*m_builder, *m_from, *m_line, std::move(word)});
    return words;
}

std::vector<std::pair<std::string_view, FieldText>> FieldText::Members() const
{
    std::vector<std::pair<std::string_view, FieldText>> members;
    for (const LayoutLine& line : m_line->below)
        if (line.kind == Kind::Field) members.push_back({line.name, {*m_builder, *m_from, line, line.value}});
    return members;
}

Object* FieldText::Find() const { return m_builder->Find(*m_from, Text()); }

std::vector<Component*> FieldText::FindComponents() const
{
    const Object* object = Find();
    return object ? object->Components() : std::vector<Component*>();
}

bool FieldText::Refuse(std::string_view why) const
{
    m_builder->Report(m_line->number, why);
    return false;
}

bool ReadField(const FieldText& text, bool& flag)
{
    const auto read = ReadFlag(text.Text());
    if (read) flag = *read;
    return read || text.Refuse("'" + text.Text() + "' should be yes or no");
}

bool ReadField(const FieldText& text, std::string& value)
{
    value = text.Text();
    return true;
}

namespace
{
// A single number is used for all coordinates. z is optional.
template <class Vector>
bool ReadVector(const FieldText& text, Vector& vector)
{
    const std::string whole = text.Text();
    Vector read(0);
    int count = 0;
    for (const FieldText& word : text.Words()) {
        const auto number = Parse<float>(word.Text());
        if (!number || count == Vector::length())
            return text.Refuse(fmt::format("'{}' should be {} numbers", whole, Vector::length()));
        read[count++] = *number;
    }
    if (count == 1) read = Vector(read[0]);
    if (count != Vector::length() && count != 1 && !(count == 2 && Vector::length() == 3))
        return text.Refuse(fmt::format("'{}' should be {} numbers", whole, Vector::length()));
    vector = read;
    return true;
}

template <class Value>
bool Take(const FieldText& text, const std::optional<Value>& read, Value& value, std::string_view wanted)
{
    if (read) value = *read;
    return read || text.Refuse(fmt::format("'{}' should be {}", text.Text(), wanted));
}
} // namespace

bool ReadField(const FieldText& text, Vec2& vector) { return ReadVector(text, vector); }
bool ReadField(const FieldText& text, Vec3& vector) { return ReadVector(text, vector); }
bool ReadField(const FieldText& text, Vec4& vector) { return ReadVector(text, vector); }
bool ReadField(const FieldText& text, Quat& turn)
{
    Vec3 angles;
    if (!ReadVector(text, angles)) return false;
    turn = TurnOf(angles);
    return true;
}
bool ReadField(const FieldText& text, Color& color)
{
    return Take(text, ParseColor(text.Text()), color, "a colour as in FF8000");
}
bool ReadField(const FieldText& text, Curve& curve)
{
    return Take(text, Curve::Parse(text.Text()), curve, "times and values as in '0 0, 1 1'");
}

} // namespace kelmor
