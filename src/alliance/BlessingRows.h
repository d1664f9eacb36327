#pragma once

#include "config/SheetTable.h"
#include "proto/collection.pb.h"

// What client and server go by for the blessings of an alliance.
namespace kelmor
{

// A blessing at one of its levels; the sheet "AllianceBlessing".
struct ResAllianceBlessing
{
    std::string id; // its name and description are the texts BLESSING/ID and BLESSING/ID_DESC
    int level = 1;
    int needed = 0;           // gold for the next level; 0: the last level
    int cost = 0;             // essences, to begin it
    proto::GameThing thing{}; // victories give more of this during the blessing
    int percent = 0;          // so much more
};
inline void DescribeBlessing(Columns<ResAllianceBlessing>& column)
{
    column("Id", &ResAllianceBlessing::id).Key();
    column("Level", &ResAllianceBlessing::level).Key();
    column("Needed", &ResAllianceBlessing::needed);
    column("Cost", &ResAllianceBlessing::cost);
    column("Thing", &ResAllianceBlessing::thing);
    column("Percent", &ResAllianceBlessing::percent);
}

} // namespace kelmor
