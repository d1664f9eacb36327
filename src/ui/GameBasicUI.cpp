#include "ui/GameBasicUI.h"

#include "core/ButtonMgr.h"

namespace kelmor
{

void GameBasicUI::Describe(Type<Self>& type) { type.Fields<&Self::id>(); }

void GameBasicUI::Enabled()
{
    if (auto* widget = GetObject().Get<UIWidget>()) ButtonMgr::RegisterUI(id, *widget);
}

} // namespace kelmor
