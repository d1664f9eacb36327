#include "engine/Localisation.h"

#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/draw/Fonts.h"

#include <algorithm>
#include <filesystem>
#include <map>

namespace kelmor
{

Event<> Localisation::onChanged;

namespace
{
struct LanguageTexts
{
    std::string name;
    std::map<std::string, std::string, std::less<>> texts;
};
std::vector<LanguageTexts> s_languages;
std::string s_current;

LanguageTexts* FindLanguage(std::string_view name)
{
    const auto found =
        std::find_if(s_languages.begin(), s_languages.end(), [&](const auto& each) { return each.name == name; });
    return found == s_languages.end() ? nullptr : &*found;
}

std::string_view CodeOf(const LanguageTexts& language)
{
    const auto code = language.texts.find("CROWDIN_CODE");
    return code == language.texts.end() ? std::string_view() : code->second;
}

std::string Unescape(std::string_view text)
{
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size())
            plain += text[i];
        else
            switch (text[++i]) {
            case 'n':
                plain += '\n';
                break;
            case '\\':
                plain += '\\';
                break;
            default:
                plain.append({'\\', text[i]});
            }
    }
    return plain;
}
} // namespace

void Localisation::Add(std::string_view language, std::string_view file, std::string_view name)
{
    LanguageTexts* known = FindLanguage(language);
    if (!known) known = &s_languages.emplace_back(LanguageTexts{std::string(language), {}});
    if (s_current.empty()) s_current = language;
    if (file.starts_with("\xEF\xBB\xBF")) file.remove_prefix(3);
    int number = 0;
    for (const std::string& line : SplitLines(CleanUtf8(file))) {
        ++number;
        const std::string_view content = Trim(line);
        if (content.empty() || content.front() == '#') continue;
        const std::size_t equals = content.find('=');
        if (equals == content.npos || equals == 0) {
            LogWarning("texts in {}, line {}: no key before '=' in '{}'", name.empty() ? language : name, number, content);
            continue;
        }
        known->texts.insert_or_assign(std::string(Trim(content.substr(0, equals))), Unescape(Trim(content.substr(equals + 1))));
    }
    if (known->name == s_current) {
        Fonts::SetLanguage(std::string(CodeOf(*known)));
        onChanged();
    }
}

void Localisation::AddFolder(const std::string& folder)
{
    std::error_code failure;
    std::vector<std::filesystem::path> files; // sorted, because the order in a folder depends on the machine
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, failure))
        if (entry.path().extension() == ".txt" && entry.path().parent_path() != folder) files.push_back(entry.path());
    if (failure) LogWarning("no texts in '{}': {}", folder, failure.message());
    std::sort(files.begin(), files.end());
    // The first language is used for devices and texts that have no other. Only English is always complete.
    std::ranges::stable_partition(files, [](const auto& file) { return file.parent_path().filename() == "English"; });
    for (const auto& file : files)
        if (const auto text = ReadFile(file.string())) Add(file.parent_path().filename().string(), *text, file.string());
}

void Localisation::Clear() { s_languages.clear(); }

const std::string* Localisation::Find(std::string_view key)
{
    LanguageTexts* current = FindLanguage(s_current);
    for (const LanguageTexts* language : {current, s_languages.empty() ? nullptr : &s_languages.front()}) {
        if (!language) continue;
        const auto found = language->texts.find(key);
        if (found != language->texts.end() && !found->second.empty()) return &found->second;
    }
    return nullptr;
}

std::string Localisation::Get(std::string_view key)
{
    if (const std::string* text = Find(key)) return *text;
    LogWarning("no text for '{}'", key);
    return std::string(key);
}

std::vector<std::string> Localisation::Languages()
{
    std::vector<std::string> names;
    for (const LanguageTexts& language : s_languages) names.push_back(language.name);
    return names;
}

const std::string& Localisation::Language() { return s_current; }

bool Localisation::SetLanguage(std::string_view name)
{
    const LanguageTexts* language = FindLanguage(name);
    if (!language) return false;
    if (name == s_current) return true;
    s_current = name;
    Fonts::SetLanguage(std::string(CodeOf(*language)));
    onChanged();
    return true;
}

void Localisation::SelectStartLanguage(std::string_view remembered)
{
    if (SetLanguage(remembered)) return;
    // "de" can be used for "de-at", but "zh-cn" can't be used for "zh-tw".
    const std::string device = ToLower(ReplaceAll(Device::Facts().language, "_", "-"));
    for (const LanguageTexts& language : s_languages) {
        const std::string_view code = CodeOf(language);
        if (!code.empty() && (device == code || device.starts_with(std::string(code) + "-"))) {
            SetLanguage(language.name);
            return;
        }
    }
    if (!s_languages.empty()) SetLanguage(s_languages.front().name);
}

} // namespace kelmor
