#include "app/scenes/MapPrototype.h"

#include "engine/Engine.h"
#include "engine/Gestures.h"
#include "engine/Numbers.h"
#include "engine/Physics.h"
#include "engine/Tween.h"

namespace kelmor
{
namespace
{
constexpr const char *kMove = "move", *kHelper = "Helper"; // the layer of bosses that can be fought
constexpr float kWholePinch = 1900;
constexpr int kBosses = 3; // of a level

void Grey(Object& object)
{
    for (Renderer* renderer : object.GetAllBelow<Renderer>(true)) renderer->Override(kMainColor, MapPrototypeBoss::defeatColor);
}
} // namespace

void MapPrototypeRoute::Finish()
{
    if (owner && (index == 0 || owner->IsCleared(index - 1))) owner->ClearPiece(index);
}

// ---- a boss

void MapPrototypeBoss::Describe(Type<Self>& type) { type.Fields<&Self::height, &Self::pathParent, &Self::flag, &Self::top>(); }

void MapPrototypeBoss::Init(int level, float visualMin, float visualMax)
{
    levelOwner = level;
    m_min = visualMin;
    m_max = visualMax;
    m_up = GetObject().Position();
    m_down = m_up - kUp * height;
    if (flag) m_flagDown = flag->LocalPosition();
    if (pathParent)
        for (Object* piece : pathParent->Children()) {
            const Vec3 up = piece->Position(), down = up - kUp * ROUTE_HEIGHT[static_cast<std::size_t>(level)];
            auto& route = piece->Add<MapPrototypeRoute>();
            route.index = static_cast<int>(m_path.size());
            route.owner = this;
            if (const Renderer* renderer = piece->Get<Renderer>()) piece->Add<BoxCollider>().size = renderer->GetLook().size;
            piece->SetPosition(down);
            m_path.push_back({.object = piece, .up = up, .down = down});
        }
    GetObject().SetPosition(m_down);
    SetTouchable(false);
}

void MapPrototypeBoss::Update()
{
    const Camera* camera = Camera::Main();
    if (!allowVisual || !camera) return;
    const float height = camera->GetObject().Position().y;
    const bool isSeen = height > m_min && height <= m_max;
    if (isSeen == visual) return;
    visual = isSeen;
    SetTouchable(isSeen);
    StopAll();
    isSeen ? Rise(height) : Sink(height);
}

void MapPrototypeBoss::Rise(float camera)
{
    double delay = 0.5;
    for (const Piece& piece : m_path) {
        const float way = glm::length(piece.up - piece.object->Position());
        const double seconds = way / ROUTE_HEIGHT[static_cast<std::size_t>(levelOwner)] * PATH_FADE_IN_TIME;
        Tweens::MoveInWorld(*piece.object, piece.up,
                            {.seconds = seconds, .delay = delay, .ease = Ease::OutSine, .name = kMove});
        delay += seconds * 0.5;
    }
    const double seconds = glm::length(m_up - GetObject().Position()) / camera * FADE_IN_TIME;
    Tweens::MoveInWorld(GetObject(), m_up, {.seconds = seconds, .delay = delay, .ease = Ease::OutSine, .name = kMove});
    if (defeat) RaiseFlag(static_cast<float>(delay + seconds));
}

void MapPrototypeBoss::Sink(float camera)
{
    constexpr double kDelay = 0.5;
    if (flag) Tweens::Move(*flag, m_flagDown, {.seconds = 0.5, .ease = Ease::Linear, .name = kMove});
    Tweens::MoveInWorld(
        GetObject(), m_down,
        {.seconds = glm::length(m_down - GetObject().Position()) / camera * FADE_OUT_TIME, .delay = kDelay, .name = kMove});
    for (auto piece = m_path.rbegin(); piece != m_path.rend(); ++piece) {
        const float way = glm::length(piece->down - piece->object->Position());
        const double seconds = way / ROUTE_HEIGHT[static_cast<std::size_t>(levelOwner)] * PATH_FADE_OUT_TIME;
        Tweens::MoveInWorld(*piece->object, piece->down,
                            {.seconds = seconds, .delay = kDelay, .ease = Ease::Linear, .name = kMove});
    }
}

void MapPrototypeBoss::StopAll()
{
    Tweens::Stop(GetObject(), kMove);
    for (const Piece& piece : m_path) Tweens::Stop(*piece.object, kMove);
}

void MapPrototypeBoss::RaiseFlag(float delay)
{
    if (flag && top)
        Tweens::Move(*flag, top->LocalPosition(), {.seconds = 1, .delay = delay, .ease = Ease::OutSine, .name = kMove});
}

void MapPrototypeBoss::SetTouchable(bool touchable)
{
    if (Collider* own = GetObject().Get<Collider>()) own->SetEnabled(touchable);
    for (const Piece& piece : m_path)
        if (Collider* one = piece.object->Get<Collider>()) one->SetEnabled(touchable);
}

void MapPrototypeBoss::ClearPiece(int index)
{
    Piece& piece = m_path[static_cast<std::size_t>(index)];
    piece.isDefeated = true;
    Grey(*piece.object);
}

void MapPrototypeBoss::Defeat()
{
    defeat = true;
    Grey(GetObject());
    RaiseFlag(0);
}

// ---- the map

void MapPrototypeCore::Describe(Type<Self>& type)
{
    type.Fields<&Self::currentLevel, &Self::zoomLevelsBosses, &Self::zoomLevelPos, &Self::state, &Self::timeToWinGrid>();
}

std::vector<MapPrototypeBoss*> MapPrototypeCore::BossesOf(int level) const
{
    return zoomLevelsBosses[static_cast<std::size_t>(level)]->GetAllBelow<MapPrototypeBoss>(true);
}

void MapPrototypeCore::Started()
{
    const int levels = static_cast<int>(zoomLevelsBosses.size());
    const auto height = [&](int level) { return zoomLevelPos[static_cast<std::size_t>(level)].y; };
    for (int level = 0; level < levels; ++level)
        for (MapPrototypeBoss* boss : BossesOf(level))
            boss->Init(level, level > 0 ? (height(level - 1) + height(level)) / 2 : 0,
                       level + 1 < levels ? (height(level) + height(level + 1)) / 2 : height(level) + 10);
    On(Gestures::OnTap(), &Self::Tap);
    On(Gestures::OnPinch(), &Self::Pinch);
    SetLight(true);
    Unlock(1);
    if (Camera* camera = Camera::Main()) camera->GetObject().SetPosition(zoomLevelPos[static_cast<std::size_t>(currentLevel)]);
}

void MapPrototypeCore::Unlock(int number)
{
    for (MapPrototypeBoss* boss : BossesOf(currentLevel))
        if (Parse<int>(boss->GetObject().Name()) == number) boss->allowVisual = true;
}

void MapPrototypeCore::SetLight(bool on)
{
    Object& root = *zoomLevelsBosses[static_cast<std::size_t>(currentLevel)];
    root.SetActive(true);
    if (Light* light = root.GetBelow<Light>(true)) light->SetEnabled(on);
}

void MapPrototypeCore::FlyTo(int level)
{
    if (Camera* camera = Camera::Main())
        Tweens::MoveInWorld(camera->GetObject(), zoomLevelPos[static_cast<std::size_t>(level)], {.seconds = 1, .name = kMove});
}

void MapPrototypeCore::Tap(const Gesture& gesture)
{
    const Camera* camera = Camera::Main();
    const auto hit = camera ? Physics::Cast(camera->ScreenRay(gesture.position), kAllLayers) : std::nullopt;
    if (state != State::Free || gesture.beganOnUI || !hit) return;
    if (hit->object->Layer() != LayerNumber(kHelper)) {
        if (MapPrototypeRoute* piece = hit->object->Get<MapPrototypeRoute>()) piece->Finish();
        return;
    }
    m_chosen = hit->object->GetAbove<MapPrototypeBoss>();
    if (!m_chosen) return;
    FlyTo(m_chosen->levelOwner);
    if (m_chosen->IsReached() && !m_chosen->defeat) DefeatCurrentBoss();
}

void MapPrototypeCore::DefeatCurrentBoss()
{
    m_isFreeNext = true;
    if (!m_chosen) return;
    m_chosen->Defeat();
    if (const int number = Parse<int>(m_chosen->GetObject().Name()).value_or(0); number < kBosses) return Unlock(number + 1);
    const bool isLast = currentLevel + 1 == static_cast<int>(zoomLevelsBosses.size());
    if (isLast || !std::ranges::all_of(BossesOf(currentLevel), &MapPrototypeBoss::defeat)) return;
    SetLight(false);
    ++currentLevel;
    SetLight(true);
    Unlock(1);
    FlyTo(currentLevel);
}

void MapPrototypeCore::Pinch(const Gesture& gesture)
{
    if (state != State::Free || gesture.pinch == 0) return;
    if (gesture.pinch * pinchPower < 0) pinchPower = 0;
    pinchPower += gesture.pinch;
}

void MapPrototypeCore::Update()
{
    const auto step = static_cast<float>(Clock::Frame());
    Camera* camera = Camera::Main();
    if (pinchPower != 0 && camera) {
        const Vec3 target = zoomLevelPos[pinchPower > 0 ? 0 : static_cast<std::size_t>(currentLevel)];
        const Vec3 place = camera->GetObject().Position();
        camera->GetObject().SetPosition(place + (target - place) * std::min(1.0f, std::abs(pinchPower) / kWholePinch));
    }
    m_pinchLoss += step;
    if (m_pinchLoss >= PINCH_LOST_CD) {
        m_pinchLoss = 0;
        pinchPower = MoveTowards(pinchPower, 0.0f, 1);
    }
    if (std::exchange(m_isFreeNext, false)) {
        m_chosen = nullptr;
        state = State::Free;
    } else if (state == State::Win)
        m_timeToWin = std::clamp(m_timeToWin + step, 0.0f, timeToWinGrid);
}

void MapPrototypeCore::Tell(TestPanel& panel)
{
    if (state != State::Win) return;
    if (m_timeToWin >= timeToWinGrid && !m_isFreeNext) {
        panel.Words(" \nCongratulation! ");
        if (panel.Button("OK")) DefeatCurrentBoss();
        return;
    }
    const int marks = Round(m_timeToWin * 20 / timeToWinGrid);
    std::string fight;
    for (int i = 0; i < marks; ++i) fight += i > marks / 2 ? "> " : "< ";
    panel.Words("\n\n\nfighting...\n" + fight);
}

} // namespace kelmor
