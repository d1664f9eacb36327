#pragma once

#include "battle/flow/DeployArea.h"
#include "engine/ui/UIWidget.h"

#include <map>
#include <set>

namespace kelmor
{

// Some abilities help whoever stands beside their hero. Their pictures lie between the two: bright while somebody stands there.
// Once an army has been put down, everybody for whom something has changed says so.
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
    std::map<int, std::set<int>> m_applied; // who helps whom, by army
};

} // namespace kelmor
