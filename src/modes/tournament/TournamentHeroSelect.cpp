#include "modes/tournament/TournamentHeroSelect.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "player/PlayerMgr.h"
#include "ui/RewardTiers.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

// ---- whom it lends

TournamentHeroes& TournamentHeroes::Enter()
{
    TournamentHeroes& heroes = Instance();
    const Player* player = PlayerMgr::GetLocalPlayer();
    heroes.m_copies = StandardHeroes(HeroMgr::AllHeroDef(), AwakeningRes(), AwakeningInfoList());
    for (MemHero& copy : heroes.m_copies) { // as he shows himself at home
        const HeroMgr::Entry own = player ? HeroSnapshot::Heroes().Find(copy.id) : nullptr;
        const std::string shown = own ? SelectedAwakening(own->info) : std::string();
        const auto& can = copy.awakening->awakenings;
        if (std::ranges::find(can, shown) != can.end()) copy.awakening.Make().selected = shown;
    }
    if (const TournamentParticipant* person = TournamentMgr::Instance().GetPersonData()) {
        heroes.m_selected.clear();
        for (const TournamentHero& hero : person->heroes) {
            heroes.m_selected.emplace_back(hero.hero->id);
            const auto copy = std::ranges::find(heroes.m_copies, hero.hero->id, &MemHero::id);
            if (copy != heroes.m_copies.end()) *copy = hero.hero;
        }
    }
    heroes.OthersThanBefore();
    heroes.Renew();
    return heroes;
}

MemHero TournamentHeroes::CopyOf(std::string_view id) const
{
    const auto copy = std::ranges::find(m_copies, id, &MemHero::id);
    return copy == m_copies.end() ? MemHero() : *copy;
}

Hero TournamentHeroes::Load(const std::string& id) const { return id.empty() ? Hero() : MakeHero(CopyOf(id)); }

std::vector<UIHeroSelectInfo> TournamentHeroes::List()
{
    std::vector<UIHeroSelectInfo> rows;
    for (const MemHero& copy : m_copies) {
        const HeroDef& def = *HeroMgr::GetDef(copy.id);
        const Hero hero = MakeHero(copy);
        rows.push_back({.id = copy.id,
                        .level = copy.level,
                        .starRating = copy.star,
                        .colorRank = copy.colorRank,
                        .icon = HeroMgr::GetPortrait(def, 0),
                        .heroState = HERO_STATE_READY,
                        .isTaken = IsSelected(copy.id),
                        .awakeningType = SelectedAwakening(copy),
                        .power = hero.info.power,
                        .isFree = TournamentMgr::Instance().IsFree(copy.id)});
    }
    return Ordered(std::move(rows),
                   [](const UIHeroSelectInfo& row) { return std::tuple(!row.isFree, -row.power, Folded(row.id)); });
}

UnitLook TournamentHeroes::Look()
{
    const Hero& hero = Current();
    const HeroDef* def = HeroMgr::GetDef(hero.Id());
    if (!def) return {};
    return {.id = def->id,
            .name = def->DisplayName,
            .profession = def->Profession,
            .star = hero.info.star,
            .power = hero.info.power,
            .model = {.name = HeroMgr::GetModel(*def, hero.info.star, 0),
                      .awakeningType = SelectedAwakening(hero.info),
                      .greets = true},
            .iconRarity = def->RarityIcon,
            .locTagRarityDesc = def->LocTagRarityDesc,
            .isOwned = true};
}

std::vector<UIHeroAbilityInfo> TournamentHeroes::Abilities()
{
    std::vector<UIHeroAbilityInfo> abilities;
    for (int slot = 1; slot < HERO_ABILITY_SLOT_NUMBER; ++slot)
        if (auto ability = CreatAbilityInfo(Current(), slot, false); ability && !ability->IsLocked()) {
            ability->upgradable = false; // nobody learns here
            ability->unupgradableInfo.clear();
            ability->stats2.clear(); // of the next level
            ability->cost = 0;
            abilities.push_back(std::move(*ability));
        }
    return abilities;
}

bool TournamentHeroes::SummonHero()
{
    const std::string id = Focused();
    if (IsSelected(id))
        std::erase(m_selected, id);
    else if (IsComplete())
        return false;
    else
        m_selected.push_back(id);
    Renew();
    return true;
}

void TournamentHeroes::AutoSelect()
{
    for (const UIHeroSelectInfo& row : GetAllHeroInfo())
        if (!IsSelected(row.id) && !IsComplete()) m_selected.push_back(row.id);
    Renew();
}

void TournamentHeroes::Awaken(const std::string& type)
{
    const auto copy = std::ranges::find(m_copies, Focused(), &MemHero::id);
    if (copy == m_copies.end()) return;
    copy->awakening.Make().selected = type;
    Renew();
}

