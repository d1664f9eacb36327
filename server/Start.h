#pragma once

#include "server/Player.h"

#include <string>
#include <vector>

// What an account begins with: start/new for everybody, start/practice for the account "practice", which owns something of
// everything. One file for each feature. What an update adds there reaches old accounts, too, at their next log-in.
namespace kelmor::practice
{

class Start
{
public:
    static constexpr const char* kPracticePlayer = "practice";

    explicit Start(std::string folder) : m_folder(std::move(folder)) {}
    // What the player hasn't been given yet.
    void Give(Player& player);

private:
    struct Gift
    {
        std::string mark; // "city.manorEnterRsp.buildings", by which the account knows that it has had it
        std::string record, member, value;
    };
    using Gifts = std::vector<Gift>;
    // A file takes the place of the one with its name in an earlier folder.
    Gifts Read(const std::vector<std::string>& folders) const;

    const std::string m_folder;
    Gifts m_new, m_practice; // read at first use
};

} // namespace kelmor::practice
