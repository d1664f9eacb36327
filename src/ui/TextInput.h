#pragma once

#include "engine/ui/UIInput.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Rejects emoji and pictographs in input fields, because other players' devices may not be able to show them.
//     inputName->validator = &CharacterValidator::OnInputValidateCommon;
struct CharacterValidator
{
    static char16_t OnInputValidateCommon(const std::string& text, std::size_t place, char16_t added);
};

// For a label that grows with its text. At the maximum width, it changes to a single line that shrinks to fit.
class UILabelLengthTool : public Component
{
    COMPONENT(UILabelLengthTool)
    Ref<UILabel> label; // empty: the one on this object
    int maxWidth = 0;
    void FixLabel(UILabel& grown) const;

protected:
    void LateUpdate() override;
};

// Animated dots for waiting messages, for example "..   ".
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
