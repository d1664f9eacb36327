#include "collection/heroscreen/HeroPanels.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/PowerChange.h"
#include "collection/items/ItemsSnapshot.h"
#include "collection/troops/TroopSnapshot.h"
#include "collection/units/HeroCards.h"
#include "collection/units/UnitTips.h"
#include "core/ButtonMgr.h"
#include "engine/Tween.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Theme.h"
#include "ui/Marks.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// ---- equipment

void UIHeroEquipButton::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

bool UIHeroEquipButton::Show(const UIHeroEquipSlotInfo& slot)
{
    ButtonMgr::RegisterUI("HeroPromotionSlot_" + std::to_string(slot.slot), *this);
    const bool comes = m_slot.itemId == slot.itemId && m_slot.status != slot.status && !m_slot.itemId.empty() &&
                       slot.status == HeroEquipItemStatus::Equiped;
    m_slot = slot;
    const bool isThere = slot.status == HeroEquipItemStatus::Available || slot.status == HeroEquipItemStatus::Craft;
    SetAlpha(slot.status == HeroEquipItemStatus::Equiped || isThere ? 1 : 0.4f);
    if (comes) Tweens::Punch(GetObject(), Vec3(0, 16, 0), {.seconds = 0.4, .name = "Equipped"});
    const ItemDef* item = ItemMgr::GetInfo(slot.itemId);
    if (!item) return ShowEmpty(), true;
    return UIThingCell::Show({.thing = proto::GameItem,
                              .id = slot.itemId,
                              .name = item->name,
                              .icon = slot.icon,
                              .frameIcon = slot.status == HeroEquipItemStatus::Equiped ? "" : slot.promotionItemFrame,
                              .colorRank = slot.colorRank,
                              .bgFx = isThere});
}

// Marks: a tick if the item is worn, a plus if it is in the bag or can be made, otherwise a question mark, because a tap shows
// where it can be found.
void UIHeroEquipButton::Draw(Canvas& canvas, const Rect& area) const
{
    using enum HeroEquipItemStatus;
    UIThingCell::Draw(canvas, area);
    if (m_slot.itemId.empty()) // the hero's rank asks for nothing in this slot
        return DrawPicture(canvas, m_slot.promotionItemFrame, area.Grown(-area.width * 0.13f));
    const float side = area.width * 0.36f;
    const Rect corner{area.Right() - side, area.Bottom() - side, side, side};
    const bool isThere = m_slot.status == Available || m_slot.status == Craft;
    if (isThere) return DrawMark(canvas, "icon_plus", corner);
    if (m_slot.status == Equiped) return DrawMark(canvas, "icon_check", corner, theme::kGood);
    canvas.Fill(Shape::Oval(corner), theme::kNight);
    const TextBlock mark("?", {.size = side * 0.8f, .bold = true, .color = theme::kText}, {});
    mark.Draw(canvas, corner.Center() - mark.Size() / 2.0f);
}

// ---- gifts

static void AddOffice(std::vector<UIHeroGift>& gifts, const CmdProgressInfo& way, const std::optional<UIHeroAbilityInfo>& has,
                      bool mayHave)
{
    const UIHeroAbilityInfo ability = has ? *has : CreatAbilityInfo(way.ability, way.abilityLevel);
    UIHeroGift gift{.icon = ability.icon,
                    .name = Text(way.isSolo ? "PRIMALFORCE/TITLE" : "LEADERSHIP/TITLE").Shown() + " " +
                            Text(ability.displayName).Shown(),
                    .text = ability.stats1,
                    .isSolo = way.isSolo,
                    .ability = ability};
    if (!has) {
        const bool hasItems = way.itemCount >= way.unlockCount;
        gift.state = mayHave && hasItems ? UIHeroGift::State::Ready : UIHeroGift::State::Later;
        if (!mayHave)
            gift.text = Text(way.isSolo ? "HERO/OFFICE_AT_STAR" : "HERO/OFFICE_AT_LEVEL", {std::to_string(way.unlockCondition)})
                            .Shown();
        else if (!hasItems) {
            gift.item = way.itemName;
            gift.text = Text("HERO/OFFICE_ITEMS", {ItemsSnapshot::GetInventoryItem(way.itemName).name.Shown(),
                                                   std::to_string(way.itemCount), std::to_string(way.unlockCount)})
                            .Shown();
        }
    }
    gifts.push_back(std::move(gift));
}

