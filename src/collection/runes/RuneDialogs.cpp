#include "collection/runes/RuneDialogs.h"

#include "assets/Effects.h"
#include "collection/runes/DialogRuneStatsRoll.h"
#include "collection/runes/RunePresets.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/runes/UIRunePopInfoPanel.h"
#include "collection/units/Favourites.h"
#include "engine/Tween.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
int IdOf(const UIRuneRow& row) { return row.rune.id; }
bool IsHigh(const UIRuneRow& row) { return RuneSnapshot::IsHighLevelRune(row.rune); }
} // namespace

// ---- selling

Outcome<bool> SellRunes(std::vector<int> runes, std::string_view heroId, const std::string& context)
{
    if (std::ranges::any_of(runes, &FavoriteRuneMgr::HasFavoriteRune)) {
        Notice("RUNE/CANNOT_SELL_TITLE", "RUNE/CANNOT_SELL_CONTENT");
        return false;
    }
    UIRuneSellInfo info{.hero = std::string(heroId)};
    for (const int id : runes)
        if (const Rune* rune = RuneSnapshot::Mine().FindRune(id, heroId)) info.runes.push_back({*rune});
    if (info.runes.empty()) return false;
    return Show(std::move(info), context);
}

void UIRuneSellConfirmPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::sellItemName, &Self::items, &Self::labelPrice>();
    type.Text<&Self::labelTitle>("RUNE/SELL_TITLE");
    type.Button<&Self::btnConfirm>(&Self::Confirm, "RuneSellConfirm");
    type.Text<&Self::btnConfirm>("RUNE/SELL");
    type.Button<&Self::btnClose>(&Self::Close);
}

void UIRuneSellConfirmPanel::Created()
{
    items->SetRoom({640, 250});
    items->centered = true;
}

void UIRuneSellConfirmPanel::Fill(const UIRuneSellInfo& info)
{
    int gold = 0;
    for (const UIRuneRow& row : info.runes) gold += RuneMgr::GetSellPrice(row.rune.star, row.rune.colorRank);
    const auto one = info.runes.size() == 1 ? SnapshotUtility::GetRuneItemInfo(info.runes.front().rune) : std::nullopt;
    sellItemName->SetText(one ? RuneName(*one) : Text());
    if (one) sellItemName->SetColor(one->frameColor);
    items.Show(info.runes);
    labelPrice->Show(Price{GameGoldCurrency}.Icon(), UIUtility::NumFormat(gold));
}

Process UIRuneSellConfirmPanel::Confirm()
{
    const UIRuneSellInfo info = Info();
    const char* precious = info.runes.size() > 1 ? "RUNE/SELL_MULTI_HIGH_LEVEL_CONTENT" : "RUNE/SELL_HIGH_LEVEL_CONTENT";
    std::vector<int> ids;
    std::ranges::transform(info.runes, std::back_inserter(ids), &IdOf);
    const Text lost = RunePresets::LostWith(ids, std::ranges::any_of(info.runes, &IsHigh) ? Text(precious) : Text());
    if (!lost.IsEmpty() && !co_await RuneSnapshot::HighLevelRuneSellPrompt(lost)) {
        Reply(false);
        co_return;
    }
    const bool isSold = RuneSnapshot::Mine().SellRunes(ids, info.hero);
    if (isSold) PlayUISound("get_items");
    Reply(isSold);
}

// ---- an attribute

void UIRuneStatItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::name, &Self::value, &Self::upgradeValue>();
    type.Button<&Self::rollStat>(&Self::Roll);
    type.Text<&Self::rollStat>("RUNE/ROLL");
}

bool UIRuneStatItem::Show(const UIRuneStatRow& row)
{
    const UIRuneStatsInfo& stat = row.stat;
    m_index = stat.index;
    rollStat->GetObject().SetActive(row.canRoll);
    name->SetText(Text(stat.statsName));
    value->SetText(Text::Ready(stat.value));
    upgradeValue->SetText(Text::Ready(stat.bindUpgradeValue.empty() ? stat.upgradeValue : stat.bindUpgradeValue));
    return true;
}

// ---- better

void UIRuneUpgradeConfirmPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::runeItemValue, &Self::runeName, &Self::cappedLabel, &Self::stats, &Self::upgradeProgressBar,
               &Self::upgradeValue>();
    type.Button<&Self::btnUpgrade>(&Self::Upgrade, "ConfirmRuneUpgrade");
    type.Button<&Self::btnBindRune>(&Self::Bind);
    type.Button<&Self::btnUnBuind>(&Self::Unbind);
    type.Button<&Self::btnClose>(&Self::Close, "CloseRuneUpgrade");
    type.Text<&Self::btnUpgrade>("RUNE/UPGRADE");
    type.Text<&Self::btnBindRune>("RUNE/RUNE_BTN_BIND");
    type.Text<&Self::btnUnBuind>("RUNE/RUNE_BTN_UNBIND");
    type.On(RollRuneStat_, &Self::Roll);
    type.Fields<&Self::progressAnimationTime>();
}

