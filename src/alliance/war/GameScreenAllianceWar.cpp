#include "alliance/war/GameScreenAllianceWar.h"

#include "alliance/AllianceMgr.h"
#include "collection/abilities/AbilityData.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/RealLater.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<bool> kCores{"EnableAllianceWarCodeNode", false};

AllianceWarMgr& Wars() { return AllianceWarMgr::Instance(); }

AllianceWarMgr::Phase PhaseOf(const AllianceWarMgr& wars)
{
    using enum AllianceWarMgr::Phase;
    const std::int64_t now = KUtility::NowMilliSec();
    if (!wars.War() || wars.IsOver()) return Rest;
    return now < wars.Hours().Begin() ? Prepare : now < wars.Hours().End() ? Fight : Rest;
}

// The name and level of an ability that helps the defenders.
std::string NameOf(const AbilityInfo& walls)
{
    const std::string level = std::to_string(int(walls.level)), name = AbilityData::GetAbilityData(walls.ability).DisplayName;
    return name.empty() ? Text("ALLIANCEWAR/WALLS", {level}).Shown() : Text(name).Shown() + " " + level;
}

// Explains the ability of a place that has exactly one, at its present level.
std::string WallsOf(const std::string& node)
{
    const auto place = Wars().GetNodeDetail(node, false);
    if (!place || place->guardAbilities.size() != 1) return {};
    return NameOf(place->guardAbilities.front()) + "\n" + Wars().FortificationText(*place).Shown();
}
} // namespace

// ---- a side

void UIAllianceWarSide::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::allianceName, &Self::score, &Self::genRate, &Self::bar>();
}

void UIAllianceWarSide::Show(const AllianceWarAlliance& side, int points)
{
    const int most = AllianceWarMgr::GetMaxWarPoint();
    icon->SetName(AllianceMgr::GetLogoIcon(side.logo));
    allianceName->SetText(Text::Plain(std::string(side.name)));
    score->SetText(most > 0 ? fmt::format("{}/{}", points, most) : std::to_string(points));
    genRate->GetObject().SetActive(side.genRate > 0);
    genRate->SetText(Text("TIME_PER_MINUTE", {std::to_string(side.genRate)}));
    bar->GetObject().SetActive(most > 0);
    if (most > 0) bar->Set(static_cast<float>(points) / static_cast<float>(most));
}

// ---- a place

void UIAllianceWarNodeTeamView::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::portrait, &Self::nameValue, &Self::ratingValue, &Self::guildShortNameValue,
               &Self::powerValue, &Self::playerTeam, &Self::troopItem, &Self::labelVictoryPoint, &Self::labelGeneration,
               &Self::labelTowers, &Self::protectTime, &Self::warTokenCost, &Self::foodCost>();
    type.Part<&Self::teamView>(ShowsTip(&Self::ExplainHero));
    type.Part<&Self::btnWalls>(ShowsTip(&Self::ExplainWalls));
    type.Part<&Self::btnBounty>(ShowsTip(&Self::ExplainBounty));
    type.Text<&Self::btnBounty>("ALLIANCEWAR/BOUNTY");
    type.Button<&Self::btnAttack>(&Self::Attack, "WarAttack");
    type.Text<&Self::btnAttack>("ALLIANCEWAR/ATTACK");
    type.Button<&Self::btnDefend>(&Self::Defend, "WarDefend");
    type.Text<&Self::btnDefend>("ALLIANCEWAR/DEFEND");
    type.Button<&Self::btnRetreat>(&Self::Retreat, "WarRetreat");
    type.Text<&Self::btnRetreat>("ALLIANCEWAR/RETREAT");
    type.Button<&Self::btnClose>(&Self::Close);
}

void UIAllianceWarNodeTeamView::Created()
{
    playerTeam->gap = 8;
    playerTeam->SetRoom({464, 106}); // five of them
    playerTeam->centered = true;
}

