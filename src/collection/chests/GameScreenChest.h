#pragma once

#include "collection/chests/ChestSnapshot.h"
#include "collection/chests/GameTreasurePlatform.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// An invisible button over the picture of a chest.
class UIChestSpot : public UIButton
{
    PLAIN_COMPONENT(UIChestSpot)

private:
    void Draw(Canvas&, const Rect&) const override {}
};

// The texts beside a chest.
class UIChestPanel : public Component
{
    COMPONENT(UIChestPanel)
    Ref<UILabel> labelName, freeMark;
    Ref<UIAmount> keys;
    Ref<UISprite> lockMask;
    Ref<UIChestSpot> spot;

    virtual void SetInfo(const UIChestInfo& info);
    const UIChestInfo& Info() const { return m_info; }

protected:
    bool IsLocked() const { return ChestSnapshot::ShoudlLockChest(m_info.chestUid); }

private:
    void TurnTo();
    UIChestInfo m_info;
};

// The chest in front, with the buttons that open it.
class UIFocusedChestPanel : public UIChestPanel
{
    COMPONENT(UIFocusedChestPanel)
    Ref<UILabel> buyKeyDesc, available, buttonLabelFree, captionOpen;
    Ref<UIAmount> openKeyCount, batchKeyCount;
    Ref<UITimeLeft> freeLabel;
    Ref<UIButton> buttonOpen, buttonBatchOpen, buttonRule, buttonAddKey;
    void SetInfo(const UIChestInfo& info) override;

private:
    void Open();
    void BatchOpen();
    void AddKey();
    void ShowRule();
    void UpdateFreeTime();
};

// While a chest opens, the player can't leave by the plus of a resource or by a link in the chat, because the contents are
// shown only once.
void HoldPlayer(UIGameResourcePanel& resources, bool isHeld);

// The chest room. Its disc turns the chosen chest to the front. Another screen shows what an opened chest contained.
class GameScreenChest : public ProviderScreen<IChestInfoProvider>
{
    COMPONENT(GameScreenChest)
    Ref<UITreasureView> picture;
    Ref<UIPanel> controls; // everything that fades while a chest opens
    Ref<UIFocusedChestPanel> chestPanel;
    Ref<UIChestPanel> leftPanel, rightPanel;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> buttonReturn, buttonInventory;

    static void FocusInBegin(std::string chestUid) { s_focusInBegin = std::move(chestUid); } // the next time it is shown
    void OnVisibleWithoutTransition() override;
    bool IsBusy() const { return m_focusing.IsRunning() || m_isOpening; }

protected:
    void Created() override { buttonReturn->TakeBackKey(); }
    void Attach(IChestInfoProvider& chests) override;
    void Fill(IChestInfoProvider& chests) override;
    void Disabled() override;

private:
    std::array<UIChestPanel*, 3> Panels() const { return {chestPanel.Get(), leftPanel.Get(), rightPanel.Get()}; }
    const UIChestInfo* Find(std::string_view uid) const;
    const UIChestInfo* First() const;
    void OnFocus(const std::string& uid) { TurnTo(uid, false); }
    Process TurnTo(std::string uid, bool immediately);
    void Drag(const Vec2& pixels);
    void DragFocus(float degree);
    void OnFocusMiddle();
    void DoOpenChests(const int& count);
    Process Open(int count);
    Process AskForKeys(int count);
    void OnOpenChestsCompleted(bool success, const UIChestInfo& chest, const std::vector<UIChestItemInfo>& items);
    void AddKeys();
    void Return();
    void GoToInventory();

    inline static std::string s_focusInBegin;
    std::vector<UIChestInfo> m_chests;
    std::string m_focused; // id of the chest in front
    Process m_focusing;
    bool m_isOpening = false;
    bool m_hasLeft = false; // the next visit begins with the best chest again
    float m_dragged = 0;
};

} // namespace kelmor
