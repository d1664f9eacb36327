#pragma once

// Not used yet: a small menu beside the selected object.

#include "engine/Template.h"
#include "engine/ui/UILayouts.h"

namespace kelmor
{

// A row of buttons, centred on its parent. Needs a grid on the same object. Override Refresh to fill it:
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
    Object* AddItem(const std::string& name); // `name` is a text key
    std::size_t GetItemsCount() const { return GetObject().Children().size(); }
    void Reposition();

protected:
    void Enabled() override { Refresh(); }
};

// Animates a part of a dialog like a dialog, each time it is shown.
class UInnerDialogAnimationHelper : public Component
{
    COMPONENT(UInnerDialogAnimationHelper)
    bool doAlpha = true, doScale = false;

protected:
    void Enabled() override;

private:
    void ReSetPosition(); // arranges its lists again, because the animation began with a small size
};

} // namespace kelmor
