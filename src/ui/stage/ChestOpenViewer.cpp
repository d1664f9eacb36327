#include "ui/stage/ChestOpenViewer.h"

#include "assets/AnimatorProxy.h"
#include "assets/Effects.h"
#include "engine/Geometry.h"
#include "engine/Template.h"
#include "platform/Sound.h"

namespace kelmor
{

static const Name kOpen{"Open"}, kRattle{"Rattle"};

void ChestOpenViewer::ShowChest()
{
    Cancel(&ChestOpenViewer::Rattle);
    const TemplatePtr source = FindTemplate("treasure/GoldChest");
    if (!source || !MakeScene()) return;
    if (m_chest) m_chest->DestroyNow();
    m_chest = source->Copy(&Scene());
    m_chest->SetLocalRotation(TurnAbout(kUp, 155));
    constexpr float kDown = 16, kAway = 9.5f;
    Eye().GetObject().SetLocalRotation(TurnAbout(kRight, kDown));
    Eye().GetObject().SetLocalPosition(Vec3(0, 1.3f, 0) - TurnAbout(kRight, kDown) * kForward * kAway);
    Repeat(2, 3, &ChestOpenViewer::Rattle);
}

void ChestOpenViewer::Rattle() { AnimatorProxy(*m_chest).SetTrigger(kRattle); }

Process ChestOpenViewer::PlayChest(double delay)
{
    ShowChest();
    Cancel(&ChestOpenViewer::Rattle);
    if (!m_chest) co_return;
    co_await Seconds(delay);
    PlayUISound("chest_open_one_click");
    AnimatorProxy(*m_chest).SetTrigger(kOpen);
    co_await Seconds(delayBeforeDialogOpen / 2);
    PlayEffect("fx_chest_light_gold", *m_chest);
    co_await Seconds(delayBeforeDialogOpen / 2);
}

} // namespace kelmor
