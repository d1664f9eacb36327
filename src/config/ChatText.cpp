#include "config/ChatText.h"

#include "engine/Log.h"
#include "engine/Text.h"

namespace kelmor
{

std::string PlainField(std::string_view text)
{
    std::string plain(text);
    std::erase_if(plain, [](char letter) { return std::string_view("<>:[]#").find(letter) != std::string_view::npos; });
    return plain;
}

std::string ContructData(std::string_view type, const std::vector<std::string>& values)
{
    std::string text = "<" + std::string(type);
    for (const std::string& value : values) text += ":" + PlainField(value);
    return text + ">";
}

std::optional<ChatBodyInfo> ChatBodyInfo::CreateFromJSON(std::string_view text)
{
    const auto body = FromJson<ChatBodyInfo>(Json::Read(text));
    if (!body) LogWarning("Failed to parse jsonString to ChatBodyInfo: {}", First16(text, 100));
    return body;
}

} // namespace kelmor
