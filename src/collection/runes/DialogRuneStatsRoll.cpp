#include "collection/runes/DialogRuneStatsRoll.h"

#include "collection/heroes/HeroStats.h"
#include "collection/runes/RuneSnapshot.h"
#include "config/Configurations.h"
#include "engine/Find.h"
#include "engine/draw/Texture.h"
#include "player/Player.h"
#include "proto/collection.pb.h"
#include "ui/Prompts.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kEnabled{"EnableRuneRoll", false};
const Setting<int> kStepMin{"RuneRollStepMin", 2}, kStepMax{"RuneRollStepMax", 18};
const Setting<int> kGold{"RuneRollGoldCost", 500000}, kGoldTickets{"RuneRollGoldTicketCost", 1}, kGems{"RuneRollGemCost", 5000},
    kGemTickets{"RuneRollGemTicketCost", 1};
const Setting<std::string> kGoldTicket{"RuneGoldRollTicketName", "GoldRollTicket"},
    kGemTicket{"RuneGemRollTicketName", "GemRollTicket"};
const Setting<std::string> kGoldIcon{"GoldRollTicket", "icon_gold_roll_ticket"},
    kGemIcon{"GemRollTicket", "icon_gem_roll_ticket"};

// Uses a ticket if the player has one.
Price PriceOf(bool useGem)
{
    const Price ticket{GameItem, useGem ? kGemTickets : kGoldTickets, useGem ? kGemTicket : kGoldTicket};
    return ticket.Held() > 0 ? ticket : useGem ? Price{GameGemCurrency, kGems} : Price{GameGoldCurrency, kGold};
}

void ShowPrice(UIAmount& label, UIButton& button, bool useGem)
{
    const Price price = PriceOf(useGem);
    const std::string& ticket = useGem ? *kGemIcon : *kGoldIcon;
    const bool isTicket = price.thing == GameItem && Atlas::Default()->Has(ticket);
    label.Show(isTicket ? ticket : price.Icon(), price.amount, !price.IsHeld());
    button.PaintDisabled(!price.IsHeld());
}

std::string_view KeyOf(int serial)
{
    const auto stat = GetFlagSerial(serial);
    return stat ? StatName(*stat) : std::string_view();
}

std::string Worth(const Rune& rune, const RuneAttr& attribute)
{
    const RuneStatsDef& stat = RuneMgr::GetStatsDef(rune.star, attribute.attrSerial, attribute.isPercent);
    return Text(SnapshotUtility::GetLocalizationAttr(stat.id)).Shown() + " " +
           SnapshotUtility::FormatedRuneAttrStat(stat, stat.step * static_cast<float>(attribute.qty), stat.isPercent);
}
} // namespace

bool CanRoll(const UIRuneItemInfo& rune, const UIRuneStatsInfo& stat)
{
    return kEnabled && rune.IsBound() && stat.index > 0 && stat.bindUpgradeValue.empty() &&
           !RuneMgr::GetStatRolls(KeyOf(stat.setSerial)).empty();
}

UIRuneOutcomeItem::UIRuneOutcomeItem()
{
    SetSize({360, 34});
    SetFontSize(25);
}
bool UIRuneOutcomeItem::Show(const std::string& line)
{
    SetText(line);
    return true;
}

void DialogRuneStatsRoll::Describe(Type<Self>& type)
{
    type.Parts<&Self::goldGrid, &Self::gemGrid, &Self::goldCostLabel, &Self::gemCostLabel>();
    type.Text<&Self::labelMainTitle>("RUNE/RUNE_REROLL_TITLE");
    type.Text<&Self::labelMainDesc>("RUNE/RUNE_REROLL_DESC");
    type.Button<&Self::btnGoldRoll>(&Self::RollForGold);
    type.Button<&Self::btnGemRoll>(&Self::RollForGems);
    type.Button<&Self::btnNoticfication>(&Self::Explain);
    type.Button<&Self::btnClose>(&Self::OnBackKey);
    type.Text<&Self::btnGoldRoll>("RUNE/ROLL");
    type.Text<&Self::btnGemRoll>("RUNE/ROLL");
}

