#pragma once

#include "ui/Press.h"
#include "ui/UICommonBuffInfo.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// A boost or offer with icon and remaining time. Holding it shows a tool-tip.
class UICommonBuffItem : public UIWidget
{
    COMPONENT(UICommonBuffItem)
    Ref<UITimeLeft> timeLabel;
    Ref<UILabel> detailDesc;
    UICommonBuffItem() { SetSize({96, 122}); }

    void SetContent(const UICommonBuffInfo& info);
    // Whether it already looks like this; the end times may differ by a few seconds.
    bool Shows(const UICommonBuffInfo& info) const;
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

// A row of them, filled by features such as the shop. Setting the same list again costs little, because only changed items are
// updated.
class UICommonBuffPanel : public Component
{
    PLAIN_COMPONENT(UICommonBuffPanel)
    static constexpr float kStep = 120; // from one item to the next
    Event<> onCount;                    // raised when more or fewer are visible

    void SetContent(IUICommonBuffInfoProvider* provider);
    void SetBuffInfo(const std::vector<UICommonBuffInfo>& infos);
    std::vector<UICommonBuffItem*> Items() const; // the visible ones
    void OnTimeEnd();                             // when one of them ends, the provider is asked again

protected:
    void Created() override;

private:
    void HandleBuffInfoUpdate();
    Ref<IUICommonBuffInfoProvider> m_infoProvider;
    std::vector<Ref<UICommonBuffItem>> m_items; // can be more than are visible
    std::size_t m_shown = 0;
};

} // namespace kelmor
