#pragma once

#include "battle/team/AuxiliaryItems.h"
#include "battle/team/EditTeam.h"
#include "engine/ui/UIRows.h"
#include "ui/NameDialog.h"

// Teams that the player has saved.
namespace kelmor
{

struct PresetName
{
    int index = 0;
    std::string name; // empty: by its number
};
inline Message<int> HandleLoadSelected_{"HandleLoadSelected"}; // its index
inline Message<int> HandleSaveSelected_{"HandleSaveSelected"};
inline Message<PresetName> HandleSaveName_{"HandleSaveName"};

class UITeamItem : public Component
{
    COMPONENT(UITeamItem)
    Ref<UILabel> teamName;
    Rows<UIPresetHeroItem> teamRoot;
    Ref<UIAuxiliaryDeployItem> troop; // the team's soldiers
    Ref<UIButton> btnLoad, btnSave, btnEdit;
    bool Show(const UITeamListItemBaseInfo& team);

protected:
    void Created() override;

private:
    void Load() { SendUp(HandleLoadSelected_, m_index); }
    void Save() { SendUp(HandleSaveSelected_, m_index); }
    Process Rename();
    Text DefaultName() const;
    int m_index = -1;
    std::string m_presetName;
};

} // namespace kelmor
