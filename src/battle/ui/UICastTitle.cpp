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

// The name disappears with the close-up, also if the ability was cancelled or the fight has ended.
void UICastTitle::Update()
{
    if (!CombatTimebase::CombatPaused() && !GetText().empty()) SetText(std::string());
}

// Other armies may strike in the moment in which the close-up begins. Only abilities that have one are shown.
void UICastTitle::OnNews(const CombatNews& news)
{
    if (news.what != CombatNews::Ability || !CombatTimebase::CombatPaused()) return;
    const AbilityData& ability = AbilityData::GetAbilityData(news.ability);
    const Army* army = CombatObjMgr::GetArmy(news.army);
    if (!ability.HasPresentation || !army || army->ICO_Team != proto::TEAM_FRIEND) return;
    SetText(Text(ability.DisplayName));
    GetObject().SetLocalScale(Vec3(1.6f));
    Tweens::Scale(GetObject(), Vec3(1), {.seconds = 0.3, .ease = Ease::OutBack, .name = "Title"});
}

} // namespace kelmor
