#include "modes/siege/GameScreenSiegeSetup.h"

#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "modes/siege/SiegeRankings.h"
#include "player/PlayerMgr.h"
#include "ui/ButtonHabits.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

void GameScreenSiegeSetup::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelCity, &Self::labelFacts, &Self::chanceCaption, &Self::updatingRoot,
               &Self::opponentList, &Self::cityView, &Self::labelTime, &Self::chances, &Self::refreshValue, &Self::costValue,
               &Self::guards, &Self::troopItem>();
    type.Part<&Self::resPanel>(ShowsResources({GameSiegeCurrency, GameFoodCurrency, GameGoldCurrency, GameGemCurrency}));
    type.Text<&Self::labelTitle>("COMBAT/SIEGE");
    type.Text<&Self::updatingRoot>("PLAYER/UPDATING");
    type.Button<&Self::btnBack>([] { SwitchOut(); }, "SiegeBack");
    type.Button<&Self::btnRule>(&Self::Explain);
    type.Button<&Self::btnSmallClose>(&Self::CloseOpponent);
    type.Button<&Self::btnOwnMap>(&Self::ShowOwnMap, "SiegeOwnMap");
    type.Button<&Self::btnRankings>([] { ShowSiegeRankings(); }, "SiegeRanking");
    type.Button<&Self::btnHistory>([] { SwitchIn(ContextNodeType::SiegeHistory); }, "SiegeHistory");
    type.Button<&Self::btnRewards>([] { SiegeMgr::Instance().ShowRewards(); });
    type.Button<&Self::btnRedeem>([] { SwitchIn(ContextNodeType::Store, {key::Store = std::string("SiegeStore")}); });
    type.Button<&Self::btnRefresh>(&Self::Refresh);
    type.Button<&Self::btnRetreat>(&Self::Retreat, "SiegeRetreat");
    type.Button<&Self::btnFight>(&Self::Fight, "SiegeFightOpponent");
    type.Text<&Self::btnOwnMap>("SIEGE/OWN_MAP");
    type.Text<&Self::btnRankings>("PVP/RANKING");
    type.Text<&Self::btnHistory>("PVP/HISTORY");
    type.Text<&Self::btnRewards>("SIEGE/REWARDS");
    type.Text<&Self::btnRedeem>("PVP/STORE");
    type.Text<&Self::btnRefresh>("PVP/REFRESH");
    type.Text<&Self::btnRetreat>("SIEGE/RETREAT");
    type.On(OnOpponentTapped_, &Self::Choose);
    type.On(OnSiegeBuildingTapped_, &Self::Look);
}

void GameScreenSiegeSetup::Created()
{
    btnBack->TakeBackKey();
    btnSmallClose->TakeBackKey();
    btnRetreat->SetRole(ButtonRole::Danger);
    btnRefresh->GetObject().GetOrAdd<UIButtonCooldown>().cooldown = 1; // a second tap would pay for opponents never seen
    chances->SetRoom({600, 200});
    chances->centered = true;
    guards->SetRoom({600, 124});
    guards->centered = true;
}

