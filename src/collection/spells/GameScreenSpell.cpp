#include "collection/spells/GameScreenSpell.h"

#include "collection/units/Favourites.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "engine/Find.h"
#include "engine/draw/Theme.h"
#include "player/Player.h"
#include "ui/GameUI.h"
#include "ui/Marks.h"
#include "ui/RankColor.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;
using State = UISpellInfo::State;

void GameScreenSpell::Describe(Type<Self>& type)
{
    type.Parts<&Self::gridItems, &Self::completeItem, &Self::pendingItem, &Self::inventoryInfo, &Self::queueInfo,
               &Self::defaultDescription, &Self::inventoryTime, &Self::spellInventoryprice, &Self::spellAbilityPreview,
               &Self::brewName, &Self::playerLv, &Self::brewDescribe, &Self::brewTime, &Self::spellBrewPrice,
               &Self::singlePrice, &Self::sacrifice, &Self::labelSacrifice, &Self::stockNum>();
    type.Part<&Self::resPanel>(ShowsResources({GameGoldCurrency, GameGemCurrency}));
    type.Text<&Self::defaultDescription>("SPELL/NO_BOOK");
    type.Button<&Self::btnBrew>(&Self::HandleBrewSpell, "SpellBrew");
    type.Text<&Self::btnBrew>("SPELL/BREW");
    type.Button<&Self::btnSacrifice>(&Self::HandleOpenSacrificeDialog, "SpellSacrifice");
    type.Button<&Self::btnCheckBox>(&Self::HandleSetFavoriteSpell);
    type.Button<&Self::btnSingleComplete>(&Self::HandleCompleteSingeleSpell, "SpellFinishOne");
    type.Text<&Self::btnSingleComplete>("SPELL/FINISH");
    type.Button<&Self::btnRemove>(&Self::HandleRemoveSpellInfo);
    type.Button<&Self::btnComplete>(&Self::HandleCompleteSpell, "SpellFinishAll");
    type.Text<&Self::btnComplete>("SPELL/FINISH_ALL");
    type.Button<&Self::btnClose>(&Self::Back, "SpellClose");
    type.On(OnItemClicked_, &Self::ItemTapped);
    type.On(SelectSpellBook_, &Self::SelectSpellBook);
    type.On(SelectSpellInfo_, &Self::SelectSpellInfo);
}

void GameScreenSpell::Created()
{
    gridItems->SetRoom({400, 560});
    gridItems->perLine = 2;
    for (const Rows<UIInventorySpellInfo>& list : {completeItem, pendingItem})
        list->movement = UIScrollView::Movement::Horizontal;
    completeItem->SetRoom({600, 200});
    pendingItem->SetRoom({400, 200});
    Repeat(0.5, 0.5, &Self::ShowPrices);
}

