#pragma once

#include "engine/Event.h"
#include "player/LevelRows.h"

#include <string>
#include <string_view>
#include <vector>

// Sheets about players: levels, titles, portraits, frames, time zones and languages.
namespace kelmor
{

struct TitleStaticInfo
{
    int title = 0;
    std::string name;
};
// A portrait frame, or a portrait that the player has to unlock.
struct ResPlayerDefaultFrameIcon
{
    int id = 0;
    std::string frameIcon, nameLocTag, descLocTag;
};
struct ResTimeZoneInfo
{
    std::string locTagName;
    int timeZoneOffset = 0;       // seconds from UTC
    int pvpRankingSettleTime = 0; // hour of the day
    std::string pvpRankingSettleTimeLocTag;
    int autoChessRankingSettleTime = 0;
    std::string autoChessRankingSettleTimeLocTag;
};
struct ResLanguage
{
    std::string key, text;
};

class Player;

struct PlayerTables
{
    static constexpr int kMostLevels = 50;
    static constexpr const char* DEFAULT_FRAME_ICON = "player_headframe_01";

    static void Load();

    static const LevelStaticInfo& GetLevelStaticInfo(int level); // zeros if the level doesn't exist
    static int ExpUpTo(int level);                               // total experience needed to reach the level
    static int FindApproachLevel(int exp);                       // the level for this total experience
    static const TitleStaticInfo* GetTitleStaticInfo(int title);

    static const ResPlayerDefaultFrameIcon* GetFrameIconDef(int id);
    static const ResPlayerDefaultFrameIcon* GetFrameIconDefByName(std::string_view icon);
    static const ResPlayerDefaultFrameIcon* GetIconDef(int id);
    // The portraits and frames that the local player can choose. Heroes, troops and skins add portraits through
    // OnPortraitsAsked.
    static std::vector<std::string> GetSelectIconList();
    static std::vector<std::string> GetSelectFrameIconList();
    static Event<Player&, std::vector<std::string>&> OnPortraitsAsked;

    static const std::vector<ResTimeZoneInfo>& GetTimeZoneList();
    static const std::vector<ResLanguage>& GetLanguages();
    // When the ranking closes in the local player's time zone; null if the sheet doesn't list that time zone.
    static const ResTimeZoneInfo* GetRankingSettleTime();

    static bool IsChinseSimplified();
    static bool IsChinseTraditional();
};

} // namespace kelmor
