#pragma once

// Not used yet: a small menu beside the selected object.

#include "engine/Template.h"
#include "engine/ui/UILayouts.h"

namespace kelmor
{

// A small row of buttons that pops up beside what was chosen, centred on its parent. Stands on a grid; who fills it overrides
// Refresh:
//     Clear();
//     for (const char* action : {"INFO", "UPGRADE"}) AddItem(action);
//     Reposition();
class ContextMenuBase : public Component
{
    COMPONENT(ContextMenuBase)
    TemplatePtr itemTemplate; // with a label "Label", which shows the item's text
    float yOffset = 0;

    virtual void Refresh() {} // each time it appears
    void Clear() { GetObject().ClearChildren(); }
    Object* AddItem(const std::string& name); // a key of the texts
    std::size_t GetItemsCount() const { return GetObject().Children().size(); }
    void Reposition();

protected:
    void Enabled() override { Refresh(); }
};

// A part within a dialog that comes as dialogs do, each time it is shown.
class UInnerDialogAnimationHelper : public Component
{
    COMPONENT(UInnerDialogAnimationHelper)
    bool doAlpha = true, doScale = false;

protected:
    void Enabled() override;

private:
    void ReSetPosition(); // its lists were laid out while it was small
};

} // namespace kelmor
