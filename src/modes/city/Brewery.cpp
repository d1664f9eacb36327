#include "assets/Effects.h"
#include "collection/spells/SpellsProvider.h"
#include "core/Game.h"
#include "engine/RealLater.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/UIBuildingHUD.h"
#include "player/PlayerMgr.h"

// The city shows from afar that the brewery is at work, and for how long.
namespace kelmor
{

namespace
{
class BrewerySmoke : public Component
{
    PLAIN_COMPONENT(BrewerySmoke)

protected:
    void Created() override { On(SpellInventory::OnUpdateRsp, &Self::Refresh); }
    void Enabled() override { Refresh(); }
    void Disabled() override { m_effect.End(); }

private:
    void Refresh()
    {
        Cancel(&Self::Refresh);
        const SpellInventory& spells = SpellsProvider::Stock();
        const int left = spells.BrewLeftTime();
        if (UIBuildingHUD* plate = GetObject().Get<BuildingCtrl>()->GetBuildingHUD())
            plate->SetProgressBar(left, spells.BrewTotalTime());
        if (left < 1) return m_effect.End();
        if (!m_effect.IsPlaying()) m_effect = PlayEffect("fx_spell_brew", GetObject().Get<BuildingCtrl>()->GetHUD());
        RealLater(*this, left, &Self::Refresh);
    }
    EffectHandle m_effect;
};

void Placed(BuildingCtrl& brewery)
{
    brewery.GetObject().GetOrAdd<BrewerySmoke>(); // the first book may still come
    if (!SpellsProvider::HasSpellBook()) return;
    SpellsProvider::Instance().ConfirmUse(); // for spells of a battle that the player has left
    SpellsProvider::Instance().Refresh();
}
} // namespace

const Feature brewery = [](Game&) {
    CityFeatures::Of(proto::BUILDING_GEMMINE) = {.isOpen = &SpellsProvider::HasSpellBook, .placed = &Placed};
};

} // namespace kelmor
