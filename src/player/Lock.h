#pragma once

#include "core/Ask.h"

namespace kelmor
{

namespace proto
{
enum ErrorCode : std::int32_t;
enum Requirement : std::int32_t;
} // namespace proto

// What keeps a feature closed. All conditions that are given must hold.
//     static const Lock kDailyBuff{.on = "DailyBuffEnable", .nodeSetting = "DailyBuffUnlock"};
//     if (!kDailyBuff.IsOpen()) return kDailyBuff.Explain();
struct Lock
{
    const char* on = nullptr;           // a switch among the settings, off by default
    const char* unlessOff = nullptr;    // likewise, on by default
    const char* version = nullptr;      // a setting with the least version of the app; an empty one doesn't lock
    const char* node = nullptr;         // of the campaign, to be finished
    const char* nodeSetting = nullptr;  // a setting that names it; an empty one locks
    const char* lesson = nullptr;       // of the tutorial, to be finished
    int level = 0;                      // of the player
    const char* levelSetting = nullptr; // a setting that names it
    bool alliance = false;              // the player has to be in one
    const char* text = nullptr;         // instead of the words for the condition

    bool IsOpen() const;
    // Tells the player what is missing, or shows the way to a newer app. Nothing if it is open.
    void Explain() const;
    Text Reason() const; // empty if it is open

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

// What the server's records call a requirement; NONE if it is met.
proto::ErrorCode CheckRequirement(proto::Requirement requirement);
// For the feature that knows. Until there is one, nothing of its kind is running.
void SetRequirement(proto::Requirement requirement, bool (*isMet)());

} // namespace kelmor
