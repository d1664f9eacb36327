#pragma once

#include "engine/Event.h"
#include "platform/KAccount.h"

#include <functional>
#include <string>

namespace kelmor
{

// The values and buttons on the options page. A button without an action is hidden.
//     UIGameSettings settings = UIGameSettings::Current();
//     settings.musicVolume = 0.5f;
//     settings.Save();
struct UIGameSettings
{
    bool music = true, soundsEffect = true;
    float musicVolume = 1, soundEffectVolume = 1;
    bool buildingName = true;
    int timeZone = 0; // seconds from UTC
    int gameMode = 0;
    bool enemyDeployTargetLines = true;
    bool hideHeroStatsFromPublic = false;
    bool hideCombatBuffLabel = true;
    int qualityLevel = 1;

    std::string loginSnsId;
    using Bind = std::function<void(KAccount::BindAccountResultHandler)>;
    Bind faceBookCallback, googlePlusCallback;
    std::function<void()> helpCallBack, PrivacyCallBack, FQACallBack, forumCallback, logoutCallBack, achievementCallBack;

    static UIGameSettings Current();
    Process Save() const; // ends when the server has answered
};

enum class HelpPage
{
    FAQs,
    Conversation,
    Forum,
    Privacy
};
// Listen here to show such pages. For Privacy, the text is the page's address.
Event<HelpPage, std::string>& OnHelpAsked();

} // namespace kelmor