void UIRuneUpgradeConfirmPanel::Created()
{
    stats->SetRoom({660, 320});
    stats->perLine = 1;
    stats->gap = 4;
    On(RuneSnapshot::onUpdateRuneItems, &Self::Changed);
}

void UIRuneUpgradeConfirmPanel::Fill(const UIRuneUpgradeInfo&)
{
    upgradeProgressBar->Set(0); // the window may have been closed during the animation
    Refresh();
}

void UIRuneUpgradeConfirmPanel::Refresh()
{
    const Rune* known = RuneSnapshot::Mine().FindRune(Info().rune, Info().hero);
    const auto rune = known ? SnapshotUtility::GetRuneItemInfo(*known) : std::nullopt;
    if (!rune) return Close(); // the rune no longer exists
    runeItemValue->Show({*known});
    runeName->SetText(RuneName(*rune));
    runeName->SetColor(rune->frameColor);
    std::vector<UIRuneStatRow> rows;
    for (const UIRuneStatsInfo& stat : rune->stats) rows.push_back({stat, CanRoll(*rune, stat)});
    stats.Show(std::move(rows), {.keepPlace = true});

    const bool isFinished = rune->capped && rune->rating == RUNE_MAX_STAR;
    const bool isWorn = !Me().GetRune(rune->id);
    cappedLabel->GetObject().SetActive(rune->capped && !rune->IsBound());
    cappedLabel->SetText(!isFinished ? Text("RUNE/CAPPED_BY_STAR", {std::to_string(rune->rating), std::to_string(rune->level)})
                         : isWorn    ? Text("RUNE/BIND_DESC")
                                     : Text("RUNE/BIND_WHEN_WORN"));
    btnUpgrade->GetObject().SetActive(!rune->capped);
    btnBindRune->GetObject().SetActive(isFinished && !rune->IsBound() && isWorn);
    btnUnBuind->GetObject().SetActive(isFinished && rune->IsBound());
    upgradeValue->GetObject().SetActive(!rune->capped || rune->IsBound());
    upgradeValue->Show(rune->capped ? RuneSnapshot::UnbindPrice() : Price{GameGoldCurrency, rune->upgradeCost});
}

void UIRuneUpgradeConfirmPanel::Upgrade()
{
    if (!m_flash.IsRunning() && RuneSnapshot::Mine().UpgradeRune(Info().rune)) m_flash = PlayFlashEffect();
}

Process UIRuneUpgradeConfirmPanel::PlayFlashEffect()
{
    if (const Rune* rune = RuneSnapshot::Mine().FindRune(Info().rune, Info().hero)) {
        const RuneLoc* next = RuneMgr::GetLoc(rune->colorRank + 1);
        const Color color = ParseColor((next ? *next : RuneMgr::GetBindLoc()).textColor).value_or(kWhite);
        upgradeProgressBar->SetColors(theme::kInset, color, color);
    }
    Tweens::Value(GetObject(), 0.0f, 1.0f, {.seconds = progressAnimationTime, .name = "Flash"})
        .OnStep(*upgradeProgressBar, &UIProgress::Set);
    co_await Seconds(progressAnimationTime);
    PlayEffect("fx_ui_hero_craft", runeItemValue->GetObject());
    PlayUISound("hero_level_up");
    upgradeProgressBar->Set(0);
    Refresh();
}

Process UIRuneUpgradeConfirmPanel::Bind()
{
    const UIRuneUpgradeInfo info = Info();
    const auto turn = RuneSnapshot::Bond().Take();
    if (!turn || !co_await Ask("RUNE/BIND_RUNE_TITLE", "RUNE/BIND_RUNE_CONFIRM")) co_return;
    RuneSnapshot::Mine().BindRune(info.hero, info.rune);
    m_flash = PlayFlashEffect();
}

Process UIRuneUpgradeConfirmPanel::Unbind()
{
    const UIRuneUpgradeInfo info = Info();
    const auto turn = RuneSnapshot::Bond().Take();
    if (turn && co_await AskToPay(RuneSnapshot::UnbindPrice(), "RUNE/UNBIND_RUNE_COST_TITLE", "RUNE/UNBIND_RUNE_COST_CONTENT"))
        RuneSnapshot::Mine().UnbindRune(info.hero, info.rune);
}

void UIRuneUpgradeConfirmPanel::Roll(const int& index)
{
    kelmor::Show(UIRuneStatRollInfo{Info().rune, index, Info().hero}, "rune_btn_upgrade");
}

} // namespace kelmor
