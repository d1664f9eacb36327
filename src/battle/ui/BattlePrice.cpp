#include "battle/ui/BattlePrice.h"

#include "battle/Plan.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

void ShowBattlePrice(const BattlePlan* plan, UIAmount& cost, UIAmount& ticket, const Vec3& middle, const Vec3& aside)
{
    const Price price = plan && plan->cost ? plan->cost() : Price(), pass = plan && plan->ticket ? plan->ticket() : Price();
    const Vec3 apart = price.amount > 0 && pass.amount > 0 ? aside : Vec3(0);
    const auto show = [](UIAmount& label, const Price& shown, const Vec3& place) {
        label.GetObject().SetActive(shown.amount > 0);
        label.GetObject().SetLocalPosition(place);
        label.Show(shown);
    };
    show(cost, price, middle + apart);
    show(ticket, pass, middle - apart);
}

} // namespace kelmor
