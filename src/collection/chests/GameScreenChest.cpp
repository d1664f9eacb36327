#include "collection/chests/GameScreenChest.h"

#include "collection/chests/ChestDialogs.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "ui/Prompts.h"
#include "ui/hud/GameUICommon.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
using namespace proto;

namespace
{
Message<std::string> OnFocus_{"OnFocus"};
Message<int> OnButtonOpenChest_{"OnButtonOpenChest"}; // how many
Message<> OnButtonAddChestKey_{"OnButtonAddChestKey"};
constexpr float kDragDegrees = 20, kDegreesPerPixel = 0.12f;
constexpr double kHalfTurn = 0.3, kFades = 0.3;
} // namespace

// ---- what is written at a chest

void UIChestPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelName, &Self::keys, &Self::freeMark, &Self::lockMask>();
    type.Button<&Self::spot>(&Self::TurnTo);
}

void UIChestPanel::TurnTo() { SendUp(OnFocus_, m_info.chestUid); }

void UIChestPanel::SetInfo(const UIChestInfo& info)
{
    m_info = info;
    const bool isFree = info.IsFreeNow() && !IsLocked();
    spot->SetName("Chest_" + info.chestUid);
    labelName->SetText(Text(info.name));
    keys->Show(info.keyIcon, info.keyCount);
    keys->SetAlpha(isFree ? 0 : 1);
    freeMark->SetText(isFree ? Text("TIP/FREE_OPEN_TIP") : Text());
    lockMask->SetAlpha(IsLocked() ? 1 : 0);
    if (GameTreasurePlatform* room = GameTreasurePlatform::Current())
        room->SetFX(info.chestUid, !IsLocked() && (isFree || info.keyCount > 0));
}

void UIFocusedChestPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::buyKeyDesc, &Self::available, &Self::buttonLabelFree, &Self::openKeyCount, &Self::batchKeyCount,
               &Self::freeLabel, &Self::captionOpen>();
    type.Button<&Self::buttonOpen>(&Self::Open, "OpenChest");
    type.Button<&Self::buttonBatchOpen>(&Self::BatchOpen, "OpenChestx10");
    type.Button<&Self::buttonRule>(&Self::ShowRule);
    type.Button<&Self::buttonAddKey>(&Self::AddKey);
}

void UIFocusedChestPanel::Open() { SendUp(OnButtonOpenChest_, 1); }
void UIFocusedChestPanel::BatchOpen() { SendUp(OnButtonOpenChest_, Info().batchCount); }
void UIFocusedChestPanel::AddKey() { SendUp(OnButtonAddChestKey_); }
void UIFocusedChestPanel::ShowRule() { kelmor::ShowRule({.title = Info().locRuleTitle, .content = Info().locRuleDesc}); }

void UIFocusedChestPanel::SetInfo(const UIChestInfo& info)
{
    UIChestPanel::SetInfo(info);
    buyKeyDesc->SetText(IsLocked() ? Text("CHEST/LOCKED") : Text(info.tip));
    openKeyCount->Show(info.keyIcon, "1", info.keyCount < 1);
    batchKeyCount->Show(info.keyIcon, std::to_string(info.batchCount), info.keyCount < info.batchCount);
    for (const Ref<UIButton>& button : {buttonOpen, buttonBatchOpen}) {
        button->SetClickable(!IsLocked());
    }
    buttonAddKey->GetObject().SetActive(!info.keyItem.empty() && ChestSnapshot::HasKeyStore());
    captionOpen->SetColor(IsLocked() ? theme::kMuted : theme::kDark); // on gold
    UpdateFreeTime();
}

void UIFocusedChestPanel::UpdateFreeTime()
{
    const UIChestInfo& info = Info();
    const bool isFree = info.IsFreeNow() && !IsLocked(), isWaiting = info.canFree && !isFree && !IsLocked();
    buttonLabelFree->GetObject().SetActive(isFree);
    openKeyCount->GetObject().SetActive(!isFree);
    available->GetObject().SetActive(info.keyCount > 0 && !isFree && !IsLocked());
    available->SetText(Text("CHEST/CHEST_KEY_CONTENT", {std::to_string(info.keyCount)}));
    freeLabel->Show(isWaiting ? Deadline::At(info.nextFree / 1000 + 1) : Deadline(), "CHEST/FREE_IN_TIME",
                    &Self::UpdateFreeTime);
}

