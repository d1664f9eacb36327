#include "battle/team/HireableGuardians.h"

#include "collection/heroes/HeroStats.h"
#include "collection/heroes/HeroTables.h"
#include "config/Session.h"
#include "core/Game.h"
#include "net/Answers.h"
#include "net/Send.h"
#include "player/Player.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
Session<std::vector<AllianceGuardianInfo>> s_guardians;

const Feature guardians = [](Game& game) {
    game.answers.On(
        MSG_ALLIANCE_GUARDIANS_HIREABLE_RSP, +[](MsgAllianceGuardiansHireableRsp& answer) {
            *s_guardians = std::move(answer.guardians);
            HireableGuardians::onChanged();
        });
};
} // namespace

void HireableGuardians::Ask(BattleMode mode)
{
    if (Me().allianceId > 0) Send<MSG_ALLIANCE_GUARDIANS_HIREABLE_REQ>({.mode = mode});
}

void HireableGuardians::Clear()
{
    s_guardians->clear();
    onChanged();
}

const std::vector<AllianceGuardianInfo>& HireableGuardians::All() { return *s_guardians; }

const HeroInfo* HireableGuardians::Find(std::string_view heroId)
{
    for (const AllianceGuardianInfo& guardian : All())
        if (guardian.hero->id == heroId) return &*guardian.hero;
    return nullptr;
}

HeroInfo HireableGuardians::CapHeroHired(const HeroInfo& hero)
{
    HeroInfo capped = hero;
    const int level = Me().Level();
    if (level < 1) return capped;
    capped.level = std::min<int>(hero.level, level);
    if (hero.mainAbilityLv.Has()) capped.mainAbilityLv = std::min<int>(hero.mainAbilityLv, level);
    capped.power.Clear(); // the power was calculated for the owner's level
    capped.awakening.Clear();
    capped.troopId.Clear();
    return capped;
}

int HireableGuardians::PowerOfHired(const HeroInfo& hero)
{
    const HeroInfo capped = CapHeroHired(hero);
    if (capped.level == hero.level) return hero.power;
    const std::vector<std::int32_t> abilities(static_cast<std::size_t>(HeroTables::GetUnlockAbilityCount(capped.colorRank)),
                                              capped.level);
    return EvaluateHeroPower({.level = capped.level,
                              .star = capped.star,
                              .colorRank = capped.colorRank,
                              .abilitys = abilities,
                              .heroId = capped.id});
}

} // namespace kelmor
