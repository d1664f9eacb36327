#include "collection/awakening/HeroCouncilScreen.h"

#include "collection/awakening/AwakeningChoice.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "collection/items/ItemDef.h"
#include "collection/units/Reveals.h"
#include "core/ButtonMgr.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Texture.h"
#include "engine/ui/UIRoot.h"
#include "player/Player.h"
#include "ui/Marks.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
Message<std::string> OnSorterChanged_{"OnSorterChanged"};
Message<UnitType> OnFilterChanged_{"OnFilterChanged"};
constexpr float kMargin = 30, kTop = 130; // units: beside and above the list
} // namespace

// ---- one of them

void UIHeroCouncilEquipment::Show(std::vector<UIHeroEquipSlotInfo> slots)
{
    if (m_slots == slots) return;
    m_slots = std::move(slots);
    Changed();
}

void UIHeroCouncilEquipment::Draw(Canvas& canvas, const Rect& area) const
{
    const float side = area.height, gap = 8;
    float left = area.x;
    for (const UIHeroEquipSlotInfo& slot : m_slots) {
        using enum HeroEquipItemStatus;
        const bool isThere = slot.status == Available || slot.status == Craft;
        const Rect tile = Rect{left, area.y, side, side}.Grown(-2);
        theme::PaintSurface(canvas, theme::Surface::Inset, tile);
        if (slot.status != Equiped) DrawPicture(canvas, slot.promotionItemFrame, tile);
        if (isThere) canvas.Outline(Shape::Box(tile, 10), theme::kGold, 3);
        const TexturePtr icon = Atlas::Default()->Find(slot.icon);
        if (icon && slot.status != Miss && slot.status != None) icon->Paint(canvas, tile.Grown(-5));
        left += side + gap;
    }
}

void UIHeroCouncilListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::heroIcon, &Self::labelName, &Self::labelPreamble, &Self::levelvalue, &Self::powerValue,
               &Self::valueEvolve, &Self::iconRarity, &Self::iconRace, &Self::meterHeroLevel, &Self::meterSoulStone,
               &Self::equipments>();
    type.Parts<&Self::iconAwakening, &Self::iconAwakeningShard, &Self::awakeningDesc, &Self::valueShard, &Self::progressBar>();
    type.Button<&Self::buttonSummon>(&Self::Summon);
    type.Text<&Self::buttonSummon>("HERO/SUMMON");
    type.On(OnClick_, &Self::Select);
}

UIHeroCouncilListItem::UIHeroCouncilListItem()
{
    SetSize({452, 196});
    SetTouchable(true);
}

const TypeInfo& UIHeroCouncilListItem::CellFor(const UIHeroCouncilInfo& hero)
{
    return hero.IsLocked() ? TypeOf<UIHeroCouncilLockedItem>() : TypeOf<UIHeroCouncilListItem>();
}

void UIHeroCouncilListItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_info.CanBeSummoned) canvas.Outline(Shape::Box(area.Grown(-3), theme::kButtonRadius), theme::kGold, 4);
}

bool UIHeroCouncilListItem::Show(const UIHeroCouncilInfo& hero)
{
    m_info = hero;
    ButtonMgr::RegisterUI("HeroTempleSelect_" + hero.id, *this);
    heroIcon->Show(hero);
    heroIcon->SetTouchable(false);
    labelName->SetText(Text(hero.name));
    labelPreamble->SetText(hero.IsConcealed() ? Text::Ready("???") : Text(hero.preamble));
    levelvalue->SetText(Text("HERO/LEVEL", {std::to_string(hero.level)}));
    powerValue->SetText(UIUtility::NumFormat(hero.power));
    UIUtility::SetImage(*iconRarity, hero.iconRarity);
    UIUtility::SetImage(*iconRace, hero.iconRace);
    meterHeroLevel->Set(hero.level >= Me().Level() ? 1 : hero.expShare); // the player has to rise first
    equipments->Show(hero.equipments);
    SetAwakening(hero);

    const bool collects = hero.IsLocked() && hero.stoneCurrent > 0 && !hero.CanBeSummoned;
    meterSoulStone->GetObject().SetActive(collects);
    valueEvolve->GetObject().SetActive(collects);
    valueEvolve->SetText(std::to_string(hero.stoneCurrent) + " / " + std::to_string(hero.stoneRequired));
    if (collects) meterSoulStone->Set(static_cast<float>(hero.stoneCurrent) / static_cast<float>(hero.stoneRequired));
    buttonSummon->GetObject().SetActive(hero.CanBeSummoned);
    buttonSummon->SetName("HeroTempleUnlock_" + hero.id);
    Changed();
    return true;
}

