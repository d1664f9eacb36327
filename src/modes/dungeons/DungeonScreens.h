#pragma once

#include "battle/team/GameScreenCombatSetup.h"
#include "modes/dungeons/DungeonMgr.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// The list of dungeons with models of their bosses. It is empty until the server has sent the player's progress.
struct DungeonListSnapshot : PassbyRecord
{
    static void TurnBack();
    static void Rule();
    static void Play(const std::string& id, const std::string& way = ""); // its name in the analytics
};

class UIRolListItem : public Component
{
    COMPONENT(UIRolListItem)
    Ref<UIStage> ui3DIcon;
    Ref<UILabel> rolName, tierValue, triesValue, labelWins, labelbonue, lockInfo;
    Ref<UIButton> btnPlay;
    bool Show(const UIRolListItemInfo& dungeon);

private:
    void HandlePlayRol();
    std::string m_rolId;
};
inline Message<std::string> OnPlayRoL_{"OnPlayRoL"};

class GameScreenRolCityEntrances : public ProviderScreen<DungeonListSnapshot>
{
    COMPONENT(GameScreenRolCityEntrances)
    Ref<UIButton> btnBack, btnRule;
    Rows<UIRolListItem> itemRoot;

protected:
    void Created() override;
    void Attach(DungeonListSnapshot&) override;
    void Fill(DungeonListSnapshot&) override;
    void Mask(bool isWaiting) override;

private:
    void Ask();
    void TurnBack() { DungeonListSnapshot::TurnBack(); }
    void Rule() { DungeonListSnapshot::Rule(); }
    void OnPlayRoL(const std::string& id) { DungeonListSnapshot::Play(id); }
};

// A part of a chest's contents.
struct RolReward
{
    Thing thing;
    std::string amount;
    bool isSpecial = false;
};
class UIRolReward : public Component
{
    COMPONENT(UIRolReward)
    Ref<UIThingCell> icon;
    Ref<UILabel> labelName, labelAmount;
    bool Show(const RolReward& reward);
};

// The tool-tip of a chest: what is always in it, other loot, and runes.
class UIPopLootRolTips : public Component
{
    COMPONENT(UIPopLootRolTips)
    Rows<UIRolReward> rewards;
    void Show(const DungeonSetupSnapshot::Chest& chest);
};

// A chest of a tier. A long press shows its contents.
class UIRolChest : public UISprite
{
    PLAIN_COMPONENT(UIRolChest)
    bool Show(const DungeonSetupSnapshot::Chest& chest);

protected:
    void Created() override;

private:
    Tip Explain();
    DungeonSetupSnapshot::Chest m_chest;
};

class GameScreenRolSetup : public GameScreenCombatSetupBase
{
    COMPONENT(GameScreenRolSetup)
    Rows<UIRolChest> chestIcons;

protected:
    void Created() override;
    void Attach(IBattleBaseSetupInfoProvider& place) override;
    void Fill(IBattleBaseSetupInfoProvider& place) override;
    void Mask(bool isWaiting) override { m_isWaiting = isWaiting; }

private:
    void Ask();
    bool m_isWaiting = false;
};

} // namespace kelmor
