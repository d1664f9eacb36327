#pragma once

#include "modes/fortune/FortuneTellerMgr.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// A card on the board: its possible reward, and whether it has been won.
class UIFortuneTellerLootItem : public UIWidget
{
    COMPONENT(UIFortuneTellerLootItem)
    Ref<UIThingCell> icon;
    Ref<UILabel> valueCount;
    void SetContent(const UIFortuneTellerLootItemInfo& info);
    void SetSelect(bool selected); // highlights the card
    bool IsSelected() const { return m_isSelected; }

protected:
    void Created() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isSelected = false, m_isWon = false;
};

// The way past the teller, the deal, the light that runs over the cards and stops on the prize. A tap skips the way in.
class GameScreenFortuneTeller : public ProviderScreen<FortuneTellerMgr>
{
    COMPONENT(GameScreenFortuneTeller)
    Ref<UILabel> title;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIStage> platform;
    Ref<UIWidget> board;
    Ref<UIButton> btnBack, btnLoot, btnFree, mask;
    Ref<UIAmount> labelCost;
    Ref<UITimeLeft> remainTimeValue;
    Ref<UIFortuneTellerLootItem> heroTips; // the hero's stone on the board, shown by the teller while the cards fly

    void OnVisibleWithoutTransition() override { Enter(); }
    bool IsInPlay() const { return m_playing.IsRunning(); }

protected:
    void Created() override;
    void Attach(FortuneTellerMgr& teller) override { Follow(teller.OnFreeReady, &Self::Changed); }
    void Fill(FortuneTellerMgr& teller) override;
    void Disabled() override;

private:
    void Enter();
    void PlayFree() { Start(true); }
    void PlayPaid() { Start(false); }
    void Start(bool free);
    void Skip() { m_isSkipped = true; }
    void Return();

    Process Arrive();
    Process Play(bool free);
    Process Deal();
    void PlaceCards(); // at once, without the rest of their flight
    Process Spin(Outcome<Answer> answer);
    Process Win(int card);
    void Select(int card); // -1: none

    std::vector<Ref<UIFortuneTellerLootItem>> m_cards;
    Process m_playing;
    bool m_isSkipped = false;
};

} // namespace kelmor
