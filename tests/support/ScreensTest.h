#pragma once

#include "engine/Device.h"
#include "engine/Localisation.h"
#include "support/EngineTest.h"
#include "ui/Feature.h"
#include "ui/GameUI.h"
#include "ui/Things.h"

namespace kelmor
{

// An interface with the common dialogs, and texts in English.
class ScreensTest : public EngineTest
{
protected:
    ScreensTest()
    {
        static const bool registered = [] {
            Screens screens;
            Dialogs dialogs;
            Things things;
            RegisterUI(screens, dialogs, things);
            return true;
        }();
        static_cast<void>(registered);
        GameUI::Reset();
        Localisation::Clear();
        Localisation::AddFolder(TextsFolder());
        root = &Object::Make("UI Root").Add<UIRoot>();
        Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(*root);
        Frame();
    }
    ~ScreensTest() override
    {
        GameUI::Reset();
        Localisation::Clear();
        Device::Reset();
    }
    UIRoot* root;
};

} // namespace kelmor
