#include "tutorial/actions/GuidedTap.h"

#include "battle/flow/CombatMgr.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "core/Ask.h"
#include "core/ButtonMgr.h"
#include "core/TutorialUtility.h"
#include "engine/Camera.h"
#include "engine/Find.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Physics.h"
#include "engine/Text.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIView.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/CampaignMap.h"
#include "modes/campaign/map/CampaignRegion.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityCamera.h"
#include "modes/city/UIBuildingHUD.h"
#include "tutorial/TapEffect.h"
#include "tutorial/overlay/Pointers.h"
#include "ui/GameUI.h"

namespace kelmor
{

using namespace proto;

const UIWidget* TopmostBelowLesson(Vec2 pixels)
{
    const auto* panel = dynamic_cast<const Component*>(&TutorialOverlay::Current());
    const auto& all = UIView::All();
    for (auto shown = all.rbegin(); shown != all.rend(); ++shown) {
        const UIWidget& widget = *shown->widget;
        if (!widget.IsTouchable() || (panel && widget.GetObject().IsBelow(panel->GetObject()))) continue;
        const Matrix toRoot = glm::inverse(shown->root->GetObject().ToWorld()) * widget.GetObject().ToWorld();
        const Vec2 point = shown->root->FromScreen(pixels);
        if (widget.TouchBox().Through(toRoot).Contains(point) && UIView::VisibleBox(widget).Contains(point)) return &widget;
    }
    return nullptr;
}

std::optional<Vec2> WorldPointToUI(const Vec3& place)
{
    const Camera* camera = Camera::Main();
    const UIRoot* root = GameUI::PrimaryUI();
    if (!camera || !root) return std::nullopt;
    const Vec3 pixel = camera->WorldToScreen(place);
    return pixel.z > 0 ? std::optional(root->FromScreen(Vec2(pixel))) : std::nullopt;
}

std::optional<Box> WorldBoundsToUI(const Bounds& bounds)
{
    Box box;
    for (const float x : {-0.5f, 0.5f})
        for (const float y : {-0.5f, 0.5f})
            for (const float z : {-0.5f, 0.5f}) {
                const auto corner = WorldPointToUI(bounds.center + bounds.size * Vec3(x, y, z));
                if (!corner) return std::nullopt;
                box.Include(*corner);
            }
    return box;
}

// The arrow comes from above where there is room, and covers no other button if it can.
static TutorialOverlay::ArrowType FreeSide(const Box& target, const UIRoot& root)
{
    using Arrow = TutorialOverlay::ArrowType;
    constexpr float kAway = 70; // middle of the arrow
    const auto isFree = [&root](Vec2 place) {
        const UIWidget* there = TopmostBelowLesson(root.ToScreen(place));
        return !there || !there->GetObject().GetAbove<UIButton>();
    };
    const Vec2 middle = target.Center();
    if (target.top > root.ActiveHeight() / 2 - 260) return Arrow::Up;
    if (isFree({middle.x, target.top + kAway})) return Arrow::Down;
    if (isFree({target.left - kAway, middle.y})) return Arrow::Right;
    return isFree({target.right + kAway, middle.y}) ? Arrow::Left : Arrow::Down;
}

// ---- what all have in common

void GuidedTap::Execute()
{
    On(UITouch::OnTouched(), &GuidedTap::Touched);
    On(UIRoot::OnScreenResized(), &GuidedTap::Resized);
    SetMask(Mask::Whole);
}

void GuidedTap::SetMask(Mask mask)
{
    m_mask = mask;
    if (mask == Mask::Whole)
        TutorialOverlay::FullScreenOpMask({*this, Method<>(&GuidedTap::CheckForBlockedButton)});
    else if (mask == Mask::Aside)
        TutorialOverlay::DisableOpMask(true);
    if (mask != Mask::Hole) TutorialUtility::EndTapEffect(std::exchange(m_tapEffect, {}));
}

// The size of the target may have changed.
void GuidedTap::Resized()
{
    if (m_mask == Mask::Hole && !m_isOver) SetMask(Mask::Whole);
}

void GuidedTap::UpdateAction()
{
    std::optional<Target> target = Find();
    const UIRoot* root = GameUI::PrimaryUI();
    if (m_isOver || !root) return;
    if (target) { // widgets in front of the target come first
        constexpr float kHasFadedIn = 0.95f;
        const UIWidget *top = TopmostBelowLesson(root->ToScreen(target->box.Center())), *widget = target->widget;
        const bool isFree = widget ? top && top->GetObject().IsBelow(widget->GetObject()) : !top;
        const bool isSeen = GameUI::IsIdle() && (!widget || widget->FinalAlpha() > kHasFadedIn);
        if (!isFree || (!isSeen && m_mask != Mask::Hole)) target.reset();
    }
    if (!target) {
        const Mask mask = GameUI::IsAnyDialogOpened() ? Mask::Aside : Mask::Whole;
        if (m_mask != mask) SetMask(mask);
        return;
    }
    if (!std::exchange(m_wasFound, true)) Found();
    SendText();
    const Vec2 center = target->box.Center();
    if (m_mask != Mask::Hole) {
        SetMask(Mask::Hole);
        const ArrowType arrow = m_arrowType != ArrowType::None ? m_arrowType : FreeSide(target->box, *root);
        TutorialOverlay::EnableOpMask(target->box, arrow);
        m_tapEffect = TutorialUtility::CreateLoopTapEffect(Vec3(center, 0));
    }
    TutorialOverlay::Current().BasicUpdateOpMaskPos(center);
    if (m_tapEffect) m_tapEffect->SetLocalPosition(Vec3(center, 0));
}

void GuidedTap::Touched(const UIFinger& finger)
{
    constexpr int kPatience = 6;
    const UIRoot* root = GameUI::PrimaryUI();
    const auto target = m_mask == Mask::Hole && root ? Find() : std::nullopt;
    if (target && target->box.Contains(root->FromScreen(finger.place)) && ++m_vainTaps > kPatience) GiveUp();
}

void GuidedTap::CheckForBlockedButton()
{
    const UIWidget* below = TopmostBelowLesson(Input::Pointer());
    if (below && below->GetObject().GetAbove<UIButton>()) Toast("TUTORIAL/ACTION_DISABLED");
}

void GuidedTap::Tapped()
{
    Abort();
    ActionComplete();
}

void GuidedTap::Abort()
{
    m_isOver = true;
    TutorialUtility::EndTapEffect(std::exchange(m_tapEffect, {}));
    TutorialOverlay::DisableOpMask(false);
    CloseText();
}

namespace
{

// ---- a button

class TActionRequireButton : public GuidedTap
{
    PLAIN_COMPONENT(TActionRequireButton)
public:
    void LoadFrom(const ActionRow& row) override
    {
        GuidedTap::LoadFrom(row);
        m_button = row.Text("Button Type");
        const auto says = [&](const char* word) { return row.Says("Arrow Direction", word); };
        m_arrowType = says("u")    ? ArrowType::Up
                      : says("d")  ? ArrowType::Down
                      : says("le") ? ArrowType::Left
                      : says("ri") ? ArrowType::Right
                                   : ArrowType::None;
    }
    void Execute() override
    {
        m_button = TutorialUtility::RebuildFormat(m_button);
        if (m_button == "CombatStart" && CombatMgr::Exists() && CombatMgr::Instance().IsInCombat())
            return ActionComplete(); // the player has already done it
        On(ButtonMgr::OnActivated(), &TActionRequireButton::OnButtonActivation);
        GuidedTap::Execute();
    }

protected:
    std::optional<Target> Find() override
    {
        const UIWidget* ui = ButtonMgr::GetUI(m_button); // any widget that acts as this button
        const auto* button = dynamic_cast<const UIButton*>(ui);
        if (!ui || !ui->IsActive() || !ui->IsTouchable() || (button && !button->IsClickable())) return std::nullopt;
        const Box box = BoundsOf(*ui);
        return box.Width() > 0 && box.Height() > 0 ? std::optional(Target{box, ui}) : std::nullopt;
    }
    std::string m_button;

private:
    void OnButtonActivation(const std::string& button)
    {
        if (button == m_button) Tapped();
    }
};
const ActionSheet requireButton{"TutorialRequireButton", "RequireButton", &TypeOf<TActionRequireButton>};

// ---- the first hero that can be summoned

class TActionUnlockAccessHero : public TActionRequireButton
{
    PLAIN_COMPONENT(TActionUnlockAccessHero)
public:
    void Execute() override
    {
        const auto& all = HeroTables::AllHeroDef();
        const auto* found = FindIn(all, [](const HeroDef& def) {
            const auto hero = HeroSnapshot::GetHeroSelectInfo(def.id);
            return hero && hero->CanBeSummoned;
        });
        if (!found) return ActionComplete();
        m_button = "HeroTempleSelect_" + found->id;
        TActionRequireButton::Execute();
    }
};
const BuiltInAction unlockHero{"RequireUnlockAccessHero", &TypeOf<TActionUnlockAccessHero>};

// ---- a building of the city

class TActionRequiredBuildingTap : public GuidedTap
{
    PLAIN_COMPONENT(TActionRequiredBuildingTap)
public:
    void LoadFrom(const ActionRow& row) override
    {
        GuidedTap::LoadFrom(row);
        m_type = row.Value("Building Type", BUILDING_NONE);
        m_fixCamera = row.Says("Fix Camera", "y");
        m_tapScale = row.Number("Scale", 1.0f);
        const std::string wanted = row.Text("Arrow Direction", "Down");
        for (const ArrowType type : {ArrowType::Up, ArrowType::Down, ArrowType::Left, ArrowType::Right})
            if (EqualsIgnoringCase(EnumName(type), wanted)) m_arrowType = type;
    }
    void Execute() override
    {
        On(BuildingBehavior::Instance().onBuildingSelectionChanged,
           &TActionRequiredBuildingTap::HandleBuildingSelectionChanged);
        GuidedTap::Execute();
    }
    void Abort() override
    {
        if (CityCamera* camera = CityCamera::Instance()) camera->CancelForceCamera();
        BuildingCtrl::globalSelectRspFilter = BUILDING_NONE;
        GuidedTap::Abort();
    }

protected:
    std::optional<Target> Find() override
    {
        const BuildingCtrl* building = BuildingBehavior::Instance().GetCtrl(m_type);
        CityCamera* camera = CityCamera::Instance();
        if (!building || !camera || GameUI::CurrentScreen() != "Manor" || !GameUI::IsIdle()) return std::nullopt;
        if (std::exchange(m_fixCamera, false)) return camera->ResetCamera(), std::nullopt;
        const Collider* collider = building->GetObject().GetBelow<Collider>();
        const auto bounds = collider ? WorldBoundsToUI(collider->GetBounds()) : std::nullopt;
        if (!bounds) return std::nullopt;
        Box box = Box::Around(bounds->Center(), bounds->Size() * m_tapScale);
        const UIBuildingHUD* hud = building->ShownHUD(); // a tap on its name plate selects the building, too
        if (hud && hud->plate->IsActive()) box.Include(BoundsOf(*hud->plate));
        return Target{box, nullptr};
    }
    void Found() override
    {
        BuildingCtrl::globalSelectRspFilter = m_type;
        if (CityCamera* camera = CityCamera::Instance()) camera->ForceCamera();
    }

private:
    void HandleBuildingSelectionChanged(const BuildingType& type, const bool& isSelected, const std::string&)
    {
        if (type == m_type && isSelected) Tapped();
    }
    BuildingType m_type = BUILDING_NONE;
    bool m_fixCamera = false;
    float m_tapScale = 1;
};
const ActionSheet requireBuilding{"TutorialRequireBuildingTap", "RequireBuildingTap", &TypeOf<TActionRequiredBuildingTap>};

// ---- a node or a chapter of the campaign's map

class TActionRequireWorld : public GuidedTap
{
    PLAIN_COMPONENT(TActionRequireWorld)
public:
    void LoadFrom(const ActionRow& row) override
    {
        GuidedTap::LoadFrom(row);
        m_arrowType = ArrowType::Down;
        m_world = row.Text("ID");
        m_isRegion = row.Says("Is Chapter", "y");
    }
    void Execute() override
    {
        m_chapter = m_isRegion ? Parse<int>(m_world).value_or(0) : 0;
        if (m_isRegion && m_chapter == 0 && !m_world.empty())
            LogWarning("Tutorial Action: can not parse region from {}", m_world);
        if (m_world.empty() || (m_isRegion && m_chapter == 0)) return ActionComplete();
        GuidedTap::Execute();
    }

protected:
    std::optional<Target> Find() override
    {
        if (GameUI::CurrentScreen() != "Campaign") return std::nullopt;
        return m_isRegion ? FindChapter() : FindNode();
    }

private:
    std::optional<Target> FindChapter()
    {
        CampaignMap* map = CampaignMap::Instance();
        const CampaignRegionArea* area = map ? map->GetArea(m_chapter) : nullptr;
        const auto place = area && area->guideArea ? WorldPointToUI(area->guideArea->Position()) : std::nullopt;
        if (!place) return std::nullopt;
        On(map->onChapterTap, &TActionRequireWorld::HandleChapterTaped);
        return Target{Box::Around(*place, Vec2(200)), nullptr};
    }
    std::optional<Target> FindNode()
    {
        CampaignNode* node = CampaignMgr::Instance().GetNode(m_world);
        if (!node) return std::nullopt;
        if (!node->CanDoCampaign()) return GiveUp(), std::nullopt; // some day
        if (!node->CanChallenge()) {                               // never again
            FailStep();
            Tapped();
            return std::nullopt;
        }
        const Collider* collider = node->GetCollider();
        const auto box = collider && collider->IsActive() ? WorldBoundsToUI(collider->GetBounds()) : std::nullopt;
        if (!box) return std::nullopt;
        On(node->onNodeTaped, &TActionRequireWorld::Tapped);
        return Target{*box, nullptr};
    }
    void HandleChapterTaped(const int& chapter)
    {
        if (chapter == m_chapter) Tapped();
    }
    std::string m_world;
    int m_chapter = 0;
    bool m_isRegion = false;
};
const ActionSheet requireWorld{"TutorialRequireWorld", "RequireWorld", &TypeOf<TActionRequireWorld>};

} // namespace
} // namespace kelmor
