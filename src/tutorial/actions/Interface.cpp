#include "collection/heroscreen/HeroSnapshot.h"
#include "core/ButtonMgr.h"
#include "core/TutorialUtility.h"
#include "engine/ui/UIButton.h"
#include "tutorial/TutorialAction.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

// Actions that change the game's own screens.
namespace kelmor
{
namespace
{

// Points at something until a reminder of nothing takes all of them away.
class TActionRemindUI : public TutorialAction
{
    PLAIN_COMPONENT(TActionRemindUI)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_ui = row.Text("UI Type");
        m_isColliderEnable = row.Says("Is Collider Enable", "Y", "No");
        m_extraOffset = row.Number("Extra Offset", 0.0f);
        m_useFramework = row.Says("Use Framework", "Y", "No");
    }
    void Execute() override
    {
        m_ui = TutorialUtility::RebuildFormat(m_ui);
        if (!m_ui.empty()) return;
        ClearIndicators();
        ActionComplete();
    }
    void UpdateAction() override
    {
        UIWidget* ui = ButtonMgr::GetUI(m_ui);
        if (!ui || !ui->GetObject().IsActive() || (m_isColliderEnable && !ui->IsTouchable())) return;
        using Arrow = TutorialOverlay::ArrowType;
        TutorialOverlay& overlay = TutorialOverlay::Current();
        const Arrow arrow = ui->GetObject().Position().y > 0 ? Arrow::Up : Arrow::Down;
        if (Object* made = m_useFramework ? overlay.CreateRemindFW(*ui) : overlay.CreateArrow(*ui, arrow, m_extraOffset))
            indicators.emplace_back(*made);
        ActionComplete();
    }
    void Abort() override { ClearIndicators(); }
    bool CancelableAfterEffect() const override { return true; }

private:
    static void ClearIndicators()
    {
        for (const Ref<Object>& indicator : std::exchange(indicators, {}))
            if (indicator) indicator->Destroy();
    }
    inline static std::vector<Ref<Object>> indicators; // those of all actions
    std::string m_ui;
    float m_extraOffset = 0;
    bool m_isColliderEnable = false, m_useFramework = false;
};
const ActionSheet remind{"TutorialRemindUI", "RemindUI", &TypeOf<TActionRemindUI>};

// A disabled button shows a message when it is pressed, until a lesson enables it again.
class TActionSetButtonEnable : public TutorialAction
{
    PLAIN_COMPONENT(TActionSetButtonEnable)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_button = row.Text("Button Type");
        m_enable = row.Says("Enable", "y");
    }
    void Execute() override
    {
        ButtonMgr::SetButtonEnable(m_button, m_enable);
        ActionComplete();
    }
    void Abort() override { ButtonMgr::SetButtonEnable(m_button, true); }
    bool CancelableAfterEffect() const override { return !m_enable; }

private:
    std::string m_button;
    bool m_enable = false;
};
const ActionSheet setButton{"TutorialSetButtonEnable", "SetButtonEnable", &TypeOf<TActionSetButtonEnable>};

class TActionUiVisable : public TutorialAction
{
    PLAIN_COMPONENT(TActionUiVisable)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_ui = row.Text("UI Type");
        m_visable = row.Says("Visable", "Y");
    }
    void Execute() override { m_ui = TutorialUtility::RebuildFormat(m_ui); }
    void UpdateAction() override
    {
        Show(m_visable);
        ActionComplete();
    }
    void Abort() override { Show(true); }
    bool CancelableAfterEffect() const override { return !m_visable; }

private:
    void Show(bool visible) const
    {
        if (UIWidget* ui = ButtonMgr::GetUI(m_ui)) ui->GetObject().SetActive(visible);
    }
    std::string m_ui;
    bool m_visable = false;
};
const ActionSheet uiVisable{"TutorialUiVisable", "UIVisable", &TypeOf<TActionUiVisable>};

const ActionSheet heroFocus{"TutorialHeroListFocus", "HeroListFocus", [](const ActionRow& row) {
                                // Also works if the screen opens later.
                                if (const std::string hero = row.Text("Hero Id"); !hero.empty()) HeroSnapshot::FocusHero(hero);
                            }};

// ---- at once

// The hero screen opens with a hero, even if the player last left it for the list.
const BuiltInAction heroToView{"CityFocusHeroToView", [] { HeroSnapshot::Instance().turnsToList = false; }};

void ShowUI() { GameUI::ChangeUIVisable(true); }
const BuiltInAction hideUI{"HideUI", [] { GameUI::ChangeUIVisable(false); }, &ShowUI};
const BuiltInAction showUI{"ShowUI", &ShowUI};

// Ignores all taps.
void EnableTap() { TutorialOverlay::DisableOpMask(false); }
const BuiltInAction forbidTap{"ForbidTap", [] { TutorialOverlay::FullScreenOpMask(); }, &EnableTap};
const BuiltInAction enableTap{"EnableTap", &EnableTap};

// ---- without an effect: lessons that name them go on

void GoOn() {}
const BuiltInAction forbidGesture{"ForbidGesture", &GoOn}, enableGesture{"EnableGesture", &GoOn},
    notifications{"UserNotificationCheck", &GoOn};
const ActionSheet alignCamera{"TutorialAlignCamera", "AlignCamera", [](const ActionRow&) {}};

} // namespace
} // namespace kelmor
