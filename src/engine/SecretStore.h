#pragma once

#include <string>
#include <string_view>

// Stores passwords and other secrets. They are encrypted, readable by this user only, and written at once.
namespace kelmor
{

class SecretStore
{
public:
    static bool Has(std::string_view key);        // false if the value can't be decrypted
    static std::string Get(std::string_view key); // empty if there is none
    static bool Set(std::string_view key, std::string_view secret);
    static void Delete(std::string_view key);
};

} // namespace kelmor
