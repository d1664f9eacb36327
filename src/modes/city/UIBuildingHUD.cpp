#include "modes/city/UIBuildingHUD.h"

#include "config/Friendly.h"
#include "engine/ui/UIFollow.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityCamera.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void UIBuildingHUD::Describe(Type<Self>& type)
{
    type.Parts<&Self::plate, &Self::lock, &Self::labelName, &Self::notice, &Self::progressBar, &Self::progressLabel>();
    type.Button<&Self::buttonCancel>(&Self::Cancel);
    type.Fields<&Self::states, &Self::guideFx, &Self::UnlockNameColor, &Self::LockNameColor>();
}

UIBuildingHUD* UIBuildingHUD::Create(Object& anchor)
{
    Object* made = UIHudRoot::Make("Game/hud_building");
    if (!made) return nullptr;
    auto& plate = *made->Get<UIBuildingHUD>();
    plate.ResetFollowTarget(anchor);
    plate.Hide(); // until ManorMgr fills it, which only happens in the city
    return &plate;
}

BuildingCtrl* UIBuildingHUD::BelowPlateAt(Vec2 pixels, Box (UIWidget::*box)() const)
{
    constexpr float kLow = 20; // units: 1.2 mm
    const Object* root = UIHudRoot::Current();
    const UIRoot* ui = root ? UIRoot::Above(*root) : nullptr;
    if (!ui) return nullptr;
    const Matrix toRoot = glm::inverse(ui->GetObject().ToWorld());
    const auto isOn = [&](const UIWidget& part) {
        Box area = (part.*box)().Through(toRoot * part.GetObject().ToWorld());
        area.bottom -= kLow;
        return part.IsActive() && area.Contains(ui->FromScreen(pixels));
    };
    for (const UIBuildingHUD* hud : root->GetAllBelow<UIBuildingHUD>()) {
        const UIFollow* follow = hud->GetObject().Get<UIFollow>();
        if (!follow || !follow->target || !follow->IsVisible() || !(isOn(*hud->plate) || isOn(*hud->notice))) continue;
        BuildingCtrl* building = follow->target->GetAbove<BuildingCtrl>(true);
        if (building && building->ReactsToTaps()) return building;
    }
    return nullptr;
}

void UIBuildingHUD::ResetFollowTarget(Object& anchor)
{
    UIFollow& follow = GetObject().GetOrAdd<UIFollow>();
    if (CityCamera* camera = CityCamera::Instance()) follow.camera = camera->targetCamera;
    follow.Follow(anchor);
}

void UIBuildingHUD::Created() { UpdateState(); }

// ---- name

void UIBuildingHUD::SetName(const std::string& key, bool isLock, bool show, const std::string& opensAfter)
{
    labelName->SetText(UIUtility::GetLocal(key) + (isLock && !opensAfter.empty() ? "  " + opensAfter : ""));
    labelName->SetColor(isLock ? LockNameColor : UnlockNameColor);
    labelName->GetObject().SetActive(show);
    plate->GetObject().SetActive(show);
    const float sign = isLock ? lock->Width() + 6 : 0;
    plate->SetSize({labelName->PrintedSize().x + 36 + sign, plate->Height()});
    plate->SetAlpha(isLock ? 0.7f : 1);
    lock->GetObject().SetActive(show && isLock);
    lock->GetObject().SetLocalPosition({14 + (sign - plate->Width()) / 2, lock->GetObject().LocalPosition().y, 0});
    notice->GetObject().SetLocalPosition({show ? plate->Width() / 2 - 4 : 0, notice->GetObject().LocalPosition().y, 0});
    labelName->GetObject().SetLocalPosition({sign / 2, labelName->GetObject().LocalPosition().y, 0});
}

// ---- state

void UIBuildingHUD::Set(bool& flag, bool is)
{
    if (std::exchange(flag, is) != is) UpdateState();
}

void UIBuildingHUD::UpdateState()
{
    const State state = m_fortuneTellerReady ? State::FortuneTellerReady
                        : m_shopReady        ? State::ShopReady
                        : m_allianceApply    ? State::AllianceApply
                                             : State::Idle;
    if (std::exchange(m_currentState, state) == state) return;
    for (const StateCfg& one : states)
        if (one.root) one.root->SetActive(one.state == state);
}

void UIBuildingHUD::ShowGuideAnimation()
{
    if (m_currentState == State::Idle && guideFx) guideFx->PlayForward();
}

void UIBuildingHUD::Cancel()
{
    if (m_cancelable) m_cancelable->CancelIt();
}

// ---- countdown

void UIBuildingHUD::SetProgressBar(int leftTime, int totalTime)
{
    progressBar->GetObject().SetActive(leftTime > 0);
    progressLabel->GetObject().SetActive(leftTime > 0);
    m_progressBarTimer.reset();
    if (leftTime < 1) return;
    m_progressBarTimer.emplace(leftTime, 1.0f);
    m_progressBarTotalTime = static_cast<float>(std::max(totalTime, leftTime));
    progressBar->Set(1 - static_cast<float>(leftTime) / m_progressBarTotalTime);
}

void UIBuildingHUD::Update()
{
    if (!m_progressBarTimer || !m_progressBarTimer->Update()) return;
    const auto remaining = static_cast<float>(m_progressBarTimer->Remaining());
    if (remaining <= 0) return SetProgressBar(0, 0);
    progressBar->Set(1 - remaining / m_progressBarTotalTime);
    progressLabel->SetText(KUtility::GetFriendlyTimeString(remaining));
}

} // namespace kelmor
