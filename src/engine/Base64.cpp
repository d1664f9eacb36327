#include "engine/Base64.h"

#include <fmt/format.h>
#include <openssl/evp.h>

namespace kelmor
{
namespace
{
unsigned char* Raw(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* Raw(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
} // namespace

std::string ToBase64(std::string_view bytes)
{
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // the library adds a zero at the end
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(Raw(text), Raw(bytes), static_cast<int>(bytes.size()))));
    return text;
}

std::optional<std::string> FromBase64(std::string_view text)
{
    if (text.size() % 4 != 0) return {};
    std::string bytes(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(Raw(bytes), Raw(text), static_cast<int>(text.size())) < 0) return {};
    const std::size_t filling = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    bytes.resize(bytes.size() - filling);
    return bytes;
}

std::string Md5(std::string_view bytes)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr)) return {};
    std::string text;
    for (unsigned i = 0; i < length; ++i) text += fmt::format("{:02X}", digest[i]);
    return text;
}

} // namespace kelmor
