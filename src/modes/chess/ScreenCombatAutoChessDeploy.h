#pragma once

#include "battle/deploy/DeployHeroInfoPanel.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/flow/CombatMgr.h"
#include "modes/chess/AutoChessMgr.h"
#include "tutorial/overlay/Pointers.h"
#include "ui/ProviderView.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// A card of the deck, or a free place in it.
struct AutoChessHero
{
    ChessBoard::Card card;    // without a number: a free place
    bool hasSameHero = false; // the same hero is on the board, and this card can give it another star
    int place = 0;
    std::string Key() const { return std::to_string(place); }
};

// A dragged card becomes an army below the finger. A tap locks or unlocks the card.
class UIBattleAutoChessDeployItem : public UIBattleHeroItem
{
    COMPONENT(UIBattleAutoChessDeployItem)
    bool Show(const AutoChessHero& hero);
    int ChessId() const { return m_hero.card.chessId; }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    void Begin();
    void Carry();
    void End();
    void Tapped();
    AutoChessHero m_hero;
};
inline Message<int> OnChessCardDrawn_{"OnChessCardDrawn"}, OnChessCardTapped_{"OnChessCardTapped"}; // the card's chess id

// Shown over the board before a fight: the deck, the actions for the selected piece, and the button that starts the fight.
class ScreenCombatAutoChessDeploy : public ProviderScreen<CombatMgr>
{
    COMPONENT(ScreenCombatAutoChessDeploy)
    Ref<UILabel> slotTip, hint, updating;
    Ref<UIAmount> playerCoin, playerTicket, refreshCost;
    Ref<UIWidget> contextMenu;
    Rows<UIBattleAutoChessDeployItem> heroGrid;
    Rows<UICombatDeployHeroItem> team; // in its order
    Ref<UITutorialFinger> hand;        // shows how to drag a card
    Ref<UIButton> btnClose, btnBattle, btnRefresh, btnPreview, btnSell, btnRemove, btnEarlier;

protected:
    void Created() override;
    void Attach(CombatMgr& battle) override;
    void Fill(CombatMgr& battle) override;

private:
    void TakeCard(const int& chessId);
    void Lock(const int& chessId);
    void Land(int chessId, int armyId, std::optional<DeployGridPosition> cell);
    void Select(Army*) { Changed(); }
    void SelectFromTeam(const int& army);
    void TakeOff(Army& army);
    const ChessBoard::Hero* Selected() const;
    Process Sell();
    void Remove();
    void Preview();
    void MoveEarlier();
    Process TellHints();
    Process ShowHand();
    void Close() { AutoChessMgr::Instance().LeaveBoard(); }
    void Fight() { AutoChessMgr::Instance().Fight(); }
    void Refresh() { AutoChessMgr::Instance().Refresh(); }
    std::vector<AutoChessHero> Cards();
    std::vector<int> m_places; // the chess id in each place of the deck, so that cards keep their places when one is taken out
};

} // namespace kelmor
