#include "battle/team/TeamGroup.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/towers/TowerMgr.h"
#include "player/PlayerMgr.h"

namespace kelmor
{

Tip TipOf(const UIBattlePlayerHeroInfo& member)
{
    if (member.unitType == proto::TOWER) {
        const auto tower = Me().Get<TowerMgr>().GetTowerDetail({.type = TowerMgr::TypeOf(member.id),
                                                                .star = member.starRating,
                                                                .level = member.level,
                                                                .colorRank = member.colorRank});
        return tower ? Tip(*tower) : Tip();
    }
    UIBattlePveHeroInfo info = CreateHeroTipsInfo(member);
    if (const std::string_view owner = HeroMgr::GetUserIdFromHeroId(member.id); !owner.empty()) {
        info.showOwnerName = true;
        info.ownerName = PlayerMgr::Instance().GetNameById(owner);
        if (info.ownerName.empty()) info.ownerId = owner;
    }
    return info;
}

void UITeamGroup::Created() { ShowsTip (&Self::Explain)(*this, *this); }

void UITeamGroup::Show(std::vector<UIBattlePlayerHeroInfo> team, bool isEnemy)
{
    m_team = std::move(team);
    std::vector<HeroInfo> group;
    for (const UIBattlePlayerHeroInfo& member : m_team)
        group.push_back({.model = member.heroModel,
                         .awakeningType = member.awakeningType,
                         .row = member.row,
                         .column = member.column,
                         .isEnemy = isEnemy,
                         .notShow = member.notShowPreview,
                         .isTower = member.unitType == proto::TOWER});
    SetModel(std::move(group));
}

Tip UITeamGroup::Explain()
{
    const UIFinger* finger = UITouch::Current();
    const int who = finger ? HeroAt(finger->position) : -1;
    return who < 0 ? Tip() : TipOf(m_team.at(static_cast<std::size_t>(who)));
}

} // namespace kelmor
