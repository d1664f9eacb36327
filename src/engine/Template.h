#pragma once

#include "engine/Bundle.h"
#include "engine/LayoutFile.h"
#include "engine/Object.h"

namespace kelmor
{

class Template;
using TemplatePtr = std::shared_ptr<const Template>;

// Creates objects from a layout file, or from a component type that describes its own layout.
//     if (const TemplatePtr row = FindTemplate("ui/MailRow")) row->Copy(&grid.GetObject());
class Template
{
public:
    static TemplatePtr From(const AssetPtr& asset); // the asset's kind must be "GameObject"; null if the asset is null

    const std::string& Name() const { return m_name; }      // without folders
    const LayoutFile* File() const { return m_file.get(); } // null if the component's description defines the layout

    // The copy has the template's name and active flag. Below a parent, it gets position zero, no rotation, scale 1 and the
    // parent's layer.
    Object& Copy(Object* parent = nullptr) const;
    // The copy is always inactive, so that its content can be set first.
    Object& CopyInactive(Object* parent = nullptr) const;
    bool IsActive() const;

private:
    friend TemplatePtr FindTemplate(std::string_view path);
    std::string m_name;
    LayoutFilePtr m_file;
    const TypeInfo* m_type = nullptr;
};

// Reads a layout file. Errors are logged with file and line, and the rest is used. Returns null if the asset is null.
LayoutFilePtr ReadLayout(const AssetPtr& asset);

// Finds a template: a file in the game's own resources, or else a component type of this name. Templates are cached until
// FreeUnused. Returns null if there is none; the next call searches again.
TemplatePtr FindTemplate(std::string_view path);
bool ReadField(const FieldText& text, TemplatePtr& found); // the text is the path

// Copies an object and everything below it: names, positions, components with their declared fields, and references within the
// tree. The copy has the original's active flag and is placed like a copy of a template.
Object& CopyOf(const Object& original, Object* parent = nullptr);
// Copies the declared fields of a component to another one. Returns false if their types differ.
bool CopyFields(const Component& from, Component& to);

} // namespace kelmor
