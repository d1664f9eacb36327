#include "modes/crusade/CrusaderVisualMgr.h"

#include "battle/report/RewardStories.h"
#include "collection/chests/ChestSnapshot.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroTables.h"
#include "core/Nodes.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Tween.h"
#include "modes/crusade/CrusaderMgr.h"
#include "platform/Sound.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

namespace
{
Ref<CrusaderVisualMgr> s_current;
constexpr double kBetweenSwipes = 0.3, kNextRock = 0.12, kRise = 0.7;

// What was in a round's chest. Who has seen it goes on along the road.
class CrusaderRewardSnapshot : public ChestSnapshot
{
    PLAIN_COMPONENT(CrusaderRewardSnapshot)
    void ExitChestOpen() override
    {
        CrusaderMgr::Instance().OpenChest();
        SwitchOut(ContextNodeType::Crusader, {key::UseCache = true});
    }
};
} // namespace

// ---- the path

void CrusaderVisualStep::Describe(Type<Self>& type) { type.Fields<&Self::depth>(); }

void CrusaderVisualStep::Hide()
{
    const std::vector<Object*> rocks = GetObject().Children();
    if (m_places.empty())
        for (const Object* rock : rocks) m_places.push_back(rock->LocalPosition());
    for (Object* rock : rocks) rock->SetActive(false);
}

void CrusaderVisualStep::Show(bool atOnce)
{
    const std::vector<Object*> rocks = GetObject().Children();
    for (std::size_t i = 0; i < std::min(rocks.size(), m_places.size()); ++i) {
        if (rocks[i]->IsActiveSelf()) continue;
        rocks[i]->SetActive(true);
        rocks[i]->SetLocalPosition(m_places[i]);
        if (atOnce) continue;
        rocks[i]->SetLocalPosition(m_places[i] - Vec3(0, depth, 0));
        Tweens::Move(*rocks[i], m_places[i],
                     {.seconds = kRise, .delay = static_cast<double>(i) * kNextRock, .ease = Ease::OutBack, .name = "Rise"});
    }
}

// ---- a round's place

void CrusaderNode::Describe(Type<Self>& type)
{
    type.Fields<&Self::toc_level, &Self::path, &Self::closedChest, &Self::openChest, &Self::depth>();
}

void CrusaderNode::Created()
{
    m_place = GetObject().LocalPosition();
    for (std::size_t i = 0; i < kHeroes; ++i) { // two before, three behind, all looking down the path
        Object& hero = Object::Make("hero " + std::to_string(i), &GetObject());
        const bool isBefore = i < 2;
        hero.SetLocalPosition({(isBefore ? static_cast<float>(i) * 2 - 1 : static_cast<float>(i) - 3) * 1.9f, 0.3f,
                               isBefore ? -1.6f : 0.9f});
        hero.SetLocalRotation(TurnAbout(kUp, 180));
        m_heroes[i] = &hero.Add<ModelSlot>();
    }
    SetChest(Chest::None);
}

void CrusaderNode::Bob(bool atOnce)
{
    if (std::exchange(m_isUp, true)) return;
    GetObject().SetActive(true);
    GetObject().SetLocalPosition(atOnce ? m_place : m_place - Vec3(0, depth, 0));
    if (!atOnce) Tweens::Move(GetObject(), m_place, {.seconds = kRise, .ease = Ease::OutBack, .name = "Rise"});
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
        const HeroDef* def = hero ? HeroMgr::GetDef(hero->id) : nullptr; // who isn't known leaves his place free
        if (def)
            m_heroes[i]->Show({.model = HeroTables::GetModel(*def, hero->star, hero->skinSlot), .type = LoadType::TOC});
        else
            m_heroes[i]->Clear();
    }
}

void CrusaderNode::SetChest(Chest chest)
{
    if (closedChest) closedChest->SetActive(chest == Chest::Closed);
    if (openChest) openChest->SetActive(chest == Chest::Open);
}

void CrusaderNode::Active(bool isNext)
{
    m_focus.Stop();
    if (isNext) m_focus = PlayEffect("fx_toc_focus", GetObject());
}

// ---- the map

void CrusaderVisualMgr::Describe(Type<Self>& type)
{
    type.Fields<&Self::overview, &Self::detail, &Self::down, &Self::near, &Self::lights>();
}

CrusaderVisualMgr* CrusaderVisualMgr::Current() { return s_current.Get(); }

void CrusaderVisualMgr::Enabled()
{
    SwipeListener::Enabled();
    s_current = this;
    On(Gestures::OnSwipe(), &Self::Swiped);
    On(Gestures::OnTap(), &Self::Tapped);
    On(CrusaderMgr::Instance().onCrusaderUpdate, &Self::StateChanged);
}

void CrusaderVisualMgr::Disabled()
{
    SwipeListener::Disabled();
    m_showing.Stop();
}

CrusaderNode* CrusaderVisualMgr::Node(int round) const
{
    const auto node = std::ranges::find_if(m_nodes, [round](const auto& one) { return one->toc_level == round; });
    return node == m_nodes.end() ? nullptr : node->Get();
}

void CrusaderVisualMgr::Begin()
{
    m_nodes.clear();
    for (CrusaderNode* node : Object::FindAll<CrusaderNode>(true)) m_nodes.push_back(node);
    for (const auto& node : m_nodes) node->Sink();
    m_showing = Show(true);
}

void CrusaderVisualMgr::StateChanged()
{
    if (m_nodes.empty() || OpeningChest()) return;
    m_showing.Stop();
    m_showing = Show(CrusaderMgr::Instance().IsOpponentEmpty());
}