void UIAllianceWarNodeTeamView::SetContent(const UIAllianceWarNodeDetailInfo& place, AllianceWarMgr::Phase phase)
{
    m_place = place;
    m_phase = phase;
    labelTitle->SetText(place.Title());
    portrait->Show(place.playerIcon, place.playerFrameIcon);
    nameValue->SetText(place.playerName.empty() ? Text("ALLIANCEWAR/UNDEFENDED") : Text::Plain(place.playerName));
    ratingValue->GetObject().SetActive(place.playerRating > 0);
    ratingValue->SetText(Text("ALLIANCEWAR/RATING", {UIUtility::NumFormat(place.playerRating)}));
    guildShortNameValue->SetText(Text::Plain(place.allianceName));
    guildShortNameValue->SetColor(place.isFriend ? theme::kGood : theme::kMuted);
    powerValue->SetText(Text("ALLIANCEWAR/POWER", {UIUtility::NumFormat(place.teamPower)}));
    labelVictoryPoint->SetText(Text("ALLIANCEWAR/CAPTURE_POINTS", {std::to_string(place.captureVictoryPointAmount)}));
    labelGeneration->GetObject().SetActive(place.victoryPointGenerationRate > 0);
    labelGeneration->SetText(Text("TIME_PER_MINUTE", {std::to_string(place.victoryPointGenerationRate)}));
    labelTowers->GetObject().SetActive(place.towers > 0);
    labelTowers->SetText(Text("ALLIANCEWAR/TOWERS", {std::to_string(place.towers)}));
    btnWalls->GetObject().SetActive(place.guardAbilities.size() == 1);
    if (place.guardAbilities.size() == 1) btnWalls->SetText(Text::Ready(NameOf(place.guardAbilities.front())));
    btnBounty->GetObject().SetActive(place.hasBounty);

    std::vector<UI3DHeroGroup::HeroInfo> group;
    for (const UIBattlePveHeroInfo& hero : place.heroes)
        group.push_back({.model = hero.heroModel,
                         .awakeningType = hero.awakeningType,
                         .row = hero.row,
                         .column = hero.column,
                         .isEnemy = !place.isFriend});
    teamView->GetObject().SetActive(!group.empty());
    teamView->SetModel(std::move(group));
    playerTeam.Show(place.heroes);
    troopItem->GetObject().SetActive(place.troopInfo.has_value());
    if (place.troopInfo) troopItem->Show(*place.troopInfo);

    const bool isAttackable = !place.isFriend && phase == AllianceWarMgr::Phase::Fight;
    protectTime->Show(place.shield, "ALLIANCEWAR/SHIELD", &Self::Again);
    warTokenCost->GetObject().SetActive(!place.isFriend && place.warTokenCost > 0);
    warTokenCost->Show(Price{GameWarToken, place.warTokenCost});
    foodCost->GetObject().SetActive(!place.isFriend && place.foodCost > 0);
    foodCost->Show(Price{GameFoodCurrency, place.foodCost});
    btnAttack->GetObject().SetActive(isAttackable);
    btnAttack->PaintDisabled(!WhyNotAttack().IsEmpty());
    btnDefend->GetObject().SetActive(place.IsOwner && phase == AllianceWarMgr::Phase::Fight);
    btnRetreat->GetObject().SetActive(place.CanRetreat() && phase == AllianceWarMgr::Phase::Fight);
    btnRetreat->PaintDisabled(static_cast<bool>(place.retreat));
    if (place.retreat) RealLater(*this, place.retreat.Remaining(), &Self::Again);
}

void UIAllianceWarNodeTeamView::Again()
{
    if (const auto place = Wars().GetNodeDetail(m_place.nodeSlot)) SetContent(*place, m_phase);
}

Text UIAllianceWarNodeTeamView::WhyNotAttack() const
{
    if (m_place.shield) return "ERROR/ALLIANCE_WAR_NODE_CAPTURED";
    return Price{GameWarToken, m_place.warTokenCost}.IsHeld() ? Text() : Text("ERROR/NOT_ENOUGH_WAR_TOKEN");
}

