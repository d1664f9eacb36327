#include "engine/Preferences.h"

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <map>
#include <nlohmann/json.hpp>
#include <variant>

namespace kelmor
{
namespace
{
using Value = std::variant<std::string, std::int64_t, double>;

struct Store
{
    int opened = -1;
    std::string path;
    std::map<std::string, Value, std::less<>> values;
    bool changed = false;
};

void Load(Store& store)
{
    const std::optional<std::string> text = ReadFile(store.path);
    if (!text) return;
    // Doesn't use Json, because its size limit is meant for answers of servers.
    const auto json = nlohmann::json::parse(*text, nullptr, false);
    if (!json.is_object()) {
        // Keep the damaged file, because some of it may still be recovered.
        LogError("the preferences are damaged and start anew; the old ones are in '{}.damaged'", store.path);
        ReplaceFile(store.path + ".damaged", *text);
        return;
    }
    for (const auto& [key, value] : json.items()) {
        if (value.is_string())
            store.values[key] = value.get<std::string>();
        else if (value.is_number_integer())
            store.values[key] = value.get<std::int64_t>();
        else if (value.is_number())
            store.values[key] = value.get<double>();
    }
}

Store& TheStore()
{
    static Store store;
    if (store.opened != Files::Opened()) {
        store = {.opened = Files::Opened(), .path = Files::Folder() + "/preferences.json"};
        Load(store);
    }
    return store;
}

template <class Kind>
const Kind* Find(std::string_view key)
{
    const auto& values = TheStore().values;
    const auto found = values.find(key);
    return found == values.end() ? nullptr : std::get_if<Kind>(&found->second);
}

void Set(std::string_view key, Value value)
{
    Store& store = TheStore();
    const auto found = store.values.find(key);
    if (found != store.values.end() && found->second == value) return;
    store.values.insert_or_assign(CleanUtf8(key), std::move(value));
    store.changed = true;
}
} // namespace

bool Preferences::Has(std::string_view key) { return TheStore().values.contains(key); }

std::string Preferences::GetText(std::string_view key, std::string_view otherwise)
{
    const auto* value = Find<std::string>(key);
    return value ? *value : std::string(otherwise);
}

std::int64_t Preferences::GetInt(std::string_view key, std::int64_t otherwise)
{
    const auto* value = Find<std::int64_t>(key);
    return value ? *value : otherwise;
}

double Preferences::GetNumber(std::string_view key, double otherwise)
{
    const auto* value = Find<double>(key);
    return value ? *value : otherwise;
}

void Preferences::SetText(std::string_view key, std::string_view value) { Set(key, CleanUtf8(value)); }
void Preferences::SetInt(std::string_view key, std::int64_t value) { Set(key, value); }
void Preferences::SetNumber(std::string_view key, double value) { Set(key, value); }

void Preferences::Delete(std::string_view key)
{
    Store& store = TheStore();
    const auto found = store.values.find(key);
    if (found == store.values.end()) return;
    store.values.erase(found);
    store.changed = true;
}

bool Preferences::Save()
{
    Store& store = TheStore();
    if (!store.changed) return true;
    nlohmann::json json = nlohmann::json::object();
    for (const auto& [key, value] : store.values) std::visit([&](const auto& plain) { json[key] = plain; }, value);
    if (!ReplaceFile(store.path, json.dump(2) + "\n")) return false;
    store.changed = false;
    return true;
}

} // namespace kelmor
