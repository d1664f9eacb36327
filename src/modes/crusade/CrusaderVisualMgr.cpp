#include "modes/crusade/CrusaderVisualMgr.h"

#include "assets/SceneVisualMgr.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/chests/ChestSnapshot.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroTables.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Nodes.h"
#include "engine/Animator.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Physics.h"
#include "engine/Random.h"
#include "engine/Tween.h"
#include "engine/ui/UITouch.h"
#include "modes/crusade/CrusaderMgr.h"
#include "modes/crusade/GameScreenCrusader.h"
#include "modes/dungeons/RealmProps.h"
#include "platform/Sound.h"
#include "player/UserMgr.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/Seen.h"

#include <cmath>
#include <set>

namespace kelmor
{
using namespace proto;

namespace
{
Ref<CrusaderVisualMgr> s_current;
const Setting<int> kMostTiers{"TOC Max Tier", 0};
constexpr float kFullTurn = 360; // degrees
constexpr double kBetweenSwipes = 0.3, kNextRock = 0.12, kNextNode = 0.2, kRise = 0.7, kQuake = 0.8;

struct Paths
{
    std::int64_t run = 0;    // its start time
    std::set<int> haveRisen; // rounds; their paths stand at once when the map is entered again
};
Session<Paths> s_paths;

// The contents of a round's chest. Afterwards the player continues on the map.
class CrusaderRewardSnapshot : public ChestSnapshot
{
    PLAIN_COMPONENT(CrusaderRewardSnapshot)
    void ExitChestOpen() override
    {
        if (CrusaderVisualMgr* map = CrusaderVisualMgr::Current()) map->OnRewardConfirm();
    }
};
} // namespace

// ---- the path

void CrusaderVisualStep::Describe(Type<Self>& type) { type.Fields<&Self::depth>(); }

void CrusaderVisualStep::Hide()
{
    if (m_stones.empty())
        for (Object* stone : GetObject().Children())
            m_stones.push_back({.object = *stone, .place = stone->LocalPosition(), .turn = stone->LocalRotation()});
    for (const Stone& stone : m_stones) stone.object->SetActive(false);
}

void CrusaderVisualStep::Show(bool atOnce)
{
    double delay = 0;
    for (Stone& stone : m_stones) {
        Object& object = *stone.object;
        if (object.IsActiveSelf()) continue;
        object.SetActive(true);
        object.SetLocalPosition(stone.place);
        object.SetLocalRotation(stone.turn);
        stone.angle = atOnce ? kFullTurn : 0;
        stone.settled = Clock::Game() + delay; // so that the stones don't float in step
        delay += kNextRock;
        if (atOnce) continue;
        stone.axis = Random::Direction();
        stone.speed = static_cast<float>(Random::Whole(45, 90));
        object.SetLocalPosition(stone.place - Vec3(0, depth, 0));
        Tweens::Move(object, stone.place, {.seconds = kRise, .delay = delay, .ease = Ease::OutBack, .name = "Rise"});
    }
}

void CrusaderVisualStep::Update()
{
    constexpr float kLastTurn = 180, kFloat = 0.12f; // degrees per second; units
    for (Stone& stone : m_stones) {
        if (!stone.object->IsActiveSelf()) continue;
        const bool isRising = Tweens::IsRunning(*stone.object, "Rise");
        if (stone.angle < kFullTurn) { // spins on until it stands as before
            stone.angle += (isRising ? stone.speed : kLastTurn) * static_cast<float>(Clock::Frame());
            stone.angle = std::min(stone.angle, kFullTurn);
            stone.object->SetLocalRotation(TurnAbout(stone.axis, stone.angle) * stone.turn);
            stone.settled = Clock::Game();
        } else if (!isRising) {
            const auto height = kFloat * static_cast<float>(std::sin(Clock::Game() - stone.settled));
            stone.object->SetLocalPosition(stone.place + Vec3(0, height, 0));
        }
    }
}

// ---- a round's place

void CrusaderNode::Describe(Type<Self>& type)
{
    type.Fields<&Self::toc_level, &Self::path, &Self::chest, &Self::rock, &Self::depth>();
}

void CrusaderNode::Created()
{
    m_place = GetObject().Position();
    // Two before, the others behind them, all looking down the path.
    constexpr std::array<Vec3, kHeroes> kPlaces{
        {{-2, 0, -1.9f}, {2, 0, -1.9f}, {0, 0, 1.2f}, {-3.6f, 0, 1.2f}, {3.6f, 0, 1.2f}}};
    for (std::size_t i = 0; i < kHeroes; ++i) {
        Object& hero = Object::Make("hero " + std::to_string(i), &GetObject());
        hero.SetLocalPosition(kPlaces[i]);
        hero.SetLocalRotation(TurnAbout(kUp, 180));
        m_heroes[i] = &hero.Add<ModelSlot>();
    }
    SetChest(Chest::None);
}

void CrusaderNode::Bob(bool atOnce)
{
    if (std::exchange(m_isUp, true)) return;
    GetObject().SetActive(true);
    GetObject().SetPosition(atOnce ? m_place : m_place - Vec3(0, depth, 0));
    if (!atOnce) Tweens::MoveInWorld(GetObject(), m_place, {.seconds = kRise, .ease = Ease::OutBack, .name = "Rise"});
}

void CrusaderNode::Sink()
{
    m_isUp = false;
    m_focus.Stop();
    GetObject().SetActive(false);
    if (path) path->Hide();
}

void CrusaderNode::Populate(const CrusaderLevel* opponents)
{
    for (std::size_t i = 0; i < kHeroes; ++i) {
        const MemHero* hero = opponents && i < opponents->levelHeros.size() ? &opponents->levelHeros[i] : nullptr;
        const HeroDef* def = hero ? HeroMgr::GetDef(hero->id) : nullptr; // the place of an unknown hero stays empty
        if (def)
            m_heroes[i]->Show({.model = HeroTables::GetModel(*def, hero->star, hero->skinSlot),
                               .type = LoadType::TOC,
                               .awakeningType = GetBestAwakeningType(hero->awakening->awakenings),
                               .side = CharacterDef::ENEMY_TROOP_COLOR});
        else
            m_heroes[i]->Clear();
    }
}

void CrusaderNode::SetChest(Chest state)
{
    if (!chest) return;
    chest->GetObject().SetActive(state != Chest::None);
    if (state == Chest::Open && !chest->IsState("Open", 0)) chest->SetTrigger("Open"); // an emptied chest stays open
}

void CrusaderNode::Active(bool isNext)
{
    m_focus.Stop();
    if (isNext) m_focus = PlayEffect("fx_toc_focus", GetObject());
    if (rock) rock->Pulse(isNext);
}

// ---- the map

void CrusaderVisualMgr::Describe(Type<Self>& type) { type.Fields<&Self::overview, &Self::detail, &Self::down, &Self::near>(); }

CrusaderVisualMgr* CrusaderVisualMgr::Current() { return s_current.Get(); }

void CrusaderVisualMgr::Enabled()
{
    SwipeListener::Enabled();
    s_current = this;
    On(Gestures::OnSwipe(), &Self::Swiped);
    On(Gestures::OnTap(), &Self::Tapped);
    On(CrusaderMgr::Instance().onCrusaderUpdate, &Self::StateChanged);
    On(GameUI::OnScreenSwitchBegin, &Self::ScreenChanges);
}

void CrusaderVisualMgr::Disabled()
{
    SwipeListener::Disabled();
    m_showing.Stop();
    m_isOpening = false;
}

CrusaderNode* CrusaderVisualMgr::Node(int round) const
{
    const auto* node = FindIn(m_nodes, [round](const auto& one) { return one->toc_level == round; });
    return node ? node->Get() : nullptr;
}

void CrusaderVisualMgr::Begin()
{
    m_nodes.clear();
    for (CrusaderNode* node : Object::FindAll<CrusaderNode>()) m_nodes.emplace_back(node);
    for (const auto& node : m_nodes) node->Sink();
    m_showing = Show(true);
}

void CrusaderVisualMgr::StateChanged()
{
    if (m_nodes.empty() || m_isOpening) return;
    m_showing.Stop();
    m_showing = Show(CrusaderMgr::Instance().IsOpponentEmpty());
}

// 0, 1, 2, 1, 0 and so on, from the first tier.
int CrusaderVisualMgr::GetSceneSetting(int tier, int count)
{
    if (tier < 2 || count < 2) return 0;
    const int round = 2 * (count - 1), place = (tier - 1) % round;
    return place < count ? place : round - place;
}

// Shows the won rounds with open chests, and lets the next round and its path rise. For a new run the map is cleared first, as
// soon as it is visible, and at the end the player sees the opponents of the first round.
Process CrusaderVisualMgr::Show(bool atOnce)
{
    const CrusaderMgr& crusade = CrusaderMgr::Instance();
    const Crusader* run = crusade.State();
    if (!run) co_return;
    const int level = run->level, chest = crusade.HasChest() ? run->chestToOpen->round : 0;
    if (SceneVisualMgr* lights = SceneVisualMgr::Current())
        lights->SwitchTo(GetSceneSetting(run->tier, static_cast<int>(lights->sceneVisualSettings.size())));
    if (std::exchange(s_paths->run, run->startTime) != run->startTime) s_paths->haveRisen.clear();
    const bool isNewRun = std::exchange(m_run, run->startTime) != run->startTime;
    if (isNewRun) {
        for (const auto& node : m_nodes) node->Sink();
        if (!atOnce) {
            LookAt(1, false, 0);
            co_await ShakeCamera();
        }
    }
    const int last = crusade.IsOpponentEmpty() ? 1 : chest > 0 ? chest : level + 1;
    LookAt(std::clamp(chest > 0 ? chest : level, 1, std::max(static_cast<int>(m_nodes.size()), 1)), false, atOnce ? 0 : 1.2);
    for (int round = 1; Node(round); ++round) {
        if (chest > 0 && round == chest + 1) continue; // rises once the chest has been opened
        CrusaderNode& node = *Node(round);
        const bool isBeaten = round < level, stands = atOnce || isBeaten || round > last || node.IsUp();
        if (!stands) co_await Seconds(kNextNode);
        if (node.path && round <= std::min(level, last)) node.path->Show(!s_paths->haveRisen.insert(round).second || isBeaten);
        node.Bob(stands);
        node.SetChest(isBeaten && round != chest ? CrusaderNode::Chest::Open : CrusaderNode::Chest::None);
        node.Populate(isBeaten || round > last ? nullptr : crusade.Opponent(round));
        node.Active(round == level && crusade.Opponent(round));
    }
    if (isNewRun && !atOnce) co_await EnterWhenSeen(level);
}

Process CrusaderVisualMgr::ShakeCamera()
{
    PlayUISound("toc_entry");
    Tweens::Shake(GetObject(), Vec3(0.5f, 0.35f, 0), {.seconds = kQuake, .name = "Quake"});
    co_await Seconds(kQuake);
}

void CrusaderVisualMgr::LookAt(int round, bool closely, double seconds)
{
    const CrusaderNode* node = Node(round);
    if (!node) return;
    m_view = round;
    m_isClose = closely;
    const Vec3 place = node->Place() + (closely ? detail : overview);
    const Quat turn = TurnAbout(kRight, closely ? near : down);
    if (seconds <= 0) {
        GetObject().SetPosition(place);
        GetObject().SetRotation(turn);
        return;
    }
    Tweens::MoveInWorld(GetObject(), place, {.seconds = seconds, .ease = Ease::InOutSine, .name = "Flight"});
    Tweens::Turn(GetObject(), {closely ? near : down, 0, 0}, {.seconds = seconds, .ease = Ease::InOutSine, .name = "Turn"});
}

// ---- a chest

bool CrusaderVisualMgr::RewardTocVisual()
{
    if (!CrusaderMgr::Instance().HasChest() || m_nodes.empty()) return false;
    m_showing.Stop();
    m_isOpening = true;
    m_showing = OpenRewards();
    return true;
}

Process CrusaderVisualMgr::OpenRewards()
{
    const CrusaderChest chest = *CrusaderMgr::Instance().State()->chestToOpen;
    GameUI::SwitchWhenIdle("Empty");
    m_isOpening = false; // the won rounds are complete
    co_await Show(true);
    m_isOpening = true;
    LookAt(chest.round, true, 0.4);
    co_await Seconds(0.5);
    if (CrusaderNode* node = Node(chest.round)) {
        node->SetChest(CrusaderNode::Chest::Closed);
        PlayUISound("toc_chest_drop");
        PlayEffect("fx_toc_chest_drop", node->GetObject());
        co_await Seconds(0.3);
        node->SetChest(CrusaderNode::Chest::Open);
        PlayUISound("chest_open_one_click");
        PlayEffect("fx_toc_chest_open", node->GetObject());
        co_await Seconds(1);
    }
    auto info = std::make_shared<UIChestOpenInfo>();
    info->infoProvider = Object::Make("chest", &GetObject()).Add<CrusaderRewardSnapshot>();
    info->items = ChestSnapshot::GetChestItems(chest.rewards);
    GameUI::SwitchWhenIdle("ChestOpen", info);
}

void CrusaderVisualMgr::OnRewardConfirm()
{
    m_showing.Stop();
    m_showing = GoOn();
}

Process CrusaderVisualMgr::GoOn()
{
    CrusaderMgr& crusade = CrusaderMgr::Instance();
    GameUI::SwitchWhenIdle("Crusader", crusade);
    co_await crusade.OpenChest();
    m_isOpening = false;
    TellOfNewTier();
    const bool goesOn = crusade.Opponent(crusade.Round()) && !crusade.HasChest();
    if (goesOn) co_await ShakeCamera();
    co_await Show(false);
    if (!goesOn) co_return;
    co_await Seconds(kRise);
    co_await EnterWhenSeen(crusade.Round());
}

// Shown once for each tier.
void CrusaderVisualMgr::TellOfNewTier()
{
    const Crusader* run = CrusaderMgr::Instance().State();
    const int next = run->tier + 1;
    if (run->tier != run->clearTier || next > kMostTiers || UserMgr::TocNewTierNotice >= next) return;
    UserMgr::TocNewTierNotice = next;
    UserMgr::SaveUserSettings();
    CenterMessage({.title = "TOC/NEW_TIER_TIP_TITLE",
                   .content = Text("TOC/NEW_TIER_TIP", {std::to_string(next)}),
                   .icon = "icon_restoccurrency",
                   .isCurrent = [next] {
                       const Crusader* now = CrusaderMgr::Instance().State();
                       return now && now->tier < next;
                   }});
}

// ---- touches

void CrusaderVisualMgr::Swiped(const Gesture& gesture)
{
    const CrusaderMgr& crusade = CrusaderMgr::Instance();
    if (gesture.movement.x == 0 || Clock::Game() - m_swiped < kBetweenSwipes || GameUI::CurrentScreen() != "Crusader") return;
    if (IsEntering() || glm::distance(gesture.position, gesture.start) < UITouch::RollPixels()) return; // a tap, perhaps
    const int next = m_view + (gesture.movement.x < 0 ? 1 : -1);
    if (next < 1 || next > crusade.Round() + 1 || !Node(next) || !Node(next)->IsUp()) return;
    m_swiped = Clock::Game();
    LookAt(next, false, 0.7);
}

void CrusaderVisualMgr::Tapped(const Gesture& gesture)
{
    const Camera* camera = GetObject().Get<Camera>();
    if (GameUI::CurrentScreen() != "Crusader" || gesture.beganOnUI || !camera) return;
    const auto hit = Physics::Cast(camera->ScreenRay(gesture.position), MaskOf({"Default"}));
    const auto* node = hit && hit->object ? hit->object->Get<CrusaderNode>() : nullptr;
    if (!node) return;
    if (CrusaderMgr::Instance().IsOpponentEmpty())
        kelmor::Show(UITocTierSelectInfo{CrusaderMgr::Instance().Tiers()}); // no enemies: a new run can begin
    else if (node->toc_level == m_view && Clock::Game() - m_swiped >= kBetweenSwipes && !m_showing.IsRunning())
        EnterDetail(node->toc_level);
}

void CrusaderVisualMgr::EnterDetail(int round)
{
    const CrusaderMgr& crusade = CrusaderMgr::Instance();
    if (!crusade.Opponent(round) || round > crusade.Round() + 1 || !GameUI::IsIdle() || m_isOpening || IsEntering()) return;
    if (RewardTocVisual()) return; // the server hasn't confirmed the opened chest
    if (m_showing.IsRunning()) {
        m_showing.Stop(); // the rocks that haven't risen yet appear at once
        m_showing = Show(true);
    }
    m_showing = EnterWhenSeen(round);
}

// When the player returns from a round's set-up screen, the camera moves back to the overview. When the player has left an open
// chest for another screen, it can be opened again.
void CrusaderVisualMgr::ScreenChanges(const std::string& from, const std::string& to)
{
    if (to == "Crusader" && from != "ChestOpen") m_isOpening = false;
    if (m_isClose && !m_isOpening && to == "Crusader") LookAt(std::min(m_view, CrusaderMgr::Instance().Round()), false, 0.6);
}

Process CrusaderVisualMgr::EnterWhenSeen(int round)
{
    LookAt(round, true, 0.6);
    co_await Seconds(0.5);
    const bool stays = ClientContext::Instance().HasNodeInStack(ContextNodeType::Crusader); // false while the city is loading
    if (stays && IsSeen("Crusader"))
        SwitchIn(ContextNodeType::CrusaderSetup, {key::CrusadeRound = round});
    else
        LookAt(round, false, 0.6);
}

} // namespace kelmor
