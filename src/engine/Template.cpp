#include "engine/Template.h"

#include "engine/LayoutBuilder.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scenes.h"
#include "engine/ui/UIArrangement.h"

#include <map>

namespace kelmor
{
namespace
{
std::map<std::string, TemplatePtr, std::less<>>& Cache()
{
    static std::map<std::string, TemplatePtr, std::less<>> cache;
    return cache;
}

void DropUnused()
{
    std::erase_if(Cache(), [](const auto& entry) { return entry.second.use_count() == 1; });
}

std::string_view PlainName(std::string_view path) { return path.substr(path.rfind('/') + 1); }
} // namespace

LayoutFilePtr ReadLayout(const AssetPtr& asset)
{
    if (!asset) return nullptr;
    std::vector<LayoutProblem> problems;
    auto file = std::make_shared<LayoutFile>(ReadLayoutFile(asset->name + asset->extension, asset->bytes, problems));
    for (const LayoutProblem& problem : problems) LogError("{}:{}: {}", file->name, problem.line, problem.what);
    return file;
}

TemplatePtr Template::From(const AssetPtr& asset)
{
    const LayoutFilePtr file = ReadLayout(asset);
    if (!file) return nullptr;
    if (file->roots.size() != 1) {
        LogError("{}:{}: a template has one object at the top, not {}", file->name,
                 file->roots.empty() ? 1 : file->roots[1].number, file->roots.size());
        return nullptr;
    }
    const auto made = std::make_shared<Template>();
    made->m_name = PlainName(asset->name);
    made->m_file = file;
    return made;
}

bool Template::IsActive() const { return !m_file || LayoutBuilder::IsActive(m_file->roots.front()); }

Object& Template::CopyInactive(Object* parent) const
{
    Object* copy;
    if (m_file) {
        copy = LayoutBuilder(*m_file).Build(parent).front().object;
    } else {
        copy = &MakeArranged(*m_type, parent, UIForm::Panel);
    }
    copy->SetName(m_name);
    LayoutBuilder::PutAsCopy(*copy, parent);
    return *copy;
}

Object& Template::Copy(Object* parent) const
{
    Object& copy = CopyInactive(parent);
    copy.SetActive(IsActive());
    return copy;
}

TemplatePtr FindTemplate(std::string_view path)
{
    const auto known = Cache().find(path);
    if (known != Cache().end()) return known->second;
    TemplatePtr found = Template::From(LoadResource(path, "GameObject"));
    if (!found) {
        const TypeInfo* type = FindType(PlainName(path));
        if (!type || !type->make) return nullptr;
        const auto made = std::make_shared<Template>();
        made->m_name = PlainName(path);
        made->m_type = type;
        found = made;
    }
    WhenFreeing(&DropUnused);
    return Cache().emplace(path, std::move(found)).first->second;
}

bool ReadField(const FieldText& text, TemplatePtr& found)
{
    found = FindTemplate(text.Text());
    return found || text.Refuse("there is no template '" + text.Text() + "'");
}

// ---- copies of objects

struct TreeCopy final : Copies
{
    std::map<const Living*, Living*> copies;
    std::vector<std::pair<Component*, Component*>> components; // original, copy

    Living* Of(Living* original) const override
    {
        const auto found = copies.find(original);
        return found == copies.end() ? nullptr : found->second;
    }

    Object& CopyObject(const Object& original, Object* parent)
    {
        Object& copy = Object::MakeInactive(original.Name(), parent);
        copies[&original] = &copy;
        copy.SetTag(original.Tag());
        copy.SetLayer(original.Layer());
        copy.SetLocalPosition(original.LocalPosition());
        copy.SetLocalRotation(original.LocalRotation());
        copy.SetLocalScale(original.LocalScale());
        for (Component* component : original.Components()) {
            Component& made = copy.AddBare(component->GetType());
            copies[component] = &made;
            components.emplace_back(component, &made);
        }
        for (const Object* child : std::vector(original.Children())) {
            if (child->IsDestroying()) continue;
            CopyObject(*child, &copy).SetActive(child->IsActiveSelf());
        }
        return copy;
    }

    void CopyInsides()
    {
        for (const auto& [original, copy] : components) {
            const TypeInfo& type = original->GetType();
            CopyFields(*original, *copy);
            for (const FieldInfo& field : type.fields) field.followCopies(field.at(*copy), *this);
            for (const PartInfo& part : type.parts) {
                Component* whole = part.get(*original);
                if (Living* own = Of(whole)) whole = static_cast<Component*>(own);
                if (whole) part.set(*copy, *whole);
            }
            copy->SetEnabled(original->IsEnabled());
        }
        for (const auto& [original, copy] : components) Object::BindParts(*copy, true);
        for (const auto& [original, copy] : components) LayoutBuilder::TellFieldsSet(*copy);
    }
};

Object& CopyOf(const Object& original, Object* parent)
{
    TreeCopy tree;
    Object& copy = tree.CopyObject(original, parent);
    tree.CopyInsides();
    LayoutBuilder::PutAsCopy(copy, parent);
    copy.SetActive(original.IsActiveSelf());
    return copy;
}

bool CopyFields(const Component& from, Component& to)
{
    const TypeInfo& type = from.GetType();
    if (type.cppType != to.GetType().cppType) return false;
    for (const FieldInfo& field : type.fields) field.copy(field.at(to), field.at(const_cast<Component&>(from)));
    return true;
}

} // namespace kelmor
