#include "alliance/war/WarMap.h"

#include "engine/Device.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Physics.h"
#include "engine/RealLater.h"
#include "engine/Template.h"
#include "engine/ui/UIFollow.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace kelmor
{

// ---- a place's label

void UIAllianceWarNodeHUD::Describe(Type<Self>& type) { type.Parts<&Self::bg, &Self::playerIcon, &Self::labelPower>(); }

UIAllianceWarNodeHUD* UIAllianceWarNodeHUD::Create(Object& anchor)
{
    Object* made = UIHudRoot::Make("Game/hud_alliance_war_node");
    if (!made) return nullptr;
    auto& follow = made->GetOrAdd<UIFollow>();
    follow.diesWithTarget = false; // the map is built while no camera looks at it yet
    follow.Follow(anchor);
    return made->Get<UIAllianceWarNodeHUD>();
}

void UIAllianceWarNodeHUD::SetHudInfo(const UIAllianceWarNodeDetailInfo& place)
{
    playerIcon->GetObject().SetActive(!place.playerIcon.empty());
    playerIcon->Show(place.playerIcon, place.playerFrameIcon);
    labelPower->SetText(place.teamPower > 0 ? Text::Ready(UIUtility::NumFormat(place.teamPower))
                                            : Text("ALLIANCEWAR/UNDEFENDED"));
    labelPower->SetColor(place.isFriend ? Color::Hex(0x9FD0FF) : Color::Hex(0xFFB3A3));
}

bool UIAllianceWarNodeHUD::IsAt(Vec2 pixels) const
{
    const UIFollow* follow = GetObject().Get<UIFollow>();
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!IsActive() || !follow || !follow->IsVisible() || !root) return false;
    const auto isOn = [&](const UIWidget& part) {
        const Matrix toRoot = glm::inverse(root->GetObject().ToWorld()) * part.GetObject().ToWorld();
        return part.IsActive() && part.LocalBox().Through(toRoot).Contains(root->FromScreen(pixels));
    };
    return isOn(*bg) || isOn(*playerIcon);
}

// ---- a place

void UIAllianceWarNode::Describe(Type<Self>& type)
{
    type.Fields<&Self::NodeList, &Self::flags, &Self::neutral, &Self::own, &Self::enemy, &Self::top>();
}

void UIAllianceWarNode::SetContent(const UIAllianceWarNodeDetailInfo& place)
{
    m_slot = place.nodeSlot;
    for (std::size_t i = 0; i < NodeList.size(); ++i)
        if (NodeList[i]) NodeList[i]->SetActive(static_cast<int>(i) + 1 == place.nodeLevel);
    const bool isHeld = place.status != AllianceWarNodeStatus::Neutral;
    for (const Ref<Renderer>& flag : flags) {
        if (!flag) continue;
        Renderer::Look look = flag->GetLook();
        look.color = look.trim = !isHeld ? neutral : place.isFriend ? own : enemy;
        flag->SetLook(look);
    }
    if (place.pointSlot < 0 || !GetObject().IsActive()) return; // a picture of one; or one behind a fight
    m_shield.Stop();
    Cancel(&Self::ShieldEnds);
    if (place.shield) {
        m_shield = PlayEffect("fx_alliance_war_shield", GetObject());
        RealLater(*this, place.shield.Remaining(), &Self::ShieldEnds);
    }
    if (!m_hud && isHeld) m_hud = UIAllianceWarNodeHUD::Create(top ? *top : GetObject());
    if (!m_hud) return;
    m_hud->GetObject().SetActive(isHeld);
    if (isHeld) m_hud->SetHudInfo(place);
}

// The places' names must not be visible in front of the battlefield.
void UIAllianceWarNode::Disabled()
{
    m_shield.Stop();
    Cancel(&Self::ShieldEnds);
    if (m_hud) m_hud->GetObject().Destroy();
    m_hud = nullptr;
}

void UIAllianceWarNode::Enabled()
{
    const auto place = m_slot.empty() ? std::nullopt : AllianceWarMgr::Instance().GetNodeDetail(m_slot, false);
    if (place) SetContent(*place);
}

void UIAllianceWarNode::ShieldEnds() { m_shield.End(); }

void UIAllianceWarNode::Tap()
{
    PlayUISound("siege_fortress_tap");
    PlayEffect("fx_alliance_war_node_tap_feedback", GetObject());
    AllianceWarMgr::Instance().HandleAllianceWarNodeClick(m_slot);
}

// ---- one as a picture

void UI3DIconAllianceWarNode::SetInfo(UIAllianceWarNodeDetailInfo place)
{
    static constexpr std::array kHeights{5.0f, 6.0f, 8.0f, 11.0f, 14.0f}; // by tier
    const auto tier = static_cast<std::size_t>(std::clamp(place.nodeLevel, 1, 5)) - 1;
    Object* building = Put("maps/WarPlace", kHeights[tier]);
    place.pointSlot = -1;
    if (building) building->Get<UIAllianceWarNode>()->SetContent(place);
}

