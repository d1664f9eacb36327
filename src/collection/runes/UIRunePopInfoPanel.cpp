#include "collection/runes/UIRunePopInfoPanel.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/runes/RuneChanges.h"
#include "collection/runes/RuneDialogs.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/runes/UIHeroRunesPanel.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "player/PlayerMgr.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
Text SetOf(const UIRuneItemInfo& rune)
{
    const UIRuneSetInfo& set = rune.setInfo;
    return Text("RUNE/SET_N_ATTR",
                {std::to_string(set.setRequireCount), Text(set.setStat.statsName).Shown(), set.setStat.value});
}

std::string StatLines(const UIRuneItemInfo& rune)
{
    std::string lines;
    for (const UIRuneStatsInfo& stat : rune.stats)
        lines += (lines.empty() ? "" : "\n") + Text(stat.statsName).Shown() + " [F4C869]" + stat.value + "[-]";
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

// ---- the panel

void UIRunePopInfoPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::runeItemValue, &Self::runeName, &Self::setStat2, &Self::stats, &Self::labelPowerChange,
               &Self::labelChanges, &Self::sellValue>();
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
    const Rune* rune = RuneSnapshot::Mine().FindRune(id, heroId);
    GetObject().SetActive(rune != nullptr);
    if (rune) Fill(*rune);
}

void UIRunePopInfoPanel::Fill(const Rune& known)
{
    const auto own = RuneSnapshot::Mine().GetOwnRuneItem(known.id, m_hero),
               info = own ? own : RuneSnapshot::Mine().GetRuneItem(known.id);
    if (!info) return;
    const UIRuneItemInfo& rune = *info;
    const bool isWorn = own.has_value();
    const auto hero = PlayerMgr::GetLocalPlayer()->Get<HeroMgr>().Find(m_hero);
    runeItemValue->Show({known});
    runeName->SetText(RuneName(rune));
    runeName->SetColor(rune.frameColor);
    setStat2->SetText(SetOf(rune));
    setStat2->SetColor(rune.inSet ? theme::kText : theme::kMuted);
    stats->SetText(Text::Ready(StatLines(rune)));
    labelPowerChange->GetObject().SetActive(hero && !isWorn);
    labelChanges->GetObject().SetActive(hero && !isWorn);
    if (hero && !isWorn) {
        const MemHero then = WithRune(hero->info, known);
        const int more = EvaluateHeroPower(then) - EvaluateHeroPower(hero->info);
        labelPowerChange->SetText(Text("RUNE/POWER_CHANGE", {(more < 0 ? "-" : "+") + UIUtility::NumFormat(std::abs(more))}));
        labelChanges->SetText(Text::Ready(ChangesText(RuneChanges(hero->info, then))));
    }
    sellValue->Show(Price{GameGoldCurrency, rune.sellPrice}.Icon(), UIUtility::NumFormat(rune.sellPrice));

    btnUse->GetObject().SetActive(!isWorn);
    btnRemove->GetObject().SetActive(isWorn);
    const bool canBind = rune.capped && rune.rating == RUNE_MAX_STAR;
    btnUpgrade->SetText(Text(!canBind ? "RUNE/UPGRADE" : rune.IsBound() ? "RUNE/RUNE_BTN_UNBIND" : "RUNE/RUNE_BTN_BIND"));
    btnUpgrade->PaintDisabled(rune.capped && !canBind);
    btnCheckBox->GetObject().SetActive(!rune.IsBound());
    btnCheckBox->SetAlpha(FavoriteRuneMgr::HasFavoriteRune(rune.id) ? 1 : 0.4f);
}

void UIRunePopInfoPanel::Use()
{
    if (m_hero.empty()) return UIHeroRunesPanel::Open(m_rune);
    const auto rune = RuneSnapshot::Mine().GetRuneItem(m_rune);
    if (rune && RuneSnapshot::Mine().EquipRune(rune->slotIndex, rune->id, m_hero)) PlayUISound("hero_equip");
}

Process UIRunePopInfoPanel::Remove()
{
    const auto rune = RuneSnapshot::Mine().GetOwnRuneItem(m_rune, m_hero);
    if (!rune || !co_await AskToPay(RuneSnapshot::RemovePrice(rune->rating), "RUNE/TAKE_OFF", "RUNE/TAKE_OFF_TEXT")) co_return;
    RuneSnapshot::Mine().RemoveRune(m_rune, m_hero);
}

void UIRunePopInfoPanel::Upgrade() { kelmor::Show(UIRuneUpgradeInfo{m_rune, m_hero}, "rune_btn_upgrade"); }
void UIRunePopInfoPanel::Sell() { SellRunes({m_rune}, m_hero); }

void UIRunePopInfoPanel::SetFavorite()
{
    FavoriteRuneMgr::Mark(m_rune, !FavoriteRuneMgr::HasFavoriteRune(m_rune));
    RuneSnapshot::onUpdateRuneItems(m_rune);
}

// ---- the tip

void UIRuneTips::Describe(Type<Self>& type)
{
    type.Parts<&Self::runeItemValue, &Self::runeName, &Self::stats, &Self::setStat2>();
}

void UIRuneTips::Show(const UIRuneRow& row)
{
    const auto rune = SnapshotUtility::GetRuneItemInfo(row.rune);
    if (!rune) return;
    runeItemValue->Show(row);
    runeName->SetText(RuneName(*rune));
    runeName->SetColor(rune->frameColor);
    stats->SetText(Text::Ready(StatLines(*rune)));
    setStat2->SetText(SetOf(*rune));
}

} // namespace kelmor
