#pragma once

#include "engine/LayoutFile.h"
#include "engine/Object.h"

namespace kelmor
{

// Makes objects from a layout file: first all objects and components, those of its templates too, then the fields, so that
// each can refer to any other; the parts; what the file changes in its templates' components; and at last the active flags,
// while everything above is still inactive.
class LayoutBuilder
{
public:
    explicit LayoutBuilder(const LayoutFile& file) : m_file(file) {}
    LayoutBuilder(const LayoutBuilder&) = delete;

    struct Root
    {
        Object* object; // still inactive
        bool isActive;  // what it is to be
    };
    std::vector<Root> Build(Object* parent);
    static bool IsActive(const LayoutLine& object); // what it is to be
    static void TellFieldsSet(Component& component);
    static void PutAsCopy(Object& copy, Object* parent); // below it: zero position, no turn, scale 1, and its layer

    void Report(int line, std::string_view what) const;
    Object* Find(Object& from, const std::string& path) const;

private:
    struct Made
    {
        Ref<Component> component;
        const LayoutLine* line; // null: added for a declared part
        bool isKnown;           // came with a template, which this file changes
        LayoutBuilder* by;
    };

    void MakeObjects(Object* parent);
    Root Make(const LayoutLine& line, Object* parent, bool isKnown);
    Root MakeObject(const LayoutLine& line, Object* parent, bool& isKnown);
    Object& MakeFrom(const LayoutFile& file, Object* parent);
    void AddComponent(Object& object, const LayoutLine& line, int nth);
    void SetProperty(Root& made, const LayoutLine& field);
    void AddNamedParts();
    void BindParts();
    void SetFields(Component& component, const LayoutLine& line);

    const LayoutFile& m_file;
    std::vector<Root> m_roots; // of the file's own, in its order
    std::vector<Made> m_made;
    std::vector<std::shared_ptr<LayoutBuilder>> m_templates; // that it is built from
};

} // namespace kelmor
