#include "collection/runes/UIHeroRunesPanel.h"

#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/runes/RuneAttributes.h"
#include "collection/runes/RuneChanges.h"
#include "collection/runes/RunePresets.h"
#include "collection/runes/RuneSnapshot.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/ButtonMgr.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/ui/UIBackButton.h"
#include "player/Player.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kMayExpand{"RuneSlotExpandEnable", false}, kMayFilter{"EnableRuneAttribute", true};
const Setting<int> kExpandLimit{"RuneSlotExpandLimit", 10}, kExpandCount{"RuneSlotExpandCount", 50},
    kExpandPrice{"RuneSlotExpandPrice", 1000};

Session<int> s_wanted; // a rune

int TimesExpanded() { return kExpandCount > 0 ? Me().RuneSlotAdded() / kExpandCount : 0; }
} // namespace

void UIHeroRunesPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::slotItems, &Self::labelSets, &Self::runeInfo, &Self::runeSetName, &Self::labelRuneLimit, &Self::gridRunes,
               &Self::gridMenus>();
    type.Text<&Self::noSet>("RUNE/NO_SETS");
    type.Text<&Self::labelEmpty>("RUNE/NONE_HERE");
    type.Button<&Self::btnBackToMenu>(&Self::ShowMenu);
    type.Button<&Self::leftButton>(&Self::Previous);
    type.Button<&Self::rightButton>(&Self::Next);
    type.Button<&Self::runeSlotExpandSlot>(&Self::Expand);
    type.Button<&Self::runeAttr>(&Self::FilterAttributes);
    type.Button<&Self::btnRunePreset>(&Self::ShowPresets);
    type.Text<&Self::btnBackToMenu>("RUNE/SETS");
    type.Text<&Self::runeAttr>("RUNE/FILTER");
    type.Text<&Self::btnRunePreset>("RUNE/PRESET_BUTTON");
    type.On(OnItemClicked_, &Self::HandleItemSelected);
}

void UIHeroRunesPanel::Created()
{
    slotItems->SetRoom({364, 240});
    slotItems->perLine = 3;
    gridRunes->SetRoom({486, 300});
    gridMenus->SetRoom({486, 320});
    On(gridMenus->GetObject().GetOrAdd<UIBackButton>().onBack, &Self::CloseMenu);
    On(gridRunes->GetObject().GetOrAdd<UIBackButton>().onBack, &Self::ShowMenu);
    On(RuneSnapshot::onUpdateRuneItems, &Self::RunesChanged);
    On(Player::OnPlayerDataChanged, &Self::FillSoon);
}

void UIHeroRunesPanel::Enabled()
{
    m_before = nullptr;
    m_set.clear();
    m_runeAttributes.clear();
    m_isMenu = false;
    const int wanted = std::exchange(*s_wanted, 0);
    ChooseAgain(wanted ? wanted : RuneGetHelper::NewestRune());
    Fill();
}

void UIHeroRunesPanel::Open(int rune)
{
    *s_wanted = rune;
    SwitchIn(ContextNodeType::HeroTempleSelect, {key::forceToTab = HeroSnapshot::kRunesTab});
}

// Keeps a rune from the bag selected when the player changes the hero, to compare its effect.
void UIHeroRunesPanel::ChooseAgain(int id)
{
    const Rune* rune = Me().GetRune(id);
    m_rune = rune ? id : 0;
    m_slot = rune ? rune->slot : RUNE_SLOT_NONE;
}

void UIHeroRunesPanel::Show(std::string_view heroId)
{
    if (m_hero != heroId) ChooseAgain(m_rune);
    m_hero = heroId;
    Fill();
}

