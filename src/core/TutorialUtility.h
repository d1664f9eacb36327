#pragma once

#include <functional>
#include <string>
#include <string_view>

// Some names in the tutorial's tables depend on the player: "<FirstRune>" is the button of the first rune that they own.
namespace kelmor::TutorialUtility
{

// The name without its placeholder; as it stands if it has none, or if the player has no such thing.
std::string RebuildFormat(const std::string& content);

// Answered by whoever keeps heroes and runes; empty: the player has none. They outlive restarts.
struct Names
{
    std::function<std::string()> lastWaitHero;                               // whose energy was waited for: its id
    std::function<std::string()> firstRuneSet, firstRune;                    // its set, its id
    std::function<std::string(int place, std::string_view team)> heroInTeam; // from 1: the torso's model
    std::function<std::string(std::string_view hero)> firstRuneSlotOf;
};
Names& NamesOfPlayer();

} // namespace kelmor::TutorialUtility
