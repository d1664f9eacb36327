#include "player/GameSettings.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/ResolutionSelector.h"
#include "core/Restart.h"
#include "engine/Find.h"
#include "player/PlayerMgr.h"
#include "player/UserMgr.h"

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
        if (Contains(supported, KAccount::Type::GooglePlay))
            settings.googlePlusCallback = [](KAccount::BindAccountResultHandler ended) {
                PlayerMgr::Instance().BindAccountToGooglePlus(std::move(ended));
            };
    }
    settings.FQACallBack = Leads(HelpPage::FAQs, kFaq);
    settings.helpCallBack = Leads(HelpPage::Conversation, kHelp);
    settings.forumCallback = Leads(HelpPage::Forum, kForum);
    settings.PrivacyCallBack = Leads(HelpPage::Privacy, kPrivacy && !kPrivacyAddress->empty());
    if (kLogout && KAccount::CanLogout()) settings.logoutCallBack = [] { PlayerMgr::Instance().HandleLogout(); };
    if (KAccount::IsSocialConnected()) settings.achievementCallBack = &KAccount::ShowAchievement;
    return settings;
}

Process UIGameSettings::Save() const { return PlayerMgr::Instance().SaveSettings(*this); }

Process PlayerMgr::SaveSettings(UIGameSettings settings)
{
    UserMgr::MusicEnabled = true; // the switches stay on; a volume of 0 turns the sound off
    UserMgr::SoundsEffect = true;
    UserMgr::MusicVolume = settings.musicVolume;
    UserMgr::SoundEffectVolume = settings.soundEffectVolume;
    UserMgr::BuildingName = settings.buildingName;
    UserMgr::GameMode = settings.gameMode;
    UserMgr::EnemyDeployTargetLines = settings.enemyDeployTargetLines;
    UserMgr::HideHeroStatsFromPublic = settings.hideHeroStatsFromPublic;
    UserMgr::HideCombatBuffLabel = settings.hideCombatBuffLabel;
    UserMgr::GraphicQuality = settings.qualityLevel;
    const Outcome<Answer> saved = UserMgr::SaveUserSettings();
    ResolutionSelector::SwitchIfRequired();
    if (settings.timeZone != UserMgr::TimeZone())
        co_await UpdateTimeZone(settings.timeZone); // independent of the other options
    co_await saved;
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
    const char* question = KAccount::IsBound() ? "SETTINGS/LOGOUT_PROMPT_MSG" : "SETTINGS/LOGOUT_PROMPT_UNBOUND_MSG";
    if (!co_await Ask("SETTINGS/LOGOUT_PROMPT_TITLE", question)) co_return;
    if (KAccount::Logout())
        Restart("the player has logged out");
    else
        Toast("SETTINGS/LOGOUT_FAILED", MessageType::Error);
}

} // namespace kelmor