std::vector<UIHeroGift> GiftsOf(const UIHeroInfo& hero)
{
    std::vector<UIHeroGift> gifts;
    if (hero.raceInfo.abilityInfo)
        gifts.push_back({.icon = hero.raceInfo.icon,
                         .name = Text(hero.raceInfo.name).Shown(),
                         .text = hero.raceInfo.abilityInfo->stats1,
                         .ability = hero.raceInfo.abilityInfo});
    if (hero.professionAbilityInfo)
        gifts.push_back({.icon = hero.roleIcon,
                         .name = Text(hero.profession).Shown(),
                         .text = hero.professionAbilityInfo->stats1,
                         .isCraft = true,
                         .ability = hero.professionAbilityInfo});
    if (hero.IsOwned() && hero.soloCmdInfo) AddOffice(gifts, *hero.soloCmdInfo, hero.cmdSoloAbilityInfo, hero.canSoloCmd());
    if (hero.IsOwned() && hero.teamCmdInfo) AddOffice(gifts, *hero.teamCmdInfo, hero.cmdTeamAbilityInfo, hero.canTeamCmd());
    return gifts;
}

void UIHeroGiftItem::Describe(Type<Self>& type)
{
    type.Part<&Self::icon>(ShowsTip(&Self::Explain));
    type.Parts<&Self::labelName, &Self::labelText>();
    type.Button<&Self::buttonUnlock>(&Self::Unlock);
    type.Button<&Self::buttonFind>(&Self::Find);
}

bool UIHeroGiftItem::Show(const UIHeroGift& gift)
{
    m_gift = gift;
    UIUtility::SetImage(*icon, gift.icon, "icon_ability_unknown");
    icon->SetAlpha(gift.state == UIHeroGift::State::Later ? 0.4f : 1);
    labelName->SetText(gift.name);
    labelText->SetText(gift.text);
    const bool hasButton = gift.state == UIHeroGift::State::Ready || !gift.item.empty();
    for (UILabel* label : {labelName.Get(), labelText.Get()}) label->SetSize({hasButton ? 216.0f : 334.0f, label->Height()});
    const bool isShort = labelText->PrintedSize().y < 45; // one line
    labelName->GetObject().SetLocalPosition({labelName->GetObject().LocalPosition().x, isShort ? 22.0f : 34.0f, 0});
    labelText->GetObject().SetLocalPosition({labelText->GetObject().LocalPosition().x, isShort ? -20.0f : -14.0f, 0});
    buttonUnlock->GetObject().SetActive(gift.state == UIHeroGift::State::Ready);
    buttonFind->GetObject().SetActive(!gift.item.empty());
    return true;
}

Tip UIHeroGiftItem::Explain() { return m_gift.ability ? Tip(UIProfessionAbility{*m_gift.ability, m_gift.isCraft}) : Tip(); }

// ---- the short panel

void UIHeroStatLess::Describe(Type<Self>& type)
{
    type.Part<&Self::labelRankLevel>(ShowsTip(&Self::ExplainRanks));
    type.Parts<&Self::labelLevel, &Self::labelXP, &Self::labelEvolve, &Self::labelNextRankName, &Self::preamble, &Self::story,
               &Self::labelNextLevel, &Self::labelNextStar, &Self::labelNextRank, &Self::progressBarXP,
               &Self::progressBarEvolve, &Self::equipments, &Self::expItemListView, &Self::addProTrans, &Self::gifts>();
}

void UIHeroStatLess::Created()
{
    equipments->SetRoom({500, 120});
    gifts->perLine = 2;
    gifts->SetRoom({844, 222});
}

std::string RankName(int rank)
{
    const HeroColorInfo& info = HeroMgr::GetHeroColorInfo(rank);
    std::string name = "[" + info.colorText + "]" + Text(info.localTagRankName).Shown();
    if (!info.localTagRankLevel.empty()) name += "\u00A0" + Text(info.localTagRankLevel).Shown();
    return name + "[-]";
}

