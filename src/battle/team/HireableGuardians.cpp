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

// The owner's alliance only tells the whole power. What exceeds that of an untrained hero comes from the abilities, which are
// limited by the player's level, too. What exceeds that of a fully trained one comes from runes, which add the same share at
// any level.
int HireableGuardians::PowerOfHired(const HeroInfo& hero)
{
    const HeroInfo capped = CapHeroHired(hero);
    if (capped.level == hero.level) return hero.power;
    const auto best = [&](int level) {
        return std::vector<std::int32_t>(static_cast<std::size_t>(HeroTables::GetUnlockAbilityCount(hero.colorRank)), level);
    };
    const auto powerAt = [&](int level, std::span<const std::int32_t> abilities) {
        return EvaluateHeroPower(
            {.level = level, .star = hero.star, .colorRank = hero.colorRank, .abilitys = abilities, .heroId = hero.id});
    };
    const int trained = std::max(hero.power - powerAt(hero.level, {}), 0);
    const int most = powerAt(hero.level, best(hero.level)), mostHere = powerAt(capped.level, best(capped.level));
    if (most > 0 && hero.power > most) return static_cast<int>(std::int64_t{mostHere} * hero.power / most);
    return std::min(powerAt(capped.level, {}) + trained, mostHere);
}

} // namespace kelmor
