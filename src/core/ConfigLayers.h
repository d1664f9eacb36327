#pragma once

#include "engine/Process.h"

#include <functional>
#include <string>
#include <string_view>

// Loads the settings from three sources: the game's own text, the values saved by the previous start, and the values loaded by
// this start. For each key, the later source wins. The saved values apply from the first frame and contain the servers'
// addresses.
namespace kelmor::ConfigLayers
{

// Settings for this run of the program, as lines of key=value. They override the game's own text, but not the values from the
// servers. They survive a soft restart.
void SetGiven(std::string text);

void InitConfig(); // loads the game's own text, then the saved values

// Reads the text asset "config" of the bundle "chaos". Null if there is none. Set by the layer that loads bundles.
using UpdateText = std::function<std::shared_ptr<const std::string>()>;
void SetUpdateText(UpdateText read);

// Loads this start's values from the bundle and the sheet "GameConfig". Saves them for the next start if both could be read.
void LoadUpdated();

// Reads one of the game's text files; returns the default if it doesn't exist.
std::string GetConfig(const std::string& cfgFile, const std::string& defaultValue);
// For development: changes a setting in the game's own file.
void SaveBuiltinConfig(const std::string& key, const std::string& value);

// Writes the preferences to disk, at most once in "ForcedSaveInterval" seconds. Called when a level is loaded.
void CheckForSave();

} // namespace kelmor::ConfigLayers
