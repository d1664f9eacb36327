#include "modes/crusade/GameScreenBattleToc.h"

#include "core/Nodes.h"
#include "engine/Find.h"
#include "player/Price.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

std::vector<UITocRoundItemInfo> GetRoundItems()
{
    std::vector<UITocRoundItemInfo> rounds;
    const Crusader* run = CrusaderMgr::Instance().State();
    if (!run) return rounds;
    using enum UITocRoundItemStatus;
    for (const CrusaderLevel& level : run->allLevels) {
        UITocRoundItemInfo round{.round = level.level,
                                 .name = level.name,
                                 .level = level.playerLevel,
                                 .status = level.level < run->level    ? Finished
                                           : level.level == run->level ? UnLocked
                                                                       : Locked};
        for (const MemHero& hero : level.levelHeros) {
            const auto* state = FindIn(run->levelState, hero.id, &CrusaderHero::id);
            const bool isWounded = round.status == UnLocked && state;
            const bool isDead = round.status == Finished || (isWounded && state->defeat);
            auto card = CreateUIBattlePvePlayerHeroInfo(isDead ? HeroItemStatus::Dead : HeroItemStatus::Common, hero, false,
                                                        isWounded ? static_cast<float>(state->hpRate) / 10'000 : 1);
            if (card) round.heros.push_back(std::move(*card));
        }
        rounds.push_back(std::move(round));
    }
    std::ranges::sort(rounds, {}, &UITocRoundItemInfo::round);
    return rounds;
}

void UITocRoundItemPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::roundValue, &Self::nameValue, &Self::team>();
    type.Button<&Self::btnBattle>(&Self::Fight);
    type.Text<&Self::btnBattle>("BATTLE");
}

void UITocRoundItemPanel::Created() { team->SetRoom({640, 182}); }

bool UITocRoundItemPanel::Show(const UITocRoundItemInfo& round)
{
    roundValue->SetText(std::to_string(round.round));
    nameValue->SetText(Text("TOC/WHO", {round.name, std::to_string(round.level)}));
    team.Show(round.heros);
    btnBattle->GetObject().SetActive(round.status == UITocRoundItemStatus::UnLocked);
    return true;
}

void UITocRoundItemPanel::Fight() { SwitchIn(ContextNodeType::CrusaderEditTeam); }

void GameScreenBattleToc::Describe(Type<Self>& type)
{
    type.Parts<&Self::chapterName, &Self::roundInfo, &Self::roundGrid>();
    type.Part<&Self::resPanel>(ShowsResources({GameTocCurrency, GameFoodCurrency}));
    type.Button<&Self::btnBack>([] { SwitchOut(); });
}

void GameScreenBattleToc::Created()
{
    btnBack->TakeBackKey();
    roundGrid->SetRoom({1300, 800});
}

void GameScreenBattleToc::Attach(CrusaderMgr& crusade) { Follow(crusade.onCrusaderUpdate, &Self::Changed); }

void GameScreenBattleToc::Fill(CrusaderMgr& crusade)
{
    std::vector<UITocRoundItemInfo> rounds = GetRoundItems();
    const std::size_t count = rounds.size();
    const auto open =
        std::ranges::find_if(rounds, [](const auto& one) { return one.status != UITocRoundItemStatus::Finished; });
    const auto first = static_cast<std::size_t>(open - rounds.begin());
    const std::size_t last = count > MIN_ITEM_NUM ? count - MIN_ITEM_NUM : first;
    rounds.erase(rounds.begin(), rounds.begin() + static_cast<std::ptrdiff_t>(std::min(first, last)));
    roundGrid.Show(std::move(rounds));
    chapterName->SetText(Text("TOC_TIER", {std::to_string(crusade.State() ? crusade.State()->tier : 0)}));
    roundInfo->SetText("[00ffff]" + std::to_string(crusade.Round()) + "[ffffff]/" + std::to_string(count));
}

void GameDialogRewardReceived::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::goldValue, &Self::pointValue, &Self::rewardGrid>();
    type.Button<&Self::btnOkay>(&Self::Okay);
    type.Text<&Self::labelTitle>("PRE_BATTLE_RAID_RESULT");
    type.Text<&Self::btnOkay>("OKAY");
}

void GameDialogRewardReceived::Created()
{
    btnOkay->TakeBackKey();
    rewardGrid->SetRoom({640, 200});
    rewardGrid->centered = true;
}

void GameDialogRewardReceived::Fill(const UIChestRewardInfo& info)
{
    goldValue->Show(Price{GameGoldCurrency}.Icon(), info.gold);
    pointValue->Show(Price{GameTocCurrency}.Icon(), info.tocPoint);
    rewardGrid.Show(info.items);
}

} // namespace kelmor
