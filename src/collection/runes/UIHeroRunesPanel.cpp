#include "collection/runes/UIHeroRunesPanel.h"

#include "engine/Numbers.h"
#include "platform/Sound.h"
#include "player/PlayerMgr.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <array>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr std::array kPlaces{RUNE_SLOT_LEFT,       RUNE_SLOT_MIDDLE,       RUNE_SLOT_RIGHT,
                             RUNE_SLOT_LEFT_LOWER, RUNE_SLOT_MIDDLE_LOWER, RUNE_SLOT_RIGHT_LOWER}; // as they lie

std::string NameOf(const UIRuneItemInfo& rune) { return UIUtility::GetLocal(Text(rune.name)); }
} // namespace

// ---- cells

bool UIRuneListItem::Show(const UIRuneItemInfo& rune)
{
    Thing thing{.thing = GameRune,
                .id = std::to_string(rune.id),
                .count = 1,
                .icon = rune.setInfo.iconStr,
                .itemType = UIItemType::Rune,
                .colorRank = rune.frameRank,
                .heroStar = rune.rating};
    thing.bgFx = rune.redDot;
    return UIThingCell::Show(thing);
}

void UIRuneListItem::SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.1f : 1.0f)); }

bool UISlotRuneItem::Show(const Slot& slot)
{
    if (slot.rune) return UIRuneListItem::Show(*slot.rune);
    Thing free{.thing = GameRune, .id = "slot" + std::to_string(slot.slot), .icon = "icon_plus", .itemType = UIItemType::Rune};
    return UIThingCell::Show(free);
}

// ---- the panel

void UIHeroRunesPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::slotItems, &Self::gridRunes, &Self::runeSetName, &Self::labelSets, &Self::labelRuneLimit, &Self::runeInfo,
               &Self::runeItemValue, &Self::runeName, &Self::runeStats, &Self::runeNext, &Self::upgradeCost>();
    type.Text<&Self::labelEmpty>("RUNE/NONE_HERE");
    type.Text<&Self::toggleSlot>("RUNE/ONLY_THIS_PLACE");
    type.Button<&Self::btnUse>(&Self::Use, "RuneInPlayerUse");
    type.Button<&Self::btnRemove>(&Self::Remove);
    type.Button<&Self::btnUpgrade>(&Self::Upgrade, "RuneUpgrade");
    type.Button<&Self::btnSell>(&Self::Sell, "RuneInPlayerSell");
    type.Button<&Self::btnFavorite>(&Self::Favorite);
    type.On(OnItemClicked_, &Self::HandleItemSelected);
}

void UIHeroRunesPanel::Created()
{
    slotItems->SetRoom({370, 250});
    slotItems->perLine = 3;
    gridRunes->SetRoom({470, 330});
    On(RuneSnapshot::onUpdateRuneItems, &Self::HandleUpdateRuneItems);
    On(toggleSlot->onChanged, &Self::FilterChanged);
}

void UIHeroRunesPanel::Enabled() { Fill(); }

RuneSnapshot* UIHeroRunesPanel::Runes() const
{
    Player* player = PlayerMgr::GetLocalPlayer();
    return player ? &player->Get<RuneSnapshot>() : nullptr;
}

void UIHeroRunesPanel::Show(std::string_view heroId)
{
    if (m_hero != heroId) m_rune = 0;
    m_hero = heroId;
    Fill();
}

std::optional<UIRuneItemInfo> UIHeroRunesPanel::Chosen() const
{
    RuneSnapshot* runes = Runes();
    if (!runes || m_rune == 0) return std::nullopt;
    auto worn = runes->GetOwnRuneItem(m_rune, m_hero);
    return worn ? worn : runes->GetRuneItem(m_rune);
}

void UIHeroRunesPanel::Fill()
{
    RuneSnapshot* runes = Runes();
    if (!runes || m_hero.empty() || !IsActive()) return;
    const std::vector<UIRuneItemInfo> worn = runes->GetOwnRuneItems(m_hero);
    std::vector<UISlotRuneItem::Slot> slots;
    for (const RuneSlot place : kPlaces) {
        const auto rune = std::ranges::find(worn, place, &UIRuneItemInfo::slotIndex);
        slots.push_back({.slot = place, .rune = rune == worn.end() ? std::nullopt : std::optional(*rune)});
    }
    slotItems->Show(slots);
    slotItems->Choose(std::to_string(m_slot));

    std::string sets;
    for (const UIRuneStatsInfo& set : runes->GetCurrentSets(m_hero))
        sets += UIUtility::GetLocal(Text(set.statsName)) + " [81D742]" + set.value + "[-]\n";
    labelSets->SetText(sets.empty() ? Text("RUNE/NO_SETS") : Text::Ready(sets));

    const std::vector<UIRuneItemInfo> bag = runes->GetRuneItems({}, toggleSlot->IsOn() ? m_slot : 0, m_hero);
    gridRunes->Show(bag, {.keepPlace = true});
    gridRunes->Choose(std::to_string(m_rune));
    labelEmpty->GetObject().SetActive(bag.empty());
    runeSetName->SetText(toggleSlot->IsOn() ? Text("RUNE/SLOT_" + std::to_string(m_slot) + "_NAME") : Text("RUNE/IN_THE_BAG"));
    const int count = runes->GetRuneCountBySlot(0).count, limit = PlayerMgr::GetLocalPlayer()->GetRuneCountLimit();
    labelRuneLimit->SetText(
        Text::Ready((count >= limit ? "[ff0000]" : "") + std::to_string(count) + "/" + std::to_string(limit)));
    FillInfo();
}

