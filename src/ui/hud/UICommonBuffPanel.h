#pragma once

#include "ui/Press.h"
#include "ui/UICommonBuffInfo.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// One boost or offer: its icon, and the time it has left. Held down, it explains itself.
class UICommonBuffItem : public UIWidget
{
    COMPONENT(UICommonBuffItem)
    Ref<UITimeLeft> timeLabel;
    Ref<UILabel> detailDesc;
    UICommonBuffItem() { SetSize({96, 122}); }

    void SetContent(const UICommonBuffInfo& info);
    bool Shows(const UICommonBuffInfo& info) const; // the same, to the eye: its end may differ by a few seconds
    const UICommonBuffInfo& Info() const { return m_info; }

private:
    void Created() override;
    void Press();
    Tip BuffTip();
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 10; }
    UICommonBuffInfo m_info;
    Deadline m_end;
};

// A line of them, filled by whoever knows: what runs for the player, what the shop offers. The whole list may be pushed as
// often as one likes; what is unchanged isn't touched.
class UICommonBuffPanel : public Component
{
    PLAIN_COMPONENT(UICommonBuffPanel)

    void SetContent(IUICommonBuffInfoProvider* provider);
    void SetBuffInfo(const std::vector<UICommonBuffInfo>& infos);
    std::vector<UICommonBuffItem*> Items() const; // that are shown
    void OnTimeEnd();                             // of one of them: the provider is asked again

protected:
    void Created() override;

private:
    void HandleBuffInfoUpdate();
    Ref<IUICommonBuffInfoProvider> m_infoProvider;
    std::vector<Ref<UICommonBuffItem>> m_items; // more than are shown once a list has shrunk
    std::size_t m_shown = 0;
};

} // namespace kelmor
