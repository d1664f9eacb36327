#include "modes/chess/ScreenCombatAutoChessDeploy.h"

#include "assets/Effects.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/flow/CreateArmy.h"
#include "battle/ui/CombatArmyHUD.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Input.h"
#include "engine/Localisation.h"
#include "engine/Tween.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITouch.h"
#include "platform/Sound.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

static const Setting<bool> kShowsOrder{"EnableAutoChessAdjustTeamAbilityOrder", false};
static const Setting<int> kPlaces{"AutoChessMaxSlot", 7};               // of the deck
static const Setting<float> kHandSlides{"AutoChessDragTutoralTime", 5}; // seconds
static Session<std::size_t> s_hint;                                     // the next one

// ---- a card

void UIBattleAutoChessDeployItem::Describe(Type<Self>& type)
{
    type.On(OnDragStart_, &Self::Begin);
    type.On(OnDrag_, &Self::Carry);
    type.On(OnDragEnd_, &Self::End);
    type.On(OnClick_, &Self::Tapped);
}

bool UIBattleAutoChessDeployItem::Show(const AutoChessHero& hero)
{
    m_hero = hero;
    SetTouchable(true);
    const auto card =
        hero.card.chessId > 0
            ? CreateUIBattlePvePlayerHeroInfo(HeroItemStatus::Common, kChess.Piece(hero.card.heroId, hero.card.star), true)
            : std::nullopt;
    if (UI3DIcon::Use3DIcon())
        GetObject().GetOrAdd<UI3DIcon>().SetModel(card ? BustOf(*card) : "", card ? card->awakeningType : "", true);
    if (!card) {
        ShowEmpty();
        return true;
    }
    UIBattleHeroInfo shown = *card;
    shown.level = 0; // only stars count here
    SetInfo(shown);
    return true;
}

void UIBattleAutoChessDeployItem::Draw(Canvas& canvas, const Rect& area) const
{
    UIBattleHeroItem::Draw(canvas, area);
    if (m_isEmpty) return;
    const auto draw = [&](const char* icon, const Rect& place) {
        if (const TexturePtr texture = Atlas::Default()->Find(icon)) texture->Paint(canvas, place);
    };
    if (m_hero.card.cost > 0) {
        const Rect plate{area.x + 4, area.y + 2, 66, 38};
        canvas.Fill(Shape::Box(plate, 12), theme::kNight.WithAlpha(0.9f));
        draw("icon_autochesscoin", {plate.x + 4, plate.y + 4, 30, 30});
        const TextBlock cost(std::to_string(m_hero.card.cost), {.size = 27, .bold = true}, {});
        cost.Draw(canvas, {plate.x + 39, plate.Center().y - cost.Size().y / 2});
    }
    if (m_hero.card.locked) draw("icon_lock", {area.Right() - 44, area.y + 4, 38, 38});
    if (m_hero.hasSameHero) draw("icon_star", {area.Right() - 44, area.Bottom() - 84, 38, 38});
}

void UIBattleAutoChessDeployItem::Begin() { SendUp(OnChessCardDrawn_, m_isEmpty ? 0 : ChessId()); }
void UIBattleAutoChessDeployItem::Carry()
{
    const UIFinger* finger = UITouch::Current();
    if (DeployMgr* field = finger ? DeployMgr::Current() : nullptr) field->CarryTo(finger->position);
}
void UIBattleAutoChessDeployItem::End()
{
    if (DeployMgr* field = DeployMgr::Current()) field->Release(!Input::IsClearing());
}
void UIBattleAutoChessDeployItem::Tapped()
{
    if (!m_isEmpty) SendUp(OnChessCardTapped_, ChessId());
}

// ---- all of it

