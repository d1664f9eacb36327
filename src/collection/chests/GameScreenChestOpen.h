#pragma once

#include "collection/chests/GameScreenChest.h"
#include "ui/GameUI.h"
#include "ui/Screens.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

// A reward. Held down, it explains itself; a rune can be sold at once.
class UIChestOpenItem : public UIThingCell
{
    COMPONENT(UIChestOpenItem)
    UIChestOpenItem() { SetSize({156, 230}); } // with room for the name below
    Ref<UIButton> btnSell;
    void SetInfo(const UIChestItemInfo& info);
    const UIChestItemInfo& Info() const { return m_info; }
    void Appear(Vec2 appearPos, Vec2 settlePos, float size);
    void Leave(Vec2 to);

protected:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return kBeside; }

private:
    static constexpr float kBeside = 10; // of the plate, because a name may be as wide as the tile
    Process Sell();
    UIChestItemInfo m_info;
};

// Shows the contents of a chest one after the other. A new hero is presented first, before the next item appears.
class GameScreenChestOpen : public Component, public IGameScreen
{
    COMPONENT(GameScreenChestOpen)
    Ref<UITreasureView> picture;
    Ref<UIPanel> controls;                // hidden while a new hero is presented
    Ref<UIWidget> itemGrid, appearAnchor; // where rewards land, and where they fly from
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> buttonReturn, buttonOpen, buttonBatchOpen, buttonContinue;
    Ref<UIAmount> openKeyCount, batchKeyCount;
    Ref<UIChestSpot> spotLeft, spotRight; // the other chests
    Ref<UIToggle> toogleSkipUnlockAnimation;
    float appearInterval = 0.1f; // seconds between two rewards

    void SetPassbyObject(const Passby& passby) override;
    bool IsRevealing() const { return m_revealing.IsRunning(); }
    int Appeared() const { return m_appeared; }

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    struct Line;
    void ShowHeader();
    void CountKeys(); // keys may have been returned or used
    void ShowButtons(bool shown);
    Process Reveal();
    Process Open(int count);
    Process AskForKeys(int count);
    Outcome<bool> Present(const UIChestItemInfo& item, int place);
    bool HasPresentation(const UIChestItemInfo& item) const;
    void PutBack(); // the cells of the last opening
    UIChestOpenItem& TakeCell();
    Vec2 PlaceOf(int index) const;
    float SizeOfCells() const;
    void DoOpenChests(int count);
    void OpenOne() { DoOpenChests(1); }
    void OpenBatch();
    void Return();
    void GoToLeft() { GoToOther(1); }
    void GoToRight() { GoToOther(2); }
    void GoToOther(std::size_t place); // counted from this chest
    void SkipChanged(bool on) { GameUI::SetSkipUnlockAnimation(on); }
    void OnOpenChestsCompleted(bool success, const UIChestInfo& chest, const std::vector<UIChestItemInfo>& items);

    std::shared_ptr<UIChestOpenInfo> m_info;
    IChestInfoProvider* Provider() const { return m_info ? m_info->infoProvider.As<IChestInfoProvider>() : nullptr; }
    std::vector<Ref<UIChestOpenItem>> m_cells, m_spare; // m_cells: those of this opening
    Process m_revealing;
    int m_appeared = 0;
    bool m_isOpening = false;
    Ref<IChestInfoProvider> m_heard;
};

} // namespace kelmor
