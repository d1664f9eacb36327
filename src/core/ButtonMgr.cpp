#include "core/ButtonMgr.h"

#include "config/Session.h"
#include "config/TextMap.h"
#include "engine/ui/UIButton.h"

#include <set>

namespace kelmor
{
namespace
{
struct State
{
    TextMap<Ref<UIButton>> buttons;
    TextMap<Ref<UIWidget>> elements; // includes the buttons
    std::set<std::string> forbidden;
    Event<std::string> onActivated, onRefused;
};
Session<State> s;

template <class Element>
Element* Find(const TextMap<Ref<Element>>& elements, const std::string& name)
{
    const auto found = elements.find(name);
    return found == elements.end() ? nullptr : found->second.Get();
}
} // namespace

bool ButtonMgr::IsForbidden(const std::string& button) { return s->forbidden.contains(button); }

bool ButtonMgr::NotifyButtonActivate(const std::string& button)
{
    if (IsForbidden(button)) return s->onRefused(button), false;
    s->onActivated(button);
    return true;
}
Event<std::string>& ButtonMgr::OnActivated() { return s->onActivated; }
Event<std::string>& ButtonMgr::OnRefused() { return s->onRefused; }

void ButtonMgr::SetButtonEnable(const std::string& button, bool enabled)
{
    if (enabled)
        s->forbidden.erase(button);
    else
        s->forbidden.insert(button);
}

void ButtonMgr::RegisterButton(UIButton& button)
{
    if (button.Name().empty()) return;
    s->buttons[button.Name()] = button;
    RegisterUI(button.Name(), button);
}
void ButtonMgr::RegisterUI(const std::string& id, UIWidget& ui)
{
    if (!id.empty()) s->elements[id] = ui;
}
UIButton* ButtonMgr::GetButton(const std::string& name) { return Find(s->buttons, name); }
UIWidget* ButtonMgr::GetUI(const std::string& id) { return Find(s->elements, id); }

void ButtonMgr::GuardButtons() { UIButton::s_gate.mayPress = &NotifyButtonActivate, UIButton::s_gate.named = &RegisterButton; }

} // namespace kelmor
