#pragma once

#include "app/Features.h"
#include "engine/Device.h"
#include "engine/Localisation.h"
#include "support/PlayTest.h"
#include "ui/GameUI.h"

namespace kelmor
{

// Provides the user interface with the common dialogs and English texts.
class ScreensTest : public PlayTest
{
protected:
    ScreensTest()
    {
        TheGame();
        GameUI::Reset();
        Localisation::Clear();
        Localisation::AddFolder(GameFolder() + "/texts");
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
