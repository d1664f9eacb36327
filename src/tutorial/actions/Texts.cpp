#include "core/TutorialUtility.h"
#include "tutorial/actions/BasicText.h"

// Texts without a target to tap.
namespace kelmor
{
namespace
{

// Waits until the player closes the text, or closes it after a while and continues the lesson meanwhile.
class TActionText : public TActionBasicText
{
    PLAIN_COMPONENT(TActionText)
public:
    void LoadFrom(const ActionRow& row) override
    {
        TActionBasicText::LoadFrom(row);
        m_waitTap = !row.Says("Wait Tap", "N", "Yes");
        m_tipTime = row.Number("Tip Time", -1.0f);
        m_tapToContinue = m_waitTap;
    }
    void Execute() override { m_portrait = TutorialUtility::RebuildFormat(m_portrait); }
    void UpdateAction() override
    {
        switch (SendText()) {
        case Sent::Empty:
            return ActionComplete();
        case Sent::Now:
            break;
        default:
            return;
        }
        if (m_waitTap) { // anywhere
            const Callback<> tapped(*this, Method<>(&TActionText::Tapped));
            TutorialOverlay::FullScreenOpMask(tapped);
            TutorialOverlay::Current().ClearTextHandler();
            TutorialOverlay::Current().SetTextHandler(tapped);
        } else if (m_tipTime > 0) {
            CloseTextIn(m_tipTime);
            ActionComplete();
        }
    }
    void Abort() override
    {
        if (m_waitTap) TutorialOverlay::DisableOpMask(true);
        CloseText();
    }
    bool CancelableAfterEffect() const override { return m_tipTime > 0; }

private:
    void Tapped()
    {
        if (!IsFullText()) return FullText();
        Abort();
        ActionComplete();
    }
    bool m_waitTap = true;
    float m_tipTime = -1; // seconds; not above 0: it stays
};
const ActionSheet texts{"TutorialActionText", "Text", &TypeOf<TActionText>};

} // namespace
} // namespace kelmor
