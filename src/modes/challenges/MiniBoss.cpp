#include "modes/challenges/MiniBoss.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroTables.h"
#include "collection/items/LootMgr.h"
#include "collection/units/CommanderWidgets.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "modes/campaign/MapNews.h"
#include "modes/challenges/DailyChallenge.h"
#include "net/CombatMessage.h"
#include "net/Pending.h"
#include "player/PlayerMgr.h"
#include "social/Rankings.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Tabs.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResMiniBossInfo> s_faces{"MiniBossInfo", &DescribeMiniBoss};
SheetTable<ResMiniEvent> s_phases{"MiniEvent", &DescribeMiniEvent};
const Setting<bool> kPrompts{"EnableMiniBossPrompt", true}, kUnlocks{"EnableMiniEventUnlockHeroes", true};
constexpr std::array kDifficulties{CampaignDifficultyNormal, CampaignDifficultyElite, CampaignDifficultyHell};

struct State
{
    MiniBossData data;
    Deadline phaseEnds;
    std::vector<MiniEventAllianceMemberInfo> members;
    Pending asking;                                       // for them
    CampaignDifficulty fought = CampaignDifficultyNormal; // in the latest battle
};
Session<State> s;

// "Hymn_CampaignDifficultyElite"
std::string EnemyOf(const Battle& battle) { return fmt::format("{}_{}", battle.campaign, EnumName(s->fought)); }
std::string TitleOf(const Battle& battle)
{
    const ResMiniBossInfo* row = FindIn(s_faces.Rows(), battle.campaign, &ResMiniBossInfo::id);
    return row ? Text(row->name).Shown() : std::string();
}
const BattleModeFeature s_battles{BATTLE_MODE_MINIBOSS, {.title = &TitleOf, .enemyId = &EnemyOf}};
} // namespace

const ResMiniEvent* MgrResMiniEvent::GetMiniHeroInfoByPhase(std::int64_t phase)
{
    return phase > 0 ? s_phases.Find("MN" + std::to_string(phase)) : nullptr;
}
MiniEventNewHeroState MgrResMiniEvent::GetHeroesState(std::string_view hero)
{
    if (hero.empty()) return MiniEventNewHeroState::Not;
    for (int phase = 1; std::cmp_less_equal(phase, s_phases.Rows().size()); ++phase)
        if (const ResMiniEvent* row = GetMiniHeroInfoByPhase(phase); row && row->heroId == hero)
            return s->data.currentPhase < phase ? MiniEventNewHeroState::Lock : MiniEventNewHeroState::InProgress;
    return MiniEventNewHeroState::Not;
}
const ResMiniBossInfo* MgrResMiniBossInfo::GetResMiniBossInfo(std::string_view boss, CampaignDifficulty difficulty)
{
    return s_faces.Find(std::string(boss), EnumName(difficulty));
}

// ---- the current boss

const MiniBossData& MiniBossMgr::Data() { return s->data; }
const MiniBoss* MiniBossMgr::Current() { return Until() ? &*s->data.currentMiniBoss : nullptr; }
Deadline MiniBossMgr::Until()
{
    const auto& boss = s->data.currentMiniBoss;
    const Deadline end = boss.Has() && boss->endTime > 0 ? Deadline::At(boss->endTime / 1000) : Deadline();
    return end.HasPassed() ? Deadline() : end;
}
int MiniBossMgr::Chapter()
{
    const MiniBoss* boss = Current();
    return boss ? boss->chapter.Get() : 0;
}
std::string MiniBossMgr::IdOf(int face)
{
    const MiniBoss* boss = Current();
    if (!boss) return {};
    return std::string(face == 0 ? boss->miniBossId : face == 1 ? boss->secondMiniBossId : boss->thirdMiniBossId);
}
bool MiniBossMgr::IsBeaten(int face)
{
    const auto& beaten = s->data.miniBossState;
    return std::cmp_less(face, beaten.size()) && beaten[static_cast<std::size_t>(face)];
}
bool MiniBossMgr::IsUsed(std::string_view who)
{
    const auto& used = s->data.currentMiniBoss->usedHeroId;
    return !who.empty() && Contains(used, who);
}
std::vector<UIBattlePveHeroInfo> MiniBossMgr::ArmyOfFace(int face)
{
    const MiniBossData& data = s->data;
    return ArmyOf("MiniBoss_" + IdOf(face), face == 0 ? data.normalHeroes : face == 1 ? data.eliteHeroes : data.hellHeroes);
}
int MiniBossMgr::PowerOfFace(int face)
{
    const MiniBoss& boss = *s->data.currentMiniBoss;
    return face == 0 ? boss.normalPower : face == 1 ? boss.elitePower : boss.hellPower;
}

