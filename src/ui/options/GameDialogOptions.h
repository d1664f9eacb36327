#pragma once

#include "core/GameQualities.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "player/GameSettings.h"
#include "player/OptionItems.h"
#include "ui/Screens.h"

namespace kelmor
{

// The setting that the toggle on this object changes, for example "building_name".
class UIGameSettingHelper : public Component
{
    COMPONENT(UIGameSettingHelper)
    std::string gameSettingMsg;
};

// The player's settings. Changes take effect at once. "Save" stores them, and the back key undoes them.
class GameDialogOptions : public Component, public IGameDialog
{
    COMPONENT(GameDialogOptions)
    Ref<UISlider> musicBar, soundEffectBar, qualityBar;
    Ref<UILabel> musicPercent, soundEffectPercent, qualityLabel;
    Ref<UISurface> toggleRoot;
    Ref<UIButton> btnOkay, btnSettingsClose;
    Ref<UILabel> timezoneSectionRoot, languageSectionRoot;
    Ref<UIButton> btnTimeZone, btnLanguage;
    Ref<UISurface> timeZoneListPanel, languageListPanel;
    Rows<UITimeZoneItem> timeZoneGrid;
    Rows<UILanguageItem> languageGrid;
    Ref<UIButton> btnFAQ, btnHelp, btnForum, btnPrivacy, btnWikiLink, btnAchievement, btnCredit, btnLogout, btnPromoCode;
    Ref<UIButton> btnTransAccount, btnLinkDevice, btnFaceBook, btnGooglePlus; // accounts
    Ref<UILabel> accountLabel, faceBookLabel, googlePlusLabel;

    void OnOpen(const Passby& passby) override;
    void OnBackKey() override;

    static int GetQualityLevel(int level); // 4 (unknown) if the level is invalid
    static std::string GetQualityText(int level);
    static std::string GetQualityTextWithBold(int level);

protected:
    void Created() override;

private:
    void Fill();
    void ShowActions();
    void ShowTimeZone();
    void SetDirty(bool dirty);
    void SetMusic(float value);
    void SetEffects(float value);
    void SetQuality(float value);
    void QualityChosen();
    void OnSorterChanged();
    Process Save(); // goes on if the dialog is closed
    Process Okay();
    void SettingsClose();
    void CloseLists();
    void ToggleTimeZones();
    void ToggleLanguages();
    void HandleTimeZoneSelect(const ResTimeZoneInfo& zone);
    void HandleLanguageSelect(const std::string& language);
    void OpenTerms();
    void ShowCredits();
    void EnterCode();
    void LinkDevice();
    void Recover();
    Process ConnectFaceBook();
    Process ConnectGooglePlus();
    void BindFailed(const std::string& why);
    template <std::function<void()> UIGameSettings::* Action>
    void Do()
    {
        if (const auto action = m_settings.*Action) action();
    }

    UIGameSettings m_settings;  // the settings when the dialog was opened
    bool m_displaysFps = false; // when the dialog was opened
    bool m_dirty = false, m_isFilled = false;
};

} // namespace kelmor
