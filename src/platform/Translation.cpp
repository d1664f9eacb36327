#include "platform/Translation.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "engine/Device.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Singleton.h"
#include "engine/Text.h"
#include "engine/Web.h"

#include <algorithm>
#include <map>

namespace kelmor
{

namespace
{
const Setting<bool> kEnabled{"GoogleTransEnable", false};
const Setting<std::string> kKey{"GoogleTransAPIKey", ""}, kAddress{"GoogleTransAddress", ""};
constexpr std::size_t kMost = 100; // number of cached translations

struct TranslatedLanguage
{
    std::string name, code;
};
const SheetTable<TranslatedLanguage> s_languages{"GoogleTransMap", [](Columns<TranslatedLanguage>& column) {
                                                     column("Country", &TranslatedLanguage::name).Key();
                                                     column("Code", &TranslatedLanguage::code).Needed();
                                                 }};
Session<std::map<std::string, Outcome<std::string>>> s_known; // including running requests

class Translator : public Singleton<Translator>
{
    PLAIN_COMPONENT(Translator)
    Process Ask(std::string text, std::string target, Resolver<std::string> answer);
};

Process Translator::Ask(std::string text, std::string target, Resolver<std::string> answer)
{
    const std::string address = kAddress.Get() + "language/translate/v2?format=text&key=" + EscapeValue(*kKey) +
                                "&target=" + EscapeValue(target) + "&q=" + EscapeValue(text);
    const WebRequest reply = co_await Fetch(address, {.timeout = 5});
    const Json lines = reply.IsOk() ? Json::Read(reply.Text())["data"]["translations"] : Json();
    const auto line = lines.Items().empty() ? std::nullopt : lines.Items().front()["translatedText"].Text();
    if (!line) {
        LogWarning("Nothing was translated: {}", reply.Error());
        s_known->erase(text + target);
    }
    answer.Resolve(line.value_or(""));
}
} // namespace

std::string TranslationTarget(std::string_view language)
{
    std::string wanted(language); // devices write "zh_CN", the sheet "zh-CN"
    std::ranges::replace(wanted, '_', '-');
    const std::string code = wanted.substr(0, wanted.find('-'));
    for (const TranslatedLanguage& known : s_languages)
        if (EqualsIgnoringCase(known.code, wanted)) return known.code;
    for (const TranslatedLanguage& known : s_languages)
        if (EqualsIgnoringCase(known.code, code)) return known.code;
    for (const TranslatedLanguage& known : s_languages) // "zh-CN" for "zh_SG"
        if (known.code.starts_with(code + "-")) return known.code;
    if (const TranslatedLanguage* known = s_languages.Find(language)) return known->code;
    if (language.size() < 4) return {}; // this is a code, so don't search for parts of names
    for (const TranslatedLanguage& known : s_languages) {
        const std::string_view name = known.name;
        if (name.find(language) != name.npos || language.find(name) != language.npos) return known.code;
        for (const std::string& word : Split(name, ' '))
            if (!word.empty() && language.find(word) != language.npos) return known.code;
    }
    return {};
}

bool CanTranslate()
{
    return kEnabled && !kKey->empty() && !kAddress->empty() && !TranslationTarget(Device::Facts().language).empty();
}

Outcome<std::string> Translate(std::string text)
{
    const std::string target = CanTranslate() ? TranslationTarget(Device::Facts().language) : "";
    if (target.empty() || text.empty()) return Outcome<std::string>(std::string());
    if (const auto known = s_known->find(text + target); known != s_known->end()) return known->second;
    if (s_known->size() > kMost) s_known->clear();
    Resolver<std::string> answer;
    const Outcome<std::string> outcome = answer.GetOutcome();
    s_known->emplace(text + target, outcome);
    Translator::Instance().Ask(std::move(text), target, std::move(answer));
    return outcome;
}

} // namespace kelmor
