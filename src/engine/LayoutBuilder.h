#pragma once

#include "engine/LayoutFile.h"
#include "engine/Object.h"

namespace kelmor
{

// Creates objects from a layout file. First come all objects and components, including those of templates, then the fields, so
// that each can refer to any object. Then the parts are bound, the file's changes to its templates are applied, and finally the
// active flags are set. Until then all objects are inactive.
class LayoutBuilder
{
public:
    explicit LayoutBuilder(const LayoutFile& file) : m_file(file) {}
    LayoutBuilder(const LayoutBuilder&) = delete;

    struct Built
    {
        Object* object; // still inactive
        bool isActive;  // whether to activate it
    };
    std::vector<Built> Build(Object* parent);
    static bool IsActive(const LayoutLine& object); // whether the file wants it active
    static void TellFieldsSet(Component& component);
    // Moves a copy below a parent: position zero, no rotation, scale 1, the parent's layer.
    static void PutAsCopy(Object& copy, Object* parent);

    void Report(int line, std::string_view what) const;
    // The file and the line of a field, for problems that are only found later.
    static std::pair<std::string_view, int> PlaceOf(const FieldText& field);
    Object* Find(Object& from, const std::string& path) const;

private:
    struct Made
    {
        Ref<Component> component;
        const LayoutLine* line; // null if it was added for a declared part
        bool isKnown;           // comes from a template and is changed by this file
        LayoutBuilder* by;
    };

    struct Empty // an object without components and children
    {
        Ref<Object> object;
        const LayoutLine* line;
        LayoutBuilder* by;
    };

    void MakeObjects(Object* parent);
    Built Make(const LayoutLine& line, Object* parent, bool isKnown);
    Built MakeObject(const LayoutLine& line, Object* parent, bool& isKnown);
    Object& MakeFrom(const LayoutFile& file, Object* parent);
    void AddComponent(Object& object, const LayoutLine& line, int nth);
    void SetProperty(Built& made, const LayoutLine& field);
    void AddNamedParts();
    void BindParts();
    void ReportUnseen() const;
    void SetFields(Component& component, const LayoutLine& line);

    const LayoutFile& m_file;
    std::vector<Built> m_roots; // objects at the top level of the file, in order
    std::vector<Made> m_made;
    std::vector<Empty> m_empty;
    std::vector<std::shared_ptr<LayoutBuilder>> m_templates; // templates used by the file
};

} // namespace kelmor
