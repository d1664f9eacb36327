#include "modes/festival/SpecialEventMgr.h"

#include "collection/items/ItemDef.h"
#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/RealLater.h"
#include "modes/challenges/SpecialChallenge.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/ManorMgr.h"
#include "modes/festival/FestivalScreens.h"
#include "net/KNetworkClient.h"
#include "platform/Sound.h"
#include "ui/Entrances.h"
#include "ui/Notices.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kWebServer{"WebServer", ""}, kSound{"EventAreaOpenSound", "bld_emporium"};
const Setting<bool> kEnding{"UseEventEndingBuilding", true};
constexpr std::string_view kEndingMark = "Ending_";
constexpr double kLeastPause = 1, kLongestPause = 300;                                              // s between two questions
constexpr std::initializer_list<std::string_view> kOthers{"Sale", "SpecialChallenge", "MiniEvent"}; // they come first
} // namespace

void SpecialEventMgr::Created()
{
    On(ManorMgr::Instance().onCityLoaded, &SpecialEventMgr::CheckEvent);
    for (const std::string_view name : kOthers) // one of them may begin while the player stands there
        if (const Entrance& other = Entrances::Of(name); other.onUpdate) On(other.onUpdate(), &SpecialEventMgr::CheckEvent);
}

// ---- the record

void SpecialEventMgr::HandleOnUpdateSpecialEventRsp(const MsgSpecialEventRsp* answer, const MessageBody* body)
{
    if (!body) return LogWarning("[SpecialEvent] no sepcial events on server");
    SpecialEventMgr& self = Instance();
    if (answer && answer->specialEvent.Has())
        self.Set(*answer->specialEvent);
    else
        self.m_specialEvent.reset();
    Notices::Touch("FestivalGround");
    self.CheckEvent();
    self.OnEventAreaChanged(); // the bosses may differ although the ground looks the same
}

void SpecialEventMgr::Set(const SpecialEvent& event)
{
    m_specialEvent = event;
    const bool isNew = m_seen != event.startTime; // the server repeats the notice with each answer
    if (isNew && event.eventType.Has() && event.eventType != NOEVENT && event.showNotice) m_needNotice = true;
    Notices::Touch("FestivalGround");
}

const SpecialEvent* SpecialEventMgr::CurrentEvent() const
{
    const bool isNone = !m_specialEvent || (m_specialEvent->eventType.Has() && m_specialEvent->eventType == NOEVENT);
    return isNone ? nullptr : &*m_specialEvent;
}

SpecialEventState SpecialEventMgr::CurrentEventState() const
{
    const SpecialEvent* event = CurrentEvent();
    return event ? SpecialEventState(event->eventState) : NO_EVENT;
}

const ItemDef* SpecialEventMgr::CurrentEventCurrencyDef() const
{
    const SpecialEvent* event = CurrentEvent();
    return event ? ItemMgr::GetInfo(std::string_view(event->eventCurrencyId)) : nullptr;
}

void SpecialEventMgr::CheckEventLoots(BattleMode mode, std::vector<Thing>& loots, CampaignDifficulty difficulty)
{
    const SpecialEvent* event = Exists() ? Instance().CurrentEvent() : nullptr;
    if (!event || Instance().CurrentEventState() != START) return;
    const auto fits = [&](const SpecialLootCondition& wanted) {
        const bool isAnyDifficulty = mode != BATTLE_MODE_CAMPAIGN || !wanted.campaignDifficulty.Has();
        return wanted.battleMode == mode && (isAnyDifficulty || wanted.campaignDifficulty == difficulty);
    };
    if (std::ranges::none_of(event->lootConditions, fits)) return;
    std::ranges::move(LootMgr::GetCombatRewardsFromLoots(std::string_view(event->lootTable), true), std::back_inserter(loots));
}

bool SpecialEventMgr::HasBosses() const
{
    const SpecialEvent* event = CurrentEvent();
    return event && event->eventType == CHALLENGEBOSS && !event->bosses.empty();
}

std::string SpecialEventMgr::EndingId() const
{
    const SpecialEvent* event = CurrentEvent();
    const std::string_view url = event ? std::string_view(event->url) : std::string_view();
    return url.starts_with(kEndingMark) ? std::string(url.substr(kEndingMark.size())) : std::string();
}

// The session never is part of the address.
std::string SpecialEventMgr::CurrentUrl() const
{
    const SpecialEvent* event = CurrentEvent();
    if (!event || kWebServer->empty()) return {};
    const EventAreaBuildingState state = GetState();
    if (state == EventAreaBuildingState::Prepare) return *kWebServer + std::string(event->preURL);
    if (state != EventAreaBuildingState::Start || std::string_view(event->url).empty()) return kWebServer;
    const KNetworkClient& client = KNetworkClient::Instance();
    std::string address = client.ServerAddr();
    if (const std::size_t game = address.rfind("game"); game != std::string::npos) address = address.substr(0, game) + "event";
    return *kWebServer + std::string(event->url) + "?id=" + std::string(client.UserId()) + "&addr=" + address;
}

