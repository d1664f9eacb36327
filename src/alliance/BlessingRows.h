#pragma once

#include "config/SheetTable.h"
#include "proto/collection.pb.h"

// The sheet of an alliance's blessings, which client and server share.
namespace kelmor
{

// The sheet "AllianceBlessing": one row for each level of a blessing.
struct ResAllianceBlessing
{
    std::string id; // its name and description are the texts BLESSING/ID and BLESSING/ID_DESC
    int level = 1;
    int needed = 0;           // gold for the next level; 0: the last level
    int cost = 0;             // essences for each use
    proto::GameThing thing{}; // victories give more of this during the blessing
    int percent = 0;          // the increase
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