void HoldPlayer(UIGameResourcePanel& resources, bool isHeld)
{
    resources.forbidToClickButton = isHeld;
    GameUICommon* hud = GameUICommon::Current();
    if (!hud) return;
    hud->ForbidShowChatPanel(isHeld);
    hud->SetChatPanel(false); // shows or hides its button
}

// ---- the room

void GameScreenChest::Describe(Type<Self>& type)
{
    type.Parts<&Self::picture, &Self::controls, &Self::chestPanel, &Self::leftPanel, &Self::rightPanel>();
    type.Part<&Self::resPanel>(ShowsResources(
        {GameGemCurrency, {GameItem, "ChestBronzeKey"}, {GameItem, "ChestSilverKey"}, {GameItem, "ChestGoldKey"}}));
    type.Button<&Self::buttonReturn>(&Self::Return, "ChestScreenExit");
    type.Button<&Self::buttonInventory>(&Self::GoToInventory, "ChestInventory");
    type.On(OnFocus_, &Self::OnFocus);
    type.On(OnButtonOpenChest_, &Self::DoOpenChests);
    type.On(OnButtonAddChestKey_, &Self::AddKeys);
    type.On(OnDrag_, &Self::Drag);
}

void GameScreenChest::Attach(IChestInfoProvider& chests)
{
    Follow(chests.openChestsCompleted, &Self::OnOpenChestsCompleted);
    Follow(chests.openChestReqOverTime, &Self::Return);
    Follow(chests.purchaseKeyCompleted, &Self::Changed);
    Follow(Player::OnPlayerItemChanged, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed); // refused: the keys are back
}

void GameScreenChest::Disabled()
{
    ProviderScreen::Disabled();
    if (std::exchange(m_isOpening, false)) HoldPlayer(*resPanel, false);
    Tweens::Stop(controls->GetObject(), "fade"); // it would continue while the screen is closed
    controls->SetAlpha(1);
    buttonReturn->SetClickable(true);
}

const UIChestInfo* GameScreenChest::Find(std::string_view uid) const { return FindIn(m_chests, uid, &UIChestInfo::chestUid); }

// The best chest that is free now, otherwise the best one for which the player has a key.
const UIChestInfo* GameScreenChest::First() const
{
    const auto best = std::ranges::max_element(m_chests, {}, [](const UIChestInfo& chest) {
        const bool isLocked = ChestSnapshot::ShoudlLockChest(chest.chestUid);
        const int way = isLocked ? 0 : chest.IsFreeNow() ? 3 : chest.keyCount > 0 ? 2 : 1;
        return std::pair(way, UIChestInfo::Priority(chest.chestUid));
    });
    return best == m_chests.end() ? nullptr : &*best;
}

void GameScreenChest::Fill(IChestInfoProvider& chests)
{
    m_chests = chests.GetChests();
    if (!Find(m_focused)) {
        const UIChestInfo* first = First();
        m_focused = first ? first->chestUid : "";
        if (picture->Room()) picture->Room()->TurnTo(m_focused, true);
    }
    OnFocusMiddle();
}

// The chosen one in front, the others in their order round the disc.
void GameScreenChest::OnFocusMiddle()
{
    const UIChestInfo* focused = Find(m_focused);
    const std::size_t first = focused ? static_cast<std::size_t>(focused - m_chests.data()) : 0;
    const auto panels = Panels();
    for (std::size_t i = 0; i < panels.size(); ++i) {
        panels[i]->GetObject().SetActive(i < m_chests.size());
        if (i < m_chests.size()) panels[i]->SetInfo(m_chests[(first + i) % m_chests.size()]);
    }
}

void GameScreenChest::OnVisibleWithoutTransition()
{
    HoldPlayer(*resPanel, false);
    if (std::exchange(m_hasLeft, false)) m_focused.clear();
    if (IChestInfoProvider* chests = GetProvider()) Fill(*chests);
    if (GameTreasurePlatform* room = picture->Room()) {
        room->Close();
        room->TurnTo(m_focused, true); // the room may be a new one
    }
    const std::string wanted = std::exchange(s_focusInBegin, {});
    if (wanted.empty()) return;
    const auto* chest = FindIn(m_chests, [&](const UIChestInfo& one) { return one.chestUid.find(wanted) != wanted.npos; });
    if (chest) TurnTo(chest->chestUid, false);
}