std::vector<TournamentApplySelectedHero> TournamentHeroes::Application() const
{
    std::vector<TournamentApplySelectedHero> heroes;
    for (const std::string& id : m_selected) {
        TournamentApplySelectedHero& hero = heroes.emplace_back(TournamentApplySelectedHero{.heroId = id});
        if (const std::string type = SelectedAwakening(CopyOf(id)); !type.empty()) hero.awakeningType = type;
    }
    return heroes;
}

// ---- the screen

void GameScreenTournamentHeroSelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::abilityWindow, &Self::awakeningSelect, &Self::heroSelectedInfo, &Self::labelTime, &Self::freeUseRoot>();
    type.Parts<&Self::panelAbility, &Self::statMore>();
    type.Part<&Self::tabSkill>(IsTab("skill", &Self::panelAbility));
    type.Part<&Self::tabStats>(IsTab("stats", &Self::statMore));
    type.Text<&Self::tabSkill>("HERO/TAB_ABILITIES");
    type.Text<&Self::tabStats>("HERO/TAB_STATS");
    type.Button<&Self::btnAutoSelect>(&Self::AutoSelect, "TournamentAutoSelect");
    type.Text<&Self::btnAutoSelect>("TOURNAMENT/AUTO_SELECT");
    type.Button<&Self::btnApply>(&Self::HandleBtnApplyClick, "TournamentApply");
    type.Text<&Self::btnApply>("TOURNAMENT/APPLY");
    type.Button<&Self::btnRule>(&Self::ShowRules);
    type.Button<&Self::btnAwakening>(&Self::ChooseAwakening);
    type.Text<&Self::btnAwakening>("TOURNAMENT/AWAKENING");
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnAbilityPress_, &Self::ShowAbility);
    type.On(OnButtonAbilityPreviewClicked_, &Self::PreviewAbility);
    type.On(OnTrialAbilityChange_, &Self::Awaken);
}

void GameScreenTournamentHeroSelect::Attach(IUnitsProvider& units)
{
    UnitScreen::Attach(units);
    buttonReturn->TakeBackKey();
    Follow(TournamentMgr::Instance().OnUpdate, &Self::Changed);
    TournamentMgr::Instance().RefreshOnEntry();
}

void GameScreenTournamentHeroSelect::Fill(IUnitsProvider& units)
{
    UnitScreen::Fill(units);
    TournamentHeroes& heroes = Heroes();
    const Hero& hero = heroes.Current();
    const bool isIn = heroes.IsSelected(hero.Id());
    btnSummon->GetObject().SetActive(isIn || !heroes.IsComplete());
    btnSummon->SetRole(ButtonRole::Usual);
    btnSummon->SetText(Text(isIn ? "TOURNAMENT/LEAVE_HIM" : "TOURNAMENT/TAKE_HIM"));
    heroSelectedInfo->SetText(fmt::format("{}/{}", heroes.Selected().size(), TournamentMgr::GetMaxApplyCount()));
    btnApply->GetObject().SetActive(heroes.IsComplete());
    btnAutoSelect->GetObject().SetActive(!heroes.IsComplete());
    btnAwakening->GetObject().SetActive(hero.info.awakening->awakenings.size() > 1);
    freeUseRoot->GetObject().SetActive(TournamentMgr::Instance().IsFree(hero.Id()));
    labelTime->Show(TournamentMgr::Instance().ApplyEnd(), "TOURNAMENT/APPLY_TIME_DESC", &Self::TimeIsUp);
    if (panelAbility->IsActive()) panelAbility->Show(heroes.Abilities());
    if (statMore->IsActive()) statMore->Show(hero);
}

void GameScreenTournamentHeroSelect::PreviewAbility(const std::string& id)
{
    const StageWish model = Heroes().Look().model;
    if (const UIHeroAbilityInfo* ability = panelAbility->Find(id))
        abilityWindow->Preview(model.name, model.awakeningType, ability->name);
}

void GameScreenTournamentHeroSelect::Awaken(const std::string& type)
{
    awakeningSelect->Close();
    Heroes().Awaken(type);
}

void GameScreenTournamentHeroSelect::HandleBtnApplyClick() { TournamentMgr::Instance().Apply(Heroes().Application()); }
void GameScreenTournamentHeroSelect::ShowRules() { ShowTournamentRules(); }

void GameScreenTournamentHeroSelect::TimeIsUp()
{
    Toast(ErrorText(TOURNAMENT_JOIN_ACCESS_CLOSED), MessageType::Warning);
    SwitchOut();
}

void ShowTournamentRules()
{
    RewardTiers rules{.title = "TOURNAMENT/TITLE", .text = "TOURNAMENT/INTRO"};
    for (const ResTournamentReward& row : TournamentResMgr::GetTournamentRewards()) {
        RewardTier& tier = rules.tiers.emplace_back(RewardTier{.who = Text("TOURNAMENT/" + EnumName(row.title))});
        for (const QuestReward& reward : row.rewards) tier.things.push_back(ThingOf(reward.Info()));
    }
    Show(std::move(rules));
}

} // namespace kelmor