void ScreenCombatAutoChessDeploy::Describe(Type<Self>& type)
{
    type.Parts<&Self::slotTip, &Self::hint, &Self::updating, &Self::playerCoin, &Self::playerTicket, &Self::refreshCost,
               &Self::contextMenu, &Self::heroGrid, &Self::team, &Self::hand>();
    type.Text<&Self::updating>("AUTOCHESS/WAITING");
    type.Button<&Self::btnClose>(&Self::Close, "ChessBack");
    type.Button<&Self::btnBattle>(&Self::Fight, "ChessFight");
    type.Button<&Self::btnRefresh>(&Self::Refresh, "ChessRefresh");
    type.Button<&Self::btnPreview>(&Self::Preview);
    type.Button<&Self::btnSell>(&Self::Sell, "ChessSell");
    type.Button<&Self::btnRemove>(&Self::Remove, "ChessRemove");
    type.Button<&Self::btnEarlier>(&Self::MoveEarlier);
    type.Text<&Self::btnBattle>("COMBAT/START");
    type.Text<&Self::btnRefresh>("AUTOCHESS/REFRESH");
    type.Text<&Self::btnPreview>("AUTOCHESS/PREVIEW");
    type.Text<&Self::btnSell>("AUTOCHESS/SELL");
    type.Text<&Self::btnRemove>("AUTOCHESS/REMOVE");
    type.Text<&Self::btnEarlier>("AUTOCHESS/EARLIER");
    type.On(OnChessCardDrawn_, &Self::TakeCard);
    type.On(OnChessCardTapped_, &Self::Lock);
    type.On(OnPlayerPanelHeroSelected_, &Self::SelectFromTeam);
}

void ScreenCombatAutoChessDeploy::Created()
{
    btnClose->TakeBackKey();
    m_places.resize(static_cast<std::size_t>(std::max<int>(kPlaces, 1)));
    heroGrid->perLine = static_cast<int>(m_places.size());
    constexpr float kCard = 152, kGap = 12, kRoom = 1136, kHeight = 180; // seven cards; more are drawn smaller
    const float width = static_cast<float>(m_places.size()) * (kCard + kGap) - kGap, scale = std::min(1.0f, kRoom / width);
    heroGrid->SetRoom({width, kHeight});
    heroGrid->GetObject().SetLocalScale(Vec3(scale));
    heroGrid->GetObject().SetLocalPosition(heroGrid->GetObject().LocalPosition() + Vec3(0, (scale - 1) * kHeight / 2, 0));
    team->SetRoom({150, 500});
}

void ScreenCombatAutoChessDeploy::Attach(CombatMgr&)
{
    Follow(AutoChessMgr::Instance().OnUpdate, &Self::Changed);
    Follow(DeployMgr::onArmySelect, &Self::Select);
    Follow(DeployMgr::onPlaced, &Self::Changed);
    TellHints();
    ShowHand();
}

void ScreenCombatAutoChessDeploy::Fill(CombatMgr&)
{
    AutoChessMgr& chess = AutoChessMgr::Instance();
    const ChessBoard& board = chess.Board();
    playerCoin->Show("icon_autochesscoin", board.coins);
    playerTicket->Show(Price{GameAutoChessToken, 1}.Icon(), AutoChessMgr::Tokens());
    refreshCost->Show("icon_autochesscoin", AutoChessMgr::RefreshCost(), board.coins < AutoChessMgr::RefreshCost());
    btnRefresh->GetObject().SetActive(!Me().dayAutoChessFirstBattle);
    refreshCost->GetObject().SetActive(!Me().dayAutoChessFirstBattle);
    slotTip->SetText(Text::Plain(std::to_string(board.heroes.size()) + "/" + std::to_string(board.places)));
    slotTip->SetColor(board.HasRoom() ? theme::kGold : kWhite);
    heroGrid.Show(Cards(), {.keepPlace = true});

    std::vector<UIDeployArmyInfo> armies = UIDeployHeroInfoPanel::GetArmyHeros();
    std::ranges::stable_sort(armies, {}, [&](const UIDeployArmyInfo& one) {
        return std::ranges::find(board.heroes, one.hero.id, &ChessBoard::Hero::heroId) - board.heroes.begin();
    });
    team->GetObject().SetActive(kShowsOrder);
    team.Show(std::move(armies), {.keepPlace = true});
    const ChessBoard::Hero* selected = Selected();
    const DeployMgr* field = DeployMgr::Current();
    contextMenu->GetObject().SetActive(selected && !chess.IsBusy());
    team->Choose(selected ? std::to_string(field->Selected()->ICO_Id) : std::string());
    btnEarlier->GetObject().SetActive(kShowsOrder && selected && selected != board.heroes.data());
    btnRemove->PaintDisabled(std::ssize(board.deck) >= kChess.deck);
    updating->GetObject().SetActive(chess.IsWaiting());
    btnBattle->SetClickable(!chess.IsBusy());
}

