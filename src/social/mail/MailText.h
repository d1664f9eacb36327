#pragma once

#include <string>
#include <string_view>

namespace kelmor
{

// A letter's subject or body: the key of a text, and what is put into it, each behind a "#":
//     LocalizeMail("MAIL/CHALLENGE_LOST#${hero=HC001}#3")      "Harl fell at the 3rd wave."
// What can be named: hero, campaign, ac (a chapter), and what MailNames adds. Whatever isn't understood is shown as it came.
std::string LocalizeMail(const std::string& text);

// The key of the name of such an id; empty: there is none.
//     const MailName dungeon{"dungeon", [](std::string_view id) { return DungeonMgr::GetDungeonDef(id)->locTagName; }};
struct MailName
{
    MailName(const char* kind, std::string (*keyOf)(std::string_view id));
};

} // namespace kelmor