void UIHeroCouncilListItem::SetAwakening(const UIHeroCouncilInfo& hero)
{
    using enum UIHeroAwakenState;
    const ResAwakeningInfo* type = hero.awakenState == None ? nullptr : GetAwakeningInfo(hero.awakens);
    const bool collects = type && hero.awakenState == HasShard && hero.canAwaken;
    iconAwakeningShard->GetObject().SetActive(type && !hero.canAwaken);
    if (type) UIUtility::SetImage(*iconAwakeningShard, type->shardFrame);
    if (!hero.canAwaken) type = nullptr; // the hero's equipment is shown instead
    if (!hero.IsLocked()) {
        equipments->GetObject().SetActive(!type);
        iconAwakening->GetObject().SetActive(type);
        awakeningDesc->GetObject().SetActive(type && !collects);
        for (UIWidget* part : std::initializer_list<UIWidget*>{progressBar.Get(), valueShard.Get()})
            part->GetObject().SetActive(collects);
    }
    if (!type) return;
    UIUtility::SetImage(*iconAwakening, type->shardFrame);
    progressBar->Set(std::min(static_cast<float>(hero.shardCount) / static_cast<float>(std::max(type->count, 1)), 1.0f));
    valueShard->SetText(std::to_string(hero.shardCount) + " / " + std::to_string(type->count));
    if (hero.awakenState == Ability) {
        const auto ability = AwakeningAbilityOf(hero.id, hero.awakens);
        awakeningDesc->SetText(ability ? ability->abilityTitle : std::string());
    } else
        awakeningDesc->SetText(
            Text("AWAKENING/" + hero.awakens + (hero.awakenState == HasScroll ? "_AVAILABLE" : "_IN_PROGRESS")));
}

void UIHeroCouncilListItem::Select()
{
    if (m_info.IsOutOfReach())
        ShowHeroPreview(m_info.id, 0, HeroMgr::maxAbilityLevel);
    else
        SendUp(OnButtonSelectClicked_, m_info.id);
}

// ---- which of them, and in which order

void UIHeroCouncilSorterButton::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Press); }
void UIHeroCouncilSorterButton::Press() { SendUp(OnSorterChanged_, m_sortMethod); }
bool UIHeroCouncilSorterButton::Show(const UIHeroCouncilSorter& sorter)
{
    m_sortMethod = sorter.sortMethod;
    SetText(sorter.name);
    return true;
}

void UIHeroCouncilFilterButton::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Press); }
void UIHeroCouncilFilterButton::Press() { SendUp(OnFilterChanged_, m_type); }
bool UIHeroCouncilFilterButton::Show(const UIHeroCouncilFilter& filter)
{
    m_type = filter.type;
    SetText(filter.name);
    return true;
}

void UIPanelHeroCouncilSortPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::sorters, &Self::filters>();
    type.Button<&Self::screenOverlay>(&Self::Hide);
    type.On(OnSorterChanged_, &Self::OnSorterChanged);
    type.On(OnFilterChanged_, &Self::OnFilterChanged);
}

void UIPanelHeroCouncilSortPanel::Created()
{
    screenOverlay->TakeBackKey();
    for (UIRowsBase* rows : {static_cast<UIRowsBase*>(sorters.Get()), static_cast<UIRowsBase*>(filters.Get())})
        rows->perLine = 2;
    sorters->SetRoom({520, 250});
    filters->SetRoom({520, 170});
}

void UIPanelHeroCouncilSortPanel::Toggle()
{
    GetObject().SetActive(!IsActive());
    if (!IsActive()) return;
    sorters.Show(HeroSorters());
    sorters->Choose(std::string(m_sorter->sortMethod));
    filters.Show({{UNIT_NONE, "COUNCIL/ALL"}, {INFANTRY, "INFANTRY"}, {CAVALRY, "CAVALRY"}, {ARCHER, "RANGED"}});
    filters->Choose(std::to_string(m_filterMask));
}

void UIPanelHeroCouncilSortPanel::OnSorterChanged(const std::string& sortMethod)
{
    const auto* sorter = FindIn(HeroSorters(), sortMethod, &UIHeroCouncilSorter::sortMethod);
    if (std::exchange(m_sorter, sorter) == sorter) return;
    sorters->Choose(sortMethod);
    onChanged();
}

void UIPanelHeroCouncilSortPanel::OnFilterChanged(const UnitType& type)
{
    if (std::exchange(m_filterMask, type) == type) return;
    filters->Choose(std::to_string(type));
    onChanged();
}

Text UIPanelHeroCouncilSortPanel::Choice() const
{
    if (!m_filterMask) return m_sorter->name;
    return Text::Ready(m_sorter->name.Shown() + " · " + Text(UIUtility::GetUnitTypeLocKey(m_filterMask)).Shown());
}

