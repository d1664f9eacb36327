#include "collection/chests/GameScreenChestOpen.h"

#include "collection/chests/ChestDialogs.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/items/Received.h"
#include "collection/runes/RuneDialogs.h"
#include "collection/troops/TroopTables.h"
#include "engine/Random.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"
#include "player/PlayerMgr.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr int kPerLine = 5;
constexpr Vec2 kCell{184, 242};
constexpr double kFlies = 0.42;
constexpr int kNotes = 10; // "chest_item_1" and so on: each a little higher
} // namespace

// ---- a reward

void UIChestOpenItem::Describe(Type<Self>& type) { type.Button<&Self::btnSell>(&Self::Sell); }

void UIChestOpenItem::SetInfo(const UIChestItemInfo& info)
{
    m_info = info;
    Show(info);
    SetAlpha(1);
    btnSell->GetObject().SetActive(info.detail.Record<RuneDetail>() && !info.hideSellBtn);
}

// The room behind it is bright in places.
void UIChestOpenItem::Draw(Canvas& canvas, const Rect& area) const
{
    const float tile = area.width;
    const Rect below{area.x - kBeside, area.y + tile, area.width + 2 * kBeside, area.height - tile};
    canvas.Fill(Shape::Box(below, 12), theme::kNight.WithAlpha(0.72f));
    UIThingCell::Draw(canvas, area);
}

Process UIChestOpenItem::Sell()
{
    if (!co_await SellRunes({m_info.detail.Record<RuneDetail>()->rune.id}, {}, "rune_item_btn_sell")) co_return;
    btnSell->GetObject().SetActive(false);
    SetAlpha(0.35f);
}

void UIChestOpenItem::Appear(Vec2 appearPos, Vec2 settlePos, float size)
{
    Object& cell = GetObject();
    cell.SetActive(true);
    cell.SetLocalPosition(Vec3(appearPos, 0));
    cell.SetLocalScale(Vec3(0.15f));
    cell.SetLocalRotation(TurnAbout(kForward, Random::Whole(0, 2) ? 50.0f : -50.0f));
    const TweenPlan plan{.seconds = kFlies, .ease = Ease::OutBack};
    Tweens::Move(cell, Vec3(settlePos, 0), plan);
    Tweens::Scale(cell, Vec3(size), plan);
    Tweens::Turn(cell, Vec3(0), plan);
}

void UIChestOpenItem::Leave(Vec2 to)
{
    Tweens::StopAll(GetObject());
    Tweens::Move(GetObject(), Vec3(to, 0), {.seconds = 0.2, .ease = Ease::InQuad});
    Tweens::Scale(GetObject(), Vec3(0), {.seconds = 0.2, .ease = Ease::InQuad});
}

// ---- the screen

void GameScreenChestOpen::Describe(Type<Self>& type)
{
    type.Parts<&Self::picture, &Self::controls, &Self::itemGrid, &Self::appearAnchor, &Self::openKeyCount, &Self::batchKeyCount,
               &Self::toogleSkipUnlockAnimation>();
    type.Part<&Self::resPanel>(ShowsResources(
        {GameGemCurrency, {GameItem, "ChestBronzeKey"}, {GameItem, "ChestSilverKey"}, {GameItem, "ChestGoldKey"}}));
    type.Text<&Self::toogleSkipUnlockAnimation>("CHEST/QUICK");
    type.Button<&Self::buttonReturn>(&Self::Return, "OpenChestScreenExit");
    type.Button<&Self::buttonOpen>(&Self::OpenOne, "OpenChestAgain");
    type.Button<&Self::buttonBatchOpen>(&Self::OpenBatch, "OpenChestAgainx10");
    type.Button<&Self::buttonContinue>(&Self::Return);
    type.Text<&Self::buttonContinue>("COMBAT/CONTINUE");
    type.Button<&Self::spotLeft>(&Self::GoToLeft);
    type.Button<&Self::spotRight>(&Self::GoToRight);
    type.Fields<&Self::appearInterval>();
}

void GameScreenChestOpen::Created()
{
    buttonReturn->TakeBackKey();
    On(toogleSkipUnlockAnimation->onChanged, &Self::SkipChanged);
}

void GameScreenChestOpen::SetPassbyObject(const Passby& passby)
{
    const auto info = passby.Record<UIChestOpenInfo>();
    if (!info) return LogError("Passby of screen \"ChestOpen\" should be UIChestOpenInfo");
    m_info = info;
    if (IsActive()) Enabled();
}

void GameScreenChestOpen::Enabled()
{
    if (m_heard) Off(m_heard->openChestsCompleted, &Self::OnOpenChestsCompleted);
    m_heard = Provider();
    if (m_heard) On(m_heard->openChestsCompleted, &Self::OnOpenChestsCompleted);
    On(Player::OnPlayerItemChanged, &Self::CountKeys);
    On(Player::OnPlayerDataChanged, &Self::CountKeys); // after a refusal the keys are back
    toogleSkipUnlockAnimation->GetObject().SetActive(GameUI::EnableSkipUnlockAnimation());
    if (!GameUI::EnableSkipUnlockAnimation()) GameUI::SetSkipUnlockAnimation(false); // another account may have chosen it
    toogleSkipUnlockAnimation->SetSilently(GameUI::SkipUnlockAnimation());
    m_isOpening = false;
    PutBack();
    ShowHeader();
    ShowButtons(false);
    if (m_info) m_revealing = Reveal();
}

