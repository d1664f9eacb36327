#include "player/GameSettings.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/ResolutionSelector.h"
#include "core/Restart.h"
#include "player/PlayerMgr.h"
#include "player/UserMgr.h"

#include <algorithm>

namespace kelmor
{

static const Setting<bool> kFaq{"FaqEnabled", true};
static const Setting<bool> kHelp{"HelpEnabled", true};
static const Setting<bool> kLogout{"LogoutEnabled", true};
static const Setting<bool> kPrivacy{"PrivacyEnabled", true};
static const Setting<bool> kForum{"ForumEnabled", true};
static const Setting<std::string> kPrivacyAddress{"PrivacyAddress", ""};

Event<HelpPage, std::string>& OnHelpAsked()
{
    static Event<HelpPage, std::string> event;
    return event;
}

namespace
{
std::function<void()> Leads(HelpPage page, bool enabled)
{
    if (!enabled || !OnHelpAsked().HasHandlers()) return {};
    return [page] { OnHelpAsked()(page, page == HelpPage::Privacy ? kPrivacyAddress.Get() : std::string()); };
}
} // namespace

UIGameSettings UIGameSettings::Current()
{
    UIGameSettings settings{.music = UserMgr::MusicEnabled,
                            .soundsEffect = UserMgr::SoundsEffect,
                            .musicVolume = UserMgr::MusicVolume,
                            .soundEffectVolume = UserMgr::SoundEffectVolume,
                            .buildingName = UserMgr::BuildingName,
                            .timeZone = UserMgr::TimeZone(),
                            .gameMode = UserMgr::GameMode,
                            .enemyDeployTargetLines = UserMgr::EnemyDeployTargetLines,
                            .hideHeroStatsFromPublic = UserMgr::HideHeroStatsFromPublic,
                            .hideCombatBuffLabel = UserMgr::HideCombatBuffLabel,
                            .qualityLevel = UserMgr::GraphicQuality,
                            .loginSnsId = KAccount::LoginSnsId()};
    if (KAccount::IsLogin()) {
        settings.faceBookCallback = [](const KAccount::BindAccountResultHandler& ended) {
            if (!KAccount::BindAccount(KAccount::Type::Facebook, ended)) ended(false);
        };
        const auto supported = KAccount::SupportedAccountTypes();
        if (std::ranges::find(supported, KAccount::Type::GooglePlay) != supported.end())
            settings.googlePlusCallback = [](KAccount::BindAccountResultHandler ended) {
                PlayerMgr::Instance().BindAccountToGooglePlus(std::move(ended));
            };
    }
    settings.FQACallBack = Leads(HelpPage::FAQs, kFaq);
    settings.helpCallBack = Leads(HelpPage::Conversation, kHelp);
    settings.forumCallback = Leads(HelpPage::Forum, kForum);
    settings.PrivacyCallBack = Leads(HelpPage::Privacy, kPrivacy && !kPrivacyAddress->empty());
    if (kLogout) settings.logoutCallBack = [] { PlayerMgr::Instance().HandleLogout(); };
    if (KAccount::IsSocialConnected()) settings.achievementCallBack = &KAccount::ShowAchievement;
    return settings;
}

void UIGameSettings::Save() const
{
    UserMgr::MusicEnabled = true; // the switches stay on; a volume of 0 turns the sound off
    UserMgr::SoundsEffect = true;
    UserMgr::MusicVolume = musicVolume;
    UserMgr::SoundEffectVolume = soundEffectVolume;
    UserMgr::BuildingName = buildingName;
    UserMgr::GameMode = gameMode;
    UserMgr::EnemyDeployTargetLines = enemyDeployTargetLines;
    UserMgr::HideHeroStatsFromPublic = hideHeroStatsFromPublic;
    UserMgr::HideCombatBuffLabel = hideCombatBuffLabel;
    UserMgr::GraphicQuality = qualityLevel;
    UserMgr::SaveUserSettings();
    ResolutionSelector::SwitchIfRequired();
    if (timeZone != UserMgr::TimeZone()) PlayerMgr::Instance().UpdateTimeZone(timeZone); // independent of the other options
}

Process PlayerMgr::BindAccountToGooglePlus(KAccount::BindAccountResultHandler ended)
{
    if (KAccount::IsAuthenticated()) {
        KAccount::SignOut(KAccount::Type::GooglePlay);
        co_await EndOfFrame();
    }
    if (!KAccount::BindAccount(KAccount::Type::GooglePlay, ended)) ended(false);
}

Process PlayerMgr::HandleLogout()
{
    if (!co_await Ask("SETTINGS/LOGOUT_PROMPT_TITLE", "SETTINGS/LOGOUT_PROMPT_MSG")) co_return;
    if (KAccount::Logout())
        Restart("the player has logged out");
    else
        Toast("SETTINGS/LOGOUT_FAILED", MessageType::Error);
}

} // namespace kelmor