void UIAllianceWarNodeTeamView::Attack()
{
    if (const Text reason = WhyNotAttack(); !reason.IsEmpty()) return Toast(reason, MessageType::Warning);
    Wars().Attack(m_place.nodeSlot);
}
void UIAllianceWarNodeTeamView::Defend() { Wars().Deploy(m_place.nodeSlot); }
void UIAllianceWarNodeTeamView::Retreat()
{
    if (!m_place.retreat) return static_cast<void>(Wars().Retreat(m_place.nodeSlot));
    Notice("ALLIANCEWAR/RETREAT_REMINDER_TITLE",
           Text("ALLIANCEWAR/RETREAT_REMINDER_TEXT", {KUtility::GetFriendlyTimeString(m_place.retreat.Remaining())}));
}

Tip UIAllianceWarNodeTeamView::ExplainWalls() { return UIResTipsInfo{Text::Ready(WallsOf(m_place.nodeSlot))}; }
Tip UIAllianceWarNodeTeamView::ExplainBounty() { return UIResTipsInfo{AllianceWarMgr::BountyText()}; }
Tip UIAllianceWarNodeTeamView::ExplainHero()
{
    const UIFinger* finger = UITouch::Current();
    const int who = finger ? teamView->HeroAt(finger->position) : -1;
    return who < 0 ? Tip() : Tip(m_place.heroes.at(static_cast<std::size_t>(who)));
}

// ---- the map

void GameScreenAllianceWar::Describe(Type<Self>& type)
{
    type.Parts<&Self::updatingRoot, &Self::panelRoot, &Self::own, &Self::opponent, &Self::timeDes, &Self::labelFinishTime,
               &Self::resultRoot, &Self::labelResult, &Self::labelResultDesc, &Self::teamView>();
    type.Text<&Self::updatingRoot>("ALLIANCE/UPDATING");
    type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameWarToken}));
    type.Button<&Self::btnBack>(&Self::Leave, "ExitAllianceWar");
    type.Button<&Self::btnOverview>(&Self::HandleBtnOverviewClick);
    type.Text<&Self::btnOverview>("ALLIANCEWAR/OVERVIEW");
    type.Button<&Self::btnRule>(&Self::ShowRule);
    type.Button<&Self::btnLeave>(&Self::Leave);
    type.Text<&Self::btnLeave>("ALLIANCEWAR/LEAVE");
}

void GameScreenAllianceWar::Created() { btnBack->TakeBackKey(); }

void GameScreenAllianceWar::Attach(AllianceWarMgr& wars)
{
    Follow(wars.OnWarInfoUpdate, &Self::Changed);
    Follow(wars.OnNodeClicked, &Self::ShowPlace);
    Follow(wars.OnNodeUpdated, &Self::PlaceChanged);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    teamView->Close();
    panelRoot->GetObject().SetActive(wars.War() != nullptr);
    wars.RequestWarDetails();
    KeepAsking(&Self::Refresh);
}

void GameScreenAllianceWar::Refresh()
{
    AllianceWarMgr* wars = GetProvider();
    if (!wars) return;
    const AllianceWarDetail* war = wars->War();
    if (war && !wars->IsOver() && war->phase != AllianceWarPhaseNone) wars->RequestWarDetails();
}

void GameScreenAllianceWar::Fill(AllianceWarMgr& wars)
{
    const AllianceWarDetail* war = wars.War();
    updatingRoot->GetObject().SetActive(!war);
    panelRoot->GetObject().SetActive(war != nullptr);
    if (!war) return;
    using enum AllianceWarMgr::Phase;
    const AllianceWarMgr::Phase phase = PhaseOf(wars);
    const WarHours hours = wars.Hours();
    const std::int64_t now = KUtility::NowMilliSec();
    timeDes->SetText(Text(phase == Prepare        ? "ALLIANCEWAR/WAR_START_IN"
                          : now >= hours.Middle() ? "ALLIANCEWAR/SECOND_HALF"
                                                  : "ALLIANCEWAR/FIRST_HALF"));
    timeDes->GetObject().SetActive(phase != Rest);
    const std::int64_t end = phase == Prepare ? hours.Begin() : hours.End();
    const double left = static_cast<double>(end - now) / 1000;
    labelFinishTime->Show(phase == Rest ? Deadline() : Deadline::After(left), {}, &Self::TimeIsUp, {.clock = true});
    labelFinishTime->SetColor(theme::kText);
    Cancel(&Self::Hurry);
    constexpr double kLastSeconds = 10;
    if (end == hours.End()) RealLater(*this, std::max(left - kLastSeconds, 0.0), &Self::Hurry);
    Cancel(&Self::SecondHalf);
    if (phase == Fight && now < hours.Middle())
        RealLater(*this, static_cast<double>(hours.Middle() - now) / 1000, &Self::SecondHalf);
    ShowPoints();
    ShowOutcome(wars);
    if (phase == Rest) teamView->Close();
    if (teamView->GetObject().IsActive()) ShowPlace(teamView->Shown());
}

