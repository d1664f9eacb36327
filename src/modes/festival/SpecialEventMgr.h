#pragma once

#include "config/Deadline.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "proto/event.pb.h"
#include "ui/Things.h"

// The festival ground in the city has one guest at a time: the server's festival with its money and its bosses, a sale, a
// challenge. What lists possible rewards asks here what the festival adds:
//     SpecialEventMgr::CheckEventLoots(BATTLE_MODE_WORLDBOSS, info.loots);
namespace kelmor
{

struct Entrance;
struct ItemDef;

enum class EventAreaBuildingState // also the look of the ground
{
    Start,
    Lock,
    Prepare,
    NoEvent,
    InMiniEvent,
    NeedUpdate
};

class SpecialEventMgr : public Singleton<SpecialEventMgr>
{
    PLAIN_COMPONENT(SpecialEventMgr)
public:
    // ---- the server's festival
    static void HandleOnUpdateSpecialEventRsp(const proto::MsgSpecialEventRsp* answer, const proto::MessageBody* body);
    void Set(const proto::SpecialEvent& event);
    const proto::SpecialEvent* CurrentEvent() const; // null: none is held
    proto::SpecialEventState CurrentEventState() const;
    const ItemDef* CurrentEventCurrencyDef() const; // null: it has no money of its own
    // Adds the event's own loot to a list of possible loot. Some events only add it in one difficulty of the campaign.
    static void CheckEventLoots(proto::BattleMode mode, std::vector<Thing>& loots, proto::CampaignDifficulty difficulty = {});
    bool HasBosses() const;         // whether the event offers bosses
    std::string CurrentUrl() const; // address of the event's page; empty if there is none
    std::string EndingId() const;   // id of the ending that is shown; empty if none is
    Deadline Until() const;         // the next change, when the server is asked again
    DateTime FestivalEnd() const;   // the end of the festival, which lasts a day or longer; in the player's time zone
    bool IsEventNotice() const { return m_needNotice && CurrentEvent(); }

    // ---- the ground
    static int CurrentBuildingIndex();
    void CheckEvent(); // shows the current guest, and checks again when its time is up
    void OnEventAreaClick();
    void OpenDialog(const std::string& ending);
    Event<> OnEventAreaChanged; // the ground's look, or the bosses on it

protected:
    void Created() override;

private:
    EventAreaBuildingState GetState() const; // as told by the server, otherwise by the clock
    EventAreaBuildingState StateByClock() const;
    static const Entrance* Guest();
    void SendUpdateSpecialEventReq();
    std::optional<proto::SpecialEvent> m_specialEvent;
    bool m_needNotice = false;
    std::optional<std::int64_t> m_seen; // startTime of the event that the player has looked at
    int m_shownLook = -1;
    double m_asked = -1;   // at this real time
    double m_patience = 1; // seconds until it may ask again
    Pending m_asking;
};

} // namespace kelmor
