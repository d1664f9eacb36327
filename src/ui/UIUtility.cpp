#include "ui/UIUtility.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/TextFormat.h"
#include "engine/draw/Markup.h"
#include "proto/alliance.pb.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"

#include <array>
#include <cmath>

namespace kelmor::UIUtility
{
namespace
{
constexpr int kFirstShort = 10001;
constexpr double kYi = 1e8, kWan = 1e4;

const Setting<bool> kChineseNumbers{"UseChineseNumberFormat", true};
const Setting<std::string> kStarIcon{"StarCurrencyIcon", "icon_star_big"};

// Constant during a session, because a change of the language restarts the client.
struct NumberWords
{
    bool isChinese = false;
    std::string yi, wan;
    NumberWords()
    {
        const std::string* code = Localisation::Find("CROWDIN_CODE");
        if (!code || !ToLower(*code).starts_with("zh")) return;
        isChinese = kChineseNumbers;
        const std::string script = ToLower(*code);
        const bool isTraditional = script.ends_with("tw") || script.ends_with("hk") || script.ends_with("hant");
        yi = isTraditional ? "億" : "亿";
        wan = isTraditional ? "萬" : "万";
    }
};
Session<NumberWords> s_words;

// Removes zeros at the end: "1.50" becomes "1.5", "2.00" becomes "2".
std::string Trimmed(double value, int decimals)
{
    std::string text = fmt::format("{:.{}f}", value, decimals);
    if (text.find('.') == std::string::npos) return text;
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}
} // namespace

// ---- texts

std::string GetLocal(const Text& text) { return text.Shown(); }

bool HasLocal(std::string_view key)
{
    const std::string* text = Localisation::Find(key);
    return text && !text->empty();
}

void SetLocalOrHide(UILabel& label, const Text& text)
{
    label.GetObject().SetActive(!text.IsEmpty());
    label.SetText(text);
}

std::string GetAllianceTypeStr(proto::AllianceType type)
{
    return GetLocal(fmt::format("ALLIANCE/{}_STR", ToUpper(EnumName(type))));
}
std::string GetCountryStr(std::string_view country) { return GetLocal(fmt::format("ALLIANCE/{}_NAME", ToUpper(country))); }

std::string GetUnitTypeLocKey(proto::UnitType type)
{
    switch (type) {
    case proto::INFANTRY:
    case proto::CAVALRY:
        return EnumName(type);
    case proto::ARCHER:
        return "RANGED";
    default:
        return {};
    }
}

std::string LimitLength(std::string_view text, std::size_t length, bool ellipsisIncluded, std::string_view ellipsis)
{
    const std::size_t dots = Length16(ellipsis);
    if (dots >= length || Length16(text) <= length) return std::string(text);
    return std::string(First16(text, ellipsisIncluded ? length - dots : length)).append(ellipsis);
}

// ---- numbers

std::string StatsFormat(double value, bool isAbility)
{
    const double size = std::abs(value), whole = std::floor(size);
    if (size < 10) return Trimmed(size, 2);
    if (size < 100) return Trimmed(size, 1);
    if (size < 1000) return Trimmed(whole, 0);
    if (s_words->isChinese) {
        if (whole >= kYi) return Trimmed(whole / kYi, 2) + s_words->yi;
        return whole >= kWan ? Trimmed(whole / kWan, 2) + s_words->wan : Trimmed(whole, 0);
    }
    if (whole >= 1e6) return Trimmed(whole / 1e6, isAbility ? 3 : 2) + "M";
    return Trimmed(whole / 1e3, isAbility ? 2 : 1) + "K";
}

std::string NumFormat(int value) { return value >= kFirstShort ? StatsFormat(value) : Format("{0:N0}", value); }
std::string ThousandStatsFormat(double value) { return Format("{0:N0}", std::trunc(value)); }

std::string FormatValueString(int value, UIValueType type)
{
    return fmt::format("{}{}", value, type == UIValueType::Percentage ? "%" : "");
}
std::string FormatValueString(float value, UIValueType type)
{
    return Format("{0:0.0}", value) + (type == UIValueType::Percentage ? "%" : "");
}

std::optional<double> ParseStats(std::string_view value)
{
    std::string digits;
    for (const char letter : value)
        if ((letter >= '0' && letter <= '9') || letter == '.') digits += letter;
    const std::optional<double> number = Parse<double>(digits);
    if (!number) return {};
    static constexpr std::array<std::pair<std::string_view, double>, 6> kUnits{
        {{"亿", kYi}, {"億", kYi}, {"万", kWan}, {"萬", kWan}, {"M", 1e6}, {"K", 1e3}}};
    for (const auto& [unit, factor] : kUnits)
        if (value.find(unit) != std::string_view::npos) return *number * factor;
    return number;
}

// ---- pictures

bool SetImage(UIWidget& widget, const std::string& name, const std::string& defaultName)
{
    if (auto* sprite = dynamic_cast<UISprite*>(&widget)) {
        if (Atlas::Default()->Has(name)) return sprite->SetName(name);
        if (!defaultName.empty()) sprite->SetName(defaultName);
        if (!name.empty()) Log("{}: there is no picture '{}'", widget.Who(), name);
        return false;
    }
    if (auto* texture = dynamic_cast<UITexture*>(&widget)) return SetTexture(*texture, name, defaultName);
    LogWarning("{}: can't show the picture '{}'", widget.Who(), name);
    return false;
}

void SetColorImage(UIWidget& widget, const std::string& name, const Color& color)
{
    widget.GetObject().SetActive(!name.empty());
    if (!name.empty() && SetImage(widget, name)) widget.SetTint(color);
}

std::string GetResourceTypeIcon(proto::ResourceType type)
{
    if (type == proto::ResStarCurrency) return kStarIcon;
    return type == proto::ResNone ? "" : "icon_" + ToLower(EnumName(type));
}

std::string GetUnitTypeIcon(proto::UnitType type, int quality)
{
    return fmt::format("icon_player_{}_{:02}", ToLower(EnumName(type)), quality);
}
std::string GetCountryIcon(std::string_view country) { return "icon_flag_" + ToLower(country); }
std::string GetChapterIconById(int id) { return fmt::format("icon_region_ch{}", id); }
std::string GetRankTierIcon(int tierLevel) { return fmt::format("icon_league_{:02}", tierLevel); }

std::string GetAutoChessRankTierIcon(int tier)
{
    static constexpr std::array kLeagues{"none", "iron", "bronze", "silver", "gold", "platinum", "diamond"};
    const bool isKnown = tier > 0 && static_cast<std::size_t>(tier) < kLeagues.size();
    return fmt::format("icon_acleague_{}", kLeagues[isKnown ? static_cast<std::size_t>(tier) : 0]);
}

Color GetRuneColor(int color)
{
    switch (color) {
    case 2:
        return {0, 1, 0, 1};
    case 3:
        return {0, 0.8f, 1, 1};
    case 4:
        return {1, 0, 1, 1};
    case 5:
        return {1, 0.922f, 0.016f, 1};
    default:
        return kWhite;
    }
}

} // namespace kelmor::UIUtility
