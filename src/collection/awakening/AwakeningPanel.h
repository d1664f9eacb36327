#pragma once

#include "collection/awakening/AwakeningChoice.h"
#include "net/Pending.h"
#include "ui/UICenteredRow.h"
#include "ui/UITimeLeft.h"

// The awakening tab of the hero screen. It has a page for each available scroll, for each kind of shards and for the hero's
// awakening; during a trial, only the page of the trial.
namespace kelmor
{

inline Message<std::string> StartAwakening_{"StartAwakening"}; // its type, as in the next one
inline Message<std::string> UnlockAwakeningScroll_{"UnlockAwakeningScroll"};
inline Message<std::string> ShardWanted_{"ShardWanted"};                // the item; asks where it can be found
inline Message<> ChooseAwakening_{"ChooseAwakening"};                   // for a hero with several awakenings
inline Message<> RefreshHeroViewForAwaken_{"RefreshHeroViewForAwaken"}; // the awakening is now shown or hidden

struct UIAwakeningPageInfo
{
    enum class Kind
    {
        Scroll,
        Shards,
        Ability // has awakened
    };
    Kind kind = Kind::Scroll;
    std::string heroId, type;
    int count = 0; // shards held
    std::string Key() const { return type + std::to_string(static_cast<int>(kind)); }
};
// From the left: scrolls with the best last, shards with the best first, the hero's awakening.
std::vector<UIAwakeningPageInfo> AwakeningPagesOf(std::string_view heroId);
bool CanBeginAwakening(std::string_view heroId); // there is a scroll, or enough shards for one

class UIAwakeningPage : public Component
{
    COMPONENT(UIAwakeningPage)
    Ref<UISprite> icon;
    Ref<UILabel> labelName, labelAwakeningDesc, labelAbility;
    static const TypeInfo& CellFor(const UIAwakeningPageInfo& page);
    virtual bool Show(const UIAwakeningPageInfo& page);

protected:
    UIAwakeningPageInfo m_page;
};

class UIAwakeningTrigger : public UIAwakeningPage
{
    COMPONENT(UIAwakeningTrigger)
    Ref<UIButton> btnTrigger;

private:
    void Trigger() { SendUp(StartAwakening_, m_page.type); }
};

class UIAwakeningShards : public UIAwakeningPage
{
    COMPONENT(UIAwakeningShards)
    Ref<UILabel> caption, labelShard;
    Ref<UIProgress> shardProgressBar;
    Ref<UIButton> btnUnlock, shardAdd;
    bool Show(const UIAwakeningPageInfo& page) override;

private:
    void Unlock() { SendUp(UnlockAwakeningScroll_, m_page.type); }
    void FindMore() { SendUp(ShardWanted_, m_shard); }
    std::string m_shard;
};

class UIAwakeningAbility : public UIAwakeningPage
{
    COMPONENT(UIAwakeningAbility)
    Ref<UICenteredRow> buttons;
    Ref<UIToggle> btnCheckBox; // whether the hero shows the awakening
    Ref<UIButton> btnOption;
    bool Show(const UIAwakeningPageInfo& page) override;

private:
    void SwitchLook();
    void Choose() { SendUp(ChooseAwakening_); }
};

class UIHeroAwakening : public Component
{
    COMPONENT(UIHeroAwakening)
    Rows<UIAwakeningPage> root;
    Ref<UIButton> btnLeft, btnRight;
    Ref<UIHeroAwakeningAbilitySelect> awakeningTrialSelect;
    // While a trial runs, below "awakeningResume"
    Ref<UISprite> iconFrame, resumeIcon;
    Ref<UILabel> progressLabel, labelAbility;
    Ref<UIProgress> progressBar;
    Ref<UITimeLeft> resetCountDown;
    Ref<UIButton> resumeBtn;

    void Show(const std::string& heroId);

protected:
    void Created() override;
    void Enabled() override;

private:
    void RefreshUI();
    void ShowTrial(const proto::AwakeningTrial& trial);
    void ShowArrows();
    void TurnToReady(); // where something can be begun
    void TurnPage(int by);
    void Previous() { TurnPage(-1); }
    void Next() { TurnPage(1); }
    void PageCentered(const int& page);

    // Only one of these runs at a time, and it ends when the player leaves the page, so that no trial opens unexpectedly.
    Process Unlock(std::string type);
    Process Start(std::string type);
    Process ResumeAwakeningBossFight();
    void TimeIsUp();
    void Choose();
    void Select(const std::string& type);

    std::string m_heroId;
    int m_page = 0;
    Pending m_request;
};

} // namespace kelmor
