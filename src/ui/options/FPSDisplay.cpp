#include "ui/options/FPSDisplay.h"

#include "config/ServerTime.h"
#include "core/GameCore.h"
#include "core/GameQualities.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Numbers.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIRoot.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

namespace kelmor
{

constexpr float kFromTop = 10;
constexpr double kInterval = 1; // seconds

void FPSDisplay::Follow()
{
    if (!GameUI::PrimaryUI() || (!GameCore::DisplayFPS() && !Object::Find(TypeName()))) return;
    if (FPSDisplay* display = GameUI::Front<FPSDisplay>()) display->GetObject().SetActive(GameCore::DisplayFPS());
}

std::string FPSDisplay::PrintFPS(int rate)
{
    return fmt::format("FPS:{}@{}x{} {}", rate, Device::Facts().screenWidth, Device::Facts().screenHeight,
                       EnumName(GameQualities::Level()));
}

void FPSDisplay::Created()
{
    SetSize({640, 36});
    SetLook({.size = 26, .bold = true, .color = theme::kGood, .effect = TextEffect::Outline, .align = Align::Center});
    SetPivot(Pivot::Top);
}

void FPSDisplay::Enabled()
{
    UILabel::Enabled();
    Begin();
    SetText(PrintFPS(0));
}

void FPSDisplay::Begin()
{
    m_lastCalcTime = KUtility::realtimeSinceStartup();
    m_renderedFrameCount = Clock::Frames();
}

void FPSDisplay::LateUpdate()
{
    if (const UIRoot* root = UIRoot::Above(GetObject())) {
        const Vec3 place{0, root->ScreenBox().top - kFromTop, 0};
        if (GetObject().LocalPosition() != place) GetObject().SetLocalPosition(place);
    }
    const double passed = KUtility::realtimeSinceStartup() - m_lastCalcTime;
    if (passed < kInterval) return;
    SetText(PrintFPS(Round((Clock::Frames() - m_renderedFrameCount) / passed)));
    Begin();
}

} // namespace kelmor
