#pragma once

#include <string>
#include <string_view>

namespace kelmor
{

// A letter's subject or body: the key of a text, followed by its parameters, each after a "#":
//     LocalizeMail("MAIL/CHALLENGE_LOST#${hero=HC001}#3")      "Harl fell at the 3rd wave."
// Kinds of names: hero, campaign, ac (a chapter), dungeon, randomdungeon, dailychallenge, and those that other MailNames add.
// Unknown parts are shown unchanged.
std::string LocalizeMail(const std::string& text);

// The key of the name of such an id; empty: there is none.
//     const MailName store{"store", [](std::string_view id) { return "STORE/TITLE_" + ToUpper(id); }};
struct MailName
{
    MailName(const char* kind, std::string (*keyOf)(std::string_view id));
};

} // namespace kelmor
