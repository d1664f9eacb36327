#pragma once

#include "engine/LayoutFile.h"
#include "engine/Object.h"

namespace kelmor
{

// Makes objects from a layout file: first all objects and components, then the fields, so that each can refer to any
// other; the parts; and at last the active flags, while everything above is still inactive.
class LayoutBuilder
{
public:
    explicit LayoutBuilder(const LayoutFile& file) : m_file(file) {}

    struct Root
    {
        Object* object; // still inactive
        bool isActive;  // what it is to be
    };
    std::vector<Root> Build(Object* parent);
    static bool IsActive(const LayoutLine& object); // what it is to be
    static void TellFieldsSet(Component& component);

    void Report(int line, std::string_view what) const;
    Object* Find(Object& from, const std::string& path) const;

private:
    struct Made
    {
        Ref<Component> component;
        const LayoutLine* line; // null: added for a declared part
        bool isBound;           // came with a template
    };

    Root Make(const LayoutLine& line, Object* parent, bool isKnown);
    Root MakeObject(const LayoutLine& line, Object* parent, bool& isKnown);
    void AddComponent(Object& object, const LayoutLine& line, int nth);
    void SetProperty(Root& made, const LayoutLine& field);
    void AddNamedParts();
    void SetFields(Component& component, const LayoutLine& line);

    const LayoutFile& m_file;
    std::vector<Root> m_roots;
    std::vector<Made> m_made;
};

} // namespace kelmor
