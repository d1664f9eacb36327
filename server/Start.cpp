#include "server/Start.h"

#include "engine/Files.h"
#include "engine/Find.h"
#include "server/RecordJson.h"

#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>

namespace kelmor::practice
{

using Json = nlohmann::json;

Start::Gifts Start::Read(const std::vector<std::string>& folders) const
{
    std::map<std::string, std::filesystem::path> files;
    for (const std::string& folder : folders)
        for (const auto& file : std::filesystem::directory_iterator(m_folder + "/" + folder))
            if (file.path().extension() == ".json") files[file.path().stem()] = file.path();
    Gifts gifts;
    for (const auto& [name, path] : files) {
        try {
            const Json records = Json::parse(ReadFile(path).value());
            FromJson(records); // throws if the schema has no such member
            for (const auto& [record, members] : records.items())
                for (const auto& [member, value] : members.items())
                    gifts.push_back({name + "." + record + "." + member, record, member, value.dump()});
        } catch (const std::exception& trouble) {
            throw std::runtime_error(path.string() + ": " + trouble.what());
        }
    }
    return gifts;
}

void Start::Give(Player& player)
{
    const bool isPractice = player.LogIn().name == kPracticePlayer;
    Gifts& gifts = isPractice ? m_practice : m_new;
    if (gifts.empty()) gifts = Read(isPractice ? std::vector<std::string>{"new", "practice"} : std::vector<std::string>{"new"});

    Json records;
    bool isChanged = false;
    for (const Gift& gift : gifts) {
        // Victories and buildings are never lost, so those that are missing were added to the file later.
        const char* id = gift.member == "campaignHistory" ? "name" : gift.member == "buildings" ? "type" : nullptr;
        const bool isNew = player.m_given.insert(gift.mark).second;
        if (!isNew && !id) continue;
        if (records.is_null()) records = Json::parse(ToJson(player.Records()));
        const Json value = Json::parse(gift.value);
        Json& member = records[gift.record][gift.member];
        const Json before = member;
        if (member.is_null()) {
            member = value;
        } else if (value.is_array() && !value.empty() && value.front().is_object()) { // several files may add items
            const auto isKnown = [&](const Json& entry) {
                return id ? std::ranges::any_of(member, [&](const Json& one) { return one[id] == entry[id]; })
                          : Contains(member, entry);
            };
            for (const Json& entry : value)
                if (!isKnown(entry)) member.push_back(entry);
        }
        isChanged |= isNew || member != before;
    }
    if (isChanged) player.ChangeRecords() = FromJson(records);
}

} // namespace kelmor::practice
