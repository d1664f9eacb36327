#include "SourceFolder.h"
#include "engine/Files.h"
#include "engine/Localisation.h"
#include "engine/Text.h"
#include "support/EngineTest.h"

#include <functional>
#include <regex>

namespace kelmor
{
namespace
{

using TextsTest = EngineTest;

// A key without its text is shown to players as "<STORE/TITLE>".
TEST_F(TextsTest, WhatTheGameSaysIsWritten)
{
    Localisation::AddFolder(SourceFolder("data/texts"));
    const std::regex keys{R"(\b[A-Z][A-Z0-9]+(/[A-Z0-9_]*[A-Z0-9])+\b)"};
    const std::regex words{R"~((?:Text<[^>]*>\(|\.(?:yes|no|title) = )"([A-Z][A-Z0-9_]+)")~"}; // on buttons and boxes
    int found = 0;
    for (const char* folder : {"../src", "../server", "resources", "sheets"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(SourceFolder("data/") + folder)) {
            const std::string extension = file.path().extension();
            const bool isCode = extension == ".cpp" || extension == ".h";
            if (!isCode && extension != ".template" && extension != ".scene" && extension != ".csv") continue;
            for (std::string line : Split(ReadFile(file.path()).value(), '\n')) {
                if (isCode) line.resize(std::min(line.find("//"), line.size()));
                for (std::sregex_iterator word(line.begin(), line.end(), words), end; isCode && word != end; ++word)
                    EXPECT_TRUE(Localisation::Find((*word)[1].str())) << (*word)[1] << " of " << file.path();
                if (line.find('/') == line.npos) continue;
                for (std::sregex_iterator key(line.begin(), line.end(), keys), end; key != end; ++key, ++found)
                    EXPECT_TRUE(Localisation::Find(key->str()))
                        << key->str() << " of " << file.path() << " stands in no file of data/texts";
            }
        }
    EXPECT_GT(found, 100);
}

// Calls the function with the first group of each match in the code.
void FindInCode(const std::string& pattern, const std::function<void(const std::string& word, const std::string& file)>& check)
{
    const std::regex expression(pattern);
    int found = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SourceFolder("src"))) {
        if (file.path().extension() != ".cpp") continue;
        const std::string text = ReadFile(file.path()).value();
        for (std::sregex_iterator match(text.begin(), text.end(), expression), end; match != end; ++match, ++found)
            check((*match)[1].str(), file.path().string());
    }
    EXPECT_GT(found, 30);
}

// Sounds that are missing in the sheet would be silent without an error.
TEST_F(TextsTest, WhatTheGamePlaysIsHeard)
{
    std::string sheet;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SourceFolder("data/sheets")))
        if (file.path().filename().string().starts_with("UISound.")) sheet += ReadFile(file.path()).value();
    const std::string named = R"~((?:PlayUISound\(|Tips::Add<\w+>\(|Sound\{"\w+", |\{BUILDING_\w+, (?="tap_))"(\w+)"(?! \+))~";
    FindInCode(named, [&](const std::string& sound, const std::string& file) {
        EXPECT_NE(sheet.find("," + sound + ","), sheet.npos) << sound << " of " << file;
    });
    int stores = 0;
    for (const auto& file : std::filesystem::directory_iterator(SourceFolder("data/sheets"))) {
        if (!file.path().filename().string().starts_with("StoreInfo.")) continue;
        const std::vector<std::string> rows = Split(ReadFile(file.path()).value(), '\n');
        for (std::size_t row = 1; row < rows.size() && !rows[row].empty(); ++row, ++stores) {
            const std::string sound = "airship_" + ToLower(Split(rows[row], ',').at(1));
            EXPECT_NE(sheet.find("," + sound + ","), sheet.npos) << sound;
        }
    }
    EXPECT_GT(stores, 5);
}

// Effects without a template would be left out without an error.
TEST_F(TextsTest, WhatTheGamePlaysIsSeen)
{
    constexpr const char* kNoSound = R"~((?:[^d]\(|[^(])"(fx_\w*[a-zA-Z0-9])")~"; // not after PlayUISound(
    FindInCode(kNoSound, [](const std::string& effect, const std::string& file) {
        EXPECT_TRUE(std::filesystem::exists(SourceFolder("data/bundles/fxs/" + effect + ".template")))
            << effect << " of " << file;
    });
}

// Start-up steps that nothing calls would be left out without an error.
TEST_F(TextsTest, WhatFeaturesStartIsCalled)
{
    constexpr std::string_view kAdd = "starts.Add(";
    std::string callers, features;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SourceFolder("src")))
        if (file.path().extension() == ".cpp")
            (file.path().parent_path().filename() == "app" ? callers : features) += ReadFile(file.path()).value();
    int found = 0;
    for (std::size_t place = features.find(kAdd); place != features.npos; place = features.find(kAdd, place + 1), ++found) {
        const std::size_t name = features.find('"', place), end = features.find('"', name + 1);
        EXPECT_TRUE(callers.find(features.substr(name, end + 1 - name)) != callers.npos)
            << features.substr(name, end + 1 - name) << " is never called: add it to the groups in src/app/StartUp.cpp";
    }
    EXPECT_GT(found, 30);
}

// Screens of unknown places would have no picture in the background.
TEST_F(TextsTest, PlacesOfScreensHaveTheirPicture)
{
    FindInCode(R"~(\.place = "(\w+)")~", [](const std::string& place, const std::string& file) {
        EXPECT_TRUE(std::filesystem::exists(SourceFolder("data/resources/pictures/place_" + place + ".png")))
            << place << " of " << file;
    });
}

} // namespace
} // namespace kelmor
