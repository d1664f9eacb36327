#include "social/PeekMgr.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/units/HeroCards.h"
#include "collection/units/Ordered.h"
#include "config/Configurations.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

static const Setting<bool> kAllRunes{"PeekShowAllPlayerRune", false};

void PeekMgr::Peek(std::string_view userId, std::string_view userName, std::string_view userInfo)
{
    GameUI::CloseDialog("PlayerPeek");
    ShowDialog("PlayerPeek", PeekPlayerContext{std::string(userId), std::string(userName), std::string(userInfo)});
}

bool PeekMgr::GetInSameAlliance(std::string_view userId)
{
    const std::string his = PlayerMgr::Instance().GetAllianceNameById(userId);
    return !his.empty() && his == Me().AllianceName();
}

bool UIPeekAbilityItem::Show(const UIHeroAbilityInfo& ability)
{
    UIHeroAbilityPanelItem::Show(ability);
    buttonUpgrade->GetObject().SetActive(false);
    labelCost->GetObject().SetActive(false);
    m_ability = ability;
    ShowsTip(&Self::Explain, ability.energyCost > 0 ? kLongPress : 0)(*this, *this); // a tap on an active ability previews it
    return true;
}

void GameDialogPlayerPeek::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelUserName, &Self::labelUserLvl, &Self::updatingRoot, &Self::labelHeroName, &Self::labelHeroNameTitle,
               &Self::labelPower, &Self::labelHeroLvl, &Self::labelRankLvl, &Self::iconUnitType, &Self::starRating,
               &Self::viewerHost, &Self::selectItemListView, &Self::abilityPanel, &Self::statsMore, &Self::runePanel,
               &Self::storyBody, &Self::abilityWindow>();
    type.Text<&Self::updatingRoot>("PLAYER/UPDATING");
    type.Part<&Self::tabAbility>(IsTab("ability", &Self::abilityPanel));
    type.Part<&Self::tabStats>(IsTab("stats", &Self::statsMore));
    type.Part<&Self::tabRunes>(IsTab("runes", &Self::runePanel));
    type.Part<&Self::tabStory>(IsTab("story", &Self::storyBody));
    type.Text<&Self::tabAbility>("HERO/TAB_ABILITIES");
    type.Text<&Self::tabStats>("HERO/TAB_STATS");
    type.Text<&Self::tabRunes>("HERO/TAB_RUNES");
    type.Text<&Self::tabStory>("HERO/TAB_STORY");
    type.Button<&Self::buttonReturn>(&Self::HandleOnButtonReturnClick, "ExitPlayerPeek");
    type.Button<&Self::btnLeftRotate>(&Self::Previous);
    type.Button<&Self::btnRightRotate>(&Self::Next);
    type.On(OnItemClicked_, &Self::HandleHeroItemSelected);
    type.On(OnAbilityPress_, &Self::PreviewAbility);
}

void GameDialogPlayerPeek::Created()
{
    selectItemListView->movement = UIScrollView::Movement::Horizontal;
    selectItemListView->SetRoom({1340, 150});
    abilityPanel->SetRoom({740, 584});
    statsMore->SetRoom({740, 560});
    On(PlayerMgr::onNameCacheUpdated, &Self::AllianceCame); // the player's alliance may arrive later
}

void GameDialogPlayerPeek::Fill(const PeekPlayerContext& player)
{
    labelUserName->SetText(Text::Plain(player.UserName));
    labelUserLvl->SetText(Text::Plain(player.UserInfo));
    Show({}, false);
    m_loading.Stop();
    m_loading = Load(player.UserId);
}

Process GameDialogPlayerPeek::Load(std::string userId)
{
    updatingRoot->GetObject().SetActive(true);
    PlayerMgr::Instance().GetInfoById(userId); // requests the player's alliance
    const Answer answer = co_await Send<MSG_PEEK_PLAYER_REQ>({.peekUserId = userId});
    if (!answer) {
        Close();
        co_return;
    }
    updatingRoot->GetObject().SetActive(false);
    const MsgPeekPlayerRsp& his = answer.Get<MSG_PEEK_PLAYER_RSP>();
    Show(his.heroes, EqualsIgnoringCase(Trim(his.showHeroStat.Get()), "true"));
}

void GameDialogPlayerPeek::Show(std::vector<MemHero> heroes, bool areStatsHidden)
{
    m_heroes.clear();
    for (MemHero& hero : heroes)
        if (HeroTables::DefExists(hero.id)) m_heroes.push_back(MakeHero(std::move(hero)));
    m_heroes = Ordered(std::move(m_heroes),
                       [](const Hero& hero) { return std::tuple(!hero.IsReady(), -hero.info.power, Folded(hero.info.id)); });

    std::vector<UIHeroSelectInfo> rows;
    for (const Hero& hero : m_heroes)
        rows.push_back({.id = hero.info.id,
                        .level = hero.info.level,
                        .starRating = hero.info.star,
                        .colorRank = hero.info.colorRank,
                        .icon = HeroTables::GetPortrait(*HeroTables::GetDef(hero.info.id), hero.SkinSlot()),
                        .heroState = hero.info.state,
                        .awakeningType = SelectedAwakening(hero.info),
                        .isPeek = true,
                        .power = hero.info.power});
    selectItemListView.Show(std::move(rows));
    m_hideHeroStatsFromPublic = areStatsHidden;
    ShowStatsTab();
    GetObject().GetOrAdd<TabManager>().SwitchToTab("ability");
    SwitchToHero(m_heroes.empty() ? std::string_view() : m_heroes.front().Id());
}

