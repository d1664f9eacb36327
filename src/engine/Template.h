#pragma once

#include "engine/Bundle.h"
#include "engine/LayoutFile.h"
#include "engine/Object.h"

namespace kelmor
{

class Template;
using TemplatePtr = std::shared_ptr<const Template>;

// What objects are made from: a layout file, or a component type that is arranged by its own description.
//     if (const TemplatePtr row = FindTemplate("ui/MailRow")) row->Copy(&grid.GetObject());
class Template
{
public:
    static TemplatePtr From(const AssetPtr& asset); // of kind "GameObject"; null without an asset

    const std::string& Name() const { return m_name; }      // without its folders
    const LayoutFile* File() const { return m_file.get(); } // null: arranged by the component's description

    // With the template's name and active flag. Below a parent: zero position, no turn, scale 1 and the parent's layer.
    Object& Copy(Object* parent = nullptr) const;
    // Inactive whatever the template says, so that it can be filled first.
    Object& CopyInactive(Object* parent = nullptr) const;
    bool IsActive() const;

private:
    friend TemplatePtr FindTemplate(std::string_view path);
    std::string m_name;
    LayoutFilePtr m_file;
    const TypeInfo* m_type = nullptr;
};

// Told in the log, with file and line, if something in it can't be understood; the rest is used. Null without an asset.
LayoutFilePtr ReadLayout(const AssetPtr& asset);

// The file of this path among the game's own resources, else the component type of this name, else null: then it is
// looked for anew the next time. Kept until FreeUnused.
TemplatePtr FindTemplate(std::string_view path);
bool ReadField(const FieldText& text, TemplatePtr& found); // by its path

// Objects that serve as templates themselves, and whole trees: names, places, components with their declared fields,
// references within the tree. The copy has the original's active flag; its place as for templates.
Object& CopyOf(const Object& original, Object* parent = nullptr);
// The declared fields of one component to another of exactly the same type; false for another one.
bool CopyFields(const Component& from, Component& to);

} // namespace kelmor
