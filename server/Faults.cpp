#include "server/Faults.h"

#include "engine/Find.h"
#include "engine/Numbers.h"

#include <algorithm>

namespace kelmor::practice
{

namespace
{

// Calls `take` with each key of a query and the member that it sets.
template <class Take>
void EachWord(Fault& fault, Take take)
{
    take("on", fault.on), take("skip", fault.skip), take("times", fault.times);
    take("delay", fault.delay), take("lose", fault.lose), take("drop", fault.drop), take("repeat", fault.repeat);
    take("cut", fault.cut), take("bare", fault.bare), take("mute", fault.mute), take("garble", fault.garble),
        take("status", fault.status);
    take("refuse", fault.refuse), take("fail", fault.fail), take("expire", fault.expire), take("answer", fault.answer);
}

bool Read(const std::string& text, std::string& value) { return value = text, true; }
bool Read(const std::string& text, std::optional<std::string>& value) { return value = text, true; }
bool Read(const std::string& text, bool& value) { return value = text != "0" && text != "false", true; }
template <class T>
bool Read(const std::string& text, std::optional<T>& value)
{
    return (value = Parse<T>(text)).has_value();
}
template <class T>
bool Read(const std::string& text, T& value)
{
    const auto read = Parse<T>(text);
    value = read.value_or(value);
    return read.has_value();
}

} // namespace

std::string ReadFault(const std::map<std::string, std::string>& words, Fault& fault)
{
    std::string trouble;
    std::size_t known = 0;
    EachWord(fault, [&](const char* word, auto& value) {
        const auto found = words.find(word);
        if (found == words.end()) return;
        ++known;
        if (!Read(found->second, value)) trouble = std::string(word) + " can't be \"" + found->second + "\"";
    });
    if (trouble.empty() && known < words.size()) {
        trouble = "The words are:";
        EachWord(fault, [&](const char* word, auto&) { trouble += std::string(" ") + word; });
    }
    return trouble;
}

std::optional<Fault> Faults::Meet(std::string_view path, const std::vector<std::string>& messages)
{
    const auto fits = [&](const Fault& fault) {
        if (fault.on.empty()) return !messages.empty();
        return Contains(messages, fault.on) || path.find(fault.on) != path.npos;
    };
    const auto met = std::ranges::find_if(m_waiting, fits);
    if (met == m_waiting.end()) return {};
    if (met->skip > 0) return --met->skip, std::nullopt;
    Fault fault = *met;
    if (met->times > 0 && --met->times == 0) m_waiting.erase(met);
    return fault;
}

} // namespace kelmor::practice
