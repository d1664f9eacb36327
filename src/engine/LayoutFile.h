#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The text that scenes and templates are written in: a tree by indentation.
//     # The first thing to be seen.
//     Launcher
//         position: 0 20 0
//         [GameLauncher]
//             splashObjects: Splash, Splash/Logo
//         Splash
namespace kelmor
{

struct LayoutLine
{
    enum class Kind
    {
        Object,    // Splash
        Component, // [GameLauncher]
        Field,     // position: 0 20 0
        Item       // - of a list
    };
    Kind kind = Kind::Object;
    std::string name;
    std::string value; // of fields and items
    int number = 0;
    std::vector<LayoutLine> below;
};

struct LayoutFile
{
    std::string name; // for messages
    std::vector<LayoutLine> roots;
};
using LayoutFilePtr = std::shared_ptr<const LayoutFile>;

struct LayoutProblem
{
    int line;
    std::string what;
};

// What can't be understood is left out and told.
LayoutFile ReadLayoutFile(std::string name, std::string_view text, std::vector<LayoutProblem>& problems);

// "a \"b\"\n" within quotes; anything else as it stands.
std::string Unquoted(std::string_view text);
std::optional<bool> ReadFlag(std::string_view text); // yes or no, true or false

} // namespace kelmor
