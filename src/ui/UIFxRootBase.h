#pragma once

// Not used yet: effects on widgets that hide while a dialog is open.

#include "engine/Object.h"

namespace kelmor
{

// Hides a widget's effects while a dialog or tool-tip is open, because effects are drawn in front of everything.
class UIFxRootBase : public Component
{
    COMPONENT(UIFxRootBase)
    Ref<Object> fxRoot;
    bool AutoPlayFx = true; // shown again automatically

protected:
    void Enabled() override;
    void Disabled() override;
    virtual void RevertFx();
    virtual void HideFx();

private:
    void Opened() { HideFx(); }
    void Closed();
};

// The glow for a thing's rank. In a scrolling list, it is switched off shortly after its cell has left the visible area.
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
