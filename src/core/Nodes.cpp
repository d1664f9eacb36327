#include "core/Nodes.h"

#include "core/ICampaignMap.h"
#include "core/NodeTable.h"
#include "core/ScreenHost.h"
#include "engine/Engine.h"

// Enters a place: first its mode, then its screen.
namespace kelmor
{

using namespace proto;

namespace
{
// Shows the chapter that the place belongs to. The place "Campaign" shows the whole world.
void SetUpCampaign(ContextNodeType kind, const NodeParameters& parameters)
{
    auto* const map = dynamic_cast<ICampaignMap*>(GameModes::ManagerOf(GAMEMODE_CAMPAIGN));
    if (!map) return;
    ICampaignMap::Chapter chapter{parameters.Get(key::EnterRegion), parameters.Get(key::EnterDiff)};
    if (const ResCampaignInfo* node = parameters.Get(key::EnterCampaign))
        chapter = map->SetupCampaign(*node);
    else if (kind == ContextNodeType::Campaign && chapter.number < 1)
        chapter = {0, map->SelectedDifficulty()};
    else if (parameters.Get(key::UseCache))
        return;
    if (chapter.number >= 0) map->GoTo(chapter.number, chapter.difficulty);
}
} // namespace

std::string ScreenOf(const NodeRow& row)
{
    const Handover& handover = HandoverOf(row);
    return handover.screen.empty() ? row.screen : handover.screen;
}

bool ClientContext::CanEnter(ContextNodeType kind)
{
    if (Engine::IsQuitting()) return false;
    const NodeRow* row = FindNode(kind);
    if (!row) {
        LogError("Context Trigger :{} still not setup.", EnumName(kind));
        return false;
    }
    const Handover& handover = HandoverOf(*row);
    if (!row->screen.empty() && !handover.open && !ScreenHost::Current().HasScreen(ScreenOf(*row))) {
        LogWarning("{} can't be entered: there is no screen '{}'", EnumName(kind), ScreenOf(*row));
        return false;
    }
    return row->gameMode == GAMEMODE_NONE || row->gameMode == GameModes::Current() ||
           GameModes::Instance().CanChange(row->gameMode);
}

bool ClientContext::Enter(Entry entry)
{
    NodeParameters& parameters = *entry.parameters;
    if (parameters.Get(key::Ignore)) return true;
    if (parameters.Get(key::IgnoreOnce)) {
        parameters.Remove(key::IgnoreOnce);
        return true;
    }

    const NodeRow& row = *FindNode(entry.kind);
    const bool isInMode = row.gameMode == GAMEMODE_NONE || row.gameMode == GameModes::Current();
    const bool isThere = isInMode && !m_worldIsComing; // otherwise the loading screen would cover it
    if (row.gameMode == GAMEMODE_CAMPAIGN) SetUpCampaign(entry.kind, parameters);

    // The current mode's world is still loading. A screen shown now would be replaced by the loading screen, so it has to wait.
    const NodeRow* awaited = m_arriving.kind == ContextNodeType::None ? nullptr : FindNode(m_arriving.kind);
    if (isThere && awaited && !awaited->waitsForWorld) {
        m_showing.Stop();
        m_arriving = entry;
        return true;
    }
    // The place that was waiting is dropped, unless the new one can't be entered.
    const Entry arriving = std::exchange(m_arriving, !isThere || parameters.Get(key::OverrideLoader) ? entry : Entry{});
    Process showing = std::exchange(m_showing, {});
    const Callback<> arrived = row.waitsForWorld ? Callback<>() : Callback<>(*this, &ClientContext::ShowArrived);
    if (isThere ? Show(entry) : isInMode || GameModes::Instance().ChangeGameMode(row.gameMode, arrived)) {
        m_worldIsComing = !isThere;
        showing.Stop();
        return true;
    }
    m_arriving = arriving;
    m_showing = showing;
    return false;
}

bool ClientContext::Show(const Entry& entry)
try {
    const NodeRow& row = *FindNode(entry.kind);
    const Handover& handover = HandoverOf(row);
    NodeParameters& parameters = *entry.parameters;
    if (row.screen.empty() && !handover.open) return true;
    if (!ScreenHost::Current().IsIdle()) { // the player goes back while a screen or dialog is still moving
        m_showing = ShowWhenIdle(entry);
        return true;
    }
    const bool hasData = parameters.Has(key::Snapshot);
    if (handover.open && !hasData) {
        handover.open(parameters);
        return true;
    }
    Passby passby = parameters.Get(key::Snapshot);
    if (!hasData && handover.passby) {
        passby = handover.passby(parameters);
        if (passby.IsNone()) return false;
    }
    return ScreenHost::Current().SwitchScreen(ScreenOf(row), parameters.Get(key::doTrans) && (hasData || handover.transition),
                                              passby, entry.way.empty() ? parameters.Get(key::BI) : entry.way);
} catch (...) {
    LogFailure(EnumName(entry.kind));
    return false;
}

Process ClientContext::ShowWhenIdle(Entry entry)
{
    co_await Until([] { return ScreenHost::Current().IsIdle(); });
    ShowOrLeave(entry);
}

void ClientContext::ShowOrLeave(const Entry& entry)
{
    if (!Show(entry) && entry.kind != ContextNodeType::Manor) SwitchOut();
}

void ClientContext::ShowArrived()
{
    m_worldIsComing = false;
    const Entry arrived = std::exchange(m_arriving, {});
    if (arrived.kind != ContextNodeType::None) ShowOrLeave(arrived);
}

void ClientContext::WorldBegins(GameMode gameMode)
{
    const NodeRow* waiting = FindNode(m_arriving.kind);
    if (gameMode != GAMEMODE_CAMPAIGN || !waiting || waiting->gameMode != gameMode) return;
    auto* const map = dynamic_cast<ICampaignMap*>(GameModes::ManagerOf(gameMode));
    if (map && map->IsRegionView())
        map->GoTo(map->RegionNo(), map->SelectedDifficulty(), m_arriving.parameters->Get(key::Instant));
}

std::string ClientContext::WorldLoaded(GameMode gameMode)
{
    if (gameMode != GameModes::Current() || !GameModes::Instance().HasWorld()) return {}; // the player has left that mode
    m_worldIsComing = false;
    const NodeRow* waiting = FindNode(m_arriving.kind);
    if (!waiting) return {};
    const Handover& handover = HandoverOf(*waiting);
    if (handover.instead && handover.instead()) {
        m_arriving = {};
        return {};
    }
    ShowArrived();
    return waiting->screen;
}

} // namespace kelmor
