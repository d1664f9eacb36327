#include "SheetChecks.h"

#include "config/GlobalConfig.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "proto/shared.pb.h"

#include <algorithm>
#include <set>
#include <string>

namespace kelmor
{
namespace
{

struct Column
{
    std::string_view sheet, heading;
    bool followsTab = false; // the ids are "Tab_Cell"
};
struct Reference
{
    Column cells;                             // each may contain several ids; the heading may go on, such as "Payload2"
    std::vector<Column> ids;                  // where they are defined
    bool mayBeThing = false;                  // also allows currencies, such as "Gold"
    std::vector<std::string_view> words = {}; // also allowed
    std::string_view prefix = {};             // which the ids have, but not the cells
};
const std::vector<Column> kGoods{{"ItemDef", "Identifier"}, {"HeroDef", "Identifier"}, {"TroopUpgradeDef", "Name"}};
const std::vector<Column> kDrops{{"ItemDef", "Identifier"},
                                 {"HeroDef", "Identifier"},
                                 {"TroopUpgradeDef", "Name"},
                                 {"RuneGen", "Template Id"},
                                 {"LootInfo", "Table"}};
const std::vector<Column> kEncounters{{"Encounters", "Encounter ID", true}};
const std::vector<Reference> kReferences{
    {{"HeroDef", "GameAbility"}, {{"Abilities", "Name"}}},
    {{"HeroDef", "DefaultAbility"}, {{"Abilities", "Name"}}},
    {{"HeroDef", "Soldier Ability"}, {{"Abilities", "Name"}}},
    {{"HeroDef", "HeroStats"}, {{"HeroStatsDef", "Identifier"}}},
    {{"HeroDef", "ColorPromotion"}, {{"HeroColorDef", "Index"}}},
    {{"HeroDef", "Commander Prefab"}, {{"Character", "RIG Name"}}},
    {{"Abilities", "FXPack"}, {{"AbilityFXPacks", "Name"}}},
    {{"Abilities", "Payload"}, {{"AbilityPayloads", "Name"}}},
    {{"AbilityPayloads", "FX Pack"}, {{"AbilityPayloadFXPacks", "Name"}}},
    {{"AbilityPayloads", "Behavior"}, {{"AbilityBehaviors", "Name"}}},
    {{"AbilityBehaviors", "Proc Payload"}, {{"AbilityPayloads", "Name"}}},
    {{"AbilityGrowth", "Connect To Object"}, {{"AbilityBehaviors", "Name"}, {"AbilityPayloads", "Name"}}},
    {{"AbilityStatMods", "Connect To Object"}, {{"AbilityBehaviors", "Name"}, {"AbilityPayloads", "Name"}}},
    {{"Encounters", "Unit ID"}, {{"HeroDef", "Identifier"}}},
    {{"CampaignInfo", "Pre Campaigns"}, {{"CampaignInfo", "Name"}}},
    {{"CampaignInfo", "Base Loot Table"}, {{"LootInfo", "Table"}}},
    {{"CampaignInfo", "Add Loot Table"}, {{"LootInfo", "Table"}}},
    {{"CampaignInfo", "First Conquering Loot"}, {{"LootInfo", "Table"}}},
    {{"CampaignInfo", "Full Star Loot"}, {{"LootInfo", "Table"}}},
    {{"CampaignInfo", "Name"}, kEncounters},
    {{"WorldBossCampaign", "Name"}, kEncounters, false, {}, "WorldBoss_"},
    {{"TenHeroBossCampaign", "Name"}, kEncounters, false, {}, "TenHero_"},
    {{"AllianceMiniCampaign", "Name"}, kEncounters, false, {}, "AllianceMini_"},
    {{"LootInfo", "Drop"}, kDrops, true},
    {{"StoreGoods", "Store"}, {{"StoreInfo", "Name"}}},
    {{"StoreGoods", "Thing"}, kGoods, true, {"Piece", "LaterPiece"}},
};

constexpr std::string_view kModes = "special"; // the tab of places on the campaign's map that aren't battles

struct Sheet
{
    std::string name, path;
    std::vector<std::string> headings;
    struct Row
    {
        int line;
        std::vector<std::string> cells;
    };
    std::vector<Row> rows;
    bool isWhole = true;
};

Sheet ReadSheet(const std::filesystem::path& file)
{
    const std::string stem = file.stem().string(); // files with changes and variants count as the sheet itself
    Sheet sheet{.name = stem.substr(0, stem.find_first_of("._~")), .path = file.string(), .headings = {}, .rows = {}};
    int number = 0;
    for (const std::string& line : SplitLines(ReadFile(file).value_or(""))) {
        ++number;
        if (line.find_first_not_of(',') == line.npos) continue;
        std::vector<std::string> cells = Split(line, ',');
        const bool isFirst = sheet.headings.empty();
        if (isFirst) sheet.headings = cells;
        if (sheet.headings.size() == 1 || line.find('"') != line.npos) {
            LogWarning("{}:{}: save it with commas between the cells, and without quotes", sheet.path, number);
            sheet.isWhole = false;
            break; // the other lines are most likely the same
        }
        if (cells.size() != sheet.headings.size())
            LogWarning("{}:{}: {} cells for {} headings", sheet.path, number, cells.size(), sheet.headings.size());
        cells.resize(sheet.headings.size());
        if (!isFirst) sheet.rows.push_back({number, std::move(cells)});
    }
    return sheet;
}

// Returns nothing if a file can't be read completely, because the ids may be in the rest.
std::set<std::string, std::less<>> FindIds(const std::vector<Sheet>& sheets, const std::vector<Column>& columns)
{
    std::set<std::string, std::less<>> ids;
    for (const Column& column : columns)
        for (const Sheet& sheet : sheets) {
            if (sheet.name != column.sheet) continue;
            if (!sheet.isWhole) return {};
            const auto place = std::ranges::find(sheet.headings, column.heading) - sheet.headings.begin();
            if (place == std::ssize(sheet.headings)) continue;
            for (const Sheet::Row& row : sheet.rows)
                ids.insert((column.followsTab ? row.cells.front() + "_" : "") + row.cells[static_cast<std::size_t>(place)]);
        }
    return ids;
}

void Check(const std::vector<Sheet>& sheets, const Reference& reference)
{
    const auto ids = FindIds(sheets, reference.ids);
    if (ids.empty()) return;
    const auto isKnown = [&](const std::string& id) {
        return id.empty() || id.starts_with('<') || ids.contains(std::string(reference.prefix) + id) ||
               std::ranges::count(reference.words, id) > 0 ||
               (reference.mayBeThing && GlobalConfig::ParseContainEnum<proto::GameThing>(id) != proto::GameNone);
    };
    for (const Sheet& sheet : sheets)
        for (std::size_t i = 0; sheet.name == reference.cells.sheet && i < sheet.headings.size(); ++i) {
            if (!sheet.headings[i].starts_with(reference.cells.heading)) continue;
            for (const Sheet::Row& row : sheet.rows)
                for (const std::string& id : Split(row.cells[i], ';'))
                    if (row.cells.front() != kModes && !isKnown(id))
                        LogWarning("{}:{}: {}: the sheet {} has no '{}'", sheet.path, row.line, sheet.headings[i],
                                   reference.ids.front().sheet, std::string(reference.prefix) + id);
        }
}

// Rewards and packages name a thing in two cells: "GameItem", and behind it the item's id.
void CheckRewards(const std::vector<Sheet>& sheets)
{
    const auto ids = FindIds(sheets, kGoods);
    if (ids.empty()) return;
    for (const Sheet& sheet : sheets)
        for (std::size_t i = 1; i < sheet.headings.size(); ++i) {
            if (ToLower(sheet.headings[i]).find("id") == std::string::npos) continue;
            for (const Sheet::Row& row : sheet.rows)
                if (row.cells[i - 1] == "GameItem" && !ids.contains(row.cells[i]))
                    LogWarning("{}:{}: {}: the sheet ItemDef has no '{}'", sheet.path, row.line, sheet.headings[i],
                               row.cells[i]);
        }
}

void CheckEffects(const Sheet& sheet, const std::filesystem::path& effects)
{
    for (const Sheet::Row& row : sheet.rows)
        for (const std::string& cell : row.cells)
            if (cell.starts_with("fx_") && !std::filesystem::exists(effects / (cell + ".template")))
                LogWarning("{}:{}: there is no effect '{}'", sheet.path, row.line, cell);
}

} // namespace

void CheckSheets(const std::vector<std::filesystem::path>& files, const std::filesystem::path& effects)
{
    std::vector<Sheet> sheets;
    for (const std::filesystem::path& file : files) sheets.push_back(ReadSheet(file));
    for (const Reference& reference : kReferences) Check(sheets, reference);
    CheckRewards(sheets);
    for (const Sheet& sheet : sheets)
        if (sheet.name.ends_with("FXPacks")) CheckEffects(sheet, effects); // other sheets name sounds in the same way
}

} // namespace kelmor