void GameScreenAllianceWar::Hurry() { labelFinishTime->SetColor(theme::kBad); }

void GameScreenAllianceWar::TimeIsUp()
{
    AllianceWarMgr* wars = GetProvider();
    if (wars && PhaseOf(*wars) == AllianceWarMgr::Phase::Rest) wars->AskHowItEnded();
    Changed();
}

// Updates the points every three seconds, because they grow between two answers.
void GameScreenAllianceWar::ShowPoints()
{
    AllianceWarMgr* wars = GetProvider();
    const AllianceWarAlliance* ours = wars ? wars->GetOwnAllianceInfo() : nullptr;
    const AllianceWarAlliance* theirs = wars ? wars->GetOppAllianceInfo() : nullptr;
    if (!ours || !theirs) return;
    const int mine = wars->PointsOf(*ours), other = wars->PointsOf(*theirs), most = AllianceWarMgr::GetMaxWarPoint();
    own->Show(*ours, mine);
    opponent->Show(*theirs, other);
    if (most > 0 && std::max(mine, other) >= most) wars->AskHowItEnded();
    Cancel(&Self::ShowPoints);
    if (!wars->IsOver()) Later(3, &Self::ShowPoints);
}

void GameScreenAllianceWar::ShowOutcome(const AllianceWarMgr& wars)
{
    const AllianceWarAlliance *ours = wars.GetOwnAllianceInfo(), *theirs = wars.GetOppAllianceInfo();
    const bool isOver = wars.IsOver() && ours;
    resultRoot->GetObject().SetActive(isOver);
    if (!isOver) return;
    // The server may name the winner only in the hall. Then the points decide.
    const bool hasWon = ours->win || (theirs && !theirs->win && ours->warPoint > theirs->warPoint);
    labelResult->SetText(Text(hasWon ? "BATTLE_RESULT_VICTORY" : "BATTLE_RESULT_DEFEAT"));
    labelResult->SetColor(hasWon ? theme::kGold : theme::kMuted);
    labelResultDesc->SetText(Text(hasWon ? "ALLIANCE/WAR_VICTORY_NOTICE" : "ALLIANCE/WAR_DEFEAT_NOTICE"));
    if (std::exchange(m_told, wars.War()->startTime) != wars.War()->startTime)
        PlayUISound(hasWon ? "combat_victory" : "combat_defeat");
}

void GameScreenAllianceWar::ShowPlace(const std::string& node)
{
    AllianceWarMgr* wars = GetProvider();
    const auto place = wars ? wars->GetNodeDetail(node) : std::nullopt;
    const AllianceWarMgr::Phase phase = wars ? PhaseOf(*wars) : AllianceWarMgr::Phase::Rest;
    if (!place || phase == AllianceWarMgr::Phase::Rest) return;
    teamView->GetObject().SetActive(true);
    teamView->SetContent(*place, phase);
}

void GameScreenAllianceWar::PlaceChanged(const std::string& node)
{
    if (teamView->GetObject().IsActive() && teamView->Shown() == node) ShowPlace(node);
}

void GameScreenAllianceWar::HandleBtnOverviewClick()
{
    SwitchIn(ContextNodeType::AllianceWarNodeOverView, {key::BI = std::string("btn_overview_click")});
}
void GameScreenAllianceWar::ShowRule() { Wars().ExplainWar(); }
void GameScreenAllianceWar::Leave() { SwitchOut(); }

// ---- the list

void UIAllianceWarNodeOverViewInfoItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::labelNumber, &Self::playerName, &Self::teamPower, &Self::points, &Self::defended,
               &Self::nodeShield, &Self::cost, &Self::foodCost>();
    type.Part<&Self::buffs>(ShowsTip(&Self::Explain));
    type.Button<&Self::btnAttack>(&Self::Choose);
    type.Button<&Self::btnCoreNode>(&Self::SetCore);
}

bool UIAllianceWarNodeOverViewInfoItem::Show(const UIAllianceWarNodeDetailInfo& place)
{
    m_node = place.nodeSlot;
    labelNumber->SetText(place.Title());
    portrait->GetObject().SetActive(!place.playerIcon.empty());
    portrait->Show(place.playerIcon, place.playerFrameIcon);
    playerName->SetText(place.playerName.empty() ? Text("ALLIANCEWAR/UNDEFENDED") : Text::Plain(place.playerName));
    teamPower->SetText(Text("ALLIANCEWAR/POWER", {UIUtility::NumFormat(place.teamPower)}));
    points->SetText(Text("TIME_PER_MINUTE", {std::to_string(place.victoryPointGenerationRate)}));
    defended->GetObject().SetActive(place.defendedCount > 0);
    defended->SetText(
        Text("ALLIANCEWAR/OVERVIEW_DEFENDED_DESC", {std::to_string(place.defendedCount), std::to_string(place.defendedPoint)}));
    nodeShield->Show(place.shield, "ALLIANCEWAR/SHIELD", &Self::Again);
    std::string buff = place.hasBounty ? Text("ALLIANCEWAR/BOUNTY").Shown() : std::string();
    for (const AbilityInfo& walls : place.guardAbilities) buff += (buff.empty() ? "" : " · ") + NameOf(walls);
    buffs->GetObject().SetActive(!buff.empty());
    buffs->SetText(Text::Ready(buff));
    cost->GetObject().SetActive(!place.isFriend && place.warTokenCost > 0);
    cost->Show(Price{GameWarToken, place.warTokenCost});
    foodCost->GetObject().SetActive(!place.isFriend && place.foodCost > 0);
    foodCost->Show(Price{GameFoodCurrency, place.foodCost});
    btnAttack->GetObject().SetActive(!place.isFriend || place.IsOwner);
    btnAttack->SetText(Text(place.isFriend ? "ALLIANCEWAR/DEFEND" : "ALLIANCEWAR/GO"));
    btnAttack->SetName("WarPlace_" + place.nodeSlot);
    btnAttack->GetObject().SetLocalPosition({546, place.shield ? 12.0f : 0.0f, 0});
    btnAttack->PaintDisabled(!place.isFriend && place.shield);
    const AllianceWarAlliance* own = Wars().GetOwnAllianceInfo();
    btnCoreNode->GetObject().SetActive(kCores && (place.coreNode || (place.isFriend && own && own->coreNode > 0)));
    btnCoreNode->SetText(Text::Ready(place.coreNode ? "★" : "☆"));
    return true;
}

void UIAllianceWarNodeOverViewInfoItem::Again()
{
    if (const auto place = Wars().GetNodeDetail(m_node, false)) Show(*place);
}

Tip UIAllianceWarNodeOverViewInfoItem::Explain()
{
    const AllianceWarNode* place = Wars().GetNodeData(m_node);
    std::string words = place && place->bounty ? AllianceWarMgr::BountyText().Shown() : std::string();
    if (const std::string walls = WallsOf(m_node); !walls.empty()) words += (words.empty() ? "" : "\n\n") + walls;
    return words.empty() ? Tip() : Tip(UIResTipsInfo{Text::Ready(words)});
}

void UIWarTierTabs::Describe(Type<Self>& type)
{
    type.Part<&Self::all>(IsTab("tier0"));
    type.Text<&Self::all>("ALLIANCEWAR/ALL_TIERS");
    type.Part<&Self::tier1>(IsTab("tier1"));
    type.Text<&Self::tier1>("ALLIANCE/WAR_NODE_1");
    type.Part<&Self::tier2>(IsTab("tier2"));
    type.Text<&Self::tier2>("ALLIANCE/WAR_NODE_2");
    type.Part<&Self::tier3>(IsTab("tier3"));
    type.Text<&Self::tier3>("ALLIANCE/WAR_NODE_3");
    type.Part<&Self::tier4>(IsTab("tier4"));
    type.Text<&Self::tier4>("ALLIANCE/WAR_NODE_4");
    type.Part<&Self::tier5>(IsTab("tier5"));
    type.Text<&Self::tier5>("ALLIANCE/WAR_NODE_5");
}

