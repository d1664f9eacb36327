#pragma once

#include "core/Nodes.h"

namespace kelmor
{

// The screen and the mode that a place opens.
struct NodeRow
{
    ContextNodeType kind;
    std::string screen;                              // empty: none, only the mode changes
    proto::GameMode gameMode = proto::GAMEMODE_NONE; // in which it is; none: wherever the player is
    bool waitsForWorld = false;                      // until the mode's manager reports that its world has been loaded
};
const NodeRow* FindNode(ContextNodeType kind);
std::string GetModeDefaultScreen(proto::GameMode gameMode); // empty: it has none of its own
const Handover& HandoverOf(const NodeRow& row);             // what its feature has added, if anything
std::string ScreenOf(const NodeRow& row);                   // its feature's, or the table's

// The data for a place's screen when the player enters it; empty for other screens.
Passby DataOfScreen(std::string_view screen);

} // namespace kelmor
