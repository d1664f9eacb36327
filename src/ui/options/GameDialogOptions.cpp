#include "ui/options/GameDialogOptions.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/GameCore.h"
#include "core/HalcyraMgr.h"
#include "core/Nodes.h"
#include "core/OpenPage.h"
#include "core/QualityTuner.h"
#include "core/ResolutionSelector.h"
#include "core/Restart.h"
#include "engine/Calendar.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "engine/ui/UIBackButton.h"
#include "platform/Services.h"
#include "player/CampaignRecords.h"
#include "player/PlayerMgr.h"
#include "player/UserMgr.h"
#include "ui/GameUI.h"
#include "ui/UIScreenBlur.h"
#include "ui/accounts/AccountDialogs.h"
#include "ui/options/FPSDisplay.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace kelmor
{
namespace
{
const Setting<bool> kTimeZones{"TimezoneSwitchEnabled", true}, kCredits{"ShowCreditList", false},
    kPromoCodes{"EnablePromoCode", false}, kFaceBook{"EnableFacebookLoginForNewBuildAndroid", true};
const Setting<std::string> kLocalOverride{"LocalOverride", ""}, kCreditsNode{"2XBattleUnlock", ""},
    kTerms{"BrimfallTERMSLinkURL", ""};
constexpr const char* kEnemyCamera = "UseEnemyAnimationCamera"; // a preference, which battles read
constexpr int kDaylight = 3600;                                 // seconds

// The settings behind the toggles. Some take effect at once, others when they are saved.
struct ToggleSetting
{
    std::string_view name;
    bool (*get)(const UIGameSettings& settings);
    void (*set)(UIGameSettings& settings, bool on);
};
constexpr std::array kToggles{
    ToggleSetting{"building_name", [](const UIGameSettings& settings) { return settings.buildingName; },
                  [](UIGameSettings&, bool on) { UserMgr::BuildingName = on; }},
    ToggleSetting{"enemy_deploy_target_lines", [](const UIGameSettings& settings) { return settings.enemyDeployTargetLines; },
                  [](UIGameSettings& settings, bool on) { settings.enemyDeployTargetLines = on; }},
    ToggleSetting{"hideHeroStatsFromPublic", [](const UIGameSettings& settings) { return settings.hideHeroStatsFromPublic; },
                  [](UIGameSettings&, bool on) { UserMgr::HideHeroStatsFromPublic = on; }},
    ToggleSetting{"animation_camera",
                  [](const UIGameSettings&) { return EqualsIgnoringCase(Preferences::GetText(kEnemyCamera), "TRUE"); },
                  [](UIGameSettings&, bool on) {
                      Preferences::SetText(kEnemyCamera, on ? "True" : "False");
                      Preferences::Save();
                  }},
    ToggleSetting{"buff_display", [](const UIGameSettings& settings) { return settings.hideCombatBuffLabel; },
                  [](UIGameSettings&, bool on) { UserMgr::HideCombatBuffLabel = on; }},
    ToggleSetting{"frame_rate", [](const UIGameSettings&) { return GameCore::DisplayFPS(); },
                  [](UIGameSettings&, bool on) {
                      GameCore::SetDisplayFPS(on);
                      FPSDisplay::Follow();
                  }}};

const ToggleSetting* SettingOf(const UIToggle& toggle)
{
    const auto* helper = toggle.GetObject().Get<UIGameSettingHelper>();
    const auto found = helper ? std::ranges::find(kToggles, helper->gameSettingMsg, &ToggleSetting::name) : kToggles.end();
    return found == kToggles.end() ? nullptr : &*found;
}

std::string Percent(float value) { return fmt::format("[8D8D8DFF]({}%)", Round(value * 100)); }

std::string QualityName(int level)
{
    return Localisation::Get("GAMEQUALITY_" +
                             ToUpper(EnumName(static_cast<QualityLevel>(GameDialogOptions::GetQualityLevel(level)))));
}

int Daylight() { return WallClock::IsDaylightSaving() ? kDaylight : 0; }

// The restart ends the connection, so the other options are saved first.
Process SwitchLanguage(PlayerMgr&, Process saving, std::string language)
{
    co_await saving;
    ChangeLanguage(language);
}

// Places a list above its button, as high as its rows, but below the dialog's title.
void PlaceAbove(const UIButton& button, UISurface& panel, UIRowsBase& rows)
{
    constexpr float kRow = 72, kMost = 300, kEdge = 20;
    const float room = std::min(static_cast<float>(rows.Count()) * (kRow + rows.gap) - rows.gap, kMost);
    rows.SetRoom({380, room});
    panel.SetSize({380 + 2 * kEdge, room + 2 * kEdge});
    panel.GetObject().SetLocalPosition(button.GetObject().LocalPosition() +
                                       Vec3(0, (button.Height() + panel.Height()) / 2 + 8, 0));
}
} // namespace

void UIGameSettingHelper::Describe(Type<Self>& type) { type.Fields<&Self::gameSettingMsg>(); }

int GameDialogOptions::GetQualityLevel(int level) { return level >= 0 && level <= 3 ? level : 4; }
std::string GameDialogOptions::GetQualityText(int level) { return "[8D8D8DFF](" + QualityName(level) + ")"; }
std::string GameDialogOptions::GetQualityTextWithBold(int level) { return "[b](" + QualityName(level) + ")[/b]"; }

void GameDialogOptions::Describe(Type<Self>& type)
{
    type.Parts<&Self::musicBar, &Self::soundEffectBar, &Self::qualityBar, &Self::musicPercent, &Self::soundEffectPercent,
               &Self::qualityLabel, &Self::toggleRoot, &Self::timezoneSectionRoot, &Self::languageSectionRoot,
               &Self::timeZoneListPanel, &Self::languageListPanel, &Self::timeZoneGrid, &Self::languageGrid,
               &Self::accountLabel, &Self::faceBookLabel, &Self::googlePlusLabel>();
    type.Button<&Self::btnOkay>(&Self::Okay);
    type.Button<&Self::btnSettingsClose>(&Self::SettingsClose);
    type.Button<&Self::btnTimeZone>(&Self::ToggleTimeZones);
    type.Button<&Self::btnLanguage>(&Self::ToggleLanguages);
    type.Button<&Self::btnFAQ>(&Self::Do<&UIGameSettings::FQACallBack>);
    type.Button<&Self::btnHelp>(&Self::Do<&UIGameSettings::helpCallBack>);
    type.Button<&Self::btnForum>(&Self::Do<&UIGameSettings::forumCallback>);
    type.Button<&Self::btnPrivacy>(&Self::Do<&UIGameSettings::PrivacyCallBack>);
    type.Button<&Self::btnAchievement>(&Self::Do<&UIGameSettings::achievementCallBack>);
    type.Button<&Self::btnLogout>(&Self::Do<&UIGameSettings::logoutCallBack>);
    type.Button<&Self::btnWikiLink>(&Self::OpenTerms);
    type.Button<&Self::btnCredit>(&Self::ShowCredits);
    type.Button<&Self::btnPromoCode>(&Self::EnterCode, "OptionsPromoCode");
    type.Text<&Self::btnPromoCode>("SETTINGS/PROMOCODE");
    type.Button<&Self::btnLinkDevice>(&Self::LinkDevice);
    type.Button<&Self::btnTransAccount>(&Self::Recover, "OptionsRecover");
    type.Button<&Self::btnFaceBook>(&Self::ConnectFaceBook);
    type.Button<&Self::btnGooglePlus>(&Self::ConnectGooglePlus, "OptionsGooglePlay");
    type.Text<&Self::btnLinkDevice>("SETTINGS/LINK_DEVICE");
    type.Text<&Self::btnTransAccount>("SETTINGS/RECOVER");
    type.Text<&Self::btnOkay>("SETTINGS/SAVE");
    type.Text<&Self::btnFAQ>("SETTINGS/FAQ");
    type.Text<&Self::btnHelp>("SETTINGS/HELP");
    type.Text<&Self::btnForum>("SETTINGS/FORUM");
    type.Text<&Self::btnPrivacy>("SETTINGS/PRIVACY");
    type.Text<&Self::btnAchievement>("SETTINGS/ACHIEVEMENTS");
    type.Text<&Self::btnLogout>("SETTINGS/LOGOUT");
    type.Text<&Self::btnWikiLink>("SETTINGS/TERMS");
    type.Text<&Self::btnCredit>("SETTINGS/CREDITS");
    type.On(HandleTimeZoneSelect_, &Self::HandleTimeZoneSelect);
    type.On(HandleLanguageSelect_, &Self::HandleLanguageSelect);
}

void GameDialogOptions::Created()
{
    UIScreenBlur::Set(GetObject(), true);
    On(musicBar->onChanged, &Self::SetMusic);
    On(soundEffectBar->onChanged, &Self::SetEffects);
    On(qualityBar->onChanged, &Self::SetQuality);
    On(qualityBar->onDragEnd, &Self::QualityChosen);
    On(KAccount::OnBindFailed(), &Self::BindFailed);
    for (const auto& list : {timeZoneListPanel, languageListPanel})
        On(list->GetObject().GetOrAdd<UIBackButton>().onBack, &Self::CloseLists);
    for (UIToggle* toggle : toggleRoot->GetObject().GetAllBelow<UIToggle>(true)) On(toggle->onChanged, &Self::OnSorterChanged);
}

// ---- what it shows

void GameDialogOptions::OnOpen(const Passby& passby)
{
    m_isFilled = passby.As<PlayerMgr>();
    if (!m_isFilled) return LogError("The options were opened without the player's settings");
    m_settings = UIGameSettings::Current();
    // The quality belongs to this device, not to the account.
    m_settings.qualityLevel = static_cast<int>(GameQualities::Level());
    m_displaysFps = GameCore::DisplayFPS();
    Fill();
}

void GameDialogOptions::Fill()
{
    const auto setActive = [](const auto& part, bool active) { part->GetObject().SetActive(active); };
    CloseLists();
    setActive(timezoneSectionRoot, kTimeZones);
    setActive(btnTimeZone, kTimeZones);
    setActive(languageSectionRoot, kLocalOverride->empty());
    setActive(btnLanguage, kLocalOverride->empty());
    ShowActions();

    musicBar->SetSilently(m_settings.musicVolume);
    musicPercent->SetText(Percent(m_settings.musicVolume));
    soundEffectBar->SetSilently(m_settings.soundEffectVolume);
    soundEffectPercent->SetText(Percent(m_settings.soundEffectVolume));
    qualityBar->SetSilently(static_cast<float>(m_settings.qualityLevel) /
                            static_cast<float>(std::max(qualityBar->Steps() - 1, 1)));
    qualityLabel->SetText(GetQualityText(m_settings.qualityLevel));
    for (UIToggle* toggle : toggleRoot->GetObject().GetAllBelow<UIToggle>(true))
        if (const ToggleSetting* setting = SettingOf(*toggle)) toggle->SetSilently(setting->get(m_settings));
    ShowTimeZone();
    const auto& languages = PlayerMgr::GetLanguages();
    const auto* language = FindIn(languages, Localisation::Language(), &ResLanguage::key);
    btnLanguage->SetText(language ? language->text : Localisation::Language());
    m_dirty = true;
    SetDirty(false);
}

void GameDialogOptions::ShowActions()
{
    const auto offer = [](UIButton& button, bool isOffered, Vec3 place) {
        button.GetObject().SetActive(isOffered);
        if (isOffered) button.GetObject().SetLocalPosition(place);
        return isOffered ? 1 : 0;
    };
    const std::pair<UIButton&, bool> pages[] = {
        {*btnHelp, static_cast<bool>(m_settings.helpCallBack)},
        {*btnFAQ, static_cast<bool>(m_settings.FQACallBack)},
        {*btnForum, static_cast<bool>(m_settings.forumCallback)},
        {*btnPromoCode, kPromoCodes && Dialogs::Has("InputPromoCode")},
        {*btnCredit, kCredits && CampaignRecords::IsCampaignFinished(kCreditsNode.Get())},
        {*btnAchievement, static_cast<bool>(m_settings.achievementCallBack)},
        {*btnPrivacy, static_cast<bool>(m_settings.PrivacyCallBack)},
        {*btnWikiLink, !kTerms->empty() && kTerms->find("NONE") == std::string::npos}};
    constexpr int kInLine = 6;
    const int top = std::ranges::count(pages, true, [](const auto& page) { return page.second; }) > kInLine ? -210 : -240;
    int place = 0;
    for (const auto& [button, isShown] : pages)
        place += offer(button, isShown, {-546 + 216 * (place % kInLine), top - 70 * (place / kInLine), 0});

    const auto stateOf = [](KAccount::Type service) {
        return Text(KAccount::IsThirdPartyConnected(service) ? "BIND_ACCOUNT_CONNECTED" : "SETTINGS/CONNECT");
    };
    btnFaceBook->SetText(stateOf(KAccount::Type::Facebook));
    btnGooglePlus->SetText(stateOf(KAccount::Type::GooglePlay));
    const std::pair<UIButton&, bool> accounts[] = {
        {*btnLogout, static_cast<bool>(m_settings.logoutCallBack)},
        {*btnTransAccount, KAccount::IsLogin()},
        {*btnLinkDevice, AccountTransfer::CanLink()},
        {*btnFaceBook, kFaceBook && m_settings.faceBookCallback && SignInOf(SignInKind::Facebook).IsReady()},
        {*btnGooglePlus, m_settings.googlePlusCallback && SignInOf(SignInKind::PlayGames).IsReady()}};
    place = 0;
    for (const auto& [button, isShown] : accounts) place += offer(button, isShown, {-554 + 196 * place, -410, 0});
    accountLabel->GetObject().SetActive(place > 0);
    for (const auto& [label, button] : {std::pair(faceBookLabel, btnFaceBook), std::pair(googlePlusLabel, btnGooglePlus)}) {
        label->GetObject().SetActive(button->IsActive());
        label->GetObject().SetLocalPosition(button->GetObject().LocalPosition() + Vec3(0, 74, 0));
    }
}

void GameDialogOptions::ShowTimeZone()
{
    Log("TimeZone: Offset={} DST={}", m_settings.timeZone, Daylight() != 0);
    const auto& zones = PlayerMgr::GetTimeZoneList();
    const auto* zone = FindIn(zones, m_settings.timeZone - Daylight(), &ResTimeZoneInfo::timeZoneOffset);
    btnTimeZone->SetText(zone ? Localisation::Get(zone->locTagName) : fmt::format("UTC {:.1f}", m_settings.timeZone / 3600.0));
}

void GameDialogOptions::SetDirty(bool dirty)
{
    if (std::exchange(m_dirty, dirty) == dirty) return;
    btnOkay->SetClickable(dirty);
}

// ---- what is moved

void GameDialogOptions::SetMusic(float value)
{
    UserMgr::MusicVolume = value;
    musicPercent->SetText(Percent(value));
    SetDirty(true);
}

void GameDialogOptions::SetEffects(float value)
{
    UserMgr::SoundEffectVolume = value;
    soundEffectPercent->SetText(Percent(value));
    SetDirty(true);
}

void GameDialogOptions::SetQuality(float value)
{
    const int level = static_cast<int>(value * static_cast<float>(qualityBar->Steps() - 1) + 0.001f); // a third three times
    UserMgr::GraphicQuality = level;
    qualityLabel->SetText(GetQualityText(level));
    QualityTuner::UpdateFidelityParameters();
    SetDirty(true);
}

void GameDialogOptions::QualityChosen()
{
    HalcyraMgr::OnPlayerSetQualityLevel();
    ResolutionSelector::SwitchIfRequired();
}

void GameDialogOptions::OnSorterChanged()
{
    const UIToggle* toggle = UIToggle::Current();
    const ToggleSetting* setting = toggle && m_isFilled ? SettingOf(*toggle) : nullptr;
    if (!setting) return;
    setting->set(m_settings, toggle->IsOn());
    SetDirty(true);
    ResolutionSelector::SwitchIfRequired();
}

// ---- kept, or taken back

Process GameDialogOptions::Save()
{
    UIGameSettings settings = UIGameSettings::Current();
    settings.enemyDeployTargetLines = m_settings.enemyDeployTargetLines;
    settings.timeZone = m_settings.timeZone;
    settings.qualityLevel = static_cast<int>(GameQualities::Level());
    m_settings = settings;
    m_displaysFps = GameCore::DisplayFPS();
    SetDirty(false);
    const Process saving = settings.Save();
    Preferences::Save();
    return saving;
}

Process GameDialogOptions::Okay()
{
    if (!m_dirty || !m_isFilled) co_return;
    const Process saving = Save();
    const int timeZone = m_settings.timeZone;
    co_await saving;
    if (m_settings.timeZone != timeZone) co_return; // the player has chosen another one in the meantime
    m_settings.timeZone = UserMgr::TimeZone();      // the server may have refused the change
    ShowTimeZone();
}

void GameDialogOptions::SettingsClose()
{
    timeZoneListPanel->GetObject().SetActive(false);
    Okay();
    Close();
}

void GameDialogOptions::OnBackKey()
{
    if (m_dirty && m_isFilled) {
        UserMgr::MusicEnabled = m_settings.music;
        UserMgr::SoundsEffect = m_settings.soundsEffect;
        UserMgr::MusicVolume = m_settings.musicVolume;
        UserMgr::SoundEffectVolume = m_settings.soundEffectVolume;
        UserMgr::BuildingName = m_settings.buildingName;
        UserMgr::HideHeroStatsFromPublic = m_settings.hideHeroStatsFromPublic;
        UserMgr::HideCombatBuffLabel = m_settings.hideCombatBuffLabel;
        UserMgr::GraphicQuality = m_settings.qualityLevel;
        GameCore::SetDisplayFPS(m_displaysFps);
        FPSDisplay::Follow();
        ResolutionSelector::SwitchIfRequired();
    }
    SetDirty(false);
    Close();
}

// ---- time zone and language

void GameDialogOptions::CloseLists()
{
    for (const auto& list : {timeZoneListPanel, languageListPanel}) list->GetObject().SetActive(false);
}

void GameDialogOptions::ToggleTimeZones()
{
    const bool isOpen = timeZoneListPanel->GetObject().IsActiveSelf();
    languageListPanel->GetObject().SetActive(false);
    timeZoneListPanel->GetObject().SetActive(!isOpen);
    const auto& zones = PlayerMgr::GetTimeZoneList();
    const auto chosen = std::ranges::find(zones, m_settings.timeZone - Daylight(), &ResTimeZoneInfo::timeZoneOffset);
    std::vector<UITimeZoneInfo> rows;
    for (const ResTimeZoneInfo& zone : zones) rows.push_back({zone, chosen != zones.end() && &zone == &*chosen});
    timeZoneGrid.Show(std::move(rows));
    PlaceAbove(*btnTimeZone, *timeZoneListPanel, *timeZoneGrid);
    if (chosen != zones.end()) timeZoneGrid->ScrollTo(static_cast<int>(chosen - zones.begin()));
}

void GameDialogOptions::HandleTimeZoneSelect(const ResTimeZoneInfo& zone)
{
    m_settings.timeZone = zone.timeZoneOffset + Daylight();
    btnTimeZone->SetText(Localisation::Get(zone.locTagName));
    timeZoneListPanel->GetObject().SetActive(false);
    SetDirty(true);
}

void GameDialogOptions::ToggleLanguages()
{
    const bool isOpen = languageListPanel->GetObject().IsActiveSelf();
    timeZoneListPanel->GetObject().SetActive(false);
    languageListPanel->GetObject().SetActive(!isOpen);
    std::vector<ResLanguage> known;
    const auto installed = Localisation::Languages();
    for (const ResLanguage& language : PlayerMgr::GetLanguages())
        if (!language.text.empty() && Contains(installed, language.key)) known.push_back(language);
    languageGrid.Show(known);
    PlaceAbove(*btnLanguage, *languageListPanel, *languageGrid);
}

void GameDialogOptions::HandleLanguageSelect(const std::string& language)
{
    languageListPanel->GetObject().SetActive(false);
    if (language != Localisation::Language())
        SwitchLanguage(PlayerMgr::Instance(), m_dirty && m_isFilled ? Save() : Process(), language);
}

// ---- where its buttons lead

void GameDialogOptions::OpenTerms() { OpenPage(kTerms); }

void GameDialogOptions::LinkDevice()
{
    if (KAccount::IsAuthenticated()) SettingsClose(); // otherwise the player signs in and sees the result here
    AccountTransfer::Instance().LinkDevice();
}
void GameDialogOptions::Recover()
{
    SettingsClose();
    GameUI::OpenDialog("InputRecoverCode");
}

void GameDialogOptions::BindFailed(const std::string& why)
{
    if (GameUI::IsDialogOpened("Options")) Toast(why.empty() ? "SETTINGS/ACCOUNT_BIND_ALREADY" : why, MessageType::Error);
}

Process GameDialogOptions::ConnectFaceBook()
{
    if (!KAccount::IsThirdPartyConnected(KAccount::Type::Facebook)) {
        m_settings.faceBookCallback([self = Ref(*this)](bool isBound) {
            if (self && isBound) self->ShowActions();
        });
        co_return;
    }
    if (!co_await Ask("SETTING/DISCONNECT_WARNING_TITLE", "SETTING/FB_DISCONNECT_WARNING")) co_return;
    KAccount::SignOut(KAccount::Type::Facebook);
    ShowActions();
}

Process GameDialogOptions::ConnectGooglePlus()
{
    if (!KAccount::IsSocialConnected()) {
        if (!KAccount::IsReady()) co_return Toast("CONNECTING");
        m_settings.googlePlusCallback([self = Ref(*this)](bool isBound) {
            if (self && isBound) self->ShowActions();
        });
        co_return;
    }
    if (!co_await Ask("SETTING/DISCONNECT_WARNING_TITLE", "SETTING/GOOGLE_DISCONNECT_WARNING")) co_return;
    KAccount::SignOut(KAccount::Type::GooglePlay);
    ShowActions();
}

void GameDialogOptions::EnterCode()
{
    SettingsClose();
    GameUI::OpenDialog("InputPromoCode");
}

void GameDialogOptions::ShowCredits()
{
    SettingsClose();
    SwitchIn(ContextNodeType::Credit);
}

} // namespace kelmor