void GameScreenSiegeSetup::Attach(SiegeMgr& siege)
{
    Follow(siege.OnSiegeUpdate, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    const SiegeAttack* raid = siege.Attack();
    m_first = raid ? std::string(raid->opponentId) : siege.RevengeOpponent();
    Await(siege.RequestOpponents());
    KeepAsking(&Self::RequestOpponents);
}

// The rivals' stores fill every hour, and others raid them. The opponent of a running raid has been chosen.
void GameScreenSiegeSetup::RequestOpponents()
{
    if (SiegeMgr* siege = GetProvider(); siege && !siege->Attack()) siege->RequestOpponents();
}

void GameScreenSiegeSetup::Enabled()
{
    ProviderScreen::Enabled();
    Lessons::Add(TutorialEventCondition::In_Siege);
    Dig();
}
void GameScreenSiegeSetup::Disabled()
{
    ProviderScreen::Disabled();
    Lessons::Leave(TutorialEventCondition::In_Siege);
    opponentList->Select({});
    m_slot = -1;
}

// The columns of the player's own city rise meanwhile.
Process GameScreenSiegeSetup::Dig()
{
    for (;;) {
        co_await Seconds(2);
        if (SiegeMgr* siege = GetProvider(); siege && opponentList->Chosen().empty()) siege->Changed();
    }
}

void GameScreenSiegeSetup::Mask(bool isWaiting)
{
    updatingRoot->GetObject().SetActive(isWaiting);
    opponentList->GetObject().SetActive(!isWaiting);
    btnFight->SetTouchable(!isWaiting);
}

void GameScreenSiegeSetup::Fill(SiegeMgr& siege)
{
    const SiegeAttack* raid = siege.Attack();
    std::vector<UISiegePlayerDetailInfo> cities;
    if (const auto raided = raid ? siege.GetOppDetail(raid->opponentId) : std::nullopt) {
        cities.push_back(*raided);
    } else {
        if (const auto raider = siege.GetOppDetail(siege.RevengeOpponent())) cities.push_back(*raider);
        for (UISiegePlayerDetailInfo& city : siege.GetMatchList())
            if (city.playerID != siege.RevengeOpponent() && cities.size() < 5) cities.push_back(std::move(city));
    }
    std::vector<UIOpponentInfo> cards = CardsOf(cities, "SiegeOpponent_");
    for (std::size_t i = 0; i < cards.size(); ++i)
        if (const auto end = cities[i].progress; end == SiegePlayerStatues::Win || end == SiegePlayerStatues::Loss)
            cards[i].wasBeaten = end == SiegePlayerStatues::Win;
    opponentList->Show(cards);
    if (!m_first.empty() && Contains(cities, m_first, &UISiegePlayerDetailInfo::playerID))
        opponentList->Select(std::exchange(m_first, {}));
    const UISiegePlayerDetailInfo* chosen = opponentList->ChosenOf(cities);
    const bool hasChosen = chosen != nullptr;
    labelTime->Show(raid ? siege.RaidEnd() : Deadline(), "SIEGE/TIME_LEFT");
    btnSmallClose->GetObject().SetActive(hasChosen);
    btnOwnMap->GetObject().SetActive(!hasChosen);
    btnFight->PaintDisabled(!hasChosen);
    btnFight->SetText(Text(raid ? "SIEGE/GO_ON" : "SIEGE/ATTACK"));
    costValue->GetObject().SetActive(hasChosen && !raid);
    btnRefresh->GetObject().SetActive(!raid);
    refreshValue->GetObject().SetActive(!raid);
    refreshValue->Show({GameGoldCurrency, SiegeMgr::RefreshCost()});
    btnRetreat->GetObject().SetActive(raid);
    btnRedeem->GetObject().SetActive(ClientContext::CanEnter(ContextNodeType::Store));
    hasChosen ? ShowOther(*chosen) : ShowOwn(siege);
}

void GameScreenSiegeSetup::ShowOwn(SiegeMgr& siege)
{
    const UISiegePlayerDetailInfo& own = siege.GetOwnDefense();
    cityView->Show(own, false);
    labelCity->SetText(Text("SIEGE/YOUR_CITY"));
    labelFacts->SetText(
        Text("SIEGE/OWN_FACTS", {UIUtility::NumFormat(own.rating), UIUtility::NumFormat(siege.ProcessLootResources())}));
    chanceCaption->GetObject().SetActive(false);
    chances->GetObject().SetActive(false);
    guards->GetObject().SetActive(false);
    troopItem->GetObject().SetActive(false);
}

void GameScreenSiegeSetup::ShowOther(const UISiegePlayerDetailInfo& city)
{
    cityView->Show(city, true);
    labelCity->SetText(Text::Plain(city.name));
    labelFacts->SetText(Text("SIEGE/OTHER_FACTS", {UIUtility::NumFormat(city.Power()), UIUtility::NumFormat(city.resGet)}));
    costValue->Show({GameFoodCurrency, city.fightCost});
    const UISiegeFortressBaseInfo* place = m_slot < 0 ? nullptr : &city.fortresseDefenses.at(static_cast<std::size_t>(m_slot));
    std::vector<Thing> things = SiegeMgr::GetChanceToLoot(city.rating);
    chanceCaption->GetObject().SetActive(place || !things.empty());
    chances->GetObject().SetActive(!place && !things.empty());
    const bool isGuarded = place && !place->locked && !place->defeated && !place->IsEmpty();
    guards->GetObject().SetActive(isGuarded);
    troopItem->GetObject().SetActive(isGuarded && place->troopInfo);
    if (!place) {
        chanceCaption->SetText(Text("SIEGE/CHANCE_TO_LOOT"));
        return chances.Show(std::move(things));
    }
    const Text state = place->locked      ? Text("SIEGE/UNCONSTRUCTED")
                       : place->defeated  ? Text("SIEGE/DEFEATED")
                       : place->IsEmpty() ? Text("SIEGE/EMPTY")
                                          : Text("REPORT/POWER", {UIUtility::NumFormat(place->Power())});
    chanceCaption->SetText(Text::Ready(SiegeMgr::NameOf(SiegeMgr::GetSiegeFortressType(m_slot)) + ": " + state.Shown()));
    guards.Show(place->heroes);
    if (place->troopInfo) troopItem->Show(*place->troopInfo);
}

// A second tap shows the possible loot again.
void GameScreenSiegeSetup::Look(const int& slot)
{
    m_slot = slot == m_slot ? -1 : slot;
    Changed();
}

void GameScreenSiegeSetup::Choose(const std::string& playerId)
{
    m_slot = -1;
    opponentList->Toggle(playerId);
    Changed();
}

void GameScreenSiegeSetup::CloseOpponent()
{
    if (SiegeMgr* siege = GetProvider()) siege->ClearRevengeInfo();
    Choose(opponentList->Chosen());
}

void GameScreenSiegeSetup::Fight()
{
    if (opponentList->Chosen().empty()) return Toast("SIEGE/CHOOSE_AIM");
    SiegeMgr::Instance().EnterOpponentView(opponentList->Chosen());
}

void GameScreenSiegeSetup::Refresh()
{
    if (SiegeMgr::Instance().Refresh()) Choose(opponentList->Chosen());
}

void GameScreenSiegeSetup::Explain() { ShowRule({.title = "RULE/SIEGE_TITLE", .content = "RULE/SIEGE_CONTENT"}); }

} // namespace kelmor
