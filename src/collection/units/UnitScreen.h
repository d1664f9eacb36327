#pragma once

#include "collection/units/UISelectItemListView.h"
#include "ui/ProviderView.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// The one who is looked at. Names are keys.
struct UnitLook
{
    std::string id, name, profession;
    int star = 0, power = 0;
    StageWish model;
    std::string iconRarity, locTagRarityDesc;
    bool isOwned = false;
    bool canSummon = false;
};

// Units of one kind, as their screen shows them: one at a time, and all in a strip.
class IUnitsProvider
{
public:
    virtual ~IUnitsProvider() = default;
    virtual std::vector<UIHeroSelectInfo> GetAllHeroInfo() = 0; // best first
    virtual std::vector<UIHeroSelectInfo> GetInPlace() = 0;     // as they stood last: nobody moves away under a finger
    virtual const std::string& Focused() = 0;
    virtual UnitLook Look() = 0;
    virtual bool SwitchToHero(std::string_view id) = 0; // false: it isn't in the list
    virtual void Step(int places) = 0;                  // the next one, or the one before; round the ends
    virtual bool SummonHero() = 0;

    Event<> onChanged;     // anything that is shown of the one
    Event<> onListRefresh; // who there is, or in which order
    Event<> onHeroFocus;   // another one
};

// Somebody on one of its panels has risen, such as a hero's soldiers. The record's name is the title.
inline Message<UIHeroPromotedInfo> OnRisen_{"OnRisen"};

// What the screens of heroes, troops, towers and other units have in common: who it is, in person; the strip and the arrows
// that lead to the others; what has risen, celebrated; the way back. A screen adds its own panels on the card, and fills them:
//     class GameScreenTroopOverride : public UnitScreen
//     {
//         COMPONENT(GameScreenTroopOverride)
//         Ref<UITroopStatLess> statLess;
//         void Fill(IUnitsProvider& troops) override;      // calls the base's, then fills the panel
//     };
// A layout has two groups: "who" stands in the middle of the room that "card" leaves, on any screen.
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

    virtual void ShowWho(const UnitLook& who) { heroModel->Show(who.model); }
    virtual void ShowAnother(); // somebody else stands here
    virtual void Summon() { GetProvider()->SummonHero(); }
    bool IsShown(std::string_view id) const { return GetProvider() && GetProvider()->Focused() == id; }
    // Shows what has risen; whoever it is rejoices.
    template <class Info>
    void Celebrate(const Info& info, const char* title, const char* effect)
    {
        panelEvolveup->Show(info, title);
        Rejoice(effect);
    }
    void Rejoice(const char* effect);
    // While an item is held the celebration waits: the numbers rise under the finger. When it lifts, all is told at once.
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
    std::string m_shown;
    int m_power = 0;
    bool m_isListOld = true;
};

} // namespace kelmor
