#include "battle/ui/UISkillHits.h"

#include "battle/army/Army.h"
#include "engine/Tween.h"

namespace kelmor
{

void UISkillHits::Describe(Type<Self>& type)
{
    type.Parts<&Self::skillHitValues, &Self::skillHitCaption>();
    type.Text<&Self::skillHitCaption>("COMBAT/HITS");
}

void UISkillHits::Created()
{
    On(CombatObjMgr::onNews(), &UISkillHits::OnNews);
    Reset();
}

void UISkillHits::Reset()
{
    m_armyId = m_count = 0;
    skillHitValues->GetObject().SetActive(false);
    skillHitCaption->GetObject().SetActive(false);
}

void UISkillHits::OnNews(const CombatNews& news)
{
    if (news.what != CombatNews::AbilityHit) return;
    const Army* army = CombatObjMgr::GetArmy(news.army);
    if (!army || army->ICO_Team != proto::TEAM_FRIEND) return;
    m_count = std::exchange(m_armyId, news.army) == news.army ? m_count + news.amount : news.amount;
    skillHitValues->SetText(std::to_string(m_count));
    skillHitCaption->SetText(Text(m_count == 1 ? "COMBAT/HIT" : "COMBAT/HITS"));
    skillHitValues->GetObject().SetActive(true);
    skillHitCaption->GetObject().SetActive(true);
    skillHitValues->GetObject().SetLocalScale(Vec3(1.5f));
    Tweens::Scale(skillHitValues->GetObject(), Vec3(1), {.seconds = 0.25, .ease = Ease::OutBack, .name = "Hit"});
    Cancel(&UISkillHits::Reset);
    Later(SKILL_HIT_DELAY, &UISkillHits::Reset);
}

} // namespace kelmor
