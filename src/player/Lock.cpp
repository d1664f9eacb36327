#include "player/Lock.h"

#include "config/Configurations.h"
#include "core/AppUpdate.h"
#include "core/Lessons.h"
#include "core/Refuse.h"
#include "engine/Device.h"
#include "player/CampaignRecords.h"
#include "player/PlayerMgr.h"

#include <map>

namespace kelmor
{

using namespace proto;

Lock::Missing Lock::Find() const
{
    const Configurations& settings = Configuration();
    if ((on && !settings.GetBool(on, false)) || (unlessOff && !settings.GetBool(unlessOff, true))) return Missing::Switch;
    const std::string least = version ? settings.Get(version) : std::string();
    if (!least.empty() && !AppUpdate::IsVersionMatch(least, Device::Facts().appVersion)) return Missing::Version;
    if (NeedsAlliance()) return Missing::Alliance;
    if (Me().Level() < Level()) return Missing::Level;
    if (node && !CampaignRecords::IsCampaignFinished(node)) return Missing::Node;
    if (nodeSetting && !CampaignRecords::IsCampaignFinished(settings.Get(nodeSetting))) return Missing::Node;
    if (const std::string name = nodeIfSet ? settings.Get(nodeIfSet) : std::string();
        !name.empty() && !CampaignRecords::IsCampaignFinished(name))
        return Missing::Node;
    if (lesson && !Lessons::IsDone(lesson)) return Missing::Lesson;
    return Missing::Nothing;
}

bool Lock::NeedsAlliance() const { return alliance && Me().allianceId < 1; }

int Lock::Level() const { return std::max(level, levelSetting ? Configuration().GetInt(levelSetting, 0) : 0); }

bool Lock::IsOpen() const { return Find() == Missing::Nothing; }

Text Lock::Reason() const
{
    const Missing missing = Find();
    if (missing == Missing::Nothing) return {};
    if (missing == Missing::Version) return "UPDATE_REQUIRED_CONTENT";
    if (text) return text;
    switch (missing) {
    case Missing::Alliance:
        return ErrorText(ALLIANCE_NOT_MEMBER);
    case Missing::Level:
        return Text("LOCK/LEVEL", {std::to_string(Level())});
    case Missing::Node:
        return "LOCK/CAMPAIGN";
    case Missing::Lesson:
        return "LOCK/LESSON";
    default:
        return "LOCK/CLOSED";
    }
}

void Lock::Explain() const
{
    const Missing missing = Find();
    if (missing == Missing::Version)
        Refuse(REQUIRE_UPDATE);
    else if (missing != Missing::Nothing)
        Toast(Reason(), MessageType::Warning);
}

// ---- requirements from the server

namespace
{
std::map<Requirement, bool (*)()> s_requirements;

bool Meets(Requirement requirement)
{
    const auto found = s_requirements.find(requirement);
    return found != s_requirements.end() && found->second();
}
} // namespace

void SetRequirement(Requirement requirement, bool (*isMet)()) { s_requirements[requirement] = isMet; }

ErrorCode CheckRequirement(Requirement requirement)
{
    static const Lock kInAlliance{.alliance = true};
    static const Lock kRunes{.lesson = "tutorial_flag_get_rune"};
    switch (requirement) {
    case InAlliance:
        return kInAlliance.IsOpen() ? NONE : ALLIANCE_NOT_MEMBER;
    case InMiniEvent:
        return Meets(InMiniEvent) ? NONE : MINI_EVENT_NO_START;
    case RuneUnlock:
        return kRunes.IsOpen() ? NONE : RUNE_SYSTEM_LOCKED;
    default:
        return NONE;
    }
}

} // namespace kelmor
