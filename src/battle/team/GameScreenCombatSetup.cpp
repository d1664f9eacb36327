#include "battle/team/GameScreenCombatSetup.h"

#include "player/Player.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

void GameScreenCombatSetupBase::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelCampainName, &Self::labelDescription, &Self::labelEnemiesPower, &Self::labelFoodCost,
               &Self::rewardItemRoot>();
    type.Part<&Self::previewTexture>(ShowsTip(&Self::ExplainEnemy));
    type.Button<&Self::btnBack>(&Self::TurnBack, "BattleSetupBack");
    type.Button<&Self::btnEnterBattle>(&Self::EnterEdit, "BattleSetupConfirm");
    type.Text<&Self::btnEnterBattle>("SETUP/TO_TEAM");
}

void GameScreenCombatSetupBase::Created()
{
    btnBack->TakeBackKey();
    rewardItemRoot->SetRoom({500, 474});
}

void GameScreenCombatSetupBase::Attach(IBattleBaseSetupInfoProvider&) { Follow(Player::OnPlayerDataChanged, &Self::Changed); }

void GameScreenCombatSetupBase::Fill(IBattleBaseSetupInfoProvider& place)
{
    const auto info = place.GetCampaignInfo();
    if (!info) return;
    labelCampainName->SetText(Text(info->campaignName));
    labelDescription->SetText(Text(info->campaignDescription));
    labelEnemiesPower->SetText(UIUtility::NumFormat(info->enemiesPower));
    labelFoodCost->SetText(Text("CAMPAIGN/FOOD", {std::to_string(info->foodCost)}));
    rewardItemRoot.Show(info->loots, {.keepPlace = true});

    m_heroes = info->armyHeros;
    bool hasTower = false; // one of them is enough to see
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
                         .notShow = hero.notShowPreview});
    previewTexture->SetModel(std::move(group));
}

void GameScreenCombatSetupBase::TurnBack()
{
    if (IBattleBaseSetupInfoProvider* place = GetProvider()) place->Back();
}
void GameScreenCombatSetupBase::EnterEdit()
{
    if (IBattleBaseSetupInfoProvider* place = GetProvider()) place->EnterEdit();
}

Tip GameScreenCombatSetupBase::ExplainEnemy()
{
    const UIFinger* finger = UITouch::Current();
    const int who = finger ? previewTexture->HeroAt(finger->position) : -1;
    return who < 0 ? Tip() : Tip(m_heroes.at(static_cast<std::size_t>(who)));
}

} // namespace kelmor
