#pragma once

#include "engine/ui/UIRows.h"
#include "modes/events/EventRows.h"
#include "ui/Dialog.h"
#include "ui/UISmallThing.h"

// Rewards at certain levels for the owner of the package.
namespace kelmor
{

struct ItemLevelPackageInfo
{
    int id = 0, level = 0;
    std::vector<proto::GameThingInfo> rewards;
    std::string claimDesc; // a key
    bool claimed = false;
    int Key() const { return id; }
};

// A step says that it has been paid, or at which level it will be: the server sends it by itself.
class UILevelPackageItem : public UIWidget
{
    COMPONENT(UILevelPackageItem)
    Ref<UILabel> claimDesc, claimLabel;
    Rows<UISmallThing> rewardGrid;
    bool Show(const ItemLevelPackageInfo& step);

protected:
    void Created() override { rewardGrid->SetRoom({330, 108}); }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isClaimed = false;
};

class GameDialogLevelPackage : public Component, public IGameDialog
{
    COMPONENT(GameDialogLevelPackage)
    Ref<UILabel> titleLabel, packDesc;
    Rows<UILevelPackageItem> grid;
    Ref<UIButton> btnClose;
    void OnOpen(const Passby&) override { SetInfo(); }

    static std::vector<ItemLevelPackageInfo> Steps();
    static bool RedDot(); // the player owns it, and some rewards are still to come

protected:
    void Created() override;

private:
    void SetInfo();
    void Leave() { Close(); }
};

} // namespace kelmor