std::vector<AutoChessHero> ScreenCombatAutoChessDeploy::Cards()
{
    const ChessBoard& board = AutoChessMgr::Instance().Board();
    for (int& place : m_places)
        if (!board.FindCard(place)) place = 0;
    for (const ChessBoard::Card& card : board.deck) {
        auto* free = FindIn(m_places, 0);
        if (free && !Contains(m_places, card.chessId)) *free = card.chessId;
    }
    std::vector<AutoChessHero> cards;
    for (const int id : m_places) {
        AutoChessHero& shown = cards.emplace_back(AutoChessHero{.place = static_cast<int>(cards.size())});
        if (const ChessBoard::Card* card = board.FindCard(id)) shown.card = *card;
        shown.hasSameHero = id > 0 && board.FindHero(shown.card.heroId);
    }
    return cards;
}

const ChessBoard::Hero* ScreenCombatAutoChessDeploy::Selected() const
{
    const DeployMgr* field = DeployMgr::Current();
    const Army* army = field ? field->Selected() : nullptr;
    return army && army->ICO_Team == TEAM_FRIEND ? AutoChessMgr::Instance().Board().FindHero(army->ICO_HeroId()) : nullptr;
}

void ScreenCombatAutoChessDeploy::SelectFromTeam(const int& army)
{
    if (DeployMgr* field = DeployMgr::Current()) field->SelectArmy(CombatObjMgr::GetArmy(army));
}

// ---- out of the deck

// Installs a piece exactly like those that stood there on entry, so that the battle's log doesn't differ.
static Army* Install(const std::string& hero, int star, DeployGridPosition cell)
{
    BattleHero piece{.memHero = kChess.Piece(hero, star),
                     .row = cell.y,
                     .column = cell.x,
                     .heroId = CommandRunner::CreateHeroId(TEAM_FRIEND)};
    Equip(piece, TEAM_FRIEND, {});
    return CreateArmy(PlanOf(piece, TEAM_FRIEND, {}));
}

// The hero appears at once, soldiers when they are loaded. If the card isn't placed, all of them are removed.
void ScreenCombatAutoChessDeploy::TakeCard(const int& chessId)
{
    const AutoChessMgr& chess = AutoChessMgr::Instance();
    const ChessBoard::Card* card = AutoChessMgr::Instance().Board().FindCard(chessId);
    DeployMgr* field = DeployMgr::Current();
    const bool canTake = card && field && !field->Dragged() && !chess.IsBusy();
    Army* army = canTake ? Install(card->heroId, card->star, {-1, -1}) : nullptr;
    if (!army) {
        if (UIFinger* finger = UITouch::Current()) finger->dragged = nullptr; // it must not move or drop another finger's army
        return;
    }
    Me().autoChessDragTutorial = false;
    const std::string hero = card->heroId;
    field->Bring(*army, {.mayLand =
                             [hero, id = army->ICO_Id](DeployGridPosition cell) {
                                 const ChessBoard& board = AutoChessMgr::Instance().Board();
                                 const Army* there = DeployArea::At(cell);
                                 if (const auto* same = board.FindHero(hero)) return same->star < kChess.stars;
                                 return there ? there->ICO_Id != id : true;
                             },
                         .isAimed = [hero](const Army& army) { return army.ICO_HeroId() == hero; },
                         .landed =
                             [self = Ref(this), chessId, id = army->ICO_Id](std::optional<DeployGridPosition> cell) {
                                 if (self)
                                     self->Land(chessId, id, cell);
                                 else
                                     CombatObjMgr::Remove(id);
                             }});
}

