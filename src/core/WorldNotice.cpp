#include "core/WorldNotice.h"

namespace kelmor
{

WorldChat* WorldChat::s_current = nullptr;

std::string PlainField(std::string_view text)
{
    std::string plain(text);
    std::erase_if(plain, [](char letter) { return std::string_view("<>:[]").find(letter) != std::string_view::npos; });
    return plain;
}

std::string ContructData(std::string_view type, const std::vector<std::string>& values)
{
    std::string text = "<" + std::string(type);
    for (const std::string& value : values) text += ":" + PlainField(value);
    return text + ">";
}

void SendWorldNotify(std::string_view type, const std::vector<std::string>& values)
{
    if (WorldChat::s_current) WorldChat::s_current->SendWorldNotify(ContructData(type, values));
}

} // namespace kelmor