// ---- the list

void GameScreenHeroCouncil::Describe(Type<Self>& type)
{
    type.Parts<&Self::gridItems, &Self::sortPanel>();
    type.Button<&Self::buttonReturn>(&Self::Close, "ExitHeroTemple");
    type.Button<&Self::buttonInventory>(&Self::OpenBag, "HeroInventory");
    type.Button<&Self::buttonToggleSort>(&Self::Order);
    type.On(OnButtonSelectClicked_, &Self::Select);
    type.On(OnButtonSummonClicked_, &Self::Summon);
}

void GameScreenHeroCouncil::Created()
{
    buttonReturn->TakeBackKey();
    gridItems->centered = true;
    On(sortPanel->onChanged, &Self::Reorder);
    On(UIRoot::OnScreenResized(), &Self::Fit);
}

void GameScreenHeroCouncil::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (root) gridItems->SetRoom({root->ActiveWidth() - 2 * kMargin, root->ActiveHeight() - kTop});
}

void GameScreenHeroCouncil::Attach(IHeroInfoProvider& heroes)
{
    Fit();
    Follow(heroes.onChanged, &Self::Renew);
    Follow(HeroMgr::getNewHero, &Self::Greet);
    sortPanel->Hide();
    m_isReordered = true;
}

// Updates the list at most once a second, and only after a new hero has been presented.
void GameScreenHeroCouncil::Renew()
{
    if (!IsPending(&Self::Changed)) Later(kRenewsAfter, &Self::Changed);
}

void GameScreenHeroCouncil::Reorder()
{
    m_isReordered = true;
    Changed();
}

void GameScreenHeroCouncil::Fill(IHeroInfoProvider&)
{
    std::vector<UIHeroCouncilInfo> heroes = PlayerCouncilSnapshot::GetUnlockedHeroes();
    std::ranges::move(PlayerCouncilSnapshot::GetLockedHeroes(), std::back_inserter(heroes));
    heroes = Ordered(std::move(heroes), sortPanel->Sorter());
    m_sortedAllHeroes.clear();
    m_listedHeroes.clear();
    for (const UIHeroCouncilInfo& hero : heroes) {
        if (hero.IsOutOfReach()) continue;
        m_sortedAllHeroes.push_back(hero.id);
        if (sortPanel->Shows(hero)) m_listedHeroes.push_back(hero.id);
    }
    std::erase_if(heroes, [&](const UIHeroCouncilInfo& hero) { return !sortPanel->Shows(hero); });
    buttonToggleSort->SetText(sortPanel->Choice());
    gridItems.Show(std::move(heroes), {.keepPlace = !std::exchange(m_isReordered, false)});
}

void GameScreenHeroCouncil::Select(const std::string& hero)
{
    if (!ButtonMgr::NotifyButtonActivate("HeroTempleSelect_" + hero)) return;
    GetProvider()->forceToTab = 0;
    GetProvider()->OpenHero(hero, m_listedHeroes);
}

// Returns to the hero's screen if the player came from there, otherwise to the previous place.
void GameScreenHeroCouncil::Close()
{
    if (!GetProvider()->turnsToList || !GetProvider()->OpenHero(GetProvider()->Focused(), m_sortedAllHeroes)) Back();
}

void GameScreenHeroCouncil::Summon(const std::string& hero)
{
    if (ButtonMgr::NotifyButtonActivate("HeroTempleSelect_" + hero)) HeroSnapshot::Heroes().Summon(hero);
}

void GameScreenHeroCouncil::Greet(const Hero&, const UIHeroSummonedInfo& info)
{
    Reveal(info, "screen_herocouncil_hero_summoned");
}

void GameScreenHeroCouncil::OpenBag() { SwitchIn(ContextNodeType::ItemManage, {key::BI = "screen_herocouncil_btn_inventory"}); }

const Feature heroCouncil = [](Game& game) {
    game.screens
        .Add<GameScreenHeroCouncil>("HeroCouncil", {.prefab = "Game/screen_herocouncil", .indoors = true, .place = "temple"})
        .sample = [] {
        for (const auto& [hero, stones] : {std::pair{"HC012", 10}, {"HC007", 3}, {"HC009", 0}}) { // not owned yet
            HeroSnapshot::Heroes().RemoveHero(hero);
            Player& player = Me();
            const std::string stone = ItemMgr::GetHeroStoneId(hero);
            player.ModItem(stone, stones - player.ItemCount(stone));
        }
        GameUI::SwitchWhenIdle("HeroCouncil", HeroSnapshot::Instance());
    };
    game.nodes.Add(ContextNodeType::HeroTemple, {.passby = &HeroSnapshot::Instance});
};

} // namespace kelmor
