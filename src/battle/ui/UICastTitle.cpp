#include "battle/ui/UICastTitle.h"

#include "battle/CombatTimebase.h"
#include "battle/army/Army.h"
#include "collection/abilities/AbilityData.h"
#include "engine/Tween.h"

namespace kelmor
{

void UICastTitle::Created()
{
    On(CombatObjMgr::onNews(), &Self::OnNews);
    SetText(std::string());
}

// Other armies may strike in the moment in which the close-up begins. Only abilities that have one are shown.
void UICastTitle::OnNews(const CombatNews& news)
{
    if (news.what == CombatNews::AbilityExecuted || news.what == CombatNews::AbilityAborted) {
        if (news.army == m_caster) SetText(std::string());
        return;
    }
    if (news.what != CombatNews::Ability || !CombatTimebase::CombatPaused()) return;
    const AbilityData& ability = AbilityData::GetAbilityData(news.ability);
    const Army* army = CombatObjMgr::GetArmy(news.army);
    if (!ability.HasPresentation || !army || army->ICO_Team != proto::TEAM_FRIEND) return;
    m_caster = news.army;
    SetText(Text(ability.DisplayName));
    GetObject().SetLocalScale(Vec3(1.6f));
    Tweens::Scale(GetObject(), Vec3(1), {.seconds = 0.3, .ease = Ease::OutBack, .name = "Title"});
}

} // namespace kelmor