void UIHeroRunesPanel::Fill()
{
    const auto hero = Me().Get<HeroMgr>().Find(m_hero);
    if (!hero || !IsActive()) return;
    const RuneSnapshot& runes = RuneSnapshot::Mine();
    std::vector<UIRuneSlot> slots = UISlotRuneItem::Of(hero->info.runes);
    for (UIRuneSlot& slot : slots) slot.bag = runes.GetRuneCountBySlot(slot.bag.slot);
    if (m_slot == 0 && m_set.empty() && !m_isMenu) { // opens the first empty place for which there is a rune
        const auto* free = FindIn(slots, [](const UIRuneSlot& slot) { return !slot.worn && slot.bag.count > 0; });
        ShowPlace(free ? free->bag.slot : slots.front().bag.slot);
    }
    const auto* place = FindIn(slots, m_slot, [](const UIRuneSlot& slot) { return slot.bag.slot; });
    const std::string chosen = place ? place->Key() : std::string();
    slotItems.Show(std::move(slots), {.keepPlace = true});
    slotItems->Choose(chosen);

    const std::string sets = SetLines(hero->info.runes);
    noSet->GetObject().SetActive(sets.empty());
    labelSets->SetText(Text::Ready(sets));
    FillList();
    runeInfo->Show(m_rune, m_hero);
    TellChanges(hero);
}

void UIHeroRunesPanel::FillList()
{
    const RuneSnapshot& runes = RuneSnapshot::Mine();
    labelRuneLimit->SetText(runes.RoomText());
    runeSlotExpandSlot->GetObject().SetActive(kMayExpand);
    runeSlotExpandSlot->PaintDisabled(TimesExpanded() >= kExpandLimit);

    const std::vector<UIRuneSetInfo> sets = runes.GetRuneMenu();
    const auto at = m_set.empty() ? std::ranges::find(kRunePlaces, m_slot) - kRunePlaces.begin()
                                  : std::ranges::find(sets, m_set, &UIRuneSetInfo::set) - sets.begin();
    const auto last = (m_set.empty() ? std::ssize(kRunePlaces) : std::ssize(sets)) - 1;
    leftButton->GetObject().SetActive(!m_isMenu && at > 0);
    rightButton->GetObject().SetActive(!m_isMenu && at < last);
    btnBackToMenu->GetObject().SetActive(!m_isMenu);
    runeAttr->GetObject().SetActive(kMayFilter);
    runeAttr->SetRole(m_runeAttributes.empty() ? ButtonRole::Usual : ButtonRole::Chosen);
    gridMenus->GetObject().SetActive(m_isMenu);
    gridRunes->GetObject().SetActive(!m_isMenu);
    gridRunes->GetObject().Get<UIBackButton>()->SetEnabled(!m_set.empty());
    runeSetName->SetText(m_isMenu        ? Text("RUNE/SETS")
                         : m_set.empty() ? Text("RUNE/SLOT_" + std::to_string(m_slot) + "_NAME")
                                         : Text(RuneMgr::GetSetDef(m_set).name));
    if (m_isMenu) gridMenus.Show(sets, {.keepPlace = true});

    std::vector<UIRuneRow> rows = Listed();
    labelEmpty->GetObject().SetActive(rows.empty() && !m_isMenu);
    gridRunes.Show(std::move(rows), {.keepPlace = true});
    gridRunes->Choose(std::to_string(m_rune));
}

// Shows the effect of any change: runes put on, taken off or sold, one or several.
void UIHeroRunesPanel::TellChanges(const HeroMgr::Entry& hero)
{
    const auto ids = [](const HeroMgr::Entry& one) {
        std::vector<int> worn;
        for (const Rune& rune : one->info.runes) worn.push_back(rune.id);
        std::ranges::sort(worn);
        return worn;
    };
    const HeroMgr::Entry before = std::exchange(m_before, hero);
    if (!before || before->Id() != hero->Id() || ids(before) == ids(hero)) return;
    UIHeroPromotedInfo info;
    info.stats = RuneChanges(before->info, hero->info);
    info.hide = true;
    info.isQuiet = true;
    SendUp(OnRunesChanged_, info);
}

// ---- what is tapped