void GameScreenChestOpen::Disabled()
{
    if (m_heard) Off(m_heard->openChestsCompleted, &Self::OnOpenChestsCompleted);
    m_heard = nullptr;
    Off(Player::OnPlayerItemChanged, &Self::CountKeys);
    Off(Player::OnPlayerDataChanged, &Self::CountKeys);
    HoldPlayer(*resPanel, false);
    controls->SetAlpha(1); // it may still be hidden by a presentation
    PutBack();
}

void GameScreenChestOpen::ShowHeader()
{
    if (!m_info || !m_info->chest) return;
    const UIChestInfo& chest = *m_info->chest;
    openKeyCount->Show(chest.keyIcon, "1", chest.keyCount < 1);
    batchKeyCount->Show(chest.keyIcon, std::to_string(chest.batchCount), chest.keyCount < chest.batchCount);
}

void GameScreenChestOpen::CountKeys()
{
    if (!m_info || !m_info->chest) return;
    if (const ResChestInfo* row = ItemMgr::GetChestInfo(m_info->chest->id)) m_info->chest = ChestSnapshot::GetChestInfo(*row);
    ShowHeader();
}

void GameScreenChestOpen::ShowButtons(bool shown)
{
    HoldPlayer(*resPanel, !shown);
    buttonReturn->GetObject().SetActive(shown);
    for (const Ref<UIButton>& button : {buttonOpen, buttonBatchOpen})
        button->GetObject().SetActive(shown && m_info && m_info->chest);
    buttonContinue->GetObject().SetActive(shown && m_info && !m_info->chest); // it was won: there is no second one
}

// ---- where they land

float GameScreenChestOpen::SizeOfCells() const
{
    const std::size_t count = m_info->items.size();
    return count == 1 ? 1.7f : count <= 3 ? 1.35f : 1.1f;
}

Vec2 GameScreenChestOpen::PlaceOf(int index) const
{
    const int count = static_cast<int>(m_info->items.size());
    const int perLine = count > kPerLine ? (count + 1) / 2 : std::max(count, 1);
    const int line = index / perLine, lines = (count + perLine - 1) / perLine;
    const int inLine = std::min(perLine, count - line * perLine);
    const Vec2 step = kCell * SizeOfCells();
    return {(static_cast<float>(index % perLine) - static_cast<float>(inLine - 1) / 2) * step.x,
            (static_cast<float>(lines - 1) / 2 - static_cast<float>(line)) * step.y};
}

UIChestOpenItem& GameScreenChestOpen::TakeCell()
{
    if (m_spare.empty()) {
        Object* made = MakeUI("", TypeOf<UIChestOpenItem>(), itemGrid->GetObject(), UIForm::Cell);
        auto& cell = *made->Get<UIChestOpenItem>();
        m_spare.emplace_back(cell);
    }
    m_cells.push_back(m_spare.back());
    m_spare.pop_back();
    return *m_cells.back();
}

void GameScreenChestOpen::PutBack()
{
    for (const Ref<UIChestOpenItem>& cell : m_cells) {
        Tweens::StopAll(cell->GetObject());
        cell->GetObject().SetActive(false);
        m_spare.push_back(cell);
    }
    m_cells.clear();
    m_appeared = 0;
}

// ---- one after the other

bool GameScreenChestOpen::HasPresentation(const UIChestItemInfo& item) const
{
    if (GameUI::SkipUnlockAnimation()) { // what is legendary is shown all the same
        if (item.itemType != UIItemType::Hero) return false;
        const HeroDef* hero = HeroMgr::GetDef(item.id);
        const int star = item.unitType == TROOP ? GetTroopOverrideData(item.id).DefaultStarRating
                         : hero                 ? hero->defaultStarRating
                                                : 0;
        return star > 2;
    }
    return item.itemType == UIItemType::Spell || item.itemType == UIItemType::Scroll || item.itemType == UIItemType::Hero ||
           item.IsDisplayHero || item.IsDisplayTroop || item.IsDisplayUnit || item.IsDisplayMagic;
}

Outcome<bool> GameScreenChestOpen::Present(const UIChestItemInfo& item, int place)
{
    if (item.itemType == UIItemType::Spell) return ReceivedThings::ChestGetSpellBook(item.id);
    if (item.itemType == UIItemType::Scroll) return ReceivedThings::ChestGetAwakeningScroll(item.id);
    if (item.itemType == UIItemType::Hero) {
        if (item.unitType == TOWER) return ReceivedThings::ChestGetNewTower(item, place);
        if (item.unitType == TROOP) return ReceivedThings::ChestGetNewTroop(item.id, false, 1, false);
        return ReceivedThings::NotifyNewHeroGet(item.id, false, 1, false);
    }
    if (item.IsDisplayHero) return ReceivedThings::NotifyNewHeroGet(item.heroId, true, item.count, true);
    if (item.IsDisplayTroop) return ReceivedThings::ChestGetNewTroop(item.heroId, true, item.count, true);
    return ReceivedThings::ChestGetNewUnit(item.heroId, true, item.count, true);
}

