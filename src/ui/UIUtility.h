#pragma once

#include "core/Ask.h"
#include "engine/Color.h"
#include "engine/ui/UIPictures.h"

namespace kelmor::proto
{
enum AllianceType : std::int32_t;
enum ResourceType : std::int32_t;
enum UnitType : std::int32_t;
} // namespace kelmor::proto

namespace kelmor
{
// What wares cost, as sheets and the store name it.
enum class CurrencyType
{
    GoldCurrency,
    GemCurrency,
    PvpCurrency,
    TocCurrency,
    AllianceCurrency,
    AbilityCurrency,
    RealMoney,
    EventCurrency,
    SiegeCurrency,
    RelicCoinCurrency,
    AutoChessCurrency,
    AutoChessCoin
};
} // namespace kelmor

// What every screen needs to show texts, numbers and pictures.
namespace kelmor::UIUtility
{

// ---- texts, with markup: what players wrote shows as it stands. A missing or empty one shows as its key: "<MAIL/TITLE>".

std::string GetLocal(const Text& text);
bool HasLocal(std::string_view key);
void SetLocalOrHide(UILabel& label, const Text& text); // an empty one takes no room

std::string GetAllianceTypeStr(proto::AllianceType type);
std::string GetCountryStr(std::string_view country);
std::string GetUnitTypeLocKey(proto::UnitType type); // empty for those that have none

// At most so many 16-bit units, the dots among them or behind them. A character is never cut in half.
std::string LimitLength(std::string_view text, std::size_t length, bool ellipsisIncluded = true,
                        std::string_view ellipsis = "...");

// ---- numbers

enum class UIValueType
{
    Number,
    Percentage,
    Seconds
};

std::string NumFormat(int value);                              // "9,500", and from 10001 on as StatsFormat
std::string StatsFormat(double value, bool isAbility = false); // "12.3", "1.2K", "1.23M", without the sign
std::string ThousandStatsFormat(double value);                 // "1,234,567"
std::string FormatValueString(int value, UIValueType type);
std::string FormatValueString(float value, UIValueType type);
std::optional<double> ParseStats(std::string_view value); // "1.5K" back to 1500; nothing without a number

// ---- pictures by name: the atlas has them, else the game's own "resources/pictures", else an asset bundle. Until there is
// one an emblem stands in its place.

void FillAtlas();
bool SetImage(UIWidget& widget, const std::string& name, const std::string& defaultName = {}); // a sprite or a texture
// From its asset bundle. Until that has arrived a placeholder shows, and then the picture, unless another one has been asked
// for in the meantime. False if there is neither.
bool SetTexture(UITexture& widget, const std::string& path, const std::string& defaultPath = {});
TexturePtr GetUITexture(const std::string& path);
void SetIconGray(UITexture& icon, int gray);                                       // 0 as it is, 1 without colours, 2 dull
void ShrinkCache();                                                                // when memory runs low
void SetColorImage(UIWidget& widget, const std::string& name, const Color& color); // hidden without a name

std::string GetResourceTypeIcon(proto::ResourceType type);
std::string GetCurrencyIcon(CurrencyType type);
std::string GetUnitTypeIcon(proto::UnitType type, int quality = 0); // "icon_player_cavalry_03"
std::string GetCountryIcon(std::string_view country);
std::string GetChapterIconById(int id);
std::string GetRankTierIcon(int tierLevel);
std::string GetAutoChessRankTierIcon(int tier);

Color GetRuneColor(int color);

} // namespace kelmor::UIUtility
