#pragma once

#include "core/Ask.h"

namespace kelmor
{

namespace proto
{
enum ErrorCode : std::int32_t;
enum Requirement : std::int32_t;
} // namespace proto

// The conditions that unlock a feature. All conditions that are set must be met.
//     static const Lock kDailyBuff{.on = "DailyBuffEnable", .nodeSetting = "DailyBuffUnlock"};
//     if (!kDailyBuff.IsOpen()) return kDailyBuff.Explain();
struct Lock
{
    const char* on = nullptr;           // a setting that must be on; off by default
    const char* unlessOff = nullptr;    // a setting that must be on; on by default
    const char* version = nullptr;      // a setting with the minimum version of the app; if empty, the feature is unlocked
    const char* node = nullptr;         // a campaign node that must be finished
    const char* nodeSetting = nullptr;  // a setting with the name of such a node; if empty, the feature stays locked
    const char* nodeIfSet = nullptr;    // the same, but if it is empty, the feature is unlocked
    const char* lesson = nullptr;       // a tutorial lesson that must be finished
    int level = 0;                      // minimum level of the player
    const char* levelSetting = nullptr; // a setting with the minimum level
    bool alliance = false;              // the player must be in an alliance
    const char* text = nullptr;         // shown instead of the default text for the condition

    bool IsOpen() const;
    // Tells the player which condition isn't met, or offers a newer app. Does nothing if the feature is unlocked.
    void Explain() const;
    Text Reason() const; // empty if the feature is unlocked

private:
    enum class Missing
    {
        Nothing,
        Switch,
        Version,
        Node,
        Lesson,
        Level,
        Alliance
    };
    Missing Find() const;
    int Level() const;
    bool NeedsAlliance() const;
};

// Checks a requirement from the server's records. NONE if it is met.
proto::ErrorCode CheckRequirement(proto::Requirement requirement);
// Registers the check for a requirement. Without a check, the requirement is never met.
void SetRequirement(proto::Requirement requirement, bool (*isMet)());

} // namespace kelmor