void UIHeroRunesPanel::HandleItemSelected(const Thing& thing)
{
    const auto id = Parse<int>(thing.id);
    const Rune* rune = id ? RuneSnapshot::Mine().FindRune(*id, m_hero) : nullptr;
    if (rune) { // a second tap lets it go
        const bool isWorn = !Me().GetRune(*id);
        if (!ButtonMgr::NotifyButtonActivate(isWorn ? "RuneSlot_" + std::to_string(rune->slot) : "Rune_" + thing.id)) return;
        m_rune = m_rune == *id ? 0 : *id;
        if (!isWorn) return Fill();
        m_isMenu = false;
        m_set.clear();
        if (std::exchange(m_slot, rune->slot) != rune->slot) gridRunes->ScrollTo(0);
    } else if (thing.id.starts_with("slot")) {
        m_set.clear();
        ShowPlace(Parse<int>(thing.id.substr(4)).value_or(1));
    } else if (ButtonMgr::NotifyButtonActivate("RuneCategory_" + thing.id)) {
        m_set = thing.id;
        ShowPlace(0);
    }
    Fill();
}

// Lists the runes for the slot, or all of the set. Selects the rune that the hero wears, otherwise the best one.
void UIHeroRunesPanel::ShowPlace(int slot)
{
    m_isMenu = false;
    m_slot = slot;
    const auto hero = Me().Get<HeroMgr>().Find(m_hero);
    const auto* worn = FindIn(hero->info.runes, slot, &Rune::slot);
    const std::vector<UIRuneRow> rows = Listed();
    m_rune = worn ? worn->id : rows.empty() ? 0 : rows.front().rune.id;
    gridRunes->ScrollTo(0);
}

std::vector<UIRuneRow> UIHeroRunesPanel::Listed() const
{
    return m_isMenu ? std::vector<UIRuneRow>()
                    : RuneSnapshot::Mine().GetRuneItemsByMainAttribute(m_runeAttributes, m_set, m_slot, m_hero);
}

void UIHeroRunesPanel::ShowMenu()
{
    m_isMenu = true;
    m_set.clear();
    m_slot = m_rune = 0;
    Fill();
}

// Fill then selects a slot.
void UIHeroRunesPanel::CloseMenu()
{
    m_isMenu = false;
    Fill();
}

void UIHeroRunesPanel::Step(int places)
{
    if (!m_set.empty()) {
        const std::vector<UIRuneSetInfo> sets = RuneSnapshot::Mine().GetRuneMenu();
        m_set = (std::ranges::find(sets, m_set, &UIRuneSetInfo::set) + places)->set;
    }
    ShowPlace(m_set.empty() ? *(std::ranges::find(kRunePlaces, m_slot) + places) : RUNE_SLOT_NONE);
    Fill();
}

Process UIHeroRunesPanel::FilterAttributes()
{
    auto stats = co_await kelmor::Show(UIRuneAttributesInfo{m_runeAttributes});
    if (!stats) co_return;
    m_runeAttributes = std::move(*stats);
    Fill();
}

void UIHeroRunesPanel::ShowPresets() { kelmor::Show(UIRunePresetsInfo{m_hero}); }

Process UIHeroRunesPanel::Expand()
{
    const auto turn = m_expansion.Take(); // the next one costs more
    if (!turn || TimesExpanded() >= kExpandLimit) co_return;
    const Price price{GameGemCurrency, kExpandPrice * (TimesExpanded() + 1)};
    const int room = Me().GetRuneCountLimit() + kExpandCount;
    if (Afford(price) && co_await Ask("STORE/RUNE_SLOT_EXPAND_TITLE", {"STORE/RUNE_SLOT_EXPAND_MSG", {std::to_string(room)}},
                                      {.costIcon = price.Icon(), .cost = price.amount}))
        co_await m_expansion.Call<MSG_SLOT_EXPAND_REQ>();
}

} // namespace kelmor
