#pragma once

#include <string>

namespace kelmor
{

class ITask;

struct LaunchOptions
{
    std::string game = "data"; // the game's own files
    std::string kept;          // what stays on this device from one start to the next; empty: the user's own folders
    std::string settings;      // lines of key=value for this run, such as the servers' addresses
};

// Once, before the engine begins: what a program needs that isn't started by a phone.
void Install(const LaunchOptions& options);

void InitBuiltinLocalization(); // texts in the player's language

// The first scene; everything else follows from it.
void Launch();

// On the screen "Loading", in the look of the title.
void ShowLoading(ITask& task, const std::string& context, bool transition = false);

} // namespace kelmor
