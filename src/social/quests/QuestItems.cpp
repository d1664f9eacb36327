#include "social/quests/QuestItems.h"

#include "config/Configurations.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "social/quests/QuestMgr.h"
#include "ui/RankColor.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

static const Setting<bool> kClaimsAtOnce{"QuestDailyClaimShort", true};

void UIQuestBaseItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemIcon, &Self::nameValue, &Self::description, &Self::timeValue, &Self::notice, &Self::rewardRoot>();
}

void UIQuestBaseItem::Created() { rewardRoot->SetRoom({348, 108}); }

void UIQuestBaseItem::SetBaseInfo(const UIQuestBaseInfo& info)
{
    itemIcon->SetName(info.questIcon);
    nameValue->SetText(info.questName);
    description->SetText(info.description);
    notice->GetObject().SetActive(info.claim);
    rewardRoot.Show(info.rewards);
    m_isClaimable = info.claim;
    m_colorRank = info.colorRank;
    Changed();
}

void UIQuestBaseItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    const Rect icon{area.x + 18, area.y + 18, 92, 92};
    canvas.Fill(Shape::Box(icon, 14), theme::kInset);
    canvas.Outline(Shape::Box(icon, 14), RankColor(m_colorRank), 4);
    if (m_isClaimable) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

// ---- a quest

void UIQuestListItem::Describe(Type<Self>& type)
{
    type.Button<&Self::btnTarget>(&Self::Tap);
    type.Button<&Self::btnClaim>(&Self::Claim);
    type.Text<&Self::btnClaim>("QUEST/CLAIM");
    type.Button<&Self::btnShow>(&Self::GoThere);
    type.Text<&Self::btnShow>("QUEST/GO");
    type.Button<&Self::btnDetail>(&Self::ShowDetail);
    type.Text<&Self::btnDetail>("QUEST/DETAIL");
    type.Parts<&Self::progressValue>();
    type.Text<&Self::finishRoot>("QUEST/FINISHED");
}

bool UIQuestListItem::Show(const UIQuestItemInfo& quest)
{
    m_quest = quest;
    SetBaseInfo(quest);
    finishRoot->GetObject().SetActive(quest.isFinished);
    progressValue->GetObject().SetActive(!quest.isFinished);
    progressValue->SetText(quest.progress);
    timeValue->Show(quest.remainTime, quest.keepTime ? "QUEST/ENDS_IN" : "QUEST/BEGINS_IN", &Self::OnTimerOver);
    timeValue->SetColor(quest.keepTime ? theme::kMuted : theme::kGold);
    btnTarget->SetName("QuestItem_" + quest.questID);
    btnShow->SetName("QuestShow_" + quest.questID);
    btnClaim->SetName("QuestClaim_" + quest.questID);
    const bool isOver = quest.claim || quest.isFinished;
    btnClaim->GetObject().SetActive(quest.claim);
    btnShow->GetObject().SetActive(HasPlace() && !isOver);
    btnDetail->GetObject().SetActive(!HasPlace() && !isOver);
    return true;
}

// Whether the quest can lead the player to the place where it is done. Daily quests can, except those for finishing other
// quests, for likes and for playing at a certain time.
bool UIQuestListItem::HasPlace() const
{
    return m_quest.questType == QUEST_TYPE_DAILY && m_quest.tempType != GAME_EVENT_TYPE_QUESTCOMPLETE &&
           m_quest.tempType != GAME_EVENT_TYPE_LIKEUSER && m_quest.tempType != GAME_EVENT_TYPE_AUTOCOMPLETE;
}

void UIQuestListItem::Tap()
{
    if (m_quest.isFinished) return;
    if (m_quest.questType == QUEST_TYPE_DAILY && kClaimsAtOnce && m_quest.claim) return Claim();
    HasPlace() && kClaimsAtOnce ? GoThere() : ShowDetail();
}

void UIQuestDetailItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::detailDesc, &Self::iconObjective, &Self::labelObjective, &Self::rewards>();
    type.Button<&Self::btnClaim>(&Self::Claim, "QuestClaimConfirm");
    type.Text<&Self::btnClaim>("QUEST/CLAIM");
    type.Button<&Self::btnOk>(&Self::Leave, "QuestDetailConfirm");
    type.Text<&Self::btnOk>("CONFIRM");
    type.On(OnTapOutside_, &Self::Leave);
}

void UIQuestDetailItem::Created()
{
    rewards->centered = true;
    iconObjective->SetSize({112, 112});
}

void UIQuestDetailItem::Fill(const UIQuestItemInfo& quest)
{
    labelTitle->SetText(quest.questName);
    detailDesc->SetText(quest.detailDesc);
    labelObjective->GetObject().SetActive(!quest.objectiveStr.IsEmpty());
    iconObjective->GetObject().SetActive(!quest.objectiveStr.IsEmpty());
    iconObjective->Show({.icon = quest.questIcon, .colorRank = quest.colorRank});
    labelObjective->SetText(UIUtility::GetLocal(quest.objectiveStr) + " " + quest.progress);
    rewards.Show(quest.rewards);
    btnClaim->GetObject().SetActive(quest.claim);
    btnOk->GetObject().SetActive(!quest.claim);
}

} // namespace kelmor