bool MiniBossMgr::MiniEventActived() { return s->data.enableMiniEvent; }
Deadline MiniBossMgr::PhaseUntil() { return s->phaseEnds; }
Deadline MiniBossMgr::StoreUntil(std::string_view store)
{
    const ResMiniEvent* now = MgrResMiniEvent::GetMiniHeroInfoByPhase(s->data.currentPhase);
    const ResMiniEvent* next = MgrResMiniEvent::GetMiniHeroInfoByPhase(s->data.currentPhase + 1);
    const bool isOfPhase = now && now->storeName == store; // other stores belong to the whole event
    return next && (!isOfPhase || next->storeName == store) ? Deadline() : s->phaseEnds;
}

// During the event, heroes of later phases are hidden.
bool MiniBossMgr::CanInCitadel(std::string_view hero, bool usually)
{
    if (hero.empty() || !kUnlocks || !MiniEventActived()) return usually;
    const MiniEventNewHeroState state = MgrResMiniEvent::GetHeroesState(hero);
    return state == MiniEventNewHeroState::Not ? usually : state == MiniEventNewHeroState::InProgress;
}

kelmor::Event<>& MiniBossMgr::onMiniBossUpdate()
{
    static kelmor::Event<> event;
    return event;
}

void MiniBossMgr::HandleMiniBossRsp(const MsgMiniEventRsp& answer)
{
    if (!answer.data.Has()) return;
    Opt<MiniBoss> boss = answer.data->currentMiniBoss.Has() ? answer.data->currentMiniBoss : s->data.currentMiniBoss;
    s->data = *answer.data;
    s->data.currentMiniBoss = std::move(boss);
    s->phaseEnds = Deadline::After(static_cast<double>(s->data.currentPhaseEndTime / 1000));
    if (answer.enableCenterMessage && Chapter() > 0) {
        const std::vector<UIBattlePveHeroInfo> army = ArmyOfFace(0);
        const auto* face = FindIn(army, true, &UIBattlePveHeroInfo::isBoss);
        TellFromTheRoad({.title = "MINIBOSS/MESSAGE_TRIGGER_TITLE",
                         .content = Text("MINIBOSS/MESSAGE_TRIGGER_TEXT", {NumberOf(Chapter())}),
                         .icon = face ? face->heroIcon : std::string(),
                         .isCurrent = [chapter = Chapter()] { return Chapter() == chapter; }},
                        Chapter(),
                        kPrompts ? UIPromptInfo{.title = "MINIBOSS/MINIBOSS_CHALLENGE_TITLE",
                                                .content = "MINIBOSS/MINIBOSS_TRIGGER_IN_CAMPAIGN_CONTENT"}
                                 : UIPromptInfo());
    }
    onMiniBossUpdate()();
}
void MiniBossMgr::HandelMiniEventDataRsp(const MsgMiniEventDataRsp& answer)
{
    if (answer.point.Has()) s->data.contribution = answer.point;
    if (answer.phase.Has()) s->data.currentPhase = answer.phase;
    onMiniBossUpdate()();
}
void MiniBossMgr::HandleMiniEventAllianceMemberInfo(const MsgMiniEventPointRsp& answer)
{
    s->members = answer.memInfo;
    for (MiniEventAllianceMemberInfo& one : s->members)
        if (one.memberInfo.Has()) PlayerMgr::Instance().UpdateIdNameCache(one.memberInfo.Make());
    std::ranges::stable_sort(s->members, std::greater(),
                             [](const MiniEventAllianceMemberInfo& one) { return one.point.Get(); });
    if (!s->members.empty()) ShowRanking("MiniEventRank");
}
void MiniBossMgr::AskForMembers() { s->asking.Call<MSG_MINI_EVENT_POINT_REQ>(); }
void MiniBossMgr::OpenMiniBossSetup() { SwitchIn(ContextNodeType::MiniBossSetup, {key::BI = std::string("Mini_Boss_Setup")}); }

const Feature miniBossBoard = [](Game&) {
    AddRankingBoard({.dialog = "MiniEventRank",
                     .title = "MINIBOSS/DIALOG_MINI_EVENT_POINT_TITLE",
                     .columns = {"MINIBOSS/CONTRIBUTION"},
                     .rows =
                         [](int) {
                             std::vector<RankingLine> lines;
                             for (const MiniEventAllianceMemberInfo& one : s->members)
                                 lines.push_back({std::string(one.memberInfo->userId),
                                                  static_cast<int>(lines.size()) + 1,
                                                  {std::to_string(one.point)}});
                             return lines;
                         },
                     .onUpdate = &MiniBossMgr::onMiniBossUpdate()});
};