void GameScreenAllianceWarNodeOverView::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::ownAlliancePoint, &Self::oppAlliancePoint, &Self::nodeTierTab, &Self::gridNodeInfos,
               &Self::labelEmpty, &Self::ownIcon, &Self::oppIcon>();
    type.Text<&Self::labelTitle>("ALLIANCEWAR/OVERVIEW");
    type.Text<&Self::labelEmpty>("ALLIANCEWAR/NO_PLACES");
    type.Part<&Self::tabOwn>(IsTab("own"));
    type.Part<&Self::tabOpp>(IsTab("opp"));
    type.Part<&Self::tabNeutral>(IsTab("neu"));
    type.Text<&Self::tabNeutral>("ALLIANCE/WAR_NEUTRAL");
    type.Button<&Self::btnBack>(&Self::Back);
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnWarNodeChosen_, &Self::Choose);
    type.On(OnCoreNodeClick_, &Self::SetCore);
}

void GameScreenAllianceWarNodeOverView::Created() { gridNodeInfos->SetRoom({1340, 640}); }

void GameScreenAllianceWarNodeOverView::Attach(AllianceWarMgr& wars)
{
    Follow(wars.OnWarInfoUpdate, &Self::Changed);
    Follow(wars.OnNodeUpdated, &Self::PlaceChanged);
    GetObject().Get<TabManager>()->SwitchToTab(m_side, false);
    nodeTierTab->GetObject().Get<TabManager>()->SwitchToTab(m_tier, false);
    wars.RequestWarDetails();
}

void GameScreenAllianceWarNodeOverView::Fill(AllianceWarMgr& wars)
{
    const AllianceWarAlliance *own = wars.GetOwnAllianceInfo(), *opponent = wars.GetOppAllianceInfo();
    if (!own || !opponent) return;
    tabOwn->SetText(Text::Plain(std::string(own->name)));
    tabOpp->SetText(Text::Plain(std::string(opponent->name)));
    ownIcon->SetName(AllianceMgr::GetLogoIcon(own->logo));
    oppIcon->SetName(AllianceMgr::GetLogoIcon(opponent->logo));
    const auto points = [&](const AllianceWarAlliance& side) {
        return Text("ALLIANCEWAR/POINTS_AND_RATE", {std::to_string(wars.PointsOf(side)), std::to_string(side.genRate)});
    };
    ownAlliancePoint->SetText(points(*own));
    oppAlliancePoint->SetText(points(*opponent));
    const std::int64_t owner = m_side == "own" ? own->allianceId : m_side == "opp" ? opponent->allianceId : 0;
    auto places = wars.GetAllianceWarNodeList(owner, m_tier);
    labelEmpty->GetObject().SetActive(places.empty());
    gridNodeInfos.Show(std::move(places), {.keepPlace = true});
}

void GameScreenAllianceWarNodeOverView::ShowTab(const std::string& filter)
{
    if (filter.starts_with("tier"))
        m_tier = filter.back() - '0';
    else
        m_side = filter;
    Changed();
    gridNodeInfos->ScrollTo(0);
}

// The place's panel opens over the map.
Process GameScreenAllianceWarNodeOverView::Choose(std::string node)
{
    const auto place = Wars().GetNodeDetail(node, false);
    if (place && place->coreNode && !place->isFriend && !co_await Ask("ALLIANCE/WAR", "WAR/ALLIANCE_WAR_WARNING")) co_return;
    Back();
    Wars().HandleAllianceWarNodeClick(node);
}

void GameScreenAllianceWarNodeOverView::SetCore(const std::string& node) { Wars().SetCoreNode(node); }

} // namespace kelmor
