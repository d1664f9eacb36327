#include "ui/GameScreenLoading.h"

#include "assets/ResourceMgr.h"
#include "core/TipMgr.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/UIRoot.h"
#include "platform/Trace.h"
#include "ui/UIUtility.h"

#include <set>

namespace kelmor
{
namespace
{
constexpr const char* kFolder = "ScreenLoadingLayout/";
constexpr const char* kLatePictures = "add_icon_5";    // until this bundle has come, only the first ones of the sheet are there
constexpr int IMAGE_MAX_TRY_COUNT = 50;                // for a picture that isn't shown yet
constexpr const char* kLaunch = "OnLaunchGameProcess"; // the context of the switch whose duration is measured
} // namespace

// ---- layout

void UILoadingScreenLayout::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelDescription, &Self::labelTip, &Self::image, &Self::shade, &Self::progressBar>();
    type.Fields<&Self::armyObj, &Self::fixedImage, &Self::images, &Self::frames, &Self::background, &Self::ghostBar>();
}

void UILoadingScreenLayout::Enabled()
{
    FollowsScreen::Enabled();
    m_tipSet = m_imageSet = false;
    labelTip->SetText("");
    ChooseTip();
    ChooseImages();
}

void UILoadingScreenLayout::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    const float width = root->ActiveWidth();
    image->SetSize({std::max(width, root->ActiveHeight() * 16 / 9), root->ActiveHeight()});
    shade->SetSize({width, shade->Height()});
    progressBar->SetSize({width * 0.62f, progressBar->Height()});
}

void UILoadingScreenLayout::SetInfo(const UIScreenLoadingPassby& passby)
{
    m_task = passby.task;
    m_tipCategory = passby.tipCategory;
    m_imageCategory = passby.imageCategory;
    UpdateTask();
}

void UILoadingScreenLayout::SetArmy(bool active)
{
    if (armyObj) armyObj->SetActive(active);
}

void UILoadingScreenLayout::Update()
{
    UpdateTask();
    if (!m_tipSet) ChooseTip();
    if (!m_imageSet) ChooseImages();
}

void UILoadingScreenLayout::UpdateTask()
{
    if (!m_task) return;
    labelDescription->SetText(m_task->TaskDescription());
    const bool hasProgress = m_task->TaskHasProgress();
    const float progress = hasProgress ? m_task->TaskProgress() : 0;
    Object& bar = progressBar->GetObject();
    if (!hasProgress)
        bar.SetActive(false);
    else if (!bar.IsActiveSelf() && progress < 1)
        bar.SetActive(true);
    progressBar->SetSilently(progress);
}

void UILoadingScreenLayout::ChooseTip()
{
    if (!labelTip->GetObject().IsActiveSelf() || !TipMgr::IsInit()) return;
    const std::string tip = TipMgr::GetRandomTip(m_tipCategory);
    if (!tip.empty()) labelTip->SetText(Text(tip));
    m_tipSet = true;
}

void UILoadingScreenLayout::ChooseImages()
{
    std::vector<Ref<UISprite>> places = images;
    if (fixedImage.empty())
        places.insert(places.begin(), image);
    else
        image->SetName(fixedImage);
    if (!TipMgr::IsInit() && !places.empty()) return;
    m_imageSet = true;

    const bool isEarly = ResourceMgr::GetAssetBundleStatus(kLatePictures) == ResourceMgr::AssetStatus::Updating;
    const TipMgr::ImageInfo* chosen = nullptr;
    std::set<std::string> used;
    int next = 0;
    for (const Ref<UISprite>& place : places) {
        for (int attempt = 0; attempt < IMAGE_MAX_TRY_COUNT + 2 && (!chosen || used.contains(chosen->image)); ++attempt)
            if (const auto* drawn = isEarly ? TipMgr::GetImage(next++) : TipMgr::GetRandomImage(m_imageCategory))
                chosen = drawn;
        if (!chosen) chosen = TipMgr::GetImage(0);
        if (!chosen) return;
        used.insert(chosen->image);
        if (place) UIUtility::SetImage(*place, chosen->image, "missing_texture");
    }
    if (!chosen) return;
    if (background) background->SetTint(chosen->backgroundColor);
    if (ghostBar) ghostBar->SetTint(chosen->ghostBarColor);
    for (const Ref<UIWidget>& frame : frames)
        if (frame) frame->SetTint(chosen->frameColor);
    progressBar->SetColors(chosen->progressBackgroundColor, chosen->progressForegroundColor, chosen->progressThumbColor);
}

// ---- screen

UILoadingScreenLayout* GameScreenLoading::SwitchLayout(const std::string& name)
{
    if (m_currentLayout && m_currentLayout->GetObject().Name() == name) return m_currentLayout.Get();
    const TemplatePtr source = FindTemplate(kFolder + name);
    Object* made = source && source->File() ? &source->Copy(&GetObject()) : nullptr;
    if (!made || !made->Get<UILoadingScreenLayout>()) {
        LogError("Faild to load Loading Screen Layout at \"{}{}\".", kFolder, name);
        if (made) made->Destroy();
        return nullptr;
    }
    if (m_currentLayout) m_currentLayout->GetObject().Destroy(); // only one layout's pictures are held
    m_currentLayout = made->Get<UILoadingScreenLayout>();
    return m_currentLayout.Get();
}

void GameScreenLoading::SetPassbyObject(const Passby& passby)
{
    const auto* info = passby.As<UIScreenLoadingPassby>();
    if (!info) {
        LogError("Passby of screen \"Loading\" should be of type \"UIScreenLoadingPassby\"!");
        return;
    }
    const bool isSame = m_currentLayout && info->task == m_task && m_currentLayout->GetObject().Name() == info->layout;
    if (info->task && !isSame) {
        m_task = info->task;
        if (UILoadingScreenLayout* layout = SwitchLayout(info->layout)) layout->SetInfo(*info);
    }
    if (m_currentLayout) m_currentLayout->SetArmy(info->showArmy);
}

void GameScreenLoading::Enabled() { m_shownAt = Clock::Real(); }

void GameScreenLoading::Disabled()
{
    if (Engine::IsQuitting() || context != kLaunch) return;
    Trace("loading_ends",
          {{"load_time_ms", std::to_string(static_cast<int>((Clock::Real() - m_shownAt) * 1000))}, {"loading_type", context}});
}

} // namespace kelmor
