#pragma once

#include "assets/Effects.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/items/UIHeroRelicFromPanel.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/UIExpItemListView.h"
#include "collection/units/UnitWidgets.h"

// The tabs of the hero screen.
namespace kelmor
{

inline Message<UIHeroEquipSlotInfo> OnHeroEquipButtonClicked_{"OnHeroEquipButtonClicked"};
inline Message<bool> HandleBtnUnlockCmdOnClicked_{"HandleBtnUnlockCmdOnClicked"}; // whether it is the solo office
inline Message<std::string> OnItemWanted_{"OnItemWanted"};                        // asks where the item can be found

// "Green +1", in its colour.
std::string RankName(int rank);

// An equipment slot: pale if empty, and glowing with a mark if the item is in the bag.
class UIHeroEquipButton : public UIThingCell
{
    COMPONENT(UIHeroEquipButton)
    UIHeroEquipButton() { SetSize({112, 112}); }
    bool Show(const UIHeroEquipSlotInfo& slot);
    const UIHeroEquipSlotInfo& Slot() const { return m_slot; }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    void Click() { SendUp(OnHeroEquipButtonClicked_, m_slot); }
    UIHeroEquipSlotInfo m_slot;
};

// A bonus from a hero's race, profession or office.
struct UIHeroGift
{
    enum class State
    {
        Has,
        Ready, // an office that can be taken now
        Later
    };
    std::string icon, name, text; // finished texts
    State state = State::Has;
    bool isCraft = false; // grows with the hero's stars
    bool isSolo = false;
    std::string item = {}; // the item that is still missing
    std::optional<UIHeroAbilityInfo> ability = {};
    const std::string& Key() const { return name; }
};
std::vector<UIHeroGift> GiftsOf(const UIHeroInfo& hero);

class UIHeroGiftItem : public Component
{
    COMPONENT(UIHeroGiftItem)
    Ref<UISprite> icon;
    Ref<UILabel> labelName, labelText;
    Ref<UIButton> buttonUnlock, buttonFind;
    bool Show(const UIHeroGift& gift);

private:
    void Unlock() { SendUp(HandleBtnUnlockCmdOnClicked_, m_gift.isSolo); }
    void Find() { SendUp(OnItemWanted_, m_gift.item); }
    Tip Explain();
    UIHeroGift m_gift;
};

// The hero's progress, and the next upgrades.
class UIHeroStatLess : public Component
{
    COMPONENT(UIHeroStatLess)
    Ref<UILabel> labelLevel, labelXP, labelEvolve, labelRankLevel, labelNextRankName, preamble, story;
    Ref<UILabel> labelNextLevel, labelNextStar, labelNextRank; // power gained by each
    Ref<UIProgress> progressBarXP, progressBarEvolve;
    Rows<UIHeroEquipButton> equipments;
    Ref<UIExpItemListView> expItemListView, addProTrans; // elixirs; stones that can be used for the hero
    Rows<UIHeroGiftItem> gifts;

    void Show(const UIHeroInfo& hero);

protected:
    void Created() override;

private:
    Tip ExplainRanks();
    std::string m_shown;
    int m_level = 0, m_stones = 0;
    EffectHandle m_glow; // on the stones, when new ones have arrived
};

// All stats, and the bonuses from runes and high ranks.
class UIHeroStatMore : public Component
{
    COMPONENT(UIHeroStatMore)
    Rows<UIHeroStatEvolvedItem> grid;
    Ref<UILabel> labelTroop; // the soldiers' abilities
    void Show(const Hero& hero, const proto::TroopInfo* troop = nullptr);

protected:
    void Created() override { grid->SetRoom({860, 600}); }
};

// The hero's story.
class UIHeroStory : public Component
{
    COMPONENT(UIHeroStory)
    Ref<UILabel> preamble, story, description, labelPeople;
    Ref<UISprite> iconPeople;
    void Show(const UIHeroInfo& hero);
};

} // namespace kelmor
