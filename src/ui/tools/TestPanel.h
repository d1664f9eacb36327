#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "engine/ui/UIButton.h"

#include <string>
#include <vector>

// The buttons, fields and words of developers' scenes, in a column at the left edge. A page tells all of them anew in each
// frame, and what it no longer tells is gone:
//     void FXTestPlayer::Tell(TestPanel& panel)
//     {
//         panel.Field(m_fxName);
//         if (panel.Button("PlayFX")) PlayFX();
//     }
// Such a scene is a file in resources/scenes/tools, and opens by its name:
//     ./play --scene Effects
namespace kelmor
{

class TestPanel;

class TestPage : public Component
{
    PLAIN_COMPONENT(TestPage)
    virtual void Tell(TestPanel&) {}

protected:
    void Enabled() override;
    void Disabled() override;
    virtual void Ready() {} // sheets and bundles can be used

private:
    Process Begin();
};

class TestPanel : public Singleton<TestPanel>
{
    PLAIN_COMPONENT(TestPanel)
    enum class Width
    {
        Whole,
        Part // a fourth of it
    };

    bool Button(const std::string& text, bool isOn = true, Width width = Width::Whole); // true once for each tap
    bool Field(std::string& value);                                                     // true when something was typed
    void Words(const std::string& text);
    void Beside() { m_isBeside = true; } // the next one stands in the same line

protected:
    void Created() override;
    void LateUpdate() override;

private:
    friend class TestPage;
    template <class Widget>
    Widget& Next(Vec2 size);
    void Show(TestPage& page);
    void TrimTo(std::size_t count);

    std::vector<Ref<TestPage>> m_pages;
    std::vector<Ref<UIWidget>> m_shown;
    std::size_t m_told = 0; // in this frame
    Vec2 m_corner{0};       // where the next one goes
    float m_lineHeight = 0;
    bool m_isBeside = false, m_isFolded = false;
};

} // namespace kelmor
