#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Small values that survive restarts. No secrets: those go to the SecretStore.
// Changes reach the disk with Save, and when the program ends.
namespace kelmor
{

class Preferences
{
public:
    static bool Has(std::string_view key);
    // A value of another kind counts as absent.
    static std::string GetText(std::string_view key, std::string_view otherwise = {});
    static std::int64_t GetInt(std::string_view key, std::int64_t otherwise = 0);
    static double GetNumber(std::string_view key, double otherwise = 0);

    static void SetText(std::string_view key, std::string_view value);
    static void SetInt(std::string_view key, std::int64_t value);
    static void SetNumber(std::string_view key, double value);
    static void Delete(std::string_view key);

    static bool Save(); // writes only when something has changed
};

} // namespace kelmor
