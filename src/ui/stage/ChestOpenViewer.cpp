#include "ui/stage/ChestOpenViewer.h"

#include "assets/AnimatorProxy.h"
#include "assets/Effects.h"
#include "engine/Geometry.h"
#include "engine/Template.h"
#include "platform/Sound.h"

namespace kelmor
{

static const Name kOpen{"Open"};

Process ChestOpenViewer::PlayChest()
{
    const TemplatePtr source = FindTemplate("treasure/GoldChest");
    if (!source || !MakeScene()) co_return;
    if (m_chest) m_chest->DestroyNow();
    m_chest = source->Copy(&Scene());
    m_chest->SetLocalRotation(TurnAbout(kUp, 155));
    constexpr float kDown = 16, kAway = 9.5f;
    Eye().GetObject().SetLocalRotation(TurnAbout(kRight, kDown));
    Eye().GetObject().SetLocalPosition(Vec3(0, 1.3f, 0) - TurnAbout(kRight, kDown) * kForward * kAway);
    co_await Seconds(delayBeforeChestOpen);
    PlayUISound("chest_open_one_click");
    AnimatorProxy(*m_chest).SetTrigger(kOpen);
    co_await Seconds(delayBeforeDialogOpen / 2);
    PlayEffect("fx_chest_light_gold", *m_chest);
    co_await Seconds(delayBeforeDialogOpen / 2);
}

} // namespace kelmor
