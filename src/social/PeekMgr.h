#pragma once

#include "collection/heroscreen/AbilityPanel.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/runes/UIPeekRunesPanel.h"
#include "ui/Dialog.h"
#include "ui/Tabs.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// Another player, with the data that lists and the chat have.
struct PeekPlayerContext
{
    std::string UserId, UserName;
    std::string UserInfo; // shown below the name, such as the level
};

// Shows another player's heroes.
//     PeekMgr::Peek(row.playerId, row.playerName, "Level 12");
struct PeekMgr
{
    static void Peek(std::string_view userId, std::string_view userName, std::string_view userInfo);
    // Players can hide their heroes' stats from players outside their alliance.
    static bool GetInSameAlliance(std::string_view userId);
};

// An ability of another player's hero, without a button to improve it.
class UIPeekAbilityItem : public UIHeroAbilityPanelItem
{
    PLAIN_COMPONENT(UIPeekAbilityItem)
    bool Show(const UIHeroAbilityInfo& ability);

private:
    Tip Explain() { return UIProfessionAbility{m_ability}; }
    UIHeroAbilityInfo m_ability;
};

// Narrower than on the hero screen.
class UIPeekStatItem : public UIHeroStatEvolvedItem
{
    PLAIN_COMPONENT(UIPeekStatItem)
};

class GameDialogPlayerPeek : public Dialog<PeekPlayerContext>
{
    COMPONENT(GameDialogPlayerPeek)
    Ref<UILabel> labelUserName, labelUserLvl, updatingRoot;
    Ref<UILabel> labelHeroName, labelHeroNameTitle, labelPower, labelHeroLvl, labelRankLvl;
    Ref<UISprite> iconUnitType;
    Ref<StarRating> starRating;
    Ref<UIStage> viewerHost;
    Rows<UIHeroSelectItem> selectItemListView;
    Ref<UIToggle> tabAbility, tabStats, tabRunes, tabStory;
    Rows<UIPeekAbilityItem> abilityPanel;
    Rows<UIPeekStatItem> statsMore;
    Ref<UIPeekRunesPanel> runePanel;
    Ref<UILabel> storyBody;
    Ref<UIAbilityWindow> abilityWindow;
    Ref<UIButton> buttonReturn, btnLeftRotate, btnRightRotate;

    void Show(std::vector<proto::MemHero> heroes, bool areStatsHidden); // areStatsHidden: for players of other alliances

protected:
    void Created() override;
    void Fill(const PeekPlayerContext& player) override;

private:
    Process Load(std::string userId);
    void ShowStatsTab();
    void ShowRunesTab();
    void AllianceCame();
    void SwitchToHero(std::string_view id);
    void HandleHeroItemSelected(const Thing& thing); // runes are tapped as well
    void PreviewAbility(const std::string& id);      // an ability that the hero uses in battle
    void Previous() { Step(-1); }
    void Next() { Step(1); }
    void Step(int places);
    void HandleOnButtonReturnClick() { Close(); }

    std::vector<Hero> m_heroes; // the strongest first
    std::string m_shown;
    StageWish m_look; // of that one
    bool m_hideHeroStatsFromPublic = false;
    Process m_loading;
};

} // namespace kelmor
