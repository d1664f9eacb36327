#pragma once

#include "config/Series.h"
#include "config/SheetColumns.h"
#include "engine/Text.h"
#include "proto/event.pb.h"

#include <algorithm>
#include <array>
#include <optional>

// The sheets of the campaign's nodes and chapters. CampaignNodes.h defines how they unlock each other.
namespace kelmor
{

inline constexpr std::array kPlayedDifficulties{proto::CampaignDifficultyNormal, proto::CampaignDifficultyElite,
                                                proto::CampaignDifficultyHell};

inline constexpr int kMostSweeps = 100; // at once

// One node in one difficulty; the sheet "CampaignInfo" has a row for all three. Titles and descriptions are keys.
struct ResCampaignInfo
{
    std::string uniqueName; // "C2_E2_Normal"
    bool isEnable = false;
    std::string name, numstr;
    std::vector<std::string> preCampaigns;                                   // by name
    std::vector<std::string> preCampaignsId;                                 // by unique name, with what the links add
    proto::CampaignDifficulty difficulty = proto::CampaignDifficultyUnknown; // unknown: a special node, which has just one
    int chapter = 0;
    std::string baseLootTable, lootTable;
    int baseLootRolls = 0;
    std::vector<int> foodCost; // of today's first play, second, …
    std::string DisplayName, Description;
    bool isFinal = false;      // the last of its chapter
    bool isUpperStart = false; // opens when all before it are finished, not just one
    bool rechallenge = false;
    std::array<std::string, 3> statueHeroId; // by difficulty
    std::array<std::optional<std::string>, 3> statueHeroAwakening;
    std::string baseActiveMat, baseUnableMat;
    bool isBossNode = false;
    std::string firstConqueringLoot, fullStarLoot; // tables of "LootInfo"
    float bossDelay = 0;
    bool isNormalChapterEnd = false;
    int temp = 0; // temporary key for sorting
    std::string category;

    bool InChapterEnd() const { return difficulty == proto::CampaignDifficultyUnknown || isNormalChapterEnd; }
    int GetFoodCost(int playCount) const { return ValueAfter(foodCost, playCount); }
};

// "Normal"; "Unknown" for special nodes.
inline std::string DifficultyWord(proto::CampaignDifficulty difficulty)
{
    return EnumName(difficulty).substr(std::string_view("CampaignDifficulty").size());
}
inline std::string UniqueNodeName(std::string_view name, proto::CampaignDifficulty difficulty)
{
    return std::string(name) + "_" + DifficultyWord(difficulty);
}

template <proto::CampaignDifficulty difficulty>
void DescribeNode(Columns<ResCampaignInfo>& column)
{
    using Row = ResCampaignInfo;
    column.Category(&Row::category);
    const bool isSpecial = EqualsIgnoringCase(column->category, "special");
    if (isSpecial && difficulty != proto::CampaignDifficultyNormal) return column.LeaveOut(); // has come with the first
    column->difficulty = isSpecial ? proto::CampaignDifficultyUnknown : difficulty;

    column("Name", &Row::name).Needed();
    column->uniqueName = UniqueNodeName(column->name, column->difficulty);
    column.Key(column->uniqueName);
    column->isEnable = ToLower(column.Get<std::string>("Enable", "No")).find('y') != std::string::npos;
    column("NumStr", &Row::numstr);
    column("Pre Campaigns", &Row::preCampaigns, ';');
    for (const std::string& before : column->preCampaigns)
        if (!before.empty()) column->preCampaignsId.push_back(UniqueNodeName(before, difficulty));
    column("Chapter", &Row::chapter);
    column("LocTagName", &Row::DisplayName);
    column("LocTagDesc", &Row::Description);
    for (std::size_t i = 0; i < 3; ++i) {
        const char* suffix = std::array{"", " Elite", " Hell"}[i];
        column->statueHeroId[i] = column.Get<std::string>(std::string("Statue Hero Id") + suffix);
        const auto awakening = column.Get<std::string>(std::string("Statue Hero Awakening") + suffix);
        if (!awakening.empty()) column->statueHeroAwakening[i] = awakening;
    }
    column("Base Material Active", &Row::baseActiveMat);
    column("Base Material Unable", &Row::baseUnableMat);
    column("Is Final", &Row::isFinal);
    column("Is Boss Node", &Row::isBossNode);
    column("BossDelay", &Row::bossDelay);
    if (isSpecial) return;

    const std::string word = DifficultyWord(difficulty), here = "(" + word + ")";
    column("Base Loot Table", &Row::baseLootTable);
    column(word + " Loot Rolls", &Row::baseLootRolls);
    if (difficulty != proto::CampaignDifficultyNormal) column("Add Loot Table" + here, &Row::lootTable);
    column("Food Cost" + here, &Row::foodCost, ';');
    column("Rechallenge" + here, &Row::rechallenge);
    column("First Conquering Loot" + here, &Row::firstConqueringLoot);
    column("Full Star Loot" + here, &Row::fullStarLoot);
}

struct ResChapterInfo
{
    int chapter = 1;
    std::string name; // a key
    int minLv = 1;
    std::string icon, numStr;
    int resetCost = 0, minResetCost = 0, maxResetCost = 0, entryFee = 0;
    std::string music;
    bool specialCampaign = false;
};

inline void DescribeChapter(Columns<ResChapterInfo>& column)
{
    column("Chapter", &ResChapterInfo::chapter).Key();
    column("LocTagName", &ResChapterInfo::name);
    column("Min Player Lv", &ResChapterInfo::minLv);
    column("Icon", &ResChapterInfo::icon);
    column("NumStr", &ResChapterInfo::numStr);
    column("Reset Cost", &ResChapterInfo::resetCost);
    column("Min Reset Cost", &ResChapterInfo::minResetCost);
    column("Max Reset Cost", &ResChapterInfo::maxResetCost);
    column("Entry Fee", &ResChapterInfo::entryFee);
    column("Map Music", &ResChapterInfo::music);
    column("Special Campaign", &ResChapterInfo::specialCampaign);
}

} // namespace kelmor
