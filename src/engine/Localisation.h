#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>
#include <vector>

// The game's texts by key and language. Each language has a folder with one text file per feature:
//     data/texts/English/mail.txt
//         # A comment
//         MAIL/TITLE = Mail
//         MAIL/EMPTY = Nothing here yet.\nCome back later.      \n is a line break, \\ a backslash
// The key CROWDIN_CODE contains the language's short name, such as "en" or "zh-cn".
namespace kelmor
{

class Localisation
{
public:
    // Later folders replace texts with the same key.
    static void AddFolder(const std::string& folder);
    static void Add(std::string_view language, std::string_view file, std::string_view name = {}); // name: for warnings
    static void Clear(); // removes all texts; keeps the selected language

    // Searches the current language, then the one that was added first. Returns null if there is no such text.
    static const std::string* Find(std::string_view key);
    // For widgets: logs a missing text and returns its key.
    static std::string Get(std::string_view key);

    static std::vector<std::string> Languages(); // in the order in which they were added
    static const std::string& Language();
    static bool SetLanguage(std::string_view name); // false if there is no such language
    // Selects the remembered language if it exists, else the device's language, else the first one.
    static void SelectStartLanguage(std::string_view remembered = {});

    static Event<> onChanged; // the language or its texts have changed
};

} // namespace kelmor
