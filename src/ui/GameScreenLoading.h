#pragma once

#include "core/ScreenHost.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/ScreenAdapter.h"
#include "ui/Screens.h"

namespace kelmor
{

// A layout of the loading screen, defined by the template ScreenLoadingLayout/NAME.
class UILoadingScreenLayout : public FollowsScreen
{
    COMPONENT(UILoadingScreenLayout)
    Ref<UILabel> labelTitle, labelDescription, labelTip;
    Ref<UISprite> image;  // fills the screen
    Ref<UISurface> shade; // below the texts, as wide as the screen
    Ref<UIProgress> progressBar;
    Ref<Object> armyObj;
    std::string fixedImage;            // replaces the picture from the sheet
    std::vector<Ref<UISprite>> images; // further pictures, all different
    std::vector<Ref<UIWidget>> frames; // coloured to match the last picture
    Ref<UIWidget> background, ghostBar;

    void SetInfo(const UIScreenLoadingPassby& passby);
    void SetArmy(bool active);
    void UpdateTask();

protected:
    void Enabled() override;
    void Update() override;

private:
    void ChooseTip();
    void ChooseImages();
    void Fit() override;

    Ref<ITask> m_task;
    std::string m_tipCategory, m_imageCategory;
    bool m_tipSet = false, m_imageSet = false;
};

// Covers the game during long work and shows the progress.
class GameScreenLoading : public Component, public IGameScreen
{
    PLAIN_COMPONENT(GameScreenLoading)
    void SetPassbyObject(const Passby& passby) override;
    UILoadingScreenLayout* Layout() const { return m_currentLayout.Get(); }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    UILoadingScreenLayout* SwitchLayout(const std::string& name);
    Ref<ITask> m_task;
    Ref<UILoadingScreenLayout> m_currentLayout;
    double m_shownAt = 0;
};

} // namespace kelmor
