#pragma once

#include <array>

// Names of bundles, manifests and sheets.
namespace kelmor::CommonDef
{

inline constexpr const char* ASSET_BUNDLE_EXTENTION = ".ab";
inline constexpr const char* ADD_PREFIX = "add_"; // for bundles in the additional manifest

inline constexpr const char* AB_CHAOS = "chaos";
inline constexpr const char* AB_EQUIPMENTS = "equipments";
inline constexpr const char* AB_FXS = "fxs";
inline constexpr const char* AB_SOUNDS = "sounds";
inline constexpr const char* AB_DESIGN = "design";
inline constexpr const char* AB_COMBAT = "combat";
inline constexpr const char* AB_ICONS = "icons";
inline constexpr const char* AB_MAPS = "maps";
inline constexpr const char* AB_POSTLOAD = "add_postload";
inline constexpr const char* AB_SCENES = "scenes";
inline constexpr const char* AB_SHADERS = "shaders";
inline constexpr const char* AB_LOCALS = "locals";
inline constexpr const char* AB_CHAR_SHARED = "char_shared";
inline constexpr const char* AB_FX_SHARED = "fx_shared";
inline constexpr int SOUND_HASH_GROUP_NUM = 10; // "sounds_0" to "sounds_9"

// Followed by the character's name in lower case.
inline constexpr const char* AB_PREFIX_CHARACTER = "char_";
inline constexpr const char* AB_PREFIX_ADD_CHARACTER = "add_char_";
inline constexpr std::array<const char*, 2> CHARACTER_PREFAB_PREFIXES{"RIG_", "PFB_"}; // for the templates of characters
inline constexpr const char* SCENE_ASSET_PREFIX = "scene_";

inline constexpr const char* PLATFORM_DIR = "android"; // folder on the asset servers

inline constexpr const char* ASSET_MANIFEST_CRC = "manifest_crc.txt";
inline constexpr const char* ADD_ASSET_MANIFEST_CRC = "add_manifest_crc.txt";
inline constexpr const char* AB_ASSET_MANIFEST = "manifest";
inline constexpr const char* AB_ADD_ASSET_MANIFEST = "add_manifest";
inline constexpr const char* ASSET_MANIFEST_NAME = "android_manifest"; // the asset inside the manifest's bundle
inline constexpr const char* ADD_ASSET_MANIFEST_NAME = "android_add_manifest";
inline constexpr const char* BUILDIN_ASSET_MANIFEST_NAME = "buildin_manifest"; // of the bundles that came with the game
inline constexpr const char* BUILDIN_ADD_ASSET_MANIFEST_NAME = "buildin_add_manifest";

inline constexpr const char* CFG_KEY_ASSET_FORMAT = "AssetFormat";

inline constexpr const char* ASSET_SHEET_MAIN = "Asset";
inline constexpr const char* ASSET_SHEET_SOUND = "AssetSound";
inline constexpr const char* ASSET_SHEET_ICON = "AssetIcon";
inline constexpr const char* ASSET_SHEET_FX = "AssetFX";
inline constexpr const char* ASSET_SHEET_SCENE = "AssetScene";

} // namespace kelmor::CommonDef