Process GameScreenChestOpen::Reveal()
{
    const auto info = m_info;
    const Vec2 from = Vec2(appearAnchor->GetObject().LocalPosition() - itemGrid->GetObject().LocalPosition());
    if (!info->items.empty() && HasPresentation(info->items.front())) controls->SetAlpha(0); // it would be seen for one frame
    co_await NextFrame();
    if (GameTreasurePlatform* room = picture->Room(); room && !room->IsOpen()) { // what was opened elsewhere
        room->StandOpen(info->chest ? info->chest->chestUid : "Gold");
        PlayUISound(info->items.size() > 1 ? "chest_opened_multiple" : "chest_opened_one");
    }
    for (int i = 0; i < static_cast<int>(info->items.size()); ++i) {
        const UIChestItemInfo& item = info->items[static_cast<std::size_t>(i)];
        if (HasPresentation(item)) {
            controls->SetAlpha(0);
            co_await Present(item, i);
            controls->SetAlpha(1);
        }
        UIChestOpenItem& cell = TakeCell();
        cell.SetInfo(item);
        cell.Appear(from, PlaceOf(i), SizeOfCells());
        PlayUISound("chest_item_" + std::to_string(std::min(i, kNotes - 1) + 1));
        if (item.colorRank >= 4 || item.itemType == UIItemType::Hero) PlayEffect("fx_ui_chest_rare", cell.GetObject());
        ++m_appeared;
        co_await Seconds(appearInterval);
    }
    co_await Seconds(kFlies);
    ShowButtons(true);
}

// ---- once more

void GameScreenChestOpen::OpenBatch()
{
    if (m_info && m_info->chest) DoOpenChests(m_info->chest->batchCount);
}

void GameScreenChestOpen::DoOpenChests(int count)
{
    if (!Provider() || !m_info->chest || m_isOpening || IsRevealing()) return;
    CountKeys();
    if (m_info->chest->CanOpen(count))
        Open(count);
    else
        AskForKeys(count);
}

Process GameScreenChestOpen::AskForKeys(int count)
{
    const UIChestInfo chest = *m_info->chest;
    if (!co_await Show(
            UIChestOutOfKeysInfo{.infoProvider = *Provider(), .chest = chest, .purchaseCount = count - chest.keyCount},
            "screen_chestopen_open_check"))
        co_return;
    DoOpenChests(count);
}

// Removes the contents of the previous chest first.
Process GameScreenChestOpen::Open(int count)
{
    IChestInfoProvider& chests = *Provider();
    const UIChestInfo chest = *m_info->chest;
    if (!chests.OpenChests(chest.id, count)) {
        Toast("CHEST/OPEN_CHESTS_FAILURE_MSG");
        co_return;
    }
    m_isOpening = true;
    ShowButtons(false);
    PlayUISound(count > 1 ? "chest_open_multiple_click" : "chest_open_one_click");
    const Vec2 back = Vec2(appearAnchor->GetObject().LocalPosition() - itemGrid->GetObject().LocalPosition());
    for (const Ref<UIChestOpenItem>& cell : m_cells) cell->Leave(back);
    co_await Seconds(0.2);
    PutBack();
    if (GameTreasurePlatform* room = picture->Room()) co_await room->Open(chest.chestUid, count > 1);
    co_await Until([this] { return !m_isOpening || !Provider() || Provider()->IsHandledChestOpen; });
    if (m_isOpening && Provider()) Provider()->NotifyChestOpen();
}

void GameScreenChestOpen::OnOpenChestsCompleted(bool success, const UIChestInfo& chest,
                                                const std::vector<UIChestItemInfo>& items)
{
    m_isOpening = false;
    m_info->chest = chest;
    ShowHeader();
    if (!success) {
        Toast("CHEST/OPEN_CHESTS_FAILURE_MSG");
        return ShowButtons(true);
    }
    m_info->items = items;
    PutBack();
    m_revealing.Stop();
    m_revealing = Reveal();
}

void GameScreenChestOpen::Return()
{
    if (m_isOpening || IsRevealing()) return;
    if (IChestInfoProvider* chests = Provider()) chests->ExitChestOpen();
}

// Back to the room, which turns to that chest.
void GameScreenChestOpen::GoToOther(std::size_t place)
{
    if (!Provider() || !m_info->chest || m_isOpening || IsRevealing()) return;
    const std::vector<UIChestInfo> chests = Provider()->GetChests();
    const auto own = std::ranges::find(chests, m_info->chest->chestUid, &UIChestInfo::chestUid);
    if (own == chests.end() || place >= chests.size()) return;
    GameScreenChest::FocusInBegin(chests[(static_cast<std::size_t>(own - chests.begin()) + place) % chests.size()].chestUid);
    Return();
}

} // namespace kelmor