// ---- what waits there

MiniBossProvider::MiniBossProvider()
{
    for (int face = MiniBossMgr::kFaces - 1; face >= 0; --face)
        if (!MiniBossMgr::IdOf(face).empty() && !MiniBossMgr::IsBeaten(face)) m_face = face;
}

std::optional<UICampaignBaseInfo> MiniBossProvider::GetCampaignInfo() const
{
    const std::string id = MiniBossMgr::IdOf(m_face);
    const ResMiniBossInfo* row = MgrResMiniBossInfo::GetResMiniBossInfo(id, kDifficulties[static_cast<std::size_t>(m_face)]);
    if (id.empty()) return {};
    static const ResMiniBossInfo kNone;
    if (!row) row = &kNone; // a fight without a name, price and rewards
    auto& known = m_infos[static_cast<std::size_t>(m_face)];
    if (!known) {
        known = UICampaignBaseInfo{.campaignName = row->name,
                                   .campaignDescription = Text(row->desc),
                                   .cost = {GameFoodCurrency, row->foodCost},
                                   .enemiesPower = MiniBossMgr::PowerOfFace(m_face),
                                   .armyHeros = MiniBossMgr::ArmyOfFace(m_face),
                                   .loots = LootMgr::GetCombatRewardsFromLoots(row->lootTable, true),
                                   .rewards = ChallengePurseOf("MiniBoss", MiniBossMgr::PowerOfFace(m_face)),
                                   .until = MiniBossMgr::Until()};
        for (Thing& thing : LootMgr::GetCombatRewardsFromLoots(row->guarteedLootTable, true)) {
            if (row->guarteedRollSacale > 1) thing.count = row->guarteedRollSacale;
            thing.dropRate = 0;
            known->rewards.push_back(std::move(thing));
        }
    }
    UICampaignBaseInfo info = *known;
    if (MiniBossMgr::IsBeaten(m_face)) info.beaten = "MINIBOSS/CURRENT_MINI_BOSS_DEFEATED";
    return info;
}

bool MiniBossProvider::EnterEdit()
{
    const auto info = GetCampaignInfo();
    if (!info) return false;
    if (!info->beaten.IsEmpty()) {
        Toast(info->beaten);
        return false;
    }
    if (!BattleEditTeamBasicSnapshot::HasCandidates(Plan())) {
        Toast("TENHERO/ALL_HERO_USED", MessageType::Warning);
        return false;
    }
    return Afford(info->cost) &&
           SwitchIn(ContextNodeType::MiniBossEditTeam, {key::Snapshot = Passby(BattleEditTeamBasicSnapshot::Make(Plan())),
                                                        key::BI = std::string("screen_mini_boss_setup")});
}

BattlePlan MiniBossProvider::Plan() const
{
    return {.mode = BATTLE_MODE_MINIBOSS,
            .team = BattleTeam_MiniBoss,
            .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
            .mayFight = [](UnitKind, std::string_view id) { return !MiniBossMgr::IsUsed(id); },
            .cost = [price = GetCampaignInfo()->cost] { return price; },
            .advice = "EDITTEAM/EACH_ONCE",
            .until = MiniBossMgr::Until(),
            .send =
                [id = MiniBossMgr::IdOf(m_face),
                 difficulty = kDifficulties[static_cast<std::size_t>(m_face)]](std::string_view commander) {
                    s->fought = difficulty;
                    CombatMessage::SendMiniBossCampaignInitReq(difficulty, id, commander);
                }};
}

void GameScreenBattleMiniBossSetup::Describe(Type<Self>& type)
{
    type.Parts<&Self::screenTitle>();
    type.Text<&Self::screenTitle>("MINIBOSS/MINIBOSS_CHALLENGE_TITLE");
    type.Part<&Self::btnNormal>(IsTab("0"));
    type.Part<&Self::btnElite>(IsTab("1"));
    type.Part<&Self::btnHell>(IsTab("2"));
    type.Text<&Self::btnNormal>("MINIBOSS/FACE_1");
    type.Text<&Self::btnElite>("MINIBOSS/FACE_2");
    type.Text<&Self::btnHell>("MINIBOSS/FACE_3");
    type.On(OnTabFilterChanged_, &Self::SwitchTo);
}

void GameScreenBattleMiniBossSetup::Attach(IBattleBaseSetupInfoProvider& place)
{
    GameScreenCombatSetupBase::Attach(place);
    Follow(MiniBossMgr::onMiniBossUpdate(), &Self::Changed);
    int face = 0;
    for (const auto& tab : {btnNormal, btnElite, btnHell}) tab->GetObject().SetActive(!MiniBossMgr::IdOf(face++).empty());
    if (const auto* boss = dynamic_cast<MiniBossProvider*>(&place))
        GetObject().GetOrAdd<TabManager>().SwitchToTab(boss->Face(), false);
}

