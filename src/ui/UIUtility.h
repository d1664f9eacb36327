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

// Helpers for texts, numbers and pictures on screens.
namespace kelmor::UIUtility
{

// ---- texts with markup; texts from players are shown unchanged. For a missing or empty text, the key is shown: "<MAIL/TITLE>"

std::string GetLocal(const Text& text);
bool HasLocal(std::string_view key);
void SetLocalOrHide(UILabel& label, const Text& text); // hides the label if the text is empty

std::string GetAllianceTypeStr(proto::AllianceType type);
std::string GetCountryStr(std::string_view country);
std::string GetUnitTypeLocKey(proto::UnitType type); // empty if there is none

// Shortens a text to `length` 16-bit units, including or plus the ellipsis. Never splits a character.
std::string LimitLength(std::string_view text, std::size_t length, bool ellipsisIncluded = true,
                        std::string_view ellipsis = "...");

// ---- numbers

enum class UIValueType
{
    Number,
    Percentage,
    Seconds
};

std::string NumFormat(int value);                              // "9,500"; from 10001 on like StatsFormat
std::string StatsFormat(double value, bool isAbility = false); // "12.3", "1.2K", "1.23M", without the sign
std::string ThousandStatsFormat(double value);                 // "1,234,567"
std::string FormatValueString(int value, UIValueType type);
std::string FormatValueString(float value, UIValueType type);
std::optional<double> ParseStats(std::string_view value); // "1.5K" gives 1500; empty if there is no number

// ---- pictures by name: from the atlas, otherwise from "resources/pictures", otherwise from an asset bundle. If there is none,
// an emblem is shown

void FillAtlas();
bool SetImage(UIWidget& widget, const std::string& name, const std::string& defaultName = {}); // a sprite or a texture
// Shows a picture from its asset bundle. Until the bundle has been loaded, a placeholder is shown. A later call replaces an
// earlier one. False if there is neither picture nor placeholder.
bool SetTexture(UITexture& widget, const std::string& path, const std::string& defaultPath = {});
TexturePtr GetUITexture(const std::string& path);
void SetIconGray(UITexture& icon, int gray);                                       // 0: normal, 1: without colours, 2: pale
void ShrinkCache();                                                                // call when memory runs low
void SetColorImage(UIWidget& widget, const std::string& name, const Color& color); // hidden without a name

std::string GetResourceTypeIcon(proto::ResourceType type);
std::string GetUnitTypeIcon(proto::UnitType type, int quality = 0); // "icon_player_cavalry_03"
std::string GetCountryIcon(std::string_view country);
std::string GetChapterIconById(int id);
std::string GetRankTierIcon(int tierLevel);
std::string GetAutoChessRankTierIcon(int tier);

Color GetRuneColor(int color);

} // namespace kelmor::UIUtility
