#pragma once

#include "engine/Process.h"

#include <functional>
#include <string>
#include <string_view>

// Where the settings come from: the game's own text, what the last start got from the servers, and what this start gets. A
// later layer wins, key by key. So the values of the last start count from the first frame on, and lead to the servers.
namespace kelmor::ConfigLayers
{

// Settings for this run of the program (lines of key=value), over the game's own text and below all that servers say. They
// outlive a restart.
void SetGiven(std::string text);

void InitConfig(); // the game's own, then the saved ones

// The text asset "config" of the bundle "chaos", by whoever has the bundles; null: there is none.
using UpdateText = std::function<std::shared_ptr<const std::string>()>;
void SetUpdateText(UpdateText read);

// This start's own two layers, and what the next one begins with. That is only replaced when both could be read.
void LoadUpdated();

// One of the game's own texts, or the default if there is none.
std::string GetConfig(const std::string& cfgFile, const std::string& defaultValue);
// For development: changes the game's own settings in their file.
void SaveBuiltinConfig(const std::string& key, const std::string& value);

// Brings the preferences to the disk, at most once in "ForcedSaveInterval" seconds: after each load of a place.
void CheckForSave();

} // namespace kelmor::ConfigLayers