// 0, 1, 2, 1, 0 … for the tiers from the first on.
int CrusaderVisualMgr::GetSceneSetting(int tier, int count)
{
    if (tier < 2 || count < 2) return 0;
    const int round = 2 * (count - 1), place = (tier - 1) % round;
    return place < count ? place : round - place;
}

// What has been won stands there with its open chest; the next one rises, and the path to it.
Process CrusaderVisualMgr::Show(bool atOnce)
{
    const CrusaderMgr& crusade = CrusaderMgr::Instance();
    const Crusader* run = crusade.State();
    if (!run) co_return;
    if (lights) lights->SwitchTo(GetSceneSetting(run->tier, static_cast<int>(lights->sceneVisualSettings.size())));
    const int chest = crusade.HasChest() ? run->chestToOpen->round.Get() : 0;
    if (m_tier != run->tier || crusade.IsOpponentEmpty())
        for (const auto& node : m_nodes) node->Sink(); // another run
    const bool isNew = std::exchange(m_tier, run->tier) != run->tier;
    for (int round = 1; CrusaderNode* node = Node(round); ++round) {
        if (crusade.IsOpponentEmpty() && round > 1) break;
        const bool isBeaten = round < run->level, isNear = round >= run->level && round <= run->level + 1;
        if (chest > 0 && round > chest) break; // its chest comes first
        const bool stands = atOnce || isNew || isBeaten;
        if (!stands && !node->IsUp()) co_await Seconds(0.2);
        node->Bob(stands);
        if (node->path && round <= run->level) node->path->Show(stands);
        node->SetChest(isBeaten && round != chest ? CrusaderNode::Chest::Open : CrusaderNode::Chest::None);
        node->Populate(isNear ? crusade.Opponent(round) : nullptr);
        node->Active(round == run->level && !crusade.IsOpponentEmpty());
    }
    LookAt(std::clamp<int>(chest > 0 ? chest : run->level, 1, static_cast<int>(m_nodes.size())), false, atOnce ? 0 : 1.2);
}

void CrusaderVisualMgr::LookAt(int round, bool closely, double seconds)
{
    const CrusaderNode* node = Node(round);
    if (!node) return;
    m_view = round;
    const Vec3 place = node->Place() + (closely ? detail : overview);
    const Quat turn = TurnAbout(kRight, closely ? near : down);
    if (seconds <= 0) {
        GetObject().SetPosition(place);
        GetObject().SetRotation(turn);
        return;
    }
    Tweens::MoveTo(GetObject(), place, {.seconds = seconds, .ease = Ease::InOutSine, .name = "Flight"});
    Tweens::TurnTo(GetObject(), turn, {.seconds = seconds, .ease = Ease::InOutSine, .name = "Turn"});
}

// ---- a chest

bool CrusaderVisualMgr::RewardTocVisual()
{
    if (!CrusaderMgr::Instance().HasChest() || m_nodes.empty()) return false;
    m_showing.Stop();
    m_showing = OpenRewards();
    return true;
}

Process CrusaderVisualMgr::OpenRewards()
{
    const CrusaderChest chest = *CrusaderMgr::Instance().State()->chestToOpen;
    GameUI::SwitchWhenIdle("Empty");
    LookAt(chest.round, true, 0);
    co_await Seconds(0.5);
    CrusaderNode* node = Node(chest.round);
    if (!node) co_return;
    node->SetChest(CrusaderNode::Chest::Closed);
    PlayUISound("toc_chest_drop");
    PlayEffect("fx_toc_chest_drop", node->GetObject());
    co_await Seconds(0.3);
    node->SetChest(CrusaderNode::Chest::Open);
    PlayEffect("fx_toc_chest_open", node->GetObject());
    PlayUISound("chest_open_one_click");
    co_await Seconds(1);
    auto info = std::make_shared<UIChestOpenInfo>();
    info->infoProvider = Object::Make("chest", &GetObject()).Add<CrusaderRewardSnapshot>();
    info->items = ChestSnapshot::GetChestItems(chest.rewards);
    GameUI::SwitchWhenIdle("ChestOpen", info, "screen_chest_openchest");
}

// ---- by finger

void CrusaderVisualMgr::Swiped(const Gesture& gesture)
{
    const CrusaderMgr& crusade = CrusaderMgr::Instance();
    if (gesture.movement.x == 0 || Clock::Game() - m_swiped < kBetweenSwipes || GameUI::CurrentScreen() != "Crusader") return;
    const int next = m_view + (gesture.movement.x < 0 ? 1 : -1);
    if (next < 1 || next > crusade.Round() + 1 || !Node(next) || !Node(next)->IsUp()) return;
    m_swiped = Clock::Game();
    LookAt(next, false, 0.7);
}

void CrusaderVisualMgr::Tapped(const Gesture& gesture)
{
    if (GameUI::CurrentScreen() != "Crusader" || gesture.beganOnUI || !gesture.picked) return;
    if (const auto* node = gesture.picked->GetAbove<CrusaderNode>()) EnterDetail(node->toc_level);
}

void CrusaderVisualMgr::EnterDetail(int round)
{
    const CrusaderMgr& crusade = CrusaderMgr::Instance();
    if (!crusade.Opponent(round) || round > crusade.Round() + 1 || !GameUI::IsIdle()) return;
    m_showing.Stop();
    m_showing = EnterWhenSeen(round);
}

Process CrusaderVisualMgr::EnterWhenSeen(int round)
{
    LookAt(round, true, 0.6);
    co_await Seconds(0.5);
    SwitchIn(ContextNodeType::CrusaderSetup, {key::CrusadeRound = round});
}

} // namespace kelmor
