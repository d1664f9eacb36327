#include "battle/Ways.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "core/Ask.h"

#include <vector>

namespace kelmor
{
namespace
{
bool IsBehind(ContextNodeType place)
{
    return place == ContextNodeType::None || ClientContext::Instance().HasNodeInStack(place);
}

// Parameters for screens that are passed without being shown.
NodeParameters Through() { return {key::Ignore = true, key::IgnoreIdle = true}; }

void GoBack(ContextNodeType place, NodeParameters parameters)
{
    if (IsBehind(place))
        SwitchOut(place, std::move(parameters));
    else
        SwitchTo(place, std::move(parameters));
}
} // namespace

BattleWay WayOf(const Battle& battle, const proto::MsgCombatEndRsp& end)
{
    if (battle.isTest) return {.to = ContextNodeType::DefendDeploy};
    if (battle.isTestOfAll) return {.to = ContextNodeType::AllianceMain};
    const auto own = BattleModeFeature::Of(battle.mode->mode).way;
    return (own ? own : battle.mode->way)(battle, end);
}

void Follow(BattleWay way)
{
    using enum ContextNodeType;
    if (way.next && way.next()) return;
    if (!way.warning.IsEmpty()) Toast(way.warning, MessageType::Warning);
    way.with.Set(key::IgnoreIdle = true);
    if (way.to == CampaignRegion && !IsBehind(way.to)) way.to = Campaign; // the whole map
    if (!IsBehind(way.to) && !way.isAlways) way = {.to = Manor, .with = {key::IgnoreIdle = true}};

    const ContextNodeType turn = IsBehind(way.to) ? way.to : Manor;
    std::vector<ContextNodeType> ahead;
    if (turn != way.to) ahead.push_back(way.to);
    if (way.then != None) ahead.push_back(way.then);
    if (ahead.empty()) {
        if (turn == None) return SwitchOut();
        if (!way.with.Has(key::UseCache)) way.with.Set(key::UseCache = true);
        return GoBack(turn, std::move(way.with));
    }
    GoBack(turn, Through());
    for (const ContextNodeType place : ahead)
        if (!SwitchIn(place, place == ahead.back() ? way.with : Through()))
            return SwitchOut(ClientContext::Instance().GetStackTopType()); // at least a screen that exists
}

} // namespace kelmor
