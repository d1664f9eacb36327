#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "modes/campaign/map/CampaignNode.h"
#include "ui/StarRating.h"
#include "ui/UIThingCell.h"

// Labels and icons that follow places on the campaign map.
namespace kelmor
{

struct UIChapterInfoBaseInfo
{
    std::string chapterName; // a key
    int chapterNo = 0;
    std::string chapterIcon, chapterNumStr; // the number as it is shown
    bool locked = false;                    // the player's level is too low
    bool lockedTip = false;                 // the previous chapter is finished, but this one is still locked
    bool inChapter = false;                 // the player has reached it
};

// A chapter's name over its part of the world.
class UIMapRegionInfo : public Component
{
    COMPONENT(UIMapRegionInfo)
    Ref<Object> root;
    Ref<UILabel> chapterNo, chapterName;
    Ref<UISprite> iconTran, lockTran;
    Ref<UILabel> noticeNewTran;
    Ref<UISurface> plate;

    static UIMapRegionInfo* Create(Object& region); // null without a place for such things
    void SetContext(const UIChapterInfoBaseInfo& info);
    void UpdateNoticeNew(bool isNew) { noticeNewTran->GetObject().SetActive(isNew); }
    void Show(); // fades in if it was hidden
    void Hide();

private:
    bool m_isShown = false;
};

enum class UICampaignHUDType
{
    World_Name,
    Region_Stars,
    Region_Reward,
    Region_Idle,
    Empty
};
struct UICampaignHUDInfo
{
    UICampaignHUDType hudType = UICampaignHUDType::Empty;
    int intValue = 0;     // stars
    std::string strValue; // the name's key
    std::vector<Thing> rewards{};
    int stage = 0; // chests that wait
};

// Over a node: its name, its stars, what a boss guards, or the chests of the idle reward.
class UICampaignHUD : public Component
{
    COMPONENT(UICampaignHUD)
    Ref<UIWidget> plate; // behind the name
    Ref<UILabel> labelName;
    Ref<StarRating> stars;
    Ref<UIThingCell> reward;
    Ref<Object> idleTran;
    std::vector<Ref<Object>> idleObj; // one for each chest
    Ref<UIButton> btnClaim;

    static UICampaignHUD* Create(Object& anchor); // null without a place for such things
    void ResetFollowTarget(Object& anchor);
    void SetContext(UICampaignHUDInfo info);
    const UICampaignHUDInfo& Shown() const { return m_info; }

protected:
    void Enabled() override { PlayFX(); }
    void Disabled() override { m_fx.Stop(); }

private:
    void PlayFX();
    void Claim();
    UICampaignHUDInfo m_info;
    EffectHandle m_fx;
    double m_lastClickTime = 0; // real time; 0: never
};

// Shows a HUD over its node, from when the whole chapter has risen until the node sinks.
class CampaignNodeHud : public CampaignNodeComponent
{
    COMPONENT(CampaignNodeHud)
    Ref<Object> extra_hud_anchor, extra_bottom_hud_anchor; // before the node is finished, and from then on
    const UICampaignHUD* Hud() const { return m_hud.Get(); }

protected:
    void OnAwake() override;
    void Disabled() override { HideHud(); }
    virtual UICampaignHUDInfo Content() const;
    virtual Object& Anchor() const;

private:
    void ShowHud();
    void UpdateHUD();
    void HideHud();
    Ref<UICampaignHUD> m_hud;
};

class IdleNodeHud : public CampaignNodeHud
{
    COMPONENT(IdleNodeHud)
    Ref<Object> anchor;
    std::string chapterName;

protected:
    UICampaignHUDInfo Content() const override;
    Object& Anchor() const override { return anchor ? *anchor : node_owner->Top(); }
};

} // namespace kelmor
