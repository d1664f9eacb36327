#pragma once

#include "assets/Effects.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/items/UIHeroRelicFromPanel.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/UIExpItemListView.h"
#include "collection/units/UnitWidgets.h"

// What the hero screen shows beside the hero: one panel for each tab.
namespace kelmor
{

inline Message<UIHeroEquipSlotInfo> OnHeroEquipButtonClicked_{"OnHeroEquipButtonClicked"};
inline Message<bool> HandleBtnUnlockCmdOnClicked_{"HandleBtnUnlockCmdOnClicked"}; // whether it is the solo office
inline Message<std::string> OnItemWanted_{"OnItemWanted"};                        // where is it found?

// A place for a piece of equipment: pale until it is there, and glowing when it lies in the bag. A mark in its corner says so.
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

// What somebody brings besides his abilities: by his people, his craft, an office.
struct UIHeroGift
{
    enum class State
    {
        Has,
        Ready, // an office for the taking
        Later
    };
    std::string icon, name, text; // ready to be shown
    State state = State::Has;
    bool isCraft = false; // grows with his stars
    bool isSolo = false;
    std::string item = {}; // that is still lacking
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

// How far he has come, and what takes him further.
class UIHeroStatLess : public Component
{
    COMPONENT(UIHeroStatLess)
    Ref<UILabel> labelLevel, labelXP, labelEvolve, labelRankLevel, labelNextRankName, preamble, story;
    Ref<UILabel> labelNextLevel, labelNextStar, labelNextRank; // the power that it gives
    Ref<UIProgress> progressBarXP, progressBarEvolve;
    Rows<UIHeroEquipButton> equipments;
    Ref<UIExpItemListView> expItemListView, addProTrans; // elixirs; stones that count as his
    Rows<UIHeroGiftItem> gifts;

    void Show(const UIHeroInfo& hero);

protected:
    void Created() override;

private:
    Tip ExplainRanks();
    std::string m_shown;
    int m_level = 0, m_stones = 0;
    EffectHandle m_glow; // where stones have come
};

// All his stats, and what runes and high ranks add to them.
class UIHeroStatMore : public Component
{
    COMPONENT(UIHeroStatMore)
    Rows<UIHeroStatEvolvedItem> grid;
    Ref<UILabel> labelTroop; // what his soldiers can
    void Show(const Hero& hero, const proto::TroopInfo* troop = nullptr);

protected:
    void Created() override { grid->SetRoom({860, 600}); }
};

// Who he is, in words.
class UIHeroStory : public Component
{
    COMPONENT(UIHeroStory)
    Ref<UILabel> preamble, story, description, labelPeople;
    Ref<UISprite> iconPeople;
    void Show(const UIHeroInfo& hero);
};

} // namespace kelmor
