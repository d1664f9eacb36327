#pragma once

#include "engine/Process.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "ui/ScreenAdapter.h"
#include "ui/Screens.h"

namespace kelmor
{

// A line of the captured log, or the calls that led to it.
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

// The captured log, for developers. It follows the newest lines until somebody looks back.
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

// Which game this is, in a corner of the screen: build, version and, once logged in, the user.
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
