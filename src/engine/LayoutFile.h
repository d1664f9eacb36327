#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Parses the text format of scenes and templates: a tree by indentation.
//     # The first scene.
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
        Item       // - an item of a list
    };
    Kind kind = Kind::Object;
    std::string name;
    std::string value; // for fields and items
    int number = 0;
    std::vector<LayoutLine> below;
};

struct LayoutFile
{
    std::string name; // for error messages
    std::vector<LayoutLine> roots;
};
using LayoutFilePtr = std::shared_ptr<const LayoutFile>;

struct LayoutProblem
{
    int line;
    std::string what;
};

// Lines that can't be parsed are skipped and reported in `problems`.
LayoutFile ReadLayoutFile(std::string name, std::string_view text, std::vector<LayoutProblem>& problems);

// Resolves quotes and the escapes in them, such as \" and \n. Text without quotes is returned unchanged.
std::string Unquoted(std::string_view text);
std::optional<bool> ReadFlag(std::string_view text); // yes or no, true or false

} // namespace kelmor
