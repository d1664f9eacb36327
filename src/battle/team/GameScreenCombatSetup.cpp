#include "battle/team/GameScreenCombatSetup.h"

#include "battle/report/RaidReport.h"
#include "battle/team/EditTeam.h"
#include "core/Ask.h"
#include "engine/Find.h"
#include "engine/RealLater.h"
#include "net/Send.h"
#include "player/Player.h"
#include "proto/system.pb.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <array>

namespace kelmor
{

void GameScreenCombatSetupBase::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelCampainName, &Self::labelDescription, &Self::labelEnemiesPower, &Self::labelFoodCost,
               &Self::rewardItemRoot, &Self::labelResetTime, &Self::battleProgress, &Self::progressValue, &Self::powerCaption,
               &Self::rewardsCaption, &Self::resPanel>();
    type.Button<&Self::btnPromptCleared>(&Self::TellBeaten);
    type.Button<&Self::btnPrompt>(&Self::Explain);
    type.Button<&Self::btnWay1>(&Self::GoWay<0>);
    type.Button<&Self::btnWay2>(&Self::GoWay<1>);
    type.Button<&Self::btnWay3>(&Self::GoWay<2>);
    type.Part<&Self::previewTexture>(ShowsTip(&Self::ExplainEnemy));
    type.Button<&Self::btnBack>(&Self::TurnBack, "BattleSetupBack");
    type.Button<&Self::btnEnterBattle>(&Self::EnterEdit, "BattleSetupConfirm");
    type.Text<&Self::btnEnterBattle>("SETUP/TO_TEAM");
}

void GameScreenCombatSetupBase::Created()
{
    btnBack->TakeBackKey();
    rewardItemRoot->SetRoom({500, 474});
    rewardItemRoot->centered = true;
}

void GameScreenCombatSetupBase::Attach(IBattleBaseSetupInfoProvider& place)
{
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    if (Event<>* updated = place.Updated()) {
        Follow(*updated, &Self::Changed);
        KeepAsking(&Self::FetchNews);
    }
}

// The server sends its news together with any answer.
void GameScreenCombatSetupBase::FetchNews() { Send<proto::MSG_UPDATE_REAL_TIME_REQ>(); }

void GameScreenCombatSetupBase::Fill(IBattleBaseSetupInfoProvider& place)
{
    const auto info = place.GetCampaignInfo();
    if (!info && place.Updated()) return TurnBack();
    if (!info) return;
    labelCampainName->SetText(info->campaignName);
    labelDescription->SetText(info->campaignDescription);
    labelEnemiesPower->SetText(UIUtility::NumFormat(info->enemiesPower));
    powerCaption->GetObject().SetActive(info->enemiesPower > 0);
    labelDescription->GetObject().SetLocalPosition({0, info->enemiesPower > 0 ? 326.0f : 280.0f, 0});
    labelEnemiesPower->GetObject().SetActive(info->enemiesPower > 0);
    labelFoodCost->GetObject().SetActive(info->beaten.IsEmpty());
    if (info->cost.amount > 0)
        labelFoodCost->Show(info->cost);
    else
        labelFoodCost->Show({}, Text("AWAKENING/FREE").Shown());
    resPanel->GetObject().SetActive(info->cost.amount > 0);
    if (info->cost.amount > 0 && std::exchange(m_currency, info->cost.thing) != info->cost.thing)
        resPanel->SetResources({info->cost.thing});
    std::vector<Thing> things = info->rewards;
    for (const Thing& loot : info->loots) // guaranteed rewards aren't repeated among the possible ones; special ones are extra
        if (loot.context == "Special" || !Contains(info->rewards, loot.Key(), &Thing::Key)) things.push_back(loot);
    rewardsCaption->GetObject().SetActive(!things.empty());
    rewardItemRoot.Show(std::move(things), {.keepPlace = true});

    m_info = *info;
    btnEnterBattle->GetObject().SetActive(info->beaten.IsEmpty());
    btnEnterBattle->SetText(info->enter.IsEmpty() ? Text("SETUP/TO_TEAM") : info->enter);
    const double rests = info->rests.Remaining();
    btnEnterBattle->SetRole(rests > 0 ? ButtonRole::Quiet : ButtonRole::Main);
    if (rests > 0) RealLater(*this, rests + 0.1, &Self::Changed);
    btnPromptCleared->GetObject().SetActive(!info->beaten.IsEmpty());
    btnPromptCleared->SetText(info->beatenTitle);
    labelResetTime->Show(info->until, "TIME_LEFT", &Self::TimeIsUp);
    battleProgress->GetObject().SetActive(info->progress.has_value());
    battleProgress->Set(info->progress.value_or(0));
    progressValue->SetText(Text("RAID/DONE", {PercentOf(info->progress.value_or(0), 0)}));
    btnPrompt->GetObject().SetActive(!info->rule.title.IsEmpty());
    const std::array ways{btnWay1, btnWay2, btnWay3};
    for (std::size_t i = 0; i < ways.size(); ++i) {
        ways[i]->GetObject().SetActive(i < info->ways.size());
        if (i >= info->ways.size()) continue;
        ways[i]->SetText(info->ways[i].text);
        ways[i]->SetRole(info->ways[i].rests && rests > 0 ? ButtonRole::Quiet : ButtonRole::Usual);
    }
    m_heroes = info->armyHeros;
    bool hasTower = false; // only one tower is shown
    std::erase_if(m_heroes, [&](const UIBattlePveHeroInfo& hero) {
        return hero.unitType == proto::TOWER && std::exchange(hasTower, true);
    });
    std::vector<UI3DHeroGroup::HeroInfo> group;
    for (const UIBattlePveHeroInfo& hero : m_heroes)
        group.push_back({.model = hero.heroModel,
                         .awakeningType = hero.awakeningType,
                         .row = hero.row,
                         .column = hero.column,
                         .isEnemy = true,
                         .notShow = hero.notShowPreview,
                         .isTower = hero.unitType == proto::TOWER});
    previewTexture->SetModel(std::move(group));
}

void GameScreenCombatSetupBase::TurnBack()
{
    BattleEditTeamBasicSnapshot::Expect(0);
    if (IBattleBaseSetupInfoProvider* place = GetProvider()) place->Back();
}
void GameScreenCombatSetupBase::TimeIsUp()
{
    Toast(m_info.closed, MessageType::Warning);
    TurnBack();
}
void GameScreenCombatSetupBase::EnterEdit()
{
    BattleEditTeamBasicSnapshot::Expect(m_info.enemiesPower);
    if (IBattleBaseSetupInfoProvider* place = GetProvider()) place->EnterEdit();
}

void GameScreenCombatSetupBase::TellBeaten() { Toast(m_info.beaten); }
void GameScreenCombatSetupBase::Explain() { ShowRule(m_info.rule); }
template <std::size_t number>
void GameScreenCombatSetupBase::GoWay()
{
    if (number < m_info.ways.size()) m_info.ways[number].go();
}

Tip GameScreenCombatSetupBase::ExplainEnemy()
{
    const UIFinger* finger = UITouch::Current();
    const int who = finger ? previewTexture->HeroAt(finger->position) : -1;
    constexpr Vec2 kAside{280, 0}; // the tutorial's text is in the lower left corner
    return who < 0 ? Tip() : Tip(m_heroes.at(static_cast<std::size_t>(who)), kAside);
}

} // namespace kelmor
