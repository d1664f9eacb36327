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

void UICastTitle::OnNews(const CombatNews& news)
{
    if (news.what == CombatNews::AbilityExecuted || news.what == CombatNews::AbilityAborted) return SetText(std::string());
    if (news.what != CombatNews::Ability || !CombatTimebase::CombatPaused()) return;
    if (const Army* army = CombatObjMgr::GetArmy(news.army); !army || army->ICO_Team != proto::TEAM_FRIEND) return;
    SetText(Text(AbilityData::GetAbilityData(news.ability).DisplayName));
    GetObject().SetLocalScale(Vec3(1.6f));
    Tweens::Scale(GetObject(), Vec3(1), {.seconds = 0.3, .ease = Ease::OutBack, .name = "Title"});
}

} // namespace kelmor
