#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>
#include <vector>

// The game's texts, by key and language. A language is a folder of text files, so that each feature has its own:
//     data/texts/English/mail.txt
//         # A comment
//         MAIL/TITLE = Mail
//         MAIL/EMPTY = Nothing here yet.\nCome back later.      \n breaks the line, \\ is a backslash
// The key CROWDIN_CODE gives a language's short name, as in "en" or "zh-cn".
namespace kelmor
{

class Localisation
{
public:
    // What comes later replaces texts of the same key.
    static void AddFolder(const std::string& folder);
    static void Add(std::string_view language, std::string_view file);
    static void Clear(); // all texts; the chosen language stays

    // In the current language, else in the first that was added. Null if there is none.
    static const std::string* Find(std::string_view key);
    // For widgets: a missing text is logged and shows as its key.
    static std::string Get(std::string_view key);

    static std::vector<std::string> Languages(); // in the order of adding
    static const std::string& Language();
    static bool SetLanguage(std::string_view name); // false if there is no such language
    // The remembered one if it is there, else the device's, else the first.
    static void SelectStartLanguage(std::string_view remembered = {});

    static Event<> onChanged; // another language, or new texts for it
};

} // namespace kelmor
