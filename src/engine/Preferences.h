#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Small values that are kept when the program ends. All accounts on the device share them. Don't store secrets here, use
// SecretStore. Changes are written to the disk by Save and when the program ends.
namespace kelmor
{

class Preferences
{
public:
    static bool Has(std::string_view key);
    // Returns the default if the value is missing or of another kind.
    static std::string GetText(std::string_view key, std::string_view otherwise = {});
    static std::int64_t GetInt(std::string_view key, std::int64_t otherwise = 0);
    static double GetNumber(std::string_view key, double otherwise = 0);

    static void SetText(std::string_view key, std::string_view value);
    static void SetInt(std::string_view key, std::int64_t value);
    static void SetNumber(std::string_view key, double value);
    static void Delete(std::string_view key);

    static bool Save(); // does nothing if there are no changes
};

} // namespace kelmor
