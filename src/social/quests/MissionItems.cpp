#include "config/Configurations.h"
#include "config/Friendly.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "social/quests/QuestItems.h"
#include "social/quests/QuestMgr.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

static const Setting<int> kPowerMeasure{"MissionSpecialCalParam", 1};
static constexpr int kPlaces = 3;                 // for heroes that a row has room for
static const std::string kStar = "[F4C869]★[-] "; // heroes with this gift have it on their cards

// ---- one mission

void UIMissionPlace::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

void UIMissionItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelType, &Self::labelBonus, &Self::labelNeedHourTime, &Self::heroRoot>();
    type.Button<&Self::btnProgress>(&Self::ShowProgress);
    type.Text<&Self::btnProgress>("QUEST/MISSION_PROGRESS");
    type.Button<&Self::btnClaim>(&Self::Claim);
    type.Text<&Self::btnClaim>("QUEST/CLAIM");
    type.Button<&Self::btnStart>(&Self::Start);
    type.Text<&Self::btnStart>("QUEST/MISSION_START");
    type.Button<&Self::btnRule>(&Self::ShowRule);
    type.On(OnMissionPlaceClicked_, &Self::TapPlace);
}

void UIMissionItem::Created()
{
    UIQuestBaseItem::Created();
    heroRoot->SetRoom({330, 118});
}

bool UIMissionItem::Show(const UIMissionItemInfo& mission)
{
    m_mission = mission;
    SetBaseInfo(mission);
    const bool isOpen = mission.state == MISSION_STATE_TYPE_OPEN, isRunning = mission.state == MISSION_STATE_TYPE_INPROGRESS;
    btnClaim->GetObject().SetActive(mission.claim);
    btnStart->GetObject().SetActive(isOpen);
    btnProgress->GetObject().SetActive(isRunning);
    btnClaim->SetName("MissionClaim_" + mission.questID);
    btnStart->SetName("MissionStart_" + mission.questID);
    btnProgress->SetName("MissionProgress_" + mission.questID);
    labelNeedHourTime->GetObject().SetActive(isOpen);
    labelNeedHourTime->SetText(KUtility::GetFriendlyTimeString(mission.needHourTime * 3600));
    timeValue->Show(mission.remainTime, {}, &Self::OnTimerOver);
    labelType->SetText(Text::Ready(kStar + mission.heroTagType.Shown()));
    for (UILabel* label : {labelType.Get(), labelBonus.Get()}) { // directly behind the places
        const float x = -295 + 114 * static_cast<float>(std::min(mission.heroSlot, kPlaces)),
                    y = label->GetObject().LocalPosition().y;
        label->GetObject().SetLocalPosition({x, y, 0});
        label->SetSize({312 - x, label->Height()});
    }
    labelBonus->SetText(mission.bonusStr);
    labelBonus->GetObject().SetActive(!mission.claim);
    heroRoot.Show(mission.heroInfoList, {.most = mission.heroSlot, .fillTo = mission.heroSlot});
    return true;
}

void UIMissionItem::TapPlace()
{
    if (m_mission.state == MISSION_STATE_TYPE_OPEN) return Start();
    m_mission.claim ? Claim() : ShowProgress();
}

// ---- on the way

