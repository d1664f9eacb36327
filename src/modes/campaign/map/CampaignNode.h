#pragma once

#include "assets/Effects.h"
#include "engine/Event.h"
#include "engine/Object.h"

#include <functional>

// A node on the campaign's map. It is below the ground until its chapter is opened; then it rises and can be tapped. Its
// statue, stars and arrow are components on the same object that react to its events:
//     class CampaignNodeCanDoFx : public CampaignNodeComponent
//     {
//         void OnAwake() override { On(node_owner->onBobEnd, &Self::Open); }
//     };
namespace kelmor
{

class Collider;
class CampaignNode;
struct ResCampaignInfo;

// Depends on the stars that the player has won there. Dark nodes can't be played yet.
enum class NodeMaterialType
{
    Dark,
    Bronze,
    Silver,
    Gold
};

// Shows a node's state, as its base does.
class CampaignNodeActiver : public Component
{
    PLAIN_COMPONENT(CampaignNodeActiver)
    virtual void SetMesh(const CampaignNode&, NodeMaterialType) {}
    virtual void Active(const CampaignNode&, NodeMaterialType) {}
};

class CampaignNode : public Component
{
    COMPONENT(CampaignNode)
public:
    enum class State
    {
        Bob, // rising
        Sink,
        BobEnd, // has risen and can be tapped
        SinkEnd
    };
    struct BobData
    {
        float delay = 0; // seconds
        bool bShowStatueImmediately = false;
    };

    std::string keyName;                             // without its difficulty, as in the sheet
    bool idleNode = false;                           // always has an arrow while it can be played
    Ref<Object> top, bottom, trans;                  // trans is moved, by the way from top to bottom
    int bobSequence = 0;                             // its position in the chapter's order
    float bobTotalTime = 0.7f, sinkTotalTime = 0.4f; // seconds

    // ---- the campaign's node, in the selected difficulty
    virtual bool IgnoreDifficulty() const { return false; }
    virtual bool IsStandalone() const { return false; }
    virtual bool HasMode() const { return true; } // false: its mode doesn't exist (yet)
    std::string Id() const;
    virtual const ResCampaignInfo* Info() const; // null: it has no row
    virtual bool IsFinished() const;
    bool IsAnyFinish() const; // in any difficulty
    virtual bool CanDoCampaign() const;
    virtual bool CanChallenge() const; // whether it can be fought again

    // ---- for its chapter
    void Init(int chapter);
    void Bob(const BobData& data, bool fast);
    float Sink(float delay); // returns the duration
    void RegionBobFinish(float delay);
    virtual void Active(bool active); // open: its base shows the stars
    void SetNodeEnable(bool enable) { m_nodeEnable = enable; }
    void Refresh();
    void RiseBoss();
    int Chapter() const { return m_chapter; }

    State NodeState() const { return m_state; }
    const Vec3& SinkPosition() const { return m_downPos; }
    const Vec3& OriginPos() const { return m_orgPos; }
    bool ShowsStatueImmediately() const { return m_showsStatueAtOnce; }
    Collider* GetCollider() const { return m_collider.Get(); }
    Object& Top() const { return *top; }

    virtual void OnTap();

    Event<> onNodeTaped;
    Event<> onInit;
    Event<const BobData&> onBobAwake; // the node begins to rise
    Event<> onBobStart, onBobEnd;
    Event<> onSinkAwake, onSinkStart;
    Event<> onRefresh, onRefreshFinish;
    Event<> onRegionBobFinish; // all nodes of the chapter have risen
    Event<> onReRiseBoss;
    std::function<void()> preloadHandler; // called just before the node rises
    // If it returns true, it must call FinishRefresh later: the chapter's next node waits for that.
    std::function<bool()> postRefreshHandler;
    void FinishRefresh();

protected:
    void Enabled() override { PlayFx(); }
    void Disabled() override { m_fx.Stop(); }
    virtual void OnTapCallback();
    virtual void OnBobStart() { onBobStart(); }
    virtual void OnBobEnd();
    virtual void OnSinkStart() { onSinkStart(); }
    virtual void InitBaseObj();
    Ref<Collider> m_collider; // on while it can be tapped

private:
    void InitPosData();
    void OnSinkEnd() { m_state = State::SinkEnd; }
    void TellRegionFinish() { onRegionBobFinish(); }
    void PlayFx();
    float MoveSeconds(const Vec3& from, const Vec3& to, float whole) const;

    int m_chapter = 0;
    State m_state = State::SinkEnd;
    Vec3 m_orgPos{0}, m_downPos{0};
    bool m_showsStatueAtOnce = false, m_nodeEnable = false, m_isRefreshing = false;
    EffectHandle m_fx;
};

// A component that belongs to a node. It removes itself if there is no node on its object.
class CampaignNodeComponent : public Component
{
    COMPONENT(CampaignNodeComponent)
    Ref<CampaignNode> node_owner;

protected:
    void Created() override;
    virtual void OnAwake() {}
};

// A light on the next node to be played.
class CampaignNodeCanDoFx : public CampaignNodeComponent
{
    PLAIN_COMPONENT(CampaignNodeCanDoFx)
protected:
    void OnAwake() override;
    void Disabled() override { Close(); }

private:
    void Open();
    void Close() { m_fx.Stop(); }
    void Tapped();
    EffectHandle m_fx, m_feedback;
};

// Beside the map's camera: hands taps on nodes to them.
class CampaignNodeTouchHelper : public Component
{
    PLAIN_COMPONENT(CampaignNodeTouchHelper)
protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Tap(const struct Gesture& gesture);
};

} // namespace kelmor
