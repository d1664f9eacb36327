#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

namespace kelmor::KUtility
{

inline constexpr int VERSION_PARTS = 3;

// "1.2-3": three numbers between ".", "_" and "-"; missing ones are 0, further ones don't count.
std::optional<std::array<int, VERSION_PARTS>> ParseVersion(std::string_view version);
// 1 if the first one is newer, -1 if it is older, else 0. Throws std::invalid_argument for what is no version.
int CompareVersion(std::string_view version1, std::string_view version2);

// Whether an app of the phone's store is installed, at least in this version. Here there is no store to ask.
constexpr bool CheckGooglePlayGamesVersion(int versionCode) { return versionCode < 1; }
constexpr bool CheckGooglePlayServiceVersion(int versionCode) { return versionCode < 1; }

// Names of character models: a rig "RIG_hc001_a" lies in the bundle "char_hc001" if it comes with the app, else in one
// of those that are fetched later, "add_char_…". Nothing for what is no character.
bool IsBuiltinCharacter(std::string_view pureName);
std::optional<std::string> GetCharacterAssetBundleName(std::string_view modelName);

} // namespace kelmor::KUtility
