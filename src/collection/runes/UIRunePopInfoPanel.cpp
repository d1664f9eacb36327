#include "collection/runes/UIRunePopInfoPanel.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroes/PowerChange.h"
#include "collection/runes/RuneChanges.h"
#include "collection/runes/RuneDialogs.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/runes/UIHeroRunesPanel.h"
#include "collection/units/Favourites.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "ui/Notices.h"
#include "ui/UIUtility.h"

#include <map>

namespace kelmor
{
using namespace proto;

namespace
{
// The text of a set that gives an ability names the ability already.
bool IsAbility(const UIRuneStatsInfo& set) { return RuneMgr::GetSetDef(set.setSerial).isAbility; }

Text SetOf(const UIRuneItemInfo& rune)
{
    const UIRuneSetInfo& set = rune.setInfo;
    const std::string count = std::to_string(set.setRequireCount);
    if (IsAbility(set.setStat)) return Text("RUNE/SET_N_ATTR", {count, set.setStat.value, ""});
    return Text("RUNE/SET_N_ATTR", {count, Text(set.setStat.statsName).Shown(), set.setStat.value});
}

std::string StatLines(const UIRuneItemInfo& rune, bool withSlot, bool withNext = false)
{
    std::string lines;
    if (withSlot) lines = "[A7B2C8]" + Text("RUNE/SLOT_" + std::to_string(rune.slotIndex) + "_NAME").Shown() + "[-]";
    for (const UIRuneStatsInfo& stat : rune.stats) {
        if (stat.setSerial == 0) continue; // announces the next attribute, which the rune doesn't have yet
        lines += (lines.empty() ? "" : "\n") + Text(stat.statsName).Shown() + " [F4C869]" + stat.value + "[-]";
        if (withNext && !stat.upgradeValue.empty() && stat.upgradeValue != "?")
            lines += " [7CE35A]" + Text("RUNE/NEXT_RANK", {stat.upgradeValue}).Shown() + "[-]";
    }
    return lines;
}
} // namespace

Text RuneName(const UIRuneItemInfo& rune)
{
    if (const HeroDef* soul = rune.IsBound() ? HeroMgr::GetDef(rune.soulHero) : nullptr)
        return Text("RUNE/BIND_RUNE_NAME",
                    {Text(rune.name).Shown(), Text(soul->DisplayName).Shown(), std::to_string(rune.slotIndex)});
    return Text("RUNE/RUNE_NAME_WITH_LEVEL",
                {std::to_string(rune.level), Text(rune.name).Shown(), std::to_string(rune.slotIndex)});
}

Text RuneDescription(const UIRuneItemInfo& rune)
{
    return Text::Ready(StatLines(rune, true, true) + "\n" + SetOf(rune).Shown());
}

std::string SetLines(const std::vector<Rune>& worn)
{
    std::map<int, int> times; // by the set's serial
    const std::vector<UIRuneStatsInfo> sets = SnapshotUtility::GetSets(worn);
    for (const UIRuneStatsInfo& set : sets) ++times[set.setSerial];
    std::string lines;
    for (const UIRuneStatsInfo& set : sets) {
        const int count = std::exchange(times[set.setSerial], 0);
        if (count < 1) continue; // is listed already
        lines += (lines.empty() ? "" : "\n") + Text(RuneMgr::GetSetDef(set.setSerial).name).Shown() + ": ";
        if (!IsAbility(set)) lines += Text(set.statsName).Shown() + " ";
        lines += "[7CE35A]" + set.value + "[-]";
        if (count > 1) lines += " ×" + std::to_string(count);
    }
    return lines;
}

// ---- runes of any player

void UIRuneTips::Describe(Type<Self>& type)
{
    type.Parts<&Self::runeItemValue, &Self::runeName, &Self::statsInfo, &Self::setStat2>();
}

void UIRuneTips::Show(const UIRuneRow& row)
{
    const auto rune = SnapshotUtility::GetRuneItemInfo(row.rune);
    if (!rune) return;
    runeItemValue->Show(row);
    runeName->SetText(RuneName(*rune));
    runeName->SetColor(rune->frameColor);
    statsInfo->SetText(Text::Ready(StatLines(*rune, m_tellsSlot)));
    setStat2->SetText(SetOf(*rune));
}

// ---- the player's own

void UIRunePopInfoPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelPowerChange, &Self::statGrid, &Self::sellValue>();
    type.Button<&Self::btnUse>(&Self::Use, "RuneInPlayerUse");
    type.Button<&Self::btnRemove>(&Self::Remove);
    type.Button<&Self::btnUpgrade>(&Self::Upgrade, "RuneUpgrade");
    type.Button<&Self::btnSell>(&Self::Sell, "RuneInPlayerSell");
    type.Button<&Self::btnSelect>(&Self::Select);
    type.Button<&Self::btnCheckBox>(&Self::SetFavorite);
    type.Text<&Self::btnUse>("RUNE/PUT_ON");
    type.Text<&Self::btnRemove>("RUNE/TAKE_OFF");
    type.Text<&Self::btnSell>("RUNE/SELL");
    type.Text<&Self::btnSelect>("RUNE/SELECT_SEVERAL");
}

