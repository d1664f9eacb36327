#include "engine/Web.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
std::string Escape(std::string_view text, std::string_view kept)
{
    std::string escaped;
    for (const char letter : text) {
        const auto byte = static_cast<unsigned char>(letter);
        if ((byte < 128 && std::isalnum(byte)) || kept.find(letter) != std::string_view::npos)
            escaped += letter;
        else
            escaped += fmt::format("%{:02X}", byte);
    }
    return escaped;
}
} // namespace

std::string EscapeValue(std::string_view text) { return Escape(text, "-_.~"); }
std::string EscapeAddress(std::string_view text) { return Escape(text, "-_.~!*'();:@&=+$,/?#[]"); }

std::string AddressForLog(std::string_view address)
{
    address = address.substr(0, address.find_first_of("?#"));
    const std::size_t scheme = address.find("://");
    const std::size_t host = scheme == std::string_view::npos ? 0 : scheme + 3;
    const std::size_t credentials = address.substr(0, address.find('/', host)).rfind('@');
    if (credentials == std::string_view::npos || credentials < host) return std::string(address);
    return std::string(address.substr(0, host)) + std::string(address.substr(credentials + 1));
}

} // namespace kelmor
