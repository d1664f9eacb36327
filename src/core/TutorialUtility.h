#pragma once

#include <functional>
#include <string>
#include <string_view>

// Some names in the tutorial's sheets depend on the player: "<FirstRune>" is the button of the player's first rune.
namespace kelmor::TutorialUtility
{

// Replaces the placeholder. The name stays unchanged if it has none, or if the player has no such thing.
std::string RebuildFormat(const std::string& content);

// Set by the features that own heroes and runes. They return an empty text if the player has none. They survive restarts.
struct Names
{
    std::function<std::string()> lastWaitHero;                               // id of the hero whose energy was waited for
    std::function<std::string()> firstRuneSet, firstRune;                    // id of the set, id of the rune
    std::function<std::string(int place, std::string_view team)> heroInTeam; // `place` counts from 1; returns a torso model
    std::function<std::string(std::string_view hero)> firstRuneSlotOf;
};
Names& NamesOfPlayer();

} // namespace kelmor::TutorialUtility
