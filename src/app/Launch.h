#pragma once

#include <string>

namespace kelmor
{

class ITask;

struct LaunchOptions
{
    std::string game = "data"; // folder of the game's files
    std::string kept;          // folder for data kept on the device; empty: the user's default folders
    std::string settings;      // lines of key=value for this run, such as the servers' addresses
};

// Call once before the engine starts. Provides what a phone's system would provide.
void Install(const LaunchOptions& options);

void InitBuiltinLocalization(); // texts in the player's language

// Loads the first scene, which starts everything else.
void Launch();

// Shows the task's progress on the screen "Loading" with the title layout.
void ShowLoading(ITask& task, const std::string& context, bool transition = false);

} // namespace kelmor
