#pragma once

#include "engine/ui/UIInput.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// For what players type: keeps emoji and pictographs out, which other players' devices may lack.
//     inputName->validator = &CharacterValidator::OnInputValidateCommon;
struct CharacterValidator
{
    static char16_t OnInputValidateCommon(const std::string& text, std::size_t place, char16_t added);
};

// For a label that grows with its text: at the greatest width it becomes one line that shrinks.
class UILabelLengthTool : public Component
{
    COMPONENT(UILabelLengthTool)
    Ref<UILabel> label; // none: the one beside it
    int maxWidth = 0;
    void FixLabel(UILabel& grown) const;

protected:
    void LateUpdate() override;
};

// "..   ": dots that move on with the time, for whoever waits.
class UIDotDotDot
{
public:
    UIDotDotDot(float dotTime, int numDots, char baseDot = ' ', char moveDot = '.');
    const std::string& GetDots();
    void Reset();

private:
    float m_dotTime;
    double m_lastDotTime = 0;
    std::size_t m_sequence = 0;
    std::string m_dots;
    char m_baseDot, m_moveDot;
};

} // namespace kelmor