void UIHeroRunesPanel::FillInfo()
{
    const auto rune = Chosen();
    runeInfo->GetObject().SetActive(rune.has_value());
    if (!rune) return;
    const bool isWorn = !rune->heroId.empty();
    runeItemValue->Show(*rune);
    runeName->SetText(Text("RUNE/RUNE_NAME_WITH_LEVEL", {std::to_string(rune->level), NameOf(*rune)}));
    std::string stats, next;
    for (const UIRuneStatsInfo& stat : rune->stats) {
        stats += UIUtility::GetLocal(Text(stat.statsName)) + " " + stat.value + "\n";
        next += stat.upgradeValue.empty() ? "\n" : "[81D742]" + stat.upgradeValue + "[-]\n";
    }
    runeStats->SetText(Text::Ready(stats));
    runeNext->SetText(Text::Ready(next));
    btnUse->GetObject().SetActive(!isWorn);
    btnRemove->GetObject().SetActive(isWorn);
    btnSell->GetObject().SetActive(!isWorn);
    btnUpgrade->PaintDisabled(rune->capped);
    upgradeCost->GetObject().SetActive(!rune->capped);
    upgradeCost->Show(Price{GameGoldCurrency, rune->upgradeCost});
    btnFavorite->SetAlpha(FavoriteRuneMgr::HasFavoriteRune(rune->id) ? 1 : 0.4f);
}

void UIHeroRunesPanel::HandleItemSelected(const Thing& thing)
{
    const auto rune = Parse<int>(thing.id);
    if (!rune) {
        m_slot = Parse<int>(thing.id.substr(4)).value_or(1); // a free place
        m_rune = 0;
        return Fill();
    }
    m_rune = m_rune == *rune ? 0 : *rune; // a second tap lets it go
    RuneGetHelper::NotifyRuneFocus(*rune);
    if (const auto chosen = Chosen(); chosen && !chosen->heroId.empty()) m_slot = chosen->slotIndex;
    Fill();
}

void UIHeroRunesPanel::Use()
{
    const auto rune = Chosen();
    if (!rune || !Runes()->EquipRune(rune->slotIndex, rune->id, m_hero)) return;
    PlayUISound("hero_equip");
    m_slot = rune->slotIndex;
}
void UIHeroRunesPanel::Remove() { Runes()->RemoveRune(m_rune, m_hero); }
void UIHeroRunesPanel::Upgrade()
{
    const auto rune = Chosen();
    if (!rune) return;
    if (rune->capped) return Toast(Text("RUNE/CAPPED_BY_STAR", {std::to_string(rune->rating), std::to_string(rune->level)}));
    if (Runes()->UpgradeRune(rune->id)) PlayUISound("hero_level_up");
}
void UIHeroRunesPanel::Favorite()
{
    if (m_rune) FavoriteRuneMgr::Mark(m_rune, !FavoriteRuneMgr::HasFavoriteRune(m_rune));
    Fill();
}

Process UIHeroRunesPanel::Sell()
{
    const auto rune = Chosen();
    if (!rune) co_return;
    if (FavoriteRuneMgr::HasFavoriteRune(rune->id)) {
        Notice("RUNE/CANNOT_SELL_TITLE", "RUNE/CANNOT_SELL_CONTENT");
        co_return;
    }
    const bool isSold =
        RuneSnapshot::IsHighLevelRune(*rune)
            ? co_await RuneSnapshot::HighLevelRuneSellPrompt("RUNE/SELL_HIGH_LEVEL_CONTENT")
            : co_await Ask("RUNE/SELL", Text("RUNE/SELL_FOR", {std::to_string(rune->sellPrice)}), {.yes = "RUNE/SELL"});
    if (isSold) Runes()->SellRunes({rune->id});
}

} // namespace kelmor
