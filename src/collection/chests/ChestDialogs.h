#pragma once

#include "collection/chests/ChestSnapshot.h"
#include "collection/items/Received.h"
#include "ui/Dialog.h"
#include "ui/StarRating.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// Keys are missing: answers whether they have been bought.
struct UIChestOutOfKeysInfo
{
    Ref<IChestInfoProvider> infoProvider;
    UIChestInfo chest;
    int purchaseCount = 1;
};
class GameDialogChestOutOfKeys : public Dialog<UIChestOutOfKeysInfo>
{
    COMPONENT(GameDialogChestOutOfKeys)
    Ref<UIThingCell> iconKey;
    Ref<UILabel> labelTitle, labelMsg;
    Ref<UIAmount> labelCost;
    Ref<UIButton> buttonClose, buttonConfirm;

protected:
    void Fill(const UIChestOutOfKeysInfo& info) override;

private:
    void Confirm();
    void Purchased(bool success, const UIChestInfo& chest);
};

// Presents an item from a chest in the middle of the screen until the player taps.
class GameDialogChestSpellBook : public Dialog<UIChestSpellBookInfo>
{
    COMPONENT(GameDialogChestSpellBook)
    Ref<UILabel> title_relic, relic_desc;
    Ref<UIThingCell> itemSpellBook;
    Ref<UIButton> buttonClose;

protected:
    void Fill(const UIChestSpellBookInfo& info) override;
};

struct UIChestHeroRelicGainInfo
{
    std::string id;
    Text name;
    int star = 0;
    Thing stone;
    bool fromHero = false; // converted from a hero that the player already has
};
class GameDialogChestHeroRelicGain : public Dialog<UIChestHeroRelicGainInfo>
{
    COMPONENT(GameDialogChestHeroRelicGain)
    Ref<UILabel> labelName, title_relic, relic_desc;
    Ref<StarRating> stars;
    Ref<UIThingCell> itemStone;
    Ref<UIButton> buttonClose;

protected:
    void Fill(const UIChestHeroRelicGainInfo& info) override;
};

} // namespace kelmor
