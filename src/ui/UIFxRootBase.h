#pragma once

// Not used yet: effects on widgets that hide while a dialog is open.

#include "engine/Object.h"

namespace kelmor
{

// Effects on a widget are drawn over everything: they hide while a dialog or a tip is open.
class UIFxRootBase : public Component
{
    COMPONENT(UIFxRootBase)
    Ref<Object> fxRoot;
    bool AutoPlayFx = true; // comes back by itself

protected:
    void Enabled() override;
    void Disabled() override;
    virtual void RevertFx();
    virtual void HideFx();

private:
    void Opened() { HideFx(); }
    void Closed();
};

// The glow of a thing's rank. In a list that scrolls it goes out, a moment after its cell has left the frame.
class UIFrameFx : public UIFxRootBase
{
    COMPONENT(UIFrameFx)
    static constexpr double UPDATE_INTERVAL_TIME = 1;
    std::vector<Ref<Object>> colorRankFxTran; // by rank; some have none
    bool displayInScroll = false;

    void SetColorRank(int rank);
    void HideColorRankFx();

protected:
    void Enabled() override;
    void Disabled() override;
    void RevertFx() override;
    void HideFx() override;

private:
    void FollowFrame();
    bool IsInFrame() const;
    int m_colorRank = 0;
    bool m_maskByDialog = false;
};

} // namespace kelmor
