#pragma once

#include "server/Player.h"

#include <string>
#include <vector>

// The data with which accounts begin: start/new for all, start/practice for the account "practice", which owns something of
// everything. There is one file for each feature. What is added later reaches existing accounts at their next log-in, except
// additions to a list that they have received; missing victories and buildings are always added. If several files name the same
// one, the first file in the alphabet counts.
namespace kelmor::practice
{

class Start
{
public:
    static constexpr const char* kPracticePlayer = "practice";

    explicit Start(std::string folder) : m_folder(std::move(folder)) {}
    // Gives the player everything that the account hasn't received yet.
    void Give(Player& player);

private:
    struct Gift
    {
        std::string mark; // "city.manorEnterRsp.buildings"; stored in the account once received
        std::string record, member, value;
    };
    using Gifts = std::vector<Gift>;
    // A file replaces the file of the same name in an earlier folder.
    Gifts Read(const std::vector<std::string>& folders) const;

    const std::string m_folder;
    Gifts m_new, m_practice; // read at first use
};

} // namespace kelmor::practice
