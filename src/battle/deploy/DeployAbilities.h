#pragma once

#include "battle/flow/DeployArea.h"
#include "engine/ui/UIWidget.h"

#include <map>
#include <set>

namespace kelmor
{

// Some abilities help the armies beside their hero. Their icons lie between the two cells: bright while an army stands there.
// After an army has been placed, each army whose bonuses have changed shows it.
//     for (const DeployAbilities::Help& help : DeployAbilities::HelpFor(army)) icons.push_back(help.ability->Data().Icon);
class DeployAbilities : public Component
{
    PLAIN_COMPONENT(DeployAbilities)

    struct Help
    {
        Army* by;
        const Ability* ability;
    };
    static std::vector<DeployGridPosition> CellsHelpedBy(const Army& army);
    static std::vector<Help> HelpFor(const Army& army);

protected:
    void Created() override;
    void Destroyed() override;
    void Update() override;

private:
    struct Mark
    {
        Ref<Object> place; // in the world
        Ref<class DeployAbilityIndicator> indicator;
    };
    Mark& Take(std::size_t number);
    void Placed();
    std::vector<Mark> m_marks;
    std::map<int, std::set<int>> m_applied; // by army: the armies that help it
};

} // namespace kelmor
