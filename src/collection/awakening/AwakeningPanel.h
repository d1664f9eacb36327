#pragma once

#include "collection/awakening/AwakeningChoice.h"
#include "net/Pending.h"
#include "ui/UICenteredRow.h"
#include "ui/UITimeLeft.h"

// What a player can do for a hero's awakening: a tab of the hero screen. One page for each scroll that waits, each kind of
// shards, and the awakening that he has; while a trial runs, that alone.
namespace kelmor
{

inline Message<std::string> StartAwakening_{"StartAwakening"}; // its type, as in the next one
inline Message<std::string> UnlockAwakeningScroll_{"UnlockAwakeningScroll"};
inline Message<std::string> ShardWanted_{"ShardWanted"};                // where is it found?
inline Message<> ChooseAwakening_{"ChooseAwakening"};                   // he has several
inline Message<> RefreshHeroViewForAwaken_{"RefreshHeroViewForAwaken"}; // he shows it from now on, or no longer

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
// From the left: scrolls, the better ones last; shards, the better ones first; what he has.
std::vector<UIAwakeningPageInfo> AwakeningPagesOf(std::string_view heroId);
bool CanBeginAwakening(std::string_view heroId); // a scroll lies there, or all shards for one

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
    Ref<UILabel> labelShard;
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
    Ref<UIToggle> btnCheckBox; // whether he shows it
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

    // Each is one wait at a time, and ends when the player goes on: nothing opens later by itself.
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
