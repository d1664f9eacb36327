#pragma once

#include "collection/Hero.h"
#include "core/Nodes.h"
#include "engine/Singleton.h"

// Reports achievements to social services, and changes in the publisher's window to the game.
namespace kelmor
{

class SocialServices : public Singleton<SocialServices>
{
    PLAIN_COMPONENT(SocialServices)
public:
    static void Initialize() { Instance(); }
    static int GetAchievementHerosCount(std::string_view achievement); // the required number of heroes; 0: another achievement

protected:
    void Created() override;

private:
    void HandleAcquireHero();
    void CountHeroes();
    void Entered(const ContextNodeType& place);
    Process RestoreAchievements(); // reports achievements that were reached without a connection, once
    Process Unlock(int heroes);
    bool m_isRestored = false;
    int m_heroes = 0; // number of ready heroes at the last check
};

class KQuorvane : public Singleton<KQuorvane>
{
    PLAIN_COMPONENT(KQuorvane)
public:
    static void Begin() { Instance(); }

protected:
    void Created() override;

private:
    void OnUserChanged();
    void OnPanel(const bool& isOpen);
    void LeaveWithWindow();
    void HandleOnPromoAwards(const std::string& kind, const std::string& json);
    bool m_isOpen = false, m_mayHaveLeft = false;
};

} // namespace kelmor
