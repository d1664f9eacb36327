#include "battle/flow/IncompleteBattle.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "engine/Json.h"
#include "engine/Preferences.h"

namespace kelmor
{

static constexpr char kKey[] = "IncompleteBattle";

void RefreshIncompleteBattle()
{
    if (Battle::Current().isDebug) return;
    Preferences::SetText(kKey, Json::Object({{"battleId", Battle::Current().id},
                                             {"aliveHero", Battlefield::CountFighters(proto::TEAM_FRIEND, true)},
                                             {"oppoAliveHero", Battlefield::CountFighters(proto::TEAM_ENEMY, true)}})
                                   .Write());
    Preferences::Save();
}

void ClearIncompleteBattle(std::int64_t id)
{
    const auto kept = GetIncompleteBattle();
    if (!kept || kept->battleId != id) return;
    Preferences::Delete(kKey);
    Preferences::Save();
}

std::optional<IncompleteCombat> GetIncompleteBattle()
{
    const std::string text = Preferences::GetText(kKey);
    if (text.empty()) return {};
    const Json kept = Json::Read(text);
    const auto id = kept["battleId"].Whole();
    if (!id) return {};
    return IncompleteCombat{.battleId = *id,
                            .aliveHero = static_cast<int>(kept["aliveHero"].Whole().value_or(0)),
                            .oppoAliveHero = static_cast<int>(kept["oppoAliveHero"].Whole().value_or(0))};
}

} // namespace kelmor