// Strangers don't see the runes.
void GameDialogPlayerPeek::ShowRunesTab()
{
    const auto* hero = FindIn(m_heroes, std::string_view(m_shown), &Hero::Id);
    const bool isShown = hero && !hero->info.runes.empty() && (kAllRunes || PeekMgr::GetInSameAlliance(Info().UserId));
    tabRunes->GetObject().SetActive(isShown);
    TabManager& tabs = GetObject().GetOrAdd<TabManager>();
    if (!isShown && tabs.Current() == "runes") tabs.SwitchToTab("ability");
}

void GameDialogPlayerPeek::AllianceCame()
{
    ShowStatsTab();
    ShowRunesTab();
}

void GameDialogPlayerPeek::ShowStatsTab()
{
    const bool isHidden = m_hideHeroStatsFromPublic && !PeekMgr::GetInSameAlliance(Info().UserId);
    tabStats->GetObject().SetActive(!isHidden);
    TabManager& tabs = GetObject().GetOrAdd<TabManager>();
    if (isHidden && tabs.Current() == "stats") tabs.SwitchToTab("ability");
}

void GameDialogPlayerPeek::Step(int places)
{
    const int count = static_cast<int>(m_heroes.size());
    if (count == 0) return;
    const auto shown = std::ranges::find(m_heroes, m_shown, [](const Hero& hero) { return std::string(hero.Id()); });
    const int next = (static_cast<int>(shown - m_heroes.begin()) + places + count) % count;
    SwitchToHero(m_heroes[static_cast<std::size_t>(next)].Id());
    selectItemListView->ScrollTo(next);
}

void GameDialogPlayerPeek::SwitchToHero(std::string_view id)
{
    const auto* hero = FindIn(m_heroes, id, &Hero::Id);
    const bool isThere = hero != nullptr;
    m_shown = isThere ? std::string(id) : std::string();
    for (Component* part : std::initializer_list<Component*>{labelHeroName.Get(), labelHeroNameTitle.Get(), labelPower.Get(),
                                                             labelHeroLvl.Get(), labelRankLvl.Get(), iconUnitType.Get(),
                                                             starRating.Get(), btnLeftRotate.Get(), btnRightRotate.Get()})
        part->GetObject().SetActive(isThere);
    selectItemListView->Choose(m_shown);
    ShowRunesTab();
    if (!isThere) {
        viewerHost->Show({});
        abilityPanel.Show({});
        statsMore.Show({});
        runePanel->Show({});
        storyBody->SetText(std::string());
        return;
    }
    const HeroDef& def = *HeroTables::GetDef(id);
    const MemHero& info = hero->info;
    const std::string awakening = SelectedAwakening(info);
    labelHeroName->SetText(Text(def.DisplayName));
    labelHeroNameTitle->SetText(Text(def.Profession));
    UIUtility::SetImage(*iconUnitType, def.RoleIcon);
    std::string story;
    for (const std::string& key : {def.Preamble, def.Description, def.Story})
        if (!key.empty()) story += (story.empty() ? "[b]" : "\n\n") + Text(key).Shown() + (story.empty() ? "[/b]" : "");
    storyBody->SetText(Text::Ready(story));
    starRating->SetStars(info.star);
    labelPower->SetText(Text("HERO/POWER_IS", {UIUtility::NumFormat(EvaluateHeroPower(info))}));
    labelHeroLvl->SetText(Text("HERO/LEVEL", {std::to_string(info.level)}));
    const std::string byRank = GetAwakeningByRank(info.colorRank);
    const ResAwakeningInfo* awakened = byRank.empty() ? nullptr : GetAwakeningInfo(byRank);
    labelRankLvl->SetText(awakened ? Text(awakened->awakenLoc) : Text::Ready(RankName(info.colorRank)));
    m_look = {.name = HeroTables::GetModel(def, info.star, hero->SkinSlot()), .awakeningType = awakening, .greets = true};
    viewerHost->Show(m_look);
    abilityWindow->Vanish();

    std::vector<UIHeroAbilityInfo> abilities;
    for (int slot = 1; slot < static_cast<int>(info.abilityLevels.size()); ++slot)
        if (auto ability = CreatAbilityInfo(*hero, slot, true)) abilities.push_back(std::move(*ability));
    if (const std::string ability = GetAwakeningAbilityFromType(awakening, id); !awakening.empty() && !ability.empty())
        abilities.push_back(CreateAwakeningAbilityInfo(ability, *hero));
    abilityPanel.Show(std::move(abilities));
    statsMore.Show(GetStatsList(*hero));
    runePanel->Show(info.runes);
}

void GameDialogPlayerPeek::PreviewAbility(const std::string& id)
{
    const auto& abilities = abilityPanel->Records();
    const auto* ability = FindIn(abilities, id, &UIHeroAbilityInfo::id);
    if (ability && ability->energyCost > 0) abilityWindow->Preview(m_look.name, m_look.awakeningType, ability->name);
}

void GameDialogPlayerPeek::HandleHeroItemSelected(const Thing& thing)
{
    if (thing.thing == GameHero) SwitchToHero(thing.id);
}

} // namespace kelmor