void GameScreenBattleMiniBossSetup::SwitchTo(const std::string& face)
{
    IBattleBaseSetupInfoProvider* place = GetProvider();
    if (auto* boss = dynamic_cast<MiniBossProvider*>(place)) boss->SwitchModeTo(Parse<int>(face).value_or(0));
    Changed();
}

// ---- the event

void GameDialogMiniEvent::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::content, &Self::heroNamePreamble, &Self::heroPreamble, &Self::labelPoints, &Self::labelTime,
               &Self::previewTexture>();
    type.Text<&Self::title>("MINIBOSS_EVENT_TITLE");
    type.Button<&Self::btnEventShop>(&Self::OpenShop);
    type.Text<&Self::btnEventShop>("MINIBOSS/EVENT_SHOP_NAME");
    type.Button<&Self::btnAllianceShop>(&Self::OpenAllianceShop);
    type.Text<&Self::btnAllianceShop>("MINIBOSS/ALLIANCE_SHOP_NAME");
    type.Button<&Self::btnMembers>(&Self::ShowMembers);
    type.Text<&Self::btnMembers>("MINIBOSS/DIALOG_MINI_EVENT_POINT_TITLE");
    type.Button<&Self::btnTip>(&Self::ShowHeroes);
    type.Text<&Self::btnTip>("MINIBOSS/HEROES");
    type.Button<&Self::closeBtn>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogMiniEvent::Fill(const UIMiniEventInfo&)
{
    const MiniBossData& data = MiniBossMgr::Data();
    const ResMiniEvent* phase = MgrResMiniEvent::GetMiniHeroInfoByPhase(data.currentPhase);
    labelPoints->SetText(Text("MINIBOSS/POINTS", {std::to_string(data.contribution)}));
    labelTime->Show(MiniBossMgr::PhaseUntil(), "MINIBOSS/PHASE_ENDS", &Self::AskForPhase);
    btnEventShop->GetObject().SetActive(ClientContext::CanEnter(ContextNodeType::Store));
    btnAllianceShop->GetObject().SetActive(btnEventShop->IsActive() && phase && !phase->storeName.empty());
    btnAllianceShop->SetClickable(Me().allianceId > 0);
    btnTip->GetObject().SetActive(phase && !phase->commanderHeroes.empty());
    if (!phase) return;
    content->SetText(Text(phase->locContent, {Text(phase->locContentParam1).Shown(), Text(phase->locContentParam2).Shown()}));
    if (const HeroDef* hero = HeroTables::GetDef(phase->heroId)) {
        previewTexture->Show({.name = HeroTables::GetModel(*hero, hero->defaultStarRating, 0)});
        heroNamePreamble->SetText(Text(hero->DisplayName));
        heroPreamble->SetText(Text(hero->Preamble));
    }
}

void GameDialogMiniEvent::Changed() { MiniBossMgr::MiniEventActived() ? Fill(Info()) : Leave(); }

void GameDialogMiniEvent::AskForPhase() { Send<MSG_MINI_EVENT_REQ>(); }

void GameDialogMiniEvent::Open(const std::string& store)
{
    Leave();
    SwitchIn(ContextNodeType::Store, {key::Store = store, key::IgnoreIdle = true});
}
void GameDialogMiniEvent::OpenShop() { Open("MiniEventStore"); }
void GameDialogMiniEvent::OpenAllianceShop()
{
    if (const ResMiniEvent* phase = MgrResMiniEvent::GetMiniHeroInfoByPhase(MiniBossMgr::Data().currentPhase))
        Open(phase->storeName);
}
void GameDialogMiniEvent::ShowMembers() { MiniBossMgr::AskForMembers(); }

void GameDialogMiniEvent::ShowHeroes()
{
    const ResMiniEvent* phase = MgrResMiniEvent::GetMiniHeroInfoByPhase(MiniBossMgr::Data().currentPhase);
    if (!phase) return;
    UICommanderHeroList list;
    for (const std::string& id : phase->commanderHeroes) {
        const HeroDef* hero = HeroTables::GetDef(id);
        if (!hero) continue;
        const std::string profession = hero->Profession;
        auto group = std::ranges::find(list.professions, profession, &UICommanderHeroes::profession);
        if (group == list.professions.end()) group = list.professions.insert(group, {.profession = profession});
        group->heroes.push_back(id);
    }
    ShowDialog("MiniEventHeroDisplay", list);
}

} // namespace kelmor