Process GameScreenChest::TurnTo(std::string uid, bool immediately)
{
    if (m_isOpening || uid == m_focused || !Find(uid)) co_return;
    m_focused = uid;
    PlayUISound("chest_turns");
    if (picture->Room()) m_focusing = picture->Room()->TurnTo(uid, immediately);
    Tweens::Fade(controls->GetObject(), 0.15f, {.seconds = kHalfTurn, .ease = Ease::OutQuad, .name = "fade"});
    co_await Seconds(kHalfTurn);
    OnFocusMiddle();
    if (!m_isOpening) Tweens::Fade(controls->GetObject(), 1, {.seconds = kHalfTurn, .ease = Ease::InQuad, .name = "fade"});
}

void GameScreenChest::Drag(const Vec2& pixels) { DragFocus(pixels.x * kDegreesPerPixel); }

void GameScreenChest::DragFocus(float degree)
{
    if (m_focusing.IsRunning() || m_isOpening || m_chests.size() < 2) {
        m_dragged = 0;
        return;
    }
    m_dragged += degree;
    if (std::abs(m_dragged) < kDragDegrees) return;
    const UIChestPanel& next = std::exchange(m_dragged, 0.0f) > 0 ? *leftPanel : *rightPanel;
    if (next.IsActive()) TurnTo(next.Info().chestUid, false);
}

// ---- opening

void GameScreenChest::DoOpenChests(const int& count)
{
    const UIChestInfo* chest = Find(m_focused);
    if (IsBusy() || !chest || ChestSnapshot::ShoudlLockChest(chest->chestUid)) return;
    if (chest->CanOpen(count))
        Open(count);
    else
        AskForKeys(count);
}

Process GameScreenChest::AskForKeys(int count)
{
    const UIChestInfo chest = *Find(m_focused); // a copy, because the list is filled anew meanwhile
    const bool isBought = co_await Show(
        UIChestOutOfKeysInfo{.infoProvider = *GetProvider(), .chest = chest, .purchaseCount = count - chest.keyCount},
        "screen_chest_open_check");
    if (!isBought || !GetProvider()) co_return;
    Fill(*GetProvider());                                 // with the new keys
    if (m_focused == chest.chestUid) DoOpenChests(count); // another finger may have turned the room
}

// The player can use the screen again even if opening fails.
Process GameScreenChest::Open(int count)
{
    IChestInfoProvider& chests = *GetProvider();
    const UIChestInfo chest = *Find(m_focused);
    if (!chests.OpenChests(chest.id, count)) {
        Toast("CHEST/OPEN_CHESTS_FAILURE_MSG");
        co_return;
    }
    m_isOpening = true;
    HoldPlayer(*resPanel, true);
    PlayUISound(count > 1 ? "chest_open_multiple_click" : "chest_open_one_click");
    buttonReturn->SetClickable(false);
    Tweens::Fade(controls->GetObject(), 0, {.seconds = kFades, .ease = Ease::Linear, .name = "fade"});
    if (GameTreasurePlatform* room = picture->Room()) co_await room->Open(chest.chestUid, count > 1);
    co_await Seconds(kFades);
    chests.IsChestOpenReady = true;
    co_await Until([this] { return !m_isOpening || !GetProvider() || GetProvider()->IsHandledChestOpen; });
    if (m_isOpening && GetProvider()) GetProvider()->NotifyChestOpen();
}

void GameScreenChest::OnOpenChestsCompleted(bool success, const UIChestInfo& chest, const std::vector<UIChestItemInfo>& items)
{
    if (!success) {
        m_isOpening = false;
        buttonReturn->SetClickable(true);
        HoldPlayer(*resPanel, false);
        if (GameTreasurePlatform* room = picture->Room()) room->Close();
        Tweens::Fade(controls->GetObject(), 1, {.seconds = kFades, .ease = Ease::Linear, .name = "fade"});
        Toast("CHEST/OPEN_CHESTS_FAILURE_MSG");
        return Changed();
    }
    const auto info = std::make_shared<UIChestOpenInfo>();
    info->infoProvider = *GetProvider();
    info->chest = chest;
    info->items = items;
    // A notice may be open. Until it is closed, the player can't leave.
    GameUI::SwitchWhenIdle("ChestOpen", info, "screen_chest_openchest");
}

// ---- ways out

void GameScreenChest::Return()
{
    if (m_isOpening) return;
    m_hasLeft = true;
    if (IChestInfoProvider* chests = GetProvider()) chests->TurnBack();
}

void GameScreenChest::AddKeys()
{
    if (!IsBusy()) GetProvider()->ToKeyStore();
}

void GameScreenChest::GoToInventory()
{
    if (!IsBusy()) SwitchIn(ContextNodeType::ItemManage);
}

} // namespace kelmor
