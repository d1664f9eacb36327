#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

namespace kelmor::KUtility
{

inline constexpr int VERSION_PARTS = 3;

// Reads "1.2-3": up to three numbers separated by ".", "_" or "-". Missing numbers are 0, and further ones are ignored.
std::optional<std::array<int, VERSION_PARTS>> ParseVersion(std::string_view version);
// 1 if `version1` is newer, -1 if it is older, otherwise 0. Throws std::invalid_argument if one isn't a version.
int CompareVersion(std::string_view version1, std::string_view version2);

// Whether an app of the phone's store is installed, at least in this version. On a PC there is no store to ask.
constexpr bool CheckGooglePlayGamesVersion(int versionCode) { return versionCode < 1; }
constexpr bool CheckGooglePlayServiceVersion(int versionCode) { return versionCode < 1; }

// Finds the bundle of a character model. "RIG_hc001_a" is in the bundle "char_hc001" if it ships with the app, otherwise in
// "add_char_…", which is downloaded later. Empty if the name isn't a character's.
bool IsBuiltinCharacter(std::string_view pureName);
std::optional<std::string> GetCharacterAssetBundleName(std::string_view modelName);

} // namespace kelmor::KUtility
