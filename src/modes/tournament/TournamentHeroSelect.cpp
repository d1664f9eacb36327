#include "modes/tournament/TournamentHeroSelect.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "engine/Find.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/RewardTiers.h"

namespace kelmor
{
using namespace proto;

// ---- the lent heroes

namespace
{
using Choice = std::vector<TournamentApplySelectedHero>;

void Add(Choice& heroes, std::string_view id, const MemHero& copy)
{
    TournamentApplySelectedHero& hero = heroes.emplace_back(TournamentApplySelectedHero{.heroId = std::string(id)});
    if (const std::string type = SelectedAwakening(copy); !type.empty()) hero.awakeningType = type;
}

// The heroes with which the server lets the player take part.
Choice Entered()
{
    Choice heroes;
    if (const TournamentParticipant* person = TournamentMgr::Instance().GetPersonData())
        for (const TournamentHero& hero : person->heroes) Add(heroes, hero.hero->id, hero.hero);
    return heroes;
}

bool AreSame(const Choice& some, const Choice& others)
{
    const auto what = [](const TournamentApplySelectedHero& hero) {
        return std::pair(std::string(hero.heroId), std::string(hero.awakeningType));
    };
    return std::ranges::is_permutation(some, others, {}, what, what);
}
} // namespace

TournamentHeroes& TournamentHeroes::Enter()
{
    TournamentHeroes& heroes = Instance();
    const TournamentParticipant* person = TournamentMgr::Instance().GetPersonData();
    if (person) heroes.m_awakenings.clear();
    heroes.m_copies = StandardHeroes(HeroMgr::AllHeroDef(), AwakeningRes(), AwakeningInfoList());
    for (MemHero& copy : heroes.m_copies) { // with the awakening that the player has chosen, here or on the hero's page
        const HeroMgr::Entry own = HeroSnapshot::Heroes().Find(copy.id);
        const auto chosen = heroes.m_awakenings.find(copy.id);
        const std::string shown = chosen != heroes.m_awakenings.end() ? chosen->second
                                  : own                               ? SelectedAwakening(own->info)
                                                                      : std::string();
        const auto& can = copy.awakening->awakenings;
        if (Contains(can, shown)) copy.awakening.Make().selected = shown;
    }
    if (person) {
        heroes.m_selected.clear();
        for (const TournamentHero& hero : person->heroes) {
            heroes.m_selected.emplace_back(hero.hero->id);
            auto* copy = FindIn(heroes.m_copies, hero.hero->id, &MemHero::id);
            if (copy) *copy = hero.hero;
        }
    }
    heroes.m_saved = heroes.Application();
    heroes.OthersThanBefore();
    heroes.Renew();
    return heroes;
}

MemHero TournamentHeroes::CopyOf(std::string_view id) const
{
    const auto* copy = FindIn(m_copies, id, &MemHero::id);
    return copy ? *copy : MemHero();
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

UnitLook TournamentHeroes::Look() { return LookOf(Current(), SelectedAwakening(Current().info)); }

std::vector<UIHeroAbilityInfo> TournamentHeroes::Abilities()
{
    std::vector<UIHeroAbilityInfo> abilities = HeroChoice::Abilities();
    std::erase_if(abilities, [](const UIHeroAbilityInfo& ability) { return ability.IsLocked(); });
    const Hero& hero = Current();
    const std::string awakening = GetAwakeningAbilityFromType(SelectedAwakening(hero.info), hero.Id());
    if (awakening.empty()) return abilities;
    UIHeroAbilityInfo& last = abilities.emplace_back(CreateAwakeningAbilityInfo(awakening, hero));
    last.id = awakening;
    last.level = 0; // it can't be upgraded
    last.stats2.clear();
    return abilities;
}

void TournamentHeroes::Toggle(const std::string& id)
{
    if (std::erase(m_selected, id) == 0) m_selected.push_back(id);
}

void TournamentHeroes::Awaken(const std::string& type)
{
    auto* copy = FindIn(m_copies, Focused(), &MemHero::id);
    if (!copy) return;
    copy->awakening.Make().selected = type;
    if (!TournamentMgr::Instance().HasApply()) m_awakenings[Focused()] = type;
    Renew();
}

std::vector<TournamentApplySelectedHero> TournamentHeroes::Application() const
{
    std::vector<TournamentApplySelectedHero> heroes;
    for (const std::string& id : m_selected) Add(heroes, id, CopyOf(id));
    return heroes;
}

bool TournamentHeroes::IsChanged() const { return !AreSame(Application(), m_saved); }
bool TournamentHeroes::IsSent() const { return AreSame(Application(), Entered()); }

void TournamentHeroes::Save()
{
    m_saved = Application();
    TournamentMgr::Instance().Apply(m_saved);
}

void TournamentHeroes::SaveInTime() { TournamentMgr::Instance().Apply(Application(), true); }

void TournamentHeroes::Discard()
{
    if (TournamentMgr::Instance().HasApply() && !AreSame(m_saved, Entered())) TournamentMgr::Instance().Apply(m_saved, true);
}

// ---- the screen

void GameScreenTournamentHeroSelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::awakeningSelect, &Self::freeUseRoot>();
    type.Button<&Self::btnRule>(&Self::ShowRules);
    type.Text<&Self::btnRule>("TOURNAMENT/RULES");
    type.Button<&Self::btnAwakening>(&Self::ChooseAwakening);
    type.Text<&Self::btnAwakening>("TOURNAMENT/AWAKENING");
    type.On(OnTrialAbilityChange_, &Self::Awaken);
}

void GameScreenTournamentHeroSelect::Created()
{
    HeroChoiceScreen::Created();
    buttonReturn->SetClicks({});
    buttonReturn->Bind(*this, &Self::Return, "ExitTournamentHeroSelect");
}

void GameScreenTournamentHeroSelect::Attach(IUnitsProvider& units)
{
    HeroChoiceScreen::Attach(units);
    Follow(TournamentMgr::Instance().OnUpdate, &Self::Changed);
    TournamentMgr::Instance().SendUpdate();
}

void GameScreenTournamentHeroSelect::Fill(IUnitsProvider& units)
{
    HeroChoiceScreen::Fill(units);
    TournamentHeroes& heroes = Heroes();
    const Hero& hero = heroes.Current();
    btnApply->GetObject().SetActive(heroes.IsComplete());
    btnApply->SetText(Text(TournamentMgr::Instance().HasApply() ? "TOURNAMENT/SAVE" : "TOURNAMENT/APPLY"));
    btnAutoSelect->GetObject().SetActive(!heroes.IsComplete());
    btnAutoSelect->SetRole(ButtonRole::Main);
    heroSelectedInfo->SetText(Text("TOURNAMENT/CHOSEN", {std::to_string(heroes.Count()), std::to_string(heroes.Most())}));
    btnAwakening->GetObject().SetActive(hero.info.awakening->awakenings.size() > 1);
    freeUseRoot->GetObject().SetActive(TournamentMgr::Instance().IsFree(hero.Id()));
    const TournamentMgr& tournament = TournamentMgr::Instance();
    labelTime->Show(tournament.ChooseUntil(), tournament.HasApply() ? "TOURNAMENT/APPLY_TIME_DESC" : "TOURNAMENT/JOIN_TIME",
                    &Self::TimeIsUp);
    if (statMore->IsActive()) statMore->Show(hero);
}

void GameScreenTournamentHeroSelect::Awaken(const std::string& type)
{
    awakeningSelect->Close();
    Heroes().Awaken(type);
}

void GameScreenTournamentHeroSelect::ShowRules()
{
    ShowTournamentRules([self = Ref(*this)] {
        if (!Heroes().IsComplete())
            Toast("TOURNAMENT/TIP_HEROES_NOT_ENOUGH", MessageType::Warning);
        else if (self)
            self->Apply();
    });
}

Process GameScreenTournamentHeroSelect::Return()
{
    if (!TournamentMgr::Instance().HasApply()) co_return Back();
    const auto isInTime = [until = TournamentMgr::Instance().ChooseUntil()] { return !until.HasPassed(); };
    if (!Heroes().IsChanged() || co_await Ask("TOURNAMENT/LEAVE_TITLE", "EXIT_DEFENDER_DEPLOY_PROMPT_MSG",
                                              {.yes = "EXIT", .no = "CANCEL", .isCurrent = isInTime})) {
        Heroes().Discard();
        ShowTournament();
    }
}

bool GameScreenTournamentHeroSelect::MustSave()
{
    return TournamentMgr::Instance().HasApply() && Heroes().IsComplete() && !Heroes().IsSent();
}

void GameScreenTournamentHeroSelect::TimeIsUp()
{
    if (MustSave())
        Heroes().Save();
    else if (!Heroes().IsComplete())
        Heroes().Discard();
    if (TournamentMgr::Instance().HasApply()) return ShowTournament();
    Toast(ErrorText(TOURNAMENT_JOIN_ACCESS_CLOSED), MessageType::Warning);
    SwitchOut();
}

void ShowTournament()
{
    constexpr const char* kChoice = "TournamentHeroSelect";
    if (TournamentMgr::Instance().HasApply())
        GameUI::SwitchWhenIdle("Tournament", TournamentMgr::Instance());
    else if (GameUI::CurrentScreen() != kChoice)
        GameUI::SwitchWhenIdle(kChoice, TournamentHeroes::Enter());
}

void ShowTournamentRules(std::function<void()> apply)
{
    RewardTiers rules{.title = "TOURNAMENT/TITLE", .text = "TOURNAMENT/INTRO"};
    std::vector<GameThingInfo> pool;
    for (const ResTournamentReward& row : TournamentResMgr::GetTournamentRewards()) {
        RewardTier& tier = rules.tiers.emplace_back(RewardTier{.who = Text("TOURNAMENT/" + EnumName(row.title))});
        const std::vector<GameThingInfo> prizes = InfosOf(row.rewards);
        tier.things = ThingsOf(prizes);
        for (GameThingInfo prize : prizes) {
            prize.count = prize.count * row.people;
            if (prize.count > 0) pool.push_back(std::move(prize));
        }
    }
    rules.tiers.push_back({.who = "TOURNAMENT/ALL_PRIZES", .things = ThingsOf(pool)});
    const bool isChoosing = static_cast<bool>(apply);
    if (isChoosing) {
        rules.more = TournamentMgr::Instance().HasApply() ? "TOURNAMENT/SAVE" : "TOURNAMENT/APPLY";
        rules.onMore = std::move(apply);
        rules.isMoreGrey = !TournamentHeroes::Instance().IsComplete();
    }
    Show(std::move(rules), isChoosing ? "screen_tournament_heroselect_btn_rule" : "");
}

} // namespace kelmor
