#pragma once

#include "collection/units/Commanders.h"
#include "collection/units/UnitRecords.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "player/Price.h"
#include "ui/Dialog.h"
#include "ui/Press.h"
#include "ui/UIThingCell.h"

// What is seen of a hero's offices: how far he has come to one, or what it gives; and who may still earn one.
//     if (const auto info = GetCmdProgress(MgrResTeamCommander, "HC011")) banner->SetInfo(*info, false);
namespace kelmor
{

struct CmdProgressInfo
{
    std::string itemName; // its id
    int itemCount = 0;    // the player has so many
    std::string ability;
    int abilityLevel = 0;
    std::string icon;
    int unlockCount = 0;
    int unlockCondition = 0; // a star for the solo office, a level for the team's
    proto::GameThing buyShardCurrency{};
    int buyShardPrice = 0; // of one

    int Missing() const { return std::max(unlockCount - itemCount, 0); }
};
std::optional<CmdProgressInfo> GetCmdProgress(const CommanderTable& offices, std::string_view heroId); // none for him

// Items that the player wants to buy, for his hero's sake.
struct UIMissingItems
{
    std::string itemId;
    Price price; // of one
    int count = 0;
    Text button{"STORE/BUY"};
};
inline Message<UIMissingItems> HandleBtnAddItemOnClicked_{"HandleBtnAddItemOnClicked"};
inline Message<bool> HandleBtnUnlockCmdOnClicked_{"HandleBtnUnlockCmdOnClicked"}; // the solo office

// One office on a hero's panel. Held down, its picture tells what it gives.
class UIHeroCommanderInfo : public Component
{
    COMPONENT(UIHeroCommanderInfo)
    Ref<UISprite> itemIcon, abilityIcon;
    Ref<UILabel> abilityName, progressLabel;
    Ref<UIProgress> progressBar;
    Ref<UIButton> btnAddItem, btnUnlockCmd;

    void SetInfo(const CmdProgressInfo& info, bool isSoloCmd);
    void SetInfo(const UIHeroAbilityInfo& info, bool isSoloCmd); // he holds it

private:
    void ShowParts(bool isHeld);
    Tip ExplainAbility();
    void AddItems();
    void Unlock() { SendUp(HandleBtnUnlockCmdOnClicked_, m_isSoloCmd); }
    CmdProgressInfo m_info;
    std::string m_abilityName;
    bool m_isSoloCmd = true;
};

// ---- who may earn one

struct UICommanderHeroes
{
    std::string profession; // a key
    std::vector<std::string> heroes;
};

class UICommanderHero : public UIThingCell
{
    PLAIN_COMPONENT(UICommanderHero)
    UICommanderHero() { SetSize({118, 118}); }
    bool Show(const std::string& heroId);
};

class UICommanderHeroRoot : public Component
{
    COMPONENT(UICommanderHeroRoot)
    Ref<UISprite> texture;
    Ref<UILabel> label;
    Rows<UICommanderHero> grid;
    bool Show(const UICommanderHeroes& info);

protected:
    void Created() override { grid->SetRoom({760, 124}); }
};

struct UICommanderHeroList
{
    std::vector<UICommanderHeroes> professions;
};

class DialogMiniEventHeroDisplay : public Dialog<UICommanderHeroList>
{
    COMPONENT(DialogMiniEventHeroDisplay)
    Ref<UILabel> desc, desc1;
    Rows<UICommanderHeroRoot> grid;
    Ref<UIButton> btnClose;

protected:
    void Fill(const UICommanderHeroList& list) override;

private:
    void Leave() { Close(); }
};

} // namespace kelmor
