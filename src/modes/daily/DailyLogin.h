#pragma once

#include "engine/Singleton.h"
#include "engine/ui/UIRows.h"
#include "net/Pending.h"
#include "ui/ProviderView.h"
#include "ui/UIThingCell.h"

#include <optional>

// A reward for each day on which the player logs in. A table lists a month's rewards, and each claim takes the next one.
namespace kelmor
{

struct ResDailyReward;

enum class UIDailyClaimState
{
    None,
    Ready, // claimed just now: it is stamped before the player's eyes
    Claimed
};
struct UIDailyRewardItemInfo
{
    int day = 0;                     // from 1
    std::optional<Thing> rewardInfo; // none: the table ends before
    UIDailyClaimState claim = UIDailyClaimState::None;
    std::string Key() const { return std::to_string(day); }
};

class DailyLoginMgr : public Singleton<DailyLoginMgr>
{
    PLAIN_COMPONENT(DailyLoginMgr)
public:
    static void LoadResource(); // throws if the sheet is broken
    static bool IsDailyRewardExist(const std::string& table, int index) { return GetDailyReward(table, index) != nullptr; }
    static const ResDailyReward* GetDailyReward(const std::string& table, int index); // of an empty name: the usual one

    static bool IsLocked();
    static bool CanReq(); // nothing was claimed today
    Process Enter();      // claims it, and shows the month
    // Claims today's reward; with `isTest`, that of the next day, at any time. Empty if there is none.
    Task<std::optional<proto::MsgDailyRewardRsp>> Claim(bool isTest = false);

    std::vector<UIDailyRewardItemInfo> GetItems() const;
    // Once after each claim: shows the rewards a second later, so that the player sees the stamp first.
    Process TellClaimed();

    // A player with another table than the usual one may change to the usual one, and starts at its first day.
    static bool CanReset();
    Process ResetDaily();
    Event<> onReset;

private:
    Pending m_asking;
    bool m_wasOpenedByClaim = false; // the screen was opened by a claim
    std::vector<proto::GameThingInfo> m_lastDailyRewards;
    std::string m_star5Hero, m_replaceItem; // a hero that the player already has, and the item given instead
};

class UIDailyRewardItem : public UIWidget
{
    COMPONENT(UIDailyRewardItem)
    Ref<UIThingCell> reward;
    Ref<UILabel> dayLabel;
    Ref<UISprite> claimMask;
    bool Show(const UIDailyRewardItemInfo& info);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isNow = false;
};

class GameScreenDailyReward : public ProviderScreen<DailyLoginMgr>
{
    COMPONENT(GameScreenDailyReward)
    Ref<UILabel> labelTitle;
    Rows<UIDailyRewardItem> items;
    Ref<UIButton> btnConfirm, btnReset;

protected:
    void Attach(DailyLoginMgr& login) override;
    void Fill(DailyLoginMgr& login) override;
    void Disabled() override;

private:
    Process ClaimGet();
    void Reset();
    Process m_claim;
};

} // namespace kelmor