void UIMissionProgressView::Describe(Type<Self>& type)
{
    type.Fields<&Self::useClaimConfirm, &Self::useAbandonConfirm>();
    type.Parts<&Self::labelTitle, &Self::labelDesc, &Self::labelRemainTime, &Self::remainTimeBar, &Self::labelCost>();
    type.Button<&Self::btnAbandon>(&Self::Abandon);
    type.Text<&Self::btnAbandon>("QUEST/MISSION_ABANDON");
    type.Button<&Self::btnClaim>(&Self::Finish);
    type.Text<&Self::btnClaim>("QUEST/MISSION_FINISH_NOW");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

int UIMissionProgressView::Cost() const { return QuestMgr::GetGemCost(Info().mission.remainTime); }

void UIMissionProgressView::Fill(const UIMissionProgressInfo& info)
{
    labelTitle->SetText(info.mission.questName);
    labelDesc->SetText(info.mission.description);
    labelRemainTime->Show(info.mission.remainTime, {}, &Self::Leave);
    labelRemainTime->ShowBar(*remainTimeBar, info.mission.needHourTime * 3600);
    Cancel(&Self::ShowCost);
    ShowCost();
    Repeat(1, 1, &Self::ShowCost);
}

void UIMissionProgressView::ShowCost() { labelCost->Show({GameGemCurrency, Cost()}); }

// The heroes may come home while the player is being asked.
static AskOptions WhileAway(const UIMissionItemInfo& mission)
{
    return {.isCurrent = [back = mission.remainTime] { return !back.HasPassed(); }};
}

Process UIMissionProgressView::Finish()
{
    const Text question("QUEST/MISSION_CLAIM_MESSAGE", {std::to_string(Cost())});
    if (!useClaimConfirm || co_await Ask("QUEST/MISSION_CLAIM_TITLE", question, WhileAway(Info().mission)))
        Reply(MissionWish::FinishNow);
}

Process UIMissionProgressView::Abandon()
{
    AskOptions options = WhileAway(Info().mission);
    options.redYes = true;
    if (!useAbandonConfirm || co_await Ask("QUEST/MISSION_ABANDON", "QUEST/MISSION_ABANDON_MESSAGE", options))
        Reply(MissionWish::Abandon);
}

// ---- choice of heroes

bool UIMissionHeroItem::Show(const UIMissionHeroInfo& hero)
{
    m_isBearer = hero.bonusMark;
    return UIBattlePlayerHeroItem::Show(hero);
}

// A golden corner marks heroes that improve the reward.
void UIMissionHeroItem::Draw(Canvas& canvas, const Rect& area) const
{
    UIBattlePlayerHeroItem::Draw(canvas, area);
    if (m_isBearer) canvas.Fill(Shape::Star({area.Right() - 26, area.y + 28}, 18, 5), theme::kGold);
}

void UIMissionSelectHeroView::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelTag, &Self::heroRoot, &Self::labelSelectInfo, &Self::labelBonus,
               &Self::labelSpecial>();
    type.Button<&Self::btnOkay>(&Self::Okay, "MissionHeroesConfirm");
    type.Text<&Self::btnOkay>("QUEST/MISSION_START");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnHeroSelectedClicked_, &Self::Select);
    type.On(OnTapOutside_, &Self::Leave);
}

void UIMissionSelectHeroView::Created() { heroRoot->SetRoom({880, 560}); }

void UIMissionSelectHeroView::Fill(const UIMissionSelectHeroInfo& info)
{
    m_chosen.clear();
    labelTitle->SetText(info.name);
    labelTag->SetText(Text::Ready(kStar + info.tag.Shown()));
    std::vector<UIMissionHeroInfo> heroes = info.heroes;
    for (UIMissionHeroInfo& hero : heroes)
        hero.status = hero.inMissionProgress ? HeroItemStatus::Invalid : HeroItemStatus::Common;
    heroRoot.Show(std::move(heroes));
    ShowSummary();
}

void UIMissionSelectHeroView::Select(const std::string& hero)
{
    const auto& heroes = heroRoot->Records();
    const auto record = std::ranges::find(heroes, hero, &UIMissionHeroInfo::id);
    if (record == heroes.end() || record->inMissionProgress) return;
    UIMissionHeroInfo changed = *record;
    const bool isChosen = std::erase(m_chosen, hero) > 0;
    if (!isChosen) {
        if (static_cast<int>(m_chosen.size()) >= Info().heroSlot) return;
        m_chosen.push_back(hero);
    }
    changed.status = isChosen ? HeroItemStatus::Common : HeroItemStatus::Selected;
    heroRoot->Replace(static_cast<int>(record - heroes.begin()), std::move(changed));
    ShowSummary();
}

void UIMissionSelectHeroView::ShowSummary()
{
    const int slots = Info().heroSlot, count = static_cast<int>(m_chosen.size());
    int bearers = 0, power = 0;
    for (const UIMissionHeroInfo& hero : Info().heroes) {
        if (!Contains(m_chosen, hero.id)) continue;
        bearers += hero.bonusMark;
        power += hero.power;
    }
    const auto good = [](bool isGood, const std::string& text) { return Text::Ready(isGood ? "[7CC56B]" + text : text); };
    btnOkay->SetClickable(count == slots);
    labelSelectInfo->SetText(good(count == slots, std::to_string(count) + "/" + std::to_string(slots)));
    labelBonus->SetText(good(bearers > 0, MissionBonusText(power, bearers, slots).Shown()));
    const float chance = SpecialChance(slots, bearers, power, kPowerMeasure);
    labelSpecial->GetObject().SetActive(Info().specialbonus);
    labelSpecial->SetText(
        good(chance > 0, UIUtility::GetLocal("QUEST/MISSION_SPECIAL") + " " + UIUtility::StatsFormat(chance * 100) + "%"));
}

} // namespace kelmor
