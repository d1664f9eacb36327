#pragma once

#include "config/Timers.h"
#include "engine/Tweener.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "proto/city.pb.h"

#include <optional>

namespace kelmor
{

class BuildingCtrl;

class ICancelable
{
public:
    virtual ~ICancelable() = default;
    virtual void CancelIt() = 0;
};

// The plate over a building: its name, what waits there, and how long something still takes.
class UIBuildingHUD : public Component
{
    COMPONENT(UIBuildingHUD)
public:
    enum class State
    {
        Init,
        Idle,
        AllianceApply,
        ShopReady,
        FortuneTellerReady
    };
    struct StateCfg
    {
        UIBuildingHUD::State state = State::Init;
        Ref<Object> root; // shown in this state only
        using Members = MemberList<&StateCfg::state, &StateCfg::root>;
    };

    Ref<UILabel> labelName, progressLabel;
    Ref<UIProgress> progressBar; // on an object of its own, which is shown and hidden
    Ref<UIButton> buttonCancel;
    Ref<UISurface> plate; // behind the name
    Ref<UISprite> lock;
    Ref<UILabel> notice; // something here waits for the player
    std::vector<StateCfg> states;
    Ref<Tweener> guideFx;
    Color UnlockNameColor = Color::Hex(0xFFF3D6), LockNameColor = Color::Hex(0xA9A9A9);

    // Null without a place for such things (engine/ui/UIFollow.h).
    static UIBuildingHUD* Create(Object& anchor);
    // Returns the building whose name plate or "!" has this position in its visible box (&UIWidget::LocalBox) or in its touched
    // one. Thumbs land low, so 1.2 mm below it count, too.
    static BuildingCtrl* BelowPlateAt(Vec2 pixels, Box (UIWidget::*box)() const);
    void ResetFollowTarget(Object& anchor); // moves there at once

    void SetName(const std::string& key, bool isLock, bool show, const std::string& opensAfter = {});
    void SetProgressBar(int leftTime, int totalTime); // seconds; 0 left: none
    void SetNotice(bool has) { notice->GetObject().SetActive(has); }
    void Show() { GetObject().SetActive(true); }
    void Hide() { GetObject().SetActive(false); }

    // ---- not used yet: states, for which the plate shows other objects; a guide animation; a button that cancels
    State CurrentState() const { return m_currentState; }
    void SetAllianceApply(bool is) { Set(m_allianceApply, is); }
    void SetShopReady(bool is) { Set(m_shopReady, is); }
    void SetFortuneTellerReady(bool is) { Set(m_fortuneTellerReady, is); }
    void ShowGuideAnimation();
    void SetCancelable(ICancelable* target) { m_cancelable = target; }
    Event<proto::BuildingType> onCollectClicked;

protected:
    void Created() override;
    void Update() override;

private:
    void Set(bool& flag, bool is);
    void UpdateState();
    void Cancel();

    State m_currentState = State::Init;
    bool m_allianceApply = false, m_shopReady = false, m_fortuneTellerReady = false;
    Ref<ICancelable> m_cancelable;
    std::optional<GameTimer> m_progressBarTimer;
    float m_progressBarTotalTime = 0;
};

} // namespace kelmor
