#pragma once

#include "engine/Process.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "ui/ScreenAdapter.h"
#include "ui/Screens.h"

namespace kelmor
{

// A line of the log, or its call stack.
struct UILogInfo
{
    int index = 0;
    bool isStackTrace = false;
};
class UILogItem : public Component
{
    COMPONENT(UILogItem)
    Ref<UILabel> text;
    bool Show(const UILogInfo& info);
};

// Shows the log to developers. Follows the newest lines until the player scrolls up.
//     GamePanelLog::SetVisible(true);
class GamePanelLog : public Component, public IGameDialog
{
    COMPONENT(GamePanelLog)
    Rows<UILogItem> logTable;
    Ref<UIButton> buttonFirst, buttonPrevious, buttonNext, buttonCurrent, buttonClear, buttonClose;

    static bool Visible();
    static void SetVisible(bool visible);
    void OnOpen(const Passby&) override;

    void MoveToFirst();
    void MoveToPrevious() { MoveBy(-1); }
    void MoveToNext();
    void MoveToCurrent();

private:
    void Clear();
    void Changed();
    void Fill();
    void ShowNewest();
    void MoveBy(float pages);
    void LookBack() { m_isLive = false; }

    bool m_isLive = true;
};

// Shows build, version and, after the log-in, the user in a corner of the screen.
class GamePanelWatermark : public FollowsScreen
{
    COMPONENT(GamePanelWatermark)
    Ref<UILabel> label;

protected:
    void Started() override { ShowVersion(); }

private:
    void Fit() override;
    Process ShowVersion();
};

} // namespace kelmor
