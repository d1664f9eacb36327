#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "engine/ui/UIButton.h"

#include <string>
#include <vector>

// Buttons, fields and texts for developer scenes, in a column at the left edge. The scene declares all of them in each frame;
// those not declared any more are removed:
//     void FXTestPlayer::Tell(TestPanel& panel)
//     {
//         panel.Field(m_fxName);
//         if (panel.Button("PlayFX")) PlayFX();
//     }
// A developer scene is a file in resources/scenes/tools. To open it:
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
    virtual void Ready() {} // called when sheets and bundles are available

private:
    Process Begin();
};

class TestPanel : public Singleton<TestPanel>
{
    PLAIN_COMPONENT(TestPanel)
    enum class Width
    {
        Whole,
        Part // a quarter of it
    };

    bool Button(const std::string& text, bool isOn = true, Width width = Width::Whole); // returns true once for each tap
    bool Field(std::string& value); // returns true when the text has changed
    void Words(const std::string& text);
    void Beside() { m_isBeside = true; } // places the next element in the same line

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
    std::size_t m_told = 0; // elements declared in this frame
    Vec2 m_corner{0};       // position of the next element
    float m_lineHeight = 0;
    bool m_isBeside = false, m_isFolded = false;
};

} // namespace kelmor
