#include "collection/chests/ChestDialogs.h"

#include "assets/Effects.h"
#include "engine/Localisation.h"
#include "engine/Tween.h"
#include "platform/Sound.h"

namespace kelmor
{

namespace
{
void Present(UIThingCell& cell, const Thing& thing)
{
    cell.Show(thing);
    cell.GetObject().SetLocalScale(Vec3(0.3f));
    Tweens::Scale(cell.GetObject(), Vec3(1), {.seconds = 0.5, .ease = Ease::OutBack});
    PlayEffect("fx_ui_hero_statue_to_relics_icon", cell.GetObject());
    PlayUISound("new_relic_summoned");
}
} // namespace

// ---- out of keys

void GameDialogChestOutOfKeys::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconKey, &Self::labelTitle, &Self::labelMsg, &Self::labelCost>();
    type.Text<&Self::labelTitle>("CHEST/OUT_OF_KEYS_TITLE");
    type.Button<&Self::buttonClose>(&Self::Close);
    type.Button<&Self::buttonConfirm>(&Self::Confirm, "ChestBuyConfirm");
    type.Text<&Self::buttonConfirm>("CHEST/BUY_KEYS");
}

void GameDialogChestOutOfKeys::Fill(const UIChestOutOfKeysInfo& info)
{
    iconKey->Show(ThingOf(proto::GameItem, info.purchaseCount, info.chest.keyItem));
    labelMsg->SetText(
        Text("CHEST/OUT_OF_KEYS_MSG", {std::to_string(info.purchaseCount), Localisation::Get(info.chest.keyName.Key())}));
    labelCost->Show(Price{proto::GameGemCurrency, info.chest.keyPrice * info.purchaseCount});
    PlayUISound("chest_out_of_keys");
    if (info.infoProvider) On(info.infoProvider->purchaseKeyCompleted, &Self::Purchased);
}

void GameDialogChestOutOfKeys::Confirm()
{
    if (const auto chests = Info().infoProvider) chests->PurchaseKey(Info().chest.id, Info().purchaseCount);
}

void GameDialogChestOutOfKeys::Purchased(bool success, const UIChestInfo&)
{
    if (!Info().infoProvider) return; // it is closed
    if (!success) return Toast("CHEST/PURCHASE_KEYS_FAILURE_MSG", MessageType::Warning);
    Toast("CHEST/PURCHASE_KEYS_SUCCESS_MSG", MessageType::Success);
    PlayUISound("get_items");
    Reply(true);
}

// ---- what was in it

void GameDialogChestSpellBook::Describe(Type<Self>& type)
{
    type.Parts<&Self::title_relic, &Self::itemSpellBook, &Self::relic_desc>();
    type.Text<&Self::title_relic>("SPELL/SUMMON_SPELLBOOK_TITLE");
    type.Button<&Self::buttonClose>(&Self::Close);
}

void GameDialogChestSpellBook::Fill(const UIChestSpellBookInfo& info)
{
    relic_desc->SetText(info.name);
    Thing book = info.spell;
    book.name = {}; // shown below
    Present(*itemSpellBook, book);
}

void GameDialogChestHeroRelicGain::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelName, &Self::title_relic, &Self::relic_desc, &Self::stars, &Self::itemStone>();
    type.Text<&Self::title_relic>("HERO/SUMMON_RELIC_TITLE");
    type.Text<&Self::relic_desc>("HERO/SUMMON_RELIC");
    type.Button<&Self::buttonClose>(&Self::Close);
}

void GameDialogChestHeroRelicGain::Fill(const UIChestHeroRelicGainInfo& info)
{
    labelName->SetText(info.name);
    stars->SetStars(info.star);
    relic_desc->GetObject().SetActive(info.fromHero);
    Present(*itemStone, info.stone);
}

} // namespace kelmor
