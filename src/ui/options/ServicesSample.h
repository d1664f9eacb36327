#pragma once

#include "platform/Services.h"

namespace kelmor
{

// Simulates a phone with outside services for signing in, for the gallery. The destructor ends this.
class ServicesSample
{
public:
    ServicesSample()
    {
        SetSignIn(SignInKind::PlayGames, &m_games);
        SetSignIn(SignInKind::Facebook, &m_friends);
    }
    ServicesSample(const ServicesSample&) = delete;
    ServicesSample& operator=(const ServicesSample&) = delete;
    ~ServicesSample()
    {
        SetSignIn(SignInKind::PlayGames, nullptr);
        SetSignIn(SignInKind::Facebook, nullptr);
    }

private:
    SignInService m_games{true}, m_friends{true};
};

} // namespace kelmor
