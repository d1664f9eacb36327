#include "tutorial/overlay/UITutorialText.h"

#include "engine/Engine.h"
#include "ui/UIUtility.h"

#include <cmath>

namespace kelmor
{
namespace
{
using Position = TutorialOverlay::TextPosition;
constexpr float kSpeed = 30; // characters a second

// Its middle, on a screen of this size.
Vec2 PlaceOf(Position position, Vec2 screen, Vec2 size)
{
    constexpr float kEdge = 36, kMainButton = 400; // that stands in the corner
    const Vec2 far = (screen - size) / 2.0f - Vec2(kEdge);
    switch (position) {
    case Position::Top:
        return {0, far.y - 90}; // below the player's resources
    case Position::Bottom:
        return {std::min(0.0f, (screen.x - size.x) / 2 - kMainButton), -far.y};
    case Position::Left:
        return {-far.x, 0};
    case Position::Right:
        return {far.x, 0};
    case Position::BottomLeft:
        return -far;
    default:
        return Vec2(0);
    }
}
} // namespace

void GameTutorialTextCollider::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Tap); }

void UITutorialText::Describe(Type<Self>& type)
{
    type.Parts<&Self::back, &Self::labelContent, &Self::tapTip, &Self::portrait, &Self::person>();
}

void UITutorialText::Created()
{
    m_typewriter = labelContent->GetObject().GetOrAdd<UITypewriter>();
    m_typewriter->charactersPerSecond = kSpeed;
    On(m_typewriter->onFinished, &Self::HandleTypewriterEndWork);
    On(UIRoot::OnScreenResized(), &Self::Fit);
}

void UITutorialText::SetInfo(const TutorialOverlay::Words& words)
{
    const bool hasPortrait = words.withPortrait && !words.portrait.empty();
    const bool isPerson = hasPortrait && words.portrait.starts_with("RIG_");
    const bool isMirrored = words.position == Position::Right;
    for (UIWidget* face : {static_cast<UIWidget*>(portrait.Get()), static_cast<UIWidget*>(person.Get())}) {
        const Vec3 place = face->GetObject().LocalPosition();
        face->GetObject().SetLocalPosition({std::abs(place.x) * (isMirrored ? 1 : -1), place.y, place.z});
    }
    portrait->GetObject().SetActive(hasPortrait && !isPerson);
    if (hasPortrait && !isPerson) UIUtility::SetImage(*portrait, words.portrait);
    if (isPerson)
        person->Enter(words.portrait, "");
    else
        person->GetObject().SetActive(false);

    // The words have the room that the face leaves.
    const float room = back->Width() - 72 - (hasPortrait ? portrait->Width() + 12 : 0);
    labelContent->SetSize({room, labelContent->Height()});
    const float aside = hasPortrait ? (portrait->Width() + 12) / 2 : 0;
    labelContent->GetObject().SetLocalPosition({isMirrored ? -aside : aside, labelContent->GetObject().LocalPosition().y, 0});
    labelContent->SetText(words.content);
    m_typewriter->Restart();
    m_hasTip = !words.tip.IsEmpty();
    tapTip->GetObject().SetActive(false);
    m_position = words.position;
    Fit();
}

void UITutorialText::Fit()
{
    if (const UIRoot* root = UIRoot::Above(GetObject()))
        GetObject().SetLocalPosition(Vec3(PlaceOf(m_position, {root->ActiveWidth(), root->ActiveHeight()}, back->Size()), 0));
}

void UITutorialText::HandleTypewriterEndWork() { tapTip->GetObject().SetActive(m_hasTip); }

void UITutorialText::Update()
{
    m_breath += static_cast<float>(Clock::RealFrame());
    tapTip->SetAlpha(std::round((0.7f + 0.3f * std::cos(m_breath * 5)) * 8) / 8);
}

} // namespace kelmor
