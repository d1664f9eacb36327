#include "core/ConfigLayers.h"

#include "config/Compression.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/GameCore.h"
#include "engine/Base64.h"
#include "engine/Device.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"

#include <algorithm>

namespace kelmor::ConfigLayers
{
namespace
{
constexpr const char* BuiltinConfigName = "builtin_config";
constexpr const char* BUILTIN_CFG_TAG = "builtin";
constexpr const char* UpdatableConfigName = "config";
constexpr const char* UPDATABLE_CFG_TAG = "update";
constexpr const char* SAVED_CONFIG_KEY = "Config";
constexpr const char* SAVED_CFG_TAG = "saved";

const Setting<float> kForcedSaveInterval{"ForcedSaveInterval", 60};

std::string s_given;
UpdateText s_updateText;

struct State
{
    std::string savedConfigContent;
    double nextSaveTime = 0;
};
Session<State> s;

// False if it can't be read. `kind` is for the log.
bool LoadText(std::string_view kind, const char* name, const std::string* text, const char* tag)
{
    if (!text) return LogWarning("Failed to find {} config({}).", kind, name), false;
    const bool isDebug = Device::Facts().debugBuild;
    if (isDebug) Log("Begin loading({}).", name);
    const bool isLoaded = Configuration().Load(*text, tag);
    if (!isLoaded) LogWarning("Failed to load {} config({}).", kind, name);
    if (isDebug) Log("Done loading({}).", name);
    return isLoaded;
}

void LoadBuiltinConfig()
{
    const AssetPtr text = LoadResource(BuiltinConfigName);
    LoadText("builtin", BuiltinConfigName, text ? &text->bytes : nullptr, BUILTIN_CFG_TAG);
    // One by one, because several files can contain the same key. The last one counts.
    for (const std::string& line : PropertyFile::ReadLines(s_given)) Configuration().Load(line, BUILTIN_CFG_TAG);
}

void LoadSavedConfig()
{
    const std::string kept = Preferences::GetText(SAVED_CONFIG_KEY);
    if (kept.empty()) return Log("Saved configurations not found, key={}", SAVED_CONFIG_KEY);
    Log("Saved configurations loaded, key={}, length={}", SAVED_CONFIG_KEY, kept.size());

    const auto record = FromBase64(kept);
    const auto content = record ? KCompress::DecompressString(*record) : std::nullopt;
    if (!content || content->empty()) {
        LogWarning("Saved configurations is invalid, key={}", SAVED_CONFIG_KEY);
        return GameCore::ReportError(content ? "Failed to parse saved config data." : "Invalid saved config data.");
    }
    if (!Configuration().Load(*content, SAVED_CFG_TAG))
        LogWarning("Failed to load saved configurations, key={}.", SAVED_CONFIG_KEY);
    s->savedConfigContent = *content;
}

bool LoadUpdatableConfig()
{
    if (!s_updateText) return true; // there are no bundles
    return LoadText("updatable", UpdatableConfigName, s_updateText().get(), UPDATABLE_CFG_TAG);
}

void SaveSavedConfig()
{
    const std::string text = PropertyFile::SaveString(Configuration().GetEntries({BUILTIN_CFG_TAG, SAVED_CFG_TAG}));
    if (text.empty()) {
        Preferences::Delete(SAVED_CONFIG_KEY);
        Preferences::Save();
        s->savedConfigContent.clear();
        return Log("Saved configurations cleared, key={}", SAVED_CONFIG_KEY);
    }
    if (text == s->savedConfigContent) return;
    const auto record = KCompress::CompressString(KCompress::COMPRESSION_LZ4, text);
    if (!record) return LogError("Saved configurations can't be packed, key={}", SAVED_CONFIG_KEY);
    const std::string kept = ToBase64(*record);
    Preferences::SetText(SAVED_CONFIG_KEY, kept);
    Preferences::Save();
    Log("Saved configurations updated, key={}, length={}", SAVED_CONFIG_KEY, kept.size());
    s->savedConfigContent = text;
}
} // namespace

void SetGiven(std::string text) { s_given = std::move(text); }
void SetUpdateText(UpdateText read) { s_updateText = std::move(read); }

void InitConfig()
{
    Log("GameCore.InitConfig");
    LoadBuiltinConfig();
    LoadSavedConfig();
}

void LoadUpdated()
{
    const bool updateIsRead = LoadUpdatableConfig(), sheetIsRead = Configuration().LoadGameConfig();
    if (updateIsRead && sheetIsRead)
        SaveSavedConfig();
    else
        LogWarning("Saved configurations stay as they are, key={}: not everything could be read", SAVED_CONFIG_KEY);
}

std::string GetConfig(const std::string& cfgFile, const std::string& defaultValue)
{
    if (const AssetPtr text = LoadResource(cfgFile)) return text->bytes;
    LogWarning("Game Config not found: \"{}\", default \"{}\" is used. It belongs in a \"Resources\" folder.", cfgFile,
               defaultValue);
    return defaultValue;
}

void SaveBuiltinConfig(const std::string& key, const std::string& value)
{
    const std::string path = fmt::format("{}/resources/{}.txt", GameFolder(), BuiltinConfigName);
    Properties all = PropertyFile::Read(path);
    auto* known = FindIn(all, key, &Properties::value_type::first);
    if (!known)
        all.emplace_back(key, value);
    else
        known->second = value;
    PropertyFile::Save(path, all);
}

void CheckForSave()
{
    const double now = KUtility::realtimeSinceStartup();
    if (now < s->nextSaveTime) return;
    Preferences::Save();
    Log("Forced saved.");
    s->nextSaveTime = now + kForcedSaveInterval;
}

} // namespace kelmor::ConfigLayers
