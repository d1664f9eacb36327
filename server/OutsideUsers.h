#pragma once

#include <string_view>

// Accounts with outside services, such as "GOOGLE_PLAY", which can be bound to an account of the game.
namespace kelmor::practice
{

// Asks the service whether these sign-in data are the user's. Null: there is no service to ask, as in the practice game.
inline bool (*s_askOutsideService)(std::string_view provider, std::string_view user, std::string_view authData) = nullptr;

// Anybody may know a user's id. Without a confirmation it opens no account.
inline bool IsOutsideUser(std::string_view provider, std::string_view user, std::string_view authData)
{
    return !provider.empty() && !user.empty() && !authData.empty() && s_askOutsideService &&
           s_askOutsideService(provider, user, authData);
}

} // namespace kelmor::practice
