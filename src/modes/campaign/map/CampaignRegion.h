#pragma once

#include "engine/Message.h"
#include "engine/Renderer.h"
#include "engine/Tween.h"
#include "proto/player.pb.h"

#include <optional>

// A chapter of the campaign on the map.
namespace kelmor
{

class Collider;
class CampaignNode;
class UIMapRegionInfo;
struct UIChapterInfoBaseInfo;

// Details that are only shown while the chapter is open. They appear at once, or rise out of the ground.
enum class CampaignRegionBgType
{
    Simple,
    Fade
};
class CampaignRegionBG : public Component
{
    COMPONENT(CampaignRegionBG)
    CampaignRegionBgType type = CampaignRegionBgType::Simple;
    float fade_enter_time = 1, fade_exit_time = 0.3f; // seconds
    Ref<Object> content;                              // none: all of it

    void OpenRegionBG(bool immediately);
    void CloseRegionBG(bool instant);

private:
    void TweenFade(float to, float time);
    void TweenRegionBgScaleUpdate(const float& value);
    void TweenRegionEnd();
    Object& Content() const { return content ? *content : GetObject(); }
    float m_orgY = 0; // the height after rising; 0: not known yet
    float m_share = 0.01f;
    bool m_isClosing = false;
};

// The root of a chapter's template: which part of the map it is, and its nodes.
class CampaignRegionArea : public Component
{
    COMPONENT(CampaignRegionArea)
    int chapter = 1;
    int minAlphaNum = 0, maxAlphaNum = 0; // of the world's mask, both included
    Ref<Object> guideArea;                // over it hangs the chapter's name
    Ref<CampaignRegionBG> background;

    bool Contain(int alphaNum) const { return minAlphaNum <= alphaNum && alphaNum <= maxAlphaNum; }
    std::vector<CampaignNode*> Nodes() const; // in the order of the template
    std::optional<UIChapterInfoBaseInfo> GetChapterUiInfo() const;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    void HandleExitChapter();
    void NewsChanged();
    void OnChapterEnter();
    void OnChapterExit(const float& visualTime);
    void OnGameModeChanged(const proto::GameMode& from, const proto::GameMode& to);
    Ref<UIMapRegionInfo> m_hud;
};

// Sent to the tapped object of the map.
inline Message<> OnMapTap_{"OnMapTap"};

// Fades in or out when the player changes between the world map and a chapter, depending on where the object belongs. Its
// colliders only accept taps while it is visible.
class CampaignFadeObject : public Component
{
    COMPONENT(CampaignFadeObject)
    float fade_in_time = 0.5f, fade_out_time = 0.5f; // seconds
    Ease fade_in_type = Ease::Linear, fade_out_type = Ease::Linear;
    void FadeIn();
    void FadeOut(float deadline);

protected:
    void Created() override;
    virtual bool BelongsToWorld() const { return true; }
    virtual void OnTap() {}

private:
    void ViewChanged(const bool& isWorld, const float& deadline);
    void OnUpdateFade(const float& value);
    void SetOp(bool enable);
    void OnFadeInEnd() { SetOp(true); }
};
class CampaignWorldObject : public CampaignFadeObject
{
    PLAIN_COMPONENT(CampaignWorldObject)
};
class CampaignRegionObject : public CampaignFadeObject
{
    PLAIN_COMPONENT(CampaignRegionObject)
protected:
    bool BelongsToWorld() const override { return false; }
};

// Home: back to the city.
class CampaignHouse : public CampaignRegionObject
{
    PLAIN_COMPONENT(CampaignHouse)
protected:
    void OnTap() override;
};
// The start of the road.
class CampaignWorldHome : public CampaignWorldObject
{
    PLAIN_COMPONENT(CampaignWorldHome)
protected:
    void OnTap() override;
};
// The crusade's tower, which leads into its chapter. There the gate takes its place.
class CampaignWorldCrusader : public CampaignWorldObject
{
    PLAIN_COMPONENT(CampaignWorldCrusader)
protected:
    void Created() override;
    void OnTap() override;

private:
    void ShowTower(const bool& isWorld, const float& deadline);
};

} // namespace kelmor
