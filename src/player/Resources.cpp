#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "engine/Device.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "player/PlayerMgr.h"
#include "player/Production.h"

#include <algorithm>

// Currencies, tickets and tokens: limits, spending and production.
namespace kelmor
{

using namespace proto;

static const Setting<int> kPvpTicketMax{"PvpTicketMax", 0};
static const Setting<int> kPvpTicketRate{"PvpTicketProductRate", 0};
static const Setting<int> kWarTokenMax{"AllianceWarTokenMax", 5};
static const Setting<int> kWarTokenRate{"AllianceWarTokenProductRate", 0};
static const Setting<int> kWarTokenAmount{"AllianceWarTokenProductCount", 0};
static const Setting<int> kTournamentTokenMax{"TournamentTokenMax", 5};
static const Setting<int> kTournamentTokenRate{"TournamentTokenProductRate", 0};
static const Setting<int> kTournamentTokenAmount{"TournamentTokenProductCount", 0};

namespace
{
constexpr int kNoLimit = std::numeric_limits<int>::max();
std::array<int (*)(), ResEnd> s_limits{}; // set by the features that define them

int Sum(std::int64_t a, std::int64_t b) { return static_cast<int>(std::clamp<std::int64_t>(a + b, -kNoLimit, kNoLimit)); }
} // namespace

void PlayerMgr::SetResourceLimit(ResourceType type, int (*limit)()) { s_limits[type] = limit; }

int PlayerMgr::GetResourceLimit(ResourceType type)
{
    switch (type) {
    case ResFoodCurrency:
        return GetLevelStaticInfo(Me().Level()).foodMax;
    case ResAbilityCurrency:
        return GetLevelStaticInfo(Me().Level()).manaMax;
    case ResPvpTicket:
        return kPvpTicketMax;
    case ResWarToken:
        return kWarTokenMax;
    case ResTournamentToken:
        return kTournamentTokenMax;
    default:
        return type > ResNone && type < ResEnd && s_limits[type] ? s_limits[type]() : kNoLimit;
    }
}

bool Player::IsValid(ResourceType type)
{
    const bool valid = type >= ResNone && type < ResEnd;
    if (!valid) LogError("Invalid resouce type: {}", EnumName(type));
    return valid;
}

int* Player::ProductTime(ResourceType type)
{
    switch (type) {
    case ResFoodCurrency:
        return &foodProductTime;
    case ResPvpTicket:
        return &pvpTicketProductTime;
    case ResWarToken:
        return &warTokenProductTime;
    case ResTournamentToken:
        return &tournamentTokenProductTime;
    default:
        return nullptr;
    }
}

int Player::GetResource(ResourceType type) const { return IsValid(type) ? m_resources[type] : INVALID_RESOURCE_VALUE; }

void Player::UpdateResource(ResourceType type, int count)
{
    if (!IsValid(type) || type == ResNone || m_resources[type] == count) return;
    if (Device::Facts().debugBuild) Log("Resource {} changed from {} to {}", EnumName(type), m_resources[type], count);
    m_resources[type] = count;
    OnResourceUpdated(type);
}

int Player::GetModResource(ResourceType type, int value) const
{
    if (!IsValid(type)) return 0;
    const int held = m_resources[type];
    if (value <= 0) return Sum(std::max<std::int64_t>(value, -std::int64_t(held)), 0);
    return std::clamp(Sum(PlayerMgr::GetResourceLimit(type), -std::int64_t(held)), 0, value);
}

int Player::AddResource(ResourceType type, int value, bool overLimit)
{
    if (!IsValid(type)) return 0;
    if (value > 0 && type != ResFoodCurrency && !overLimit) value = GetModResource(type, value);
    if (value == 0) return 0;

    int& held = m_resources[type];
    const int after = std::max(Sum(held, value), 0);
    if (int* timer = ProductTime(type)) {
        const int limit = PlayerMgr::GetResourceLimit(type);
        if (held >= limit && after < limit) *timer = KUtility::NowSecond(); // production restarts now
    }
    held = after;
    OnPlayerDataChanged(*this);
    return value;
}

Player::Production Player::GetProduction(ResourceType type) const
{
    Production made;
    int timer = 0;
    switch (type) {
    case ResFoodCurrency: {
        const LevelStaticInfo& level = PlayerMgr::GetLevelStaticInfo(Level());
        made = {level.foodRate, level.foodAmount};
        timer = foodProductTime;
        break;
    }
    case ResPvpTicket:
        made = {kPvpTicketRate, 1};
        timer = pvpTicketProductTime;
        break;
    case ResWarToken:
        made = {kWarTokenRate, kWarTokenAmount};
        timer = warTokenProductTime;
        break;
    case ResTournamentToken:
        made = {kTournamentTokenRate, kTournamentTokenAmount};
        timer = tournamentTokenProductTime;
        break;
    default:
        return {};
    }
    made.secondsLeft = std::max(timer + made.interval - KUtility::NowSecond(), 0);
    return made;
}

bool Player::UpdateResProduct()
{
    const int now = KUtility::NowSecond();
    bool any = false;
    for (const ResourceType type : {ResFoodCurrency, ResPvpTicket, ResWarToken, ResTournamentToken}) {
        const Production production = GetProduction(type);
        const int limit = PlayerMgr::GetResourceLimit(type);
        const int produced =
            ModProductRes(m_resources[type], limit, production.interval, production.amount, now, *ProductTime(type));
        if (produced <= 0) continue;
        AddResource(type, produced);
        any = true;
    }
    if (any) OnPlayerDataChanged(*this);
    return any;
}

} // namespace kelmor
