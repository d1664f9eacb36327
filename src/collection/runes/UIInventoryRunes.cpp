#include "collection/runes/UIInventoryRunes.h"

#include "collection/runes/RuneDialogs.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/units/Ordered.h"
#include "engine/Numbers.h"
#include "player/Player.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
// The weakest first: those are sold.
struct Order
{
    const char* name;
    int (*key)(const Rune& rune);
};
constexpr Order kOrders[] = {
    {"RUNE/LEVEL_ASCENDING", [](const Rune& rune) { return int(rune.colorRank); }},
    {"RUNE/LEVEL_DESCENDING", [](const Rune& rune) { return -rune.colorRank; }},
    {"RUNE/STARS_ASCENDING", [](const Rune& rune) { return int(rune.star); }},
    {"RUNE/STARS_DESCENDING", [](const Rune& rune) { return -rune.star; }},
};
} // namespace

bool UIRuneFilter::Show(const UIRuneFilterInfo& filter)
{
    SetAlpha(filter.isOn ? 1 : 0.4f);
    return UIThingCell::Show({.thing = GameRune,
                              .id = filter.set,
                              .count = filter.runeCount,
                              .icon = filter.iconStr,
                              .itemType = UIItemType::Item,
                              .bgFx = filter.redDot});
}

void UIInventoryRunes::Describe(Type<Self>& type)
{
    type.Parts<&Self::gridItems, &Self::gridMenus, &Self::runePanel, &Self::labelRuneLimit, &Self::labelRuneCount,
               &Self::labelTotalPrice>();
    type.Text<&Self::labelEmpty>("RUNE/NONE_HERE");
    type.Button<&Self::buttonToggleSort>(&Self::ChangeOrder);
    type.Button<&Self::btnMutiSell>(&Self::RequestMutiSell);
    type.Button<&Self::btnDeSelect>(&Self::DisableMutiSelect);
    type.Text<&Self::btnMutiSell>("RUNE/SELL");
    type.Text<&Self::btnDeSelect>("RUNE/SELECT_NONE");
    type.On(OnItemClicked_, &Self::HandleItemSelected);
    type.On(EnableMutiSelect_, &Self::EnableMutiSelect);
}

void UIInventoryRunes::Created()
{
    btnDeSelect->TakeBackKey();
    gridItems->SetRoom({860, 690});
    gridMenus->SetRoom({660, 84}); // one line with its gap
    gridMenus->perLine = 9;
    gridMenus->gap = 7;
    On(RuneSnapshot::onUpdateRuneItems, &Self::RunesChanged);
}

void UIInventoryRunes::Enabled()
{
    m_sets.clear();
    m_setsOrder.clear();
    const int newest = RuneGetHelper::NewestRune(), before = m_rune;
    Select(false);
    Choose(newest ? newest : before);
}

void UIInventoryRunes::Choose(int rune)
{
    m_rune = rune;
    Fill();
    gridItems->ScrollTo(static_cast<int>(
        std::ranges::find(gridItems->Records(), m_rune, [](const UIRuneRow& row) { return int(row.rune.id); }) -
        gridItems->Records().begin()));
}

std::vector<UIRuneRow> UIInventoryRunes::Listed() const
{
    std::vector<UIRuneRow> rows = RuneSnapshot::Mine().GetRuneItems();
    if (!m_sets.empty())
        std::erase_if(rows, [&](const UIRuneRow& row) { return !m_sets.contains(RuneMgr::GetSetDef(row.rune.setSerial).set); });
    return Ordered(std::move(rows),
                   [&](const UIRuneRow& row) { return std::pair(kOrders[m_order].key(row.rune), int(row.rune.id)); });
}