void DialogRuneStatsRoll::Created()
{
    for (UIRowsBase* grid : {static_cast<UIRowsBase*>(goldGrid.Get()), static_cast<UIRowsBase*>(gemGrid.Get())})
        grid->SetRoom({370, 280});
}

// The possible outcomes depend on the attribute's initial value; if that isn't known, on the current one.
void DialogRuneStatsRoll::Fill(const UIRuneStatRollInfo& info)
{
    const Rune* rune = RuneSnapshot::Mine().FindRune(info.rune, info.hero);
    if (!rune) return Close();
    const auto* born = FindIn(rune->initialAttribute, info.index, &RuneAttr::index);
    const auto* now = FindIn(rune->attrs, info.index, &RuneAttr::index);
    if (!now) return Close();
    const RuneAttr& attribute = born ? *born : *now;
    if (RuneMgr::GetStatRolls(KeyOf(attribute.attrSerial)).empty()) return Close();
    goldGrid.Show(Outcomes(attribute, false));
    gemGrid.Show(Outcomes(attribute, true));
    ShowPrice(*goldCostLabel, *btnGoldRoll, false);
    ShowPrice(*gemCostLabel, *btnGemRoll, true);
}

std::vector<std::string> DialogRuneStatsRoll::Outcomes(const RuneAttr& attribute, bool useGem) const
{
    std::vector<std::string> lines;
    for (const ResRuneStatRoll* row : RuneMgr::GetStatRolls(KeyOf(attribute.attrSerial))) {
        const RuneStatsDef& stat = RuneMgr::GetStatsDef(RUNE_MAX_STAR, row->canRollStat);
        const int most = useGem ? std::min<int>(attribute.qty + row->statMax, kStepMax) : int(attribute.qty);
        const auto worth = [&](int steps) { // without its sign
            return SnapshotUtility::FormatedRuneAttrStat(stat, stat.step * static_cast<float>(steps), stat.isPercent).substr(1);
        };
        lines.push_back(Text(SnapshotUtility::GetLocalizationAttr(stat.id)).Shown() + " " + worth(kStepMin) + " ~ " +
                        worth(most));
    }
    return lines;
}

void DialogRuneStatsRoll::Explain()
{
    ShowRule({.title = "RUNE/RUNE_REROLL_INTRODUCTION_TITLE", .content = "RUNE/RUNE_REROLL_INTRODUCTION_DESC"});
}

Process DialogRuneStatsRoll::Roll(bool useGem)
{
    const UIRuneStatRollInfo info = Info();
    const Price price = PriceOf(useGem);
    const auto turn = m_roll.Take();
    if (!turn || !Afford(price)) co_return;
    MsgRuneStatRollReq request{.isConfirm = false,
                               .needReroll = false,
                               .useTicket = price.thing == GameItem,
                               .useGem = useGem,
                               .runeId = info.rune,
                               .stateIndex = info.index};
    if (!info.hero.empty() && !Me().GetRune(info.rune)) request.heroId = info.hero; // not for a rune in the bag
    const Answer answer = co_await Send<MSG_RUNE_STAT_ROLL_REQ>(std::move(request));
    const Rune* rune = RuneSnapshot::Mine().FindRune(info.rune, info.hero);
    const MsgRuneStatRollRsp& result = answer.Get<MSG_RUNE_STAT_ROLL_RSP>();
    const auto& rolled = result.rune;
    if (!answer || !rune || !rolled.Has() || result.result) co_return Close(); // true: there is nothing to decide
    const auto* now = FindIn(rune->attrs, info.index, &RuneAttr::index);
    if (!now) co_return Close();
    const Text comparison("RUNE/ROLL_CONFIRM_TEXT", {Worth(*rune, rolled->rollTemp), Worth(*rune, *now)});
    const bool isTaken =
        co_await Ask("RUNE/ROLL_CONFRIM_TITLE", comparison, {.yes = "RUNE/ROLL_TAKE", .no = "RUNE/ROLL_LEAVE"});
    Send<MSG_RUNE_STAT_ROLL_REQ>({.isConfirm = true, .needReroll = !isTaken, .runeId = info.rune});
    Close();
}

} // namespace kelmor