// A new army takes the place of one that has gone, but the piece placed last also acts last.
static void PutLast(const Army& army)
{
    bool isLater = false;
    for (const Army* one : CombatObjMgr::GetAllArmies()) {
        if (isLater) CombatObjMgr::Swap(army.ICO_HeroId(), one->ICO_HeroId());
        isLater |= one == &army;
    }
}

// Drops a card on a free cell or on another hero, which it replaces. If the same hero is already on the board, it gets a star
// wherever the card is dropped.
void ScreenCombatAutoChessDeploy::Land(int chessId, int armyId, std::optional<DeployGridPosition> cell)
{
    ChessBoard& board = AutoChessMgr::Instance().Board();
    Army* army = CombatObjMgr::GetArmy(armyId);
    const ChessBoard::Card* card = board.FindCard(chessId);
    DeployMgr* field = DeployMgr::Current();
    const auto refuse = [&](const char* why) {
        if (why) Toast(why, MessageType::Warning);
        CombatObjMgr::Remove(armyId);
        Changed();
    };
    if (!cell || !card || !army || !field || AutoChessMgr::Instance().IsBusy()) return refuse(nullptr);
    if (!board.CanBuy(*card)) return refuse("ERROR/NOT_ENOUGH_AUTOCHESS_COIN");
    if (const ChessBoard::Hero* same = board.FindHero(card->heroId)) {
        const auto& armies = CombatObjMgr::GetAllArmies();
        const auto standing = std::ranges::find_if(
            armies, [&](const Army* one) { return one->ICO_Id != armyId && one->ICO_HeroId() == same->heroId; });
        if (standing == armies.end() || !board.StarUp(chessId, same->chessId)) return refuse(nullptr);
        const DeployGridPosition stands = (*standing)->DeployCell();
        CombatObjMgr::Remove((*standing)->ICO_Id); // installed again, with one more star
        if (Army* grown = Install(same->heroId, same->star, stands)) {
            PlayEffect("fx_auto_chess_starup", grown->GetObject());
            PlayUISound("hero_level_up");
            if (CombatArmyHUD* hud = CombatArmyHUD::Of(*grown)) hud->ShowStarUp(1);
        }
        return refuse(nullptr); // the card is used up
    }
    const Army* there = DeployArea::At(*cell);
    if (const ChessBoard::Hero* piece = there ? board.FindHero(there->ICO_HeroId()) : nullptr) {
        const int replaced = piece->chessId;
        if (!board.Replace(chessId, replaced)) return refuse(nullptr);
        std::ranges::replace(m_places, chessId, replaced);           // it goes back to where the card was
        CombatObjMgr::Swap(army->ICO_HeroId(), there->ICO_HeroId()); // it acts when the other one did
        CombatObjMgr::Remove(there->ICO_Id);
    } else if (!board.HasRoom())
        return refuse("ERROR/AUTOCHESS_BATTLE_HERO_MAX");
    else if (board.Deploy(chessId, cell->y, cell->x))
        PutLast(*army);
    else
        return refuse(nullptr);
    field->Seat(*army, *cell);
    Changed();
}

void ScreenCombatAutoChessDeploy::Lock(const int& chessId)
{
    if (AutoChessMgr::Instance().IsBusy()) return;
    for (ChessBoard::Card& card : AutoChessMgr::Instance().Board().deck)
        if (card.chessId == chessId) card.locked = !card.locked;
    Changed();
}

// ---- what can be done with a piece

void ScreenCombatAutoChessDeploy::TakeOff(Army& army)
{
    if (DeployMgr* field = DeployMgr::Current()) field->SelectArmy(nullptr);
    CombatObjMgr::Remove(army.ICO_Id);
    Changed();
}