void UIInventoryRunes::Fill()
{
    if (!IsActive()) return;
    buttonToggleSort->SetText(Text(kOrders[m_order].name));

    std::vector<UIRuneRow> rows = Listed();
    for (UIRuneRow& row : rows) row.isTicked = m_ticked.contains(row.rune.id);
    // If the selected rune no longer exists, selects another one.
    const auto& before = gridItems->Records();
    const auto isChosen = [&](const UIRuneRow& row) { return row.rune.id == m_rune; };
    if (std::ranges::none_of(rows, isChosen)) {
        const auto place = static_cast<std::size_t>(std::ranges::find_if(before, isChosen) - before.begin());
        m_rune = rows.empty() ? 0 : rows[place < rows.size() && place < before.size() ? place : 0].rune.id;
    }
    labelEmpty->GetObject().SetActive(rows.empty());
    labelRuneLimit->SetText(RuneSnapshot::Mine().RoomText());
    gridItems.Show(std::move(rows), {.keepPlace = true});
    gridItems->Choose(std::to_string(m_rune));
    runePanel->Show(m_rune);
    FillSets(); // the selected rune is no longer new
    FillSelected();
}

void UIInventoryRunes::FillSets()
{
    std::vector<UIRuneFilterInfo> filters;
    for (UIRuneSetInfo& set : RuneSnapshot::Mine().GetRuneMenu()) {
        const bool isOn = m_sets.empty() || m_sets.contains(set.set);
        filters.push_back({std::move(set), isOn});
    }
    if (m_setsOrder.empty()) std::ranges::transform(filters, std::back_inserter(m_setsOrder), &UIRuneFilterInfo::set);
    gridMenus.Show(Ordered(std::move(filters),
                           [this](const UIRuneFilterInfo& filter) {
                               return std::ranges::find(m_setsOrder, filter.set) - m_setsOrder.begin();
                           }),
                   {.keepPlace = true});
}

void UIInventoryRunes::FillSelected()
{
    int gold = 0;
    for (const int id : m_ticked)
        if (const Rune* rune = Me().GetRune(id)) gold += RuneMgr::GetSellPrice(rune->star, rune->colorRank);
    for (UIWidget* part :
         std::initializer_list<UIWidget*>{labelRuneCount.Get(), labelTotalPrice.Get(), btnMutiSell.Get(), btnDeSelect.Get()})
        part->GetObject().SetActive(m_isMutiSelectMode);
    if (Object* actions = runePanel->GetObject().Child("actions")) actions->SetActive(!m_isMutiSelectMode);
    labelRuneCount->SetText(Text("RUNE/SELECTED", {std::to_string(m_ticked.size())}));
    labelTotalPrice->Show(Price{GameGoldCurrency}.Icon(), UIUtility::NumFormat(gold));
    btnMutiSell->PaintDisabled(m_ticked.empty());
}

void UIInventoryRunes::HandleItemSelected(const Thing& thing)
{
    const auto id = Parse<int>(thing.id);
    if (!id) {
        if (m_sets.erase(thing.id) == 0) m_sets.insert(thing.id);
        return ShowAnew();
    }
    m_rune = *id;
    if (m_isMutiSelectMode && m_ticked.erase(*id) == 0) m_ticked.insert(*id);
    Fill();
}

void UIInventoryRunes::ChangeOrder()
{
    m_order = (m_order + 1) % std::size(kOrders);
    ShowAnew();
}

// Shows the list from the top and selects the first rune. Unticks all runes, because some of them may be hidden now.
void UIInventoryRunes::ShowAnew()
{
    m_isMutiSelectMode = false;
    m_ticked.clear();
    m_rune = 0;
    Fill();
    gridItems->ScrollTo(0);
}

// The chosen one is the first of them.
void UIInventoryRunes::Select(bool isOn)
{
    m_isMutiSelectMode = isOn;
    m_ticked.clear();
    if (isOn) m_ticked.insert(m_rune);
    Fill();
}

Process UIInventoryRunes::RequestMutiSell()
{
    if (m_ticked.empty()) co_return;
    if (co_await SellRunes({m_ticked.begin(), m_ticked.end()}, {}, "screen_inventory_btn_sell")) Select(false);
}

} // namespace kelmor