void GameScreenSpell::Attach(SpellsProvider& spells)
{
    Follow(FavoriteSpellMgr::All.onChanged, &Self::Changed);
    Follow(SpellInventory::OnUpdateRsp, &Self::StockChanged);
    Follow(spells.OnSacrificeChanged, &Self::Changed);
    Follow(Player::OnPlayerItemChanged, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    m_curSelectSpellIndex = -1;
    spells.DropFavorite();
    Await(spells.Refresh());
}

void GameScreenSpell::Disabled()
{
    ProviderScreen::Disabled();
    m_previewed.clear(); // the preview ends with the screen
}

void GameScreenSpell::StockChanged()
{
    m_curSelectSpellIndex = -1;
    for (const UISpellInfo& spell : SpellsProvider::Stock().All())
        if (spell.state == State::Brewing && !spell.IsDone()) m_curSelectSpellIndex = spell.index;
    Changed();
}

void GameScreenSpell::Fill(SpellsProvider& spells)
{
    const std::vector<UISpellBook> books = spells.SpellBookList();
    const auto* chosen = FindIn(books, m_curSpellBook, [](const UISpellBook& book) { return book.itemDef->id; });
    const UISpellBook* book = chosen ? chosen : books.empty() ? nullptr : &books.front();
    m_curSpellBook = book ? book->itemDef->id : std::string();
    gridItems.Show(books, {.keepPlace = true});
    ShowStock();

    const UISpellInfo* spell = Selected();
    const bool isBook = !spell && book;
    gridItems->Choose(isBook ? m_curSpellBook : std::string());
    defaultDescription->GetObject().SetActive(!spell && !book);
    spellAbilityPreview->GetObject().SetActive(spell || book);
    brewTime->GetObject().SetActive(spell || book);
    for (Component* part :
         std::initializer_list<Component*>{spellBrewPrice.Get(), stockNum.Get(), sacrifice.Get(), labelSacrifice.Get(),
                                           btnBrew.Get(), btnSacrifice.Get(), btnCheckBox.Get()})
        part->GetObject().SetActive(isBook);
    for (Component* part : std::initializer_list<Component*>{singlePrice.Get(), btnSingleComplete.Get(), btnRemove.Get()})
        part->GetObject().SetActive(spell);
    if (spell)
        ShowSpell(*spell);
    else if (book)
        ShowBook(spells, *book);
    ShowPrices();
}

void GameScreenSpell::ShowPrices()
{
    if (!IsActive() || !GetProvider()) return;
    const auto show = [](UIAmount& amount, UIButton& button, int gems) {
        const Price price{GameGemCurrency, gems};
        amount.Show(price);
        button.PaintDisabled(!price.IsHeld());
    };
    show(*spellInventoryprice, *btnComplete, SpellsProvider::GetCompletePrice());
    if (const UISpellInfo* spell = Selected()) show(*singlePrice, *btnSingleComplete, spell->CompletePrice());
}

void GameScreenSpell::ShowStock()
{
    const SpellInventory& stock = SpellsProvider::Stock();
    std::vector<UISpellInfo> here, queued;
    for (const UISpellInfo& spell : stock.All()) (spell.isQueued ? queued : here).push_back(spell);
    std::ranges::stable_partition(here, &UISpellInfo::IsDone);
    const int slots = MgrResSpellInfo::InventorySlotCount(), places = MgrResSpellInfo::PendingSlotCount();
    completeItem.Show(std::move(here), {.fillTo = slots});
    pendingItem.Show(std::move(queued), {.fillTo = places});
    const std::string selected = std::to_string(m_curSelectSpellIndex);
    completeItem->Choose(selected);
    pendingItem->Choose(selected);
    inventoryInfo->SetText(Text("SPELL/SPELL_INFO_DESC", {std::to_string(stock.Count()), std::to_string(slots)}));
    queueInfo->SetText(Text("SPELL/SPELL_PEND_DESC", {std::to_string(stock.PendingCount()), std::to_string(places)}));

    const int left = SpellsProvider::GetBrewTotalTime(), price = SpellsProvider::GetCompletePrice();
    inventoryTime.Get()->Show(Deadline::After(left), {}, &Self::Changed);
    for (Component* part : std::initializer_list<Component*>{spellInventoryprice.Get(), btnComplete.Get()})
        part->GetObject().SetActive(left > 0 && price > 0);
}

void GameScreenSpell::ShowBook(SpellsProvider& spells, const UISpellBook& book)
{
    const ResSpellInfo& row = *MgrResSpellInfo::GetSpellInfo(book.itemDef->id);
    const SpellLevels levels = spells.GetLevels(row.id);
    const std::optional<UISacrifice> ingredient = spells.Sacrifice();
    brewName->SetText(Text(row.name));
    brewName->SetColor(RankColor(book.itemDef->colorRank).Mixed(kWhite, 0.4f)); // readable on the panel
    playerLv->SetText(
        Text("SPELL/AT_LEVEL", {levels.min < levels.max ? std::to_string(levels.min) + "~" + std::to_string(levels.max)
                                                        : std::to_string(levels.max)}));
    brewDescribe->SetText(SpellDescription(row, levels.max));
    brewTime->SetText(KUtility::GetFriendlyTimeString(row.brewTime));
    const Price price = SpellsProvider::GetBrewPrice(row);
    spellBrewPrice->Show(price);
    stockNum->SetText(UIUtility::NumFormat(book.quantity));
    if (ingredient) sacrifice->Show(ingredient->thing);
    sacrifice->GetObject().SetActive(ingredient.has_value());
    labelSacrifice->SetText(ingredient ? ingredient->thing.name : Text("SPELL/INGREDIENT_DESC"));
    FavoriteSpellMgr::All.ShowOn(*btnCheckBox, m_curSpellBook);
    btnBrew->SetClickable(ingredient.has_value());
    btnBrew->PaintDisabled(!ingredient || !price.IsHeld() || SpellsProvider::Stock().IsFull());
    if (std::exchange(m_previewed, row.spellAbility) != row.spellAbility) spellAbilityPreview->Fire(row.spellAbility, row.fov);
}

void GameScreenSpell::ShowSpell(const UISpellInfo& spell)
{
    const ResSpellInfo* row = spell.Row();
    if (!row) return;
    const bool isDone = spell.IsDone();
    const int highest = std::min(spell.levels.max, MgrResSpellGrowthInfo::GetMaxLevelLimit(spell.id));
    const std::string levels = spell.state == State::Complete ? std::to_string(spell.level)
                               : spell.levels.min < highest   ? std::to_string(spell.levels.min) + "~" + std::to_string(highest)
                                                            // without levels in the server's data, the player's
                                                            : std::to_string(highest > 0 ? highest : Me().Level());
    brewName->SetText(Text(row->name));
    brewName->SetColor(theme::kGold);
    playerLv->SetText(Text("SPELL/AT_LEVEL", {levels}));
    std::string about;
    if (isDone) about = SpellDescription(*row, spell.level);
    if (isDone && !spell.isQueued) about += "\n" + Text("SPELL/READY_FOR_BATTLE").Shown();
    if (!isDone && spell.state == State::Brewing) about = Text("SPELL/BREWING").Shown();
    brewDescribe->SetText(about);
    brewTime->SetText(KUtility::GetFriendlyTimeString(row->brewTime));
    btnRemove->SetText(Text(isDone ? "SPELL/REMOVE" : "CANCEL"));
    const bool canFinish = !isDone && !spell.isQueued; // a spell in the queue couldn't be used in a battle yet
    singlePrice->GetObject().SetActive(canFinish);
    btnSingleComplete->GetObject().SetActive(canFinish);
    const std::string& preview = isDone ? row->spellAbility : row->spellFx;
    if (std::exchange(m_previewed, preview) == preview) return;
    if (isDone)
        spellAbilityPreview->Fire(row->spellAbility, row->fov);
    else
        spellAbilityPreview->PlayFX(row->spellFx, row->fov);
}

const UISpellInfo* GameScreenSpell::Selected() const
{
    const auto& all = SpellsProvider::Stock().All();
    const auto place = static_cast<std::size_t>(m_curSelectSpellIndex);
    return m_curSelectSpellIndex >= 0 && place < all.size() ? &all[place] : nullptr;
}

void GameScreenSpell::SelectSpellBook(const std::string& id)
{
    m_curSpellBook = id;
    m_curSelectSpellIndex = -1;
    Changed();
}

void GameScreenSpell::SelectSpellInfo(const int& index)
{
    m_curSelectSpellIndex = index;
    Changed();
}

void GameScreenSpell::HandleBrewSpell() { GetProvider()->CheckBrewItem(m_curSpellBook); }
void GameScreenSpell::HandleCompleteSpell() { GetProvider()->CompleteSpell(); }
void GameScreenSpell::HandleCompleteSingeleSpell()
{
    if (const UISpellInfo* spell = Selected()) GetProvider()->CompleteSingleSpell(*spell);
}
void GameScreenSpell::HandleRemoveSpellInfo()
{
    if (const UISpellInfo* spell = Selected()) GetProvider()->RemoveSpellInfo(*spell);
}
void GameScreenSpell::HandleOpenSacrificeDialog() { GameUI::OpenDialog("Inventory", SpellsProvider::Instance()); }
// A tap on the chosen ingredient opens the list of ingredients. Spell books send the same message, but have no such list.
void GameScreenSpell::ItemTapped(const Thing& thing)
{
    if (!MgrResSpellInfo::GetSpellInfo(thing.id)) HandleOpenSacrificeDialog();
}
void GameScreenSpell::HandleSetFavoriteSpell() { FavoriteSpellMgr::All.Toggle(m_curSpellBook); }

// ---- ingredients

void UIInventoryStoneSacrificeItem::Created()
{
    UIThingCell::Created();
    ShowsTip(&UIInventoryStoneSacrificeItem::ExplainThing, kLongPress)(*this, *this);
}

void UIInventoryStoneSacrificeItem::SetChosen(bool isChosen)
{
    if (std::exchange(m_isChosen, isChosen) != isChosen) Changed();
}

void UIInventoryStoneSacrificeItem::Draw(Canvas& canvas, const Rect& area) const
{
    UIThingCell::Draw(canvas, area);
    if (m_isChosen) DrawMark(canvas, "icon_check", {area.Right() - 44, area.y + 6, 38, 38});
}

void GameDialogBrewInventory::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelContent, &Self::labelEmpty, &Self::gridItems>();
    type.Text<&Self::labelTitle>("SPELL/INGREDIENTS_TITLE");
    type.Text<&Self::labelContent>("SPELL/INGREDIENTS_CONTENT");
    type.Text<&Self::labelEmpty>("SPELL/NO_INGREDIENTS");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnItemClicked_, &Self::SelectItem);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogBrewInventory::Created() { gridItems->SetRoom({880, 420}); }

void GameDialogBrewInventory::Attach(SpellsProvider&) { Follow(Player::OnPlayerItemChanged, &Self::Changed); }

void GameDialogBrewInventory::Fill(SpellsProvider& spells)
{
    std::vector<UISacrifice> all = spells.OfferedSacrifices();
    labelEmpty->GetObject().SetActive(all.empty());
    gridItems.Show(std::move(all), {.keepPlace = true});
    const std::optional<UISacrifice> chosen = spells.Sacrifice();
    gridItems->Choose(chosen ? chosen->Key() : std::string());
}

void GameDialogBrewInventory::SelectItem(const Thing& thing)
{
    GetProvider()->SetSacrifice(thing.id);
    Leave();
}

} // namespace kelmor
