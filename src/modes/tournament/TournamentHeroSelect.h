#pragma once

#include "collection/awakening/AwakeningChoice.h"
#include "collection/heroscreen/HeroChoice.h"
#include "config/TextMap.h"
#include "engine/Find.h"
#include "modes/tournament/TournamentMgr.h"

namespace kelmor
{

// All heroes that the tournament lends, and the player's choice of them, in the order of choosing.
class TournamentHeroes : public HeroChoice<TournamentHeroes>
{
    PLAIN_COMPONENT(TournamentHeroes)
public:
    static TournamentHeroes& Enter(); // begins with the heroes of the player's application, if there is one

    UnitLook Look() override;
    std::vector<UIHeroAbilityInfo> Abilities() override;
    void Awaken(const std::string& type);

    bool IsSelected(std::string_view id) const override { return Contains(m_selected, id); }
    const std::vector<std::string>& Selected() const { return m_selected; }
    int Count() const override { return static_cast<int>(m_selected.size()); }
    int Most() const override { return TournamentMgr::GetMaxApplyCount(); }
    std::vector<proto::TournamentApplySelectedHero> Application() const;
    bool IsChanged() const; // since the player opened or last saved it
    bool IsSent() const;    // the server has it
    void Save();
    void SaveInTime(); // because the time may be up before the player comes back, who then goes on choosing
    void Discard();    // sends the player's own choice again if the server has another one, such as that of SaveInTime

private:
    std::vector<UIHeroSelectInfo> List() override;
    Hero Load(const std::string& id) const override;
    void Toggle(const std::string& id) override;
    proto::MemHero CopyOf(std::string_view id) const;

    std::vector<proto::MemHero> m_copies;
    std::vector<std::string> m_selected;
    TextMap<std::string> m_awakenings;                       // chosen before the player has applied, by hero
    std::vector<proto::TournamentApplySelectedHero> m_saved; // by the player
};

class GameScreenTournamentHeroSelect : public HeroChoiceScreen
{
    COMPONENT(GameScreenTournamentHeroSelect)
    Ref<UIHeroAwakeningAbilitySelect> awakeningSelect;
    Ref<UIWidget> freeUseRoot;
    Ref<UIButton> btnRule, btnAwakening;

protected:
    void Created() override;
    void Attach(IUnitsProvider& units) override;
    void Fill(IUnitsProvider& units) override;
    void AppPaused() override
    {
        if (MustSave()) Heroes().SaveInTime();
    }

private:
    static TournamentHeroes& Heroes() { return TournamentHeroes::Instance(); }
    void ChooseAwakening() { awakeningSelect->Show(Heroes().Current().info); }
    void Awaken(const std::string& type);
    void Apply() override { Heroes().Save(); }
    void ShowRules();
    Process Return();
    void TimeIsUp();
    static bool MustSave(); // the server doesn't know a complete choice of a player who takes part
};

// Opens the field, or the choice of heroes if the player hasn't applied. An open choice stays as it is.
void ShowTournament();
// Explains the tournament and lists its prizes. With `apply`, a button calls it.
void ShowTournamentRules(std::function<void()> apply = {});

} // namespace kelmor
