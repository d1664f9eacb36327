#pragma once

#include <string>
#include <string_view>

// Passwords and the like: encrypted, readable by this user only, written at once.
namespace kelmor
{

class SecretStore
{
public:
    static bool Has(std::string_view key);        // and it can still be read
    static std::string Get(std::string_view key); // empty when there is none
    static bool Set(std::string_view key, std::string_view secret);
    static void Delete(std::string_view key);
};

} // namespace kelmor