EventAreaBuildingState SpecialEventMgr::StateByClock() const
{
    const std::int64_t now = KUtility::NowMilliSec();
    if (m_specialEvent && m_specialEvent->endTime > 0 && now >= m_specialEvent->endTime)
        return EventAreaBuildingState::NeedUpdate;
    const SpecialEvent* event = CurrentEvent();
    if (!event) return EventAreaBuildingState::NoEvent;
    return now < event->startTime ? EventAreaBuildingState::Prepare : EventAreaBuildingState::Start;
}

EventAreaBuildingState SpecialEventMgr::GetState() const
{
    const SpecialEvent* event = CurrentEvent();
    if (!event) return EventAreaBuildingState::NoEvent;
    if (!event->eventState.Has()) return StateByClock();
    return event->eventState == PREPARE ? EventAreaBuildingState::Prepare
           : event->eventState == START ? EventAreaBuildingState::Start
                                        : EventAreaBuildingState::NeedUpdate;
}

DateTime SpecialEventMgr::FestivalEnd() const
{
    constexpr std::int64_t kDay = 86'400'000; // ms
    const SpecialEvent* event = CurrentEvent();
    return KUtility::MsToUserLocalTime(event ? std::max<std::int64_t>(event->preTime + kDay, event->endTime) : 0);
}

Deadline SpecialEventMgr::Until() const
{
    if (!m_specialEvent) return {};
    const bool isToCome = CurrentEvent() && GetState() == EventAreaBuildingState::Prepare;
    return Deadline::At((isToCome ? m_specialEvent->startTime : std::int64_t(m_specialEvent->endTime)) / 1000);
}

// ---- the ground

const Entrance* SpecialEventMgr::Guest()
{
    if (kEnding && !Instance().EndingId().empty()) return &Entrances::Of("SpecialEvent");
    const bool isElsewhere = SpecialChallengeMgr::ShowInTopLeft();
    const Entrance* other = isElsewhere ? Entrances::First({"Sale", "MiniEvent"}) : Entrances::First(kOthers);
    return other ? other : Entrances::First({"SpecialEvent"});
}

int SpecialEventMgr::CurrentBuildingIndex()
{
    const BuildingCtrl* area = BuildingBehavior::Instance().GetCtrl(BUILDING_EVENTAREA);
    if (!area || area->isLock) return static_cast<int>(EventAreaBuildingState::Lock);
    const Entrance* guest = Guest();
    if (guest == &Entrances::Of("SpecialEvent")) return static_cast<int>(Instance().GetState());
    return guest ? guest->look : static_cast<int>(EventAreaBuildingState::NoEvent);
}

void SpecialEventMgr::CheckEvent()
{
    const EventAreaBuildingState state = StateByClock();
    const bool isOld = state == EventAreaBuildingState::NeedUpdate || state != GetState();
    if (isOld)
        SendUpdateSpecialEventReq();
    else
        m_patience = kLeastPause;
    const int look = CurrentBuildingIndex();
    if (look != static_cast<int>(EventAreaBuildingState::NeedUpdate) && std::exchange(m_shownLook, look) != look) {
        BuildingBehavior::Instance().UpdateEventArea(look);
        OnEventAreaChanged();
    }
    // Check again when the first of the possible guests leaves. Whole seconds are rounded up, so its time seems to be up a
    // little too early: check a second later.
    double next = isOld ? std::max(m_asked + m_patience - Clock::Real(), 0.0) : -1;
    const auto consider = [&next](const Deadline& end) {
        if (end && (next < 0 || end.Remaining() < next)) next = end.Remaining();
    };
    if (!isOld) consider(Until());
    for (const std::string_view name : kOthers)
        if (const Entrance& one = Entrances::Of(name); one.IsOn() && one.until) consider(one.until());
    Cancel(&SpecialEventMgr::CheckEvent);
    if (next >= 0) RealLater(*this, next + kLeastPause, &SpecialEventMgr::CheckEvent);
}

void SpecialEventMgr::SendUpdateSpecialEventReq()
{
    if (m_asked >= 0 && Clock::Real() < m_asked + m_patience) return;
    m_asked = Clock::Real();
    m_patience = std::min(m_patience * 2, kLongestPause); // the server may go on repeating the old event
    m_asking.Join<MSG_SPECIAL_EVENT_REQ>();
}

void SpecialEventMgr::OnEventAreaClick()
{
    const Entrance* guest = Guest();
    if (!guest) return Toast("EVENT/NOBODY");
    if (guest == &Entrances::Of("Sale")) PlayUISound(*kSound);
    guest->open("FestivalGround");
}

void SpecialEventMgr::OpenDialog(const std::string& ending)
{
    PlayUISound(*kSound);
    m_needNotice = false;
    if (const SpecialEvent* event = CurrentEvent()) m_seen = event->startTime;
    Notices::Touch("FestivalGround");
    Show(UISpecialEventInfo{ending});
}

} // namespace kelmor