// Over the report it is the player's already.
void ShowTakenPlace(const Battle&, const proto::MsgCombatEndRsp& end, Object& frame)
{
    const AllianceWarMgr& wars = AllianceWarMgr::Instance();
    auto place = wars.GetNodeDetail(wars.AttackingNode(), false);
    if (!place || !end.firstTimeVictory) return;
    place->isFriend = true;
    place->status = AllianceWarNodeStatus::Captured;
    frame.Add<UI3DIconAllianceWarNode>().SetInfo(std::move(*place));
}

// ---- all of them

void AllianceWarConfig::Describe(Type<Self>& type) { type.Fields<&Self::place>(); }

void AllianceWarConfig::Created()
{
    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    On(wars.OnWarInfoUpdate, &Self::UpdateWar);
    On(wars.OnNodeUpdated, &Self::UpdatePlace);
    UpdateWar(); // as it was the last time
}

UIAllianceWarNode* AllianceWarConfig::Find(std::string_view node) const
{
    const auto* found = FindIn(m_nodes, node, [](const auto& one) { return std::string_view(one->Slot()); });
    return found ? found->Get() : nullptr;
}

UIAllianceWarNode* AllianceWarConfig::FindBelowPlate(Vec2 pixels) const
{
    const auto* found = FindIn(m_nodes, [&](const auto& node) { return node && node->HasPlateAt(pixels); });
    return found ? found->Get() : nullptr;
}

void AllianceWarConfig::UpdateWar()
{
    const proto::AllianceWarDetail* war = AllianceWarMgr::Instance().War();
    if (!war || (war->startTime == m_shown && war->nodes.size() == m_sent)) return;
    for (const auto& node : m_nodes)
        if (node) node->GetObject().Destroy();
    m_nodes.clear();
    m_shown = war->startTime;
    m_sent = war->nodes.size();
    const TemplatePtr made = FindTemplate(place);
    if (!made) return LogWarning("The map has no places: {}", place);
    for (const UIAllianceWarNodeDetailInfo& info : AllianceWarMgr::Instance().GetAllNodeInfo()) {
        Object* spot = GetObject().Child(fmt::format("{}-{}", info.nodeLevel, info.pointSlot));
        if (!spot) spot = &GetObject();
        auto* node = made->Copy(spot).Get<UIAllianceWarNode>();
        if (!node) continue;
        node->SetContent(info);
        m_nodes.emplace_back(*node);
    }
}

void AllianceWarConfig::UpdatePlace(const std::string& node)
{
    UIAllianceWarNode* shown = Find(node);
    const auto info = AllianceWarMgr::Instance().GetNodeDetail(node, false);
    if (shown && info) shown->SetContent(*info);
}

// ---- from above

void AllianceWarCamera::Describe(Type<Self>& type)
{
    type.Fields<&Self::least, &Self::most, &Self::leastNear, &Self::mostNear, &Self::fovMin, &Self::fovMax, &Self::dragScale,
                &Self::wheelScale>();
}

void AllianceWarCamera::Created() { m_camera = GetObject().Get<Camera>(); }

void AllianceWarCamera::Enabled()
{
    SwipeListener::Enabled();
    On(Gestures::OnSwipe(), &Self::OnDrag);
    On(Gestures::OnPinch(), &Self::OnPinch);
    On(Gestures::OnTap(), &Self::OnTap);
}
void AllianceWarCamera::Disabled()
{
    Off(Gestures::OnSwipe(), &Self::OnDrag);
    Off(Gestures::OnPinch(), &Self::OnPinch);
    Off(Gestures::OnTap(), &Self::OnTap);
    SwipeListener::Disabled();
}

void AllianceWarCamera::MoveBy(Vec2 way)
{
    if (!m_camera) return;
    const float wide = fovMax > fovMin ? (m_camera->fieldOfView - fovMin) / (fovMax - fovMin) : 0;
    const Vec2 from = glm::mix(leastNear, least, wide), to = glm::mix(mostNear, most, wide);
    const Vec3 place = GetObject().LocalPosition();
    GetObject().SetLocalPosition(
        {std::clamp(place.x + way.x, from.x, to.x), place.y, std::clamp(place.z + way.y, from.y, to.y)});
}

void AllianceWarCamera::Zoom(float by)
{
    if (!m_camera) return;
    m_camera->fieldOfView = std::clamp(m_camera->fieldOfView + by, fovMin, fovMax);
    MoveBy(Vec2(0)); // nearer it may go further
}

void AllianceWarCamera::OnDrag(const Gesture& gesture)
{
    if (!gesture.beganOnUI) MoveBy(gesture.movement * (-dragScale / static_cast<float>(Device::Facts().screenWidth)));
}
void AllianceWarCamera::OnPinch(const Gesture& gesture)
{
    if (!gesture.beganOnUI) Zoom(-gesture.pinch * wheelScale);
}
void AllianceWarCamera::OnTap(const Gesture& gesture)
{
    if (gesture.beganOnUI || !m_camera) return;
    for (const auto* places : Object::FindAll<AllianceWarConfig>())
        if (auto* node = places->FindBelowPlate(gesture.position)) return node->Tap();
    const auto hit = Physics::Cast(m_camera->ScreenRay(gesture.position), MaskOf({"Default"}));
    if (auto* node = hit && hit->object ? hit->object->Get<UIAllianceWarNode>() : nullptr) node->Tap();
}

} // namespace kelmor