void UIRunePopInfoPanel::Show(int id, std::string_view heroId)
{
    m_rune = id;
    m_hero = heroId;
    const RuneSnapshot& runes = RuneSnapshot::Mine();
    const Rune* rune = runes.FindRune(id, heroId);
    GetObject().SetActive(rune != nullptr);
    if (!rune) return;
    if (RuneGetHelper::IsRuneNewOne(id)) { // no longer
        RuneGetHelper::NotifyRuneFocus(id);
        Notices::Touch("HeroRunes");
    }
    m_tellsSlot = heroId.empty(); // a hero's slots are shown beside it, and there is no room for another line
    UIRuneTips::Show({*rune});
    const auto worn = runes.GetOwnRuneItem(id, heroId);
    setStat2->SetColor(worn && worn->inSet ? theme::kText : theme::kMuted);
    ShowChanges(*rune);
    const int price = RuneMgr::GetSellPrice(rune->star, rune->colorRank);
    sellValue->Show(Price{GameGoldCurrency}.Icon(), UIUtility::NumFormat(price));

    btnUse->GetObject().SetActive(!worn);
    btnRemove->GetObject().SetActive(worn.has_value());
    const bool isCapped = rune->colorRank >= RuneMgr::GetRuneMaxColorRank(rune->star), isBound = !rune->soulBind.Get().empty();
    const bool canBind = isCapped && rune->star == RUNE_MAX_STAR;
    btnUpgrade->SetText(Text(!canBind ? "RUNE/UPGRADE" : isBound ? "RUNE/RUNE_BTN_UNBIND" : "RUNE/RUNE_BTN_BIND"));
    btnUpgrade->PaintDisabled(isCapped && !canBind);
    btnUpgrade->SetName(worn ? "RuneUpgrade" : "RuneInPlayerUpgrade");
    btnCheckBox->GetObject().SetActive(!isBound || !worn); // a bound rune can be sold after it has been taken off
    FavoriteRuneMgr::All.ShowOn(*btnCheckBox, std::to_string(id));
}

// Shows what the hero gains with the rune, or would lose without it. Sets that become incomplete come first, so that they are
// visible without scrolling.
void UIRunePopInfoPanel::ShowChanges(const Rune& rune)
{
    const auto hero = Me().Get<HeroMgr>().Find(m_hero);
    labelPowerChange->GetObject().SetActive(hero != nullptr);
    statGrid->GetObject().SetActive(hero != nullptr);
    if (!hero) return;
    const bool isOffered = Me().GetRune(rune.id);
    const MemHero then = isOffered ? WithRune(hero->info, rune) : WithoutRune(hero->info, rune.id);
    const int more = EvaluateHeroPower(then) - EvaluateHeroPower(hero->info);
    labelPowerChange->SetText(PowerChange(more, isOffered ? "HERO/POWER" : "RUNE/WITHOUT_IT"));
    std::vector<UIHeroStatChangedEntry> changes = RuneChanges(hero->info, then);
    std::ranges::stable_partition(changes, [](const UIHeroStatChangedEntry& change) { return !change.formatStr.empty(); });
    statGrid.Show(std::move(changes));
}

Process UIRunePopInfoPanel::Use()
{
    if (m_hero.empty()) {
        UIHeroRunesPanel::Open(m_rune);
        co_return;
    }
    const std::string hero = m_hero;
    const auto rune = RuneSnapshot::Mine().GetRuneItem(m_rune);
    if (!rune) co_return;
    const bool isOthers = rune->IsBound() && rune->soulHero != hero;
    if (isOthers && !co_await AskToPay(RuneSnapshot::RebindPrice(1), "RUNE/REBIND_TITLE", "RUNE/REBIND_TEXT")) co_return;
    if (RuneSnapshot::Mine().EquipRune(rune->slotIndex, rune->id, hero)) PlayUISound("hero_equip");
}

Process UIRunePopInfoPanel::Remove()
{
    const auto rune = RuneSnapshot::Mine().GetOwnRuneItem(m_rune, m_hero);
    if (!rune) co_return;
    const Price price = RuneSnapshot::RemovePrice(rune->rating);
    const bool hasRoom = RuneSnapshot::Mine().HasRoom(1); // else it says so
    if (hasRoom && !co_await AskToPay(price, "RUNE/TAKE_OFF", "RUNE/TAKE_OFF_TEXT")) co_return;
    RuneSnapshot::Mine().RemoveRune(m_rune, m_hero);
}

void UIRunePopInfoPanel::Upgrade() { kelmor::Show(UIRuneUpgradeInfo{m_rune, m_hero}, "rune_btn_upgrade"); }
void UIRunePopInfoPanel::Sell()
{
    SellRunes({m_rune}, m_hero, m_hero.empty() ? "screen_inventory_btn_sell" : "screen_hero_rune_sell");
}

void UIRunePopInfoPanel::SetFavorite() { FavoriteRuneMgr::Mark(m_rune, !FavoriteRuneMgr::HasFavoriteRune(m_rune)); }

} // namespace kelmor
