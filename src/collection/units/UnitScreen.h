#pragma once

#include "assets/Effects.h"
#include "collection/units/UISelectItemListView.h"
#include "ui/ProviderView.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// The selected unit. Names are keys.
struct UnitLook
{
    std::string id, name, profession;
    int star = 0, power = 0;
    StageWish model;
    std::string iconRarity, locTagRarityDesc;
    bool isOwned = false;
    bool canSummon = false;
};

// The units of one kind for their screen, which shows one of them, and all in a strip.
class IUnitsProvider
{
public:
    virtual ~IUnitsProvider() = default;
    virtual std::vector<UIHeroSelectInfo> GetAllHeroInfo() = 0; // sorted, the best first
    // In the previous order, so that the list doesn't move during a touch.
    virtual std::vector<UIHeroSelectInfo> GetInPlace() = 0;
    virtual const std::string& Focused() = 0;
    virtual UnitLook Look() = 0;
    virtual bool SwitchToHero(std::string_view id) = 0; // false if it isn't in the list
    virtual void Step(int places) = 0;                  // selects a neighbour; continues at the other end
    virtual bool SummonHero() = 0;

    Event<> onChanged;     // the selected unit has changed
    Event<> onListRefresh; // the list or its order has changed
    Event<> onHeroFocus;   // another unit has been selected
};

// Sent by panels after an upgrade, for example of a hero's troop. The record's name is the title.
inline Message<UIHeroPromotedInfo> OnRisen_{"OnRisen"};

// Base for the screens of heroes, troops and towers. Shows the unit's model, the strip and arrows to select others, the effects
// of upgrades, and the back button. A screen adds its panels on the card and fills them:
//     class GameScreenTroopOverride : public UnitScreen
//     {
//         COMPONENT(GameScreenTroopOverride)
//         Ref<UITroopStatLess> statLess;
//         void Fill(IUnitsProvider& troops) override;      // calls the base's, then fills the panel
//     };
// A template has two groups: "card", and "who", which is centred in the remaining space on any screen.
class UnitScreen : public ProviderScreen<IUnitsProvider>
{
    COMPONENT(UnitScreen)
    Ref<UISelectItemListView> selectItemListView;
    Ref<UILabel> labelHeroName, labelProfession, labelPower, labelPowerGain;
    Ref<UISprite> iconRarity;
    Ref<StarRating> starRating;
    Ref<UIStage> heroModel;
    Ref<UIButton> buttonReturn, btnLeftRotate, btnRightRotate, btnSummon;
    Ref<UIHeroEvolvePanel> panelEvolveup;

protected:
    void Created() override;
    void Enabled() override;
    void Attach(IUnitsProvider& units) override;
    void Fill(IUnitsProvider& units) override;
    void Update() override;

    virtual void ShowWho(const UnitLook& who) { heroModel->Show(who.model); }
    virtual void ShowAnother(); // called when another unit has been selected
    virtual void Summon() { GetProvider()->SummonHero(); }
    bool IsShown(std::string_view id) const { return GetProvider() && GetProvider()->Focused() == id; }
    // Shows an upgrade and plays the model's cheering animation.
    template <class Info>
    void Celebrate(const Info& info, const char* title, const char* effect)
    {
        panelEvolveup->Show(info, title);
        Rejoice(effect);
    }
    void Rejoice(const char* effect);
    // While the player holds an item to use it repeatedly, level-ups are collected. When it is released, they are shown
    // together.
    void CelebrateLevel(const UIHeroLevelUpInfo& info, bool isHeld);
    void CelebrateHeld();

private:
    void Fit();
    void ShowList();
    void ListChanged();
    void Choose(const std::string& id) { GetProvider()->SwitchToHero(id); }
    void Previous() { GetProvider()->Step(-1); }
    void Next() { GetProvider()->Step(1); }
    void ShowPower(const UnitLook& who);
    void WritePower(float power);
    Tip ExplainRarity();
    void ShowRisen(const UIHeroPromotedInfo& info) { panelEvolveup->Show(info, Text(info.name)); }

    std::optional<UIHeroLevelUpInfo> m_held;
    EffectHandle m_burst;
    std::string m_effect; // the last celebration's
    std::string m_shown;
    int m_power = 0;
    float m_aside = 0, m_stands = 0; // where the unit stands beside the panel, and where it stands now
    bool m_isListOld = true;
};

} // namespace kelmor
