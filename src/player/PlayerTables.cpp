#include "config/SheetTable.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "player/PlayerMgr.h"

#include <algorithm>
#include <array>

namespace kelmor
{

namespace
{
struct ResPlayerDefaultIcon
{
    std::string icon;
};

void DescribeIcon(Columns<ResPlayerDefaultFrameIcon>& column)
{
    column("ID", &ResPlayerDefaultFrameIcon::id).Key();
    column("IconName", &ResPlayerDefaultFrameIcon::frameIcon);
    column("NameLocTag", &ResPlayerDefaultFrameIcon::nameLocTag);
    column("DescLocTag", &ResPlayerDefaultFrameIcon::descLocTag);
}

SheetTable<LevelStaticInfo> s_levels{"LevelInfo", &DescribeLevel, {.from = 1, .to = PlayerTables::kMostLevels}};
SheetTable<TitleStaticInfo> s_titles{"TitleInfo",
                                     [](Columns<TitleStaticInfo>& column) {
                                         column("Title", &TitleStaticInfo::title).Key();
                                         column("Name", &TitleStaticInfo::name);
                                     },
                                     {.from = 0, .to = 10}};
SheetTable<ResPlayerDefaultIcon> s_defaultIcons{
    "PlayerDefaultIcon", [](Columns<ResPlayerDefaultIcon>& column) { column("Icon", &ResPlayerDefaultIcon::icon); }};
SheetTable<ResPlayerDefaultFrameIcon> s_frames{"PlayerFrameIcon", &DescribeIcon, {.repeated = Repeated::First}};
SheetTable<ResPlayerDefaultFrameIcon> s_icons{"PlayerPortrait", &DescribeIcon, {.repeated = Repeated::First}};
SheetTable<ResTimeZoneInfo> s_timeZones{"TimeZoneInfo", [](Columns<ResTimeZoneInfo>& column) {
                                            column("TimeZoneOffset", &ResTimeZoneInfo::timeZoneOffset);
                                            column("LocTagName", &ResTimeZoneInfo::locTagName);
                                            column("PVPRankingSettleTime", &ResTimeZoneInfo::pvpRankingSettleTime);
                                            column("PVPRankingSettleTimeLocTag", &ResTimeZoneInfo::pvpRankingSettleTimeLocTag);
                                            column("AutoChessRankingSettleTime", &ResTimeZoneInfo::autoChessRankingSettleTime);
                                            column("AutoChessRankingSettleTimeLocTag",
                                                   &ResTimeZoneInfo::autoChessRankingSettleTimeLocTag);
                                        }};
SheetTable<ResLanguage> s_languages{"LanguageInfo",
                                    [](Columns<ResLanguage>& column) {
                                        column("LanguageKey", &ResLanguage::key).Key();
                                        column("LanguageLoc", &ResLanguage::text);
                                    },
                                    {.repeated = Repeated::First}};

// Used several times each frame, so it is stored as an array, with precomputed totals.
struct Levels
{
    std::array<LevelStaticInfo, PlayerTables::kMostLevels> rows;
    std::array<int, PlayerTables::kMostLevels> expUpTo{}; // for levels 1, 2, …

    Levels()
    {
        for (const LevelStaticInfo& row : s_levels) rows[std::size_t(row.level - 1)] = row;
        for (std::size_t i = 1; i < rows.size(); ++i) {
            const std::int64_t sum = std::int64_t(expUpTo[i - 1]) + rows[i - 1].exp;
            expUpTo[i] = static_cast<int>(std::min<std::int64_t>(sum, std::numeric_limits<int>::max()));
        }
    }
};
Session<Levels> s_known;
} // namespace

Event<Player&, std::vector<std::string>&> PlayerTables::OnPortraitsAsked;

void PlayerTables::Load()
{
    s_titles.Load();
    s_levels.Load();
    *s_known = Levels();
    s_defaultIcons.Load();
    s_timeZones.Load();
    s_frames.Load();
    s_languages.Load();
    s_icons.Load();
}

const LevelStaticInfo& PlayerTables::GetLevelStaticInfo(int level)
{
    static const LevelStaticInfo none;
    return level >= 1 && level <= kMostLevels ? s_known->rows[std::size_t(level - 1)] : none;
}

int PlayerTables::ExpUpTo(int level) { return s_known->expUpTo[std::size_t(std::clamp(level, 1, kMostLevels) - 1)]; }

int PlayerTables::FindApproachLevel(int exp)
{
    int level = 1;
    while (level < kMostLevels && exp >= ExpUpTo(level + 1)) ++level;
    return level;
}

const TitleStaticInfo* PlayerTables::GetTitleStaticInfo(int title) { return s_titles.Find(title); }

const ResPlayerDefaultFrameIcon* PlayerTables::GetFrameIconDef(int id) { return s_frames.Find(id); }
const ResPlayerDefaultFrameIcon* PlayerTables::GetIconDef(int id) { return s_icons.Find(id); }
const ResPlayerDefaultFrameIcon* PlayerTables::GetFrameIconDefByName(std::string_view icon)
{
    return icon.empty() ? nullptr : FindIn(s_frames.Rows(), icon, &ResPlayerDefaultFrameIcon::frameIcon);
}

std::vector<std::string> PlayerTables::GetSelectIconList()
{
    std::vector<std::string> icons;
    for (const ResPlayerDefaultIcon& row : s_defaultIcons) icons.push_back(row.icon);
    OnPortraitsAsked(Me(), icons);
    for (const ResPlayerDefaultFrameIcon& row : s_icons)
        if (Me().HasPortrait(row.id) && !Contains(icons, row.frameIcon)) icons.push_back(row.frameIcon);
    return icons;
}

std::vector<std::string> PlayerTables::GetSelectFrameIconList()
{
    std::vector<std::string> icons;
    for (const ResPlayerDefaultFrameIcon& row : s_frames)
        if (row.id == 0 || Me().HasFrame(row.id)) icons.push_back(row.frameIcon);
    return icons;
}

const std::vector<ResTimeZoneInfo>& PlayerTables::GetTimeZoneList() { return s_timeZones.Rows(); }
const std::vector<ResLanguage>& PlayerTables::GetLanguages() { return s_languages.Rows(); }

const ResTimeZoneInfo* PlayerTables::GetRankingSettleTime()
{
    const auto& rows = s_timeZones.Rows();
    return FindIn(rows, std::int64_t(Me().initialTimeZone) * 3600, &ResTimeZoneInfo::timeZoneOffset);
}

bool PlayerTables::IsChinseSimplified()
{
    return Localisation::Language() == "ChineseSimplified" || Localisation::Language() == "Chinese (Simplified)";
}
bool PlayerTables::IsChinseTraditional()
{
    return Localisation::Language() == "ChineseTraditional" || Localisation::Language() == "Chinese (Traditional)";
}

} // namespace kelmor