Tip UIHeroStatLess::ExplainRanks()
{
    std::string ranks = RankName(1);
    for (int rank = 2; rank <= HERO_MAX_COLOR; ++rank) ranks += (rank % 3 == 1 ? "\n" : "   ") + RankName(rank);
    return UIResTipsInfo{Text::Ready(ranks)};
}

void UIHeroStatLess::Show(const UIHeroInfo& hero)
{
    const bool isOwned = hero.IsOwned();
    for (const char* group : {"growth", "ranks"})
        if (Object* object = GetObject().Child(group)) object->SetActive(isOwned);
    preamble->GetObject().SetActive(!isOwned);
    preamble->SetText(Text(hero.preamble));
    story->GetObject().SetActive(!isOwned);
    story->SetText(Text(hero.story));

    labelLevel->SetText(std::to_string(hero.levelCurrent));
    // A jump that began during another one would end higher.
    if (m_shown == hero.id && m_level != hero.levelCurrent && !Tweens::IsRunning(labelLevel->GetObject(), "Up"))
        Tweens::Punch(labelLevel->GetObject(), Vec3(0, 14, 0), {.seconds = 0.35, .name = "Up"});
    ShowProgress(*progressBarXP, *labelXP, hero.expCurrent, hero.expMax);
    if (m_shown == hero.id && m_stones < hero.evolveCurrent && !m_glow.IsPlaying())
        m_glow = PlayEffect("fx_ui_hero_craft", progressBarEvolve->GetObject());
    m_stones = hero.evolveCurrent;
    m_level = hero.levelCurrent;
    m_shown = hero.id;

    ShowProgress(*progressBarEvolve, *labelEvolve, hero.evolveCurrent, hero.evolveMax);
    for (const auto& [label, gives, words] : {std::tuple{labelNextLevel.Get(), hero.nextLevelGives, "HERO/NEXT_LEVEL_POWER"},
                                              {labelNextStar.Get(), hero.nextStarGives, "HERO/NEXT_STAR_POWER"},
                                              {labelNextRank.Get(), hero.nextRankGives, "HERO/POWER"}})
        label->SetText(gives > 0 ? PowerChange(gives, words) : std::string());

    labelRankLevel->SetText(RankName(hero.colorRank));
    labelNextRankName->SetText(hero.colorRank < HERO_MAX_COLOR ? "› " + RankName(hero.colorRank + 1) : std::string());
    equipments.Show(hero.equipments, {.keepPlace = true});
    if (isOwned) expItemListView->Show("XP", UnitKind::Hero, hero.id);
    addProTrans->GetObject().SetActive(hero.evolveCurrent < hero.evolveMax); // further stones have no use
    addProTrans->Show("Wildcard", UnitKind::Hero, hero.id);
    gifts.Show(GiftsOf(hero), {.keepPlace = true});
}

// ---- all stats

void UIHeroStatMore::Describe(Type<Self>& type) { type.Parts<&Self::grid, &Self::labelTroop>(); }

void UIHeroStatMore::Show(const Hero& hero, const proto::TroopInfo* troop)
{
    grid.Show(GetStatsList(hero), {.keepPlace = true});
    std::string abilities;
    if (troop) {
        const UITroopItemDetailInfo detail = GetTroopDetail(*troop);
        for (const std::string* stats : {&detail.mainStats, &detail.randomSkill.stats1})
            if (!stats->empty()) abilities += "  " + *stats;
    }
    labelTroop->SetText(abilities.empty() ? abilities : Text("TROOP/TROOP_ABILITY").Shown() + abilities);
}

// ---- the hero's story

void UIHeroStory::Describe(Type<Self>& type)
{
    type.Parts<&Self::preamble, &Self::story, &Self::description, &Self::labelPeople, &Self::iconPeople>();
}

void UIHeroStory::Show(const UIHeroInfo& hero)
{
    preamble->SetText(Text(hero.preamble));
    story->SetText(Text(hero.story));
    description->SetText(Text(hero.description));
    labelPeople->SetText(Text(hero.raceInfo.desc));
    UIUtility::SetImage(*iconPeople, hero.raceInfo.icon);
}

} // namespace kelmor