Process ScreenCombatAutoChessDeploy::Sell()
{
    const ChessBoard::Hero* piece = DeployMgr::LetGo() ? Selected() : nullptr;
    if (!piece) co_return;
    const int id = piece->chessId;
    const ChessBoard& board = AutoChessMgr::Instance().Board();
    const int left = board.coins + ChessBoard::PriceOf(piece->star);
    const bool canReplace = board.CanPlaceWith(left, false) || board.CanPlaceWith(left - AutoChessMgr::RefreshCost(), true);
    if (board.heroes.size() == 1 && !canReplace) co_return Toast("ERROR/BATTLE_TEAM_NOT_EXIST", MessageType::Warning);
    const Ref<Army> army = *DeployMgr::Current()->Selected();
    const std::string price = std::to_string(ChessBoard::PriceOf(piece->star));
    const std::string coins = Localisation::Get("GAMETHING/AUTO_CHESS_COIN");
    if (!co_await Ask("RUNE/SELL_HIGH_LEVEL_TITLE", Text("AUTOCHESS/SELL_HERO_CONTEXT", {price, coins}))) co_return;
    if (!army || !AutoChessMgr::Instance().Board().Sell(id)) co_return;
    PlayUISound("get_items");
    TakeOff(*army);
}

void ScreenCombatAutoChessDeploy::Remove()
{
    const ChessBoard::Hero* piece = DeployMgr::LetGo() ? Selected() : nullptr;
    if (!piece) return;
    if (AutoChessMgr::Instance().Board().Remove(piece->chessId))
        TakeOff(*DeployMgr::Current()->Selected());
    else
        Toast("AUTOCHESS/HERO_COUNT_FULL_IN_DECK");
}

void ScreenCombatAutoChessDeploy::Preview()
{
    const ChessBoard::Hero* piece = Selected();
    if (!piece) return;
    const auto hero = kChess.Piece(piece->heroId, piece->star);
    std::span<const int> levels(hero.abilityLevels);
    if (!levels.empty()) levels = levels.subspan(1); // slot 0 is the basic attack
    ShowHeroPreview(piece->heroId, piece->star, levels, true);
}

// Moves the selected hero up by one in the order in which abilities are cast.
void ScreenCombatAutoChessDeploy::MoveEarlier()
{
    ChessBoard& board = AutoChessMgr::Instance().Board();
    const ChessBoard::Hero* piece = Selected();
    if (!piece || piece == board.heroes.data()) return;
    const std::string own = piece->heroId, other = (piece - 1)->heroId;
    if (board.Swap(own, other)) CombatObjMgr::Swap(own, other);
    Changed();
}

// ---- hints for beginners

Process ScreenCombatAutoChessDeploy::TellHints()
{
    constexpr std::array kHints{"AUTOCHESS_HINT1", "AUTOCHESS_HINT2", "AUTOCHESS_HINT3", "AUTOCHESS_HINT4",
                                "AUTOCHESS_HINT5", "AUTOCHESS_HINT6", "AUTOCHESS_HINT7", "AUTOCHESS_HINT8"};
    constexpr double kStays = 10, kFades = 1;
    hint->SetAlpha(1);
    for (;;) {
        hint->SetText(Text(kHints.at(*s_hint)));
        *s_hint = (*s_hint + 1) % kHints.size();
        Tweens::Fade(hint->GetObject(), 1, {.seconds = kFades, .name = "Fade"});
        co_await RealSeconds(kStays);
        Tweens::Fade(hint->GetObject(), 0, {.seconds = kFades, .name = "Fade"});
        co_await RealSeconds(kFades);
    }
}

// The finger moves from the first card to the field, until the player drags a card.
Process ScreenCombatAutoChessDeploy::ShowHand()
{
    const auto isNeeded = [] { return Me().autoChessDragTutorial; };
    constexpr double kWaits = 2;
    hand->from = {-470, -400};
    hand->to = {-90, 30};
    hand->seconds = std::max<float>(kHandSlides, 0.1f);
    hand->GetObject().SetActive(false);
    co_await RealSeconds(kWaits);
    hand->GetObject().SetActive(isNeeded());
    co_await Until([=] { return !isNeeded(); });
    hand->GetObject().SetActive(false);
}

} // namespace kelmor
