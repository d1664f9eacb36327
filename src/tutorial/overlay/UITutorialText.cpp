#include "tutorial/overlay/UITutorialText.h"

#include "assets/CommonDef.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/draw/Canvas.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
using Position = TutorialOverlay::TextPosition;
constexpr float kSpeed = 30; // characters a second

// The distance from the lower edge in the corner. Where the heroes' cards reach into it, the words stand above them.
float CornerHeight(Vec2 screen)
{
    constexpr float kTablet = 1900, kPhone = 2200;
    const std::string& page = GameUI::CurrentScreen();
    if (page == "CombatNew" && screen.x < kTablet) return 300;
    if (page.ends_with("EditTeam") && screen.x > kPhone) return 385;
    return 64; // above a line of text at the edge
}

// The text's centre on a screen of this size.
Vec2 PlaceOf(Position position, Vec2 screen, Vec2 size)
{
    constexpr float kEdge = 36, kMainButton = 400; // in the corner
    constexpr float kTitle = 104;                  // at the upper edge
    const Vec2 far = (screen - size) / 2.0f - Vec2(kEdge);
    switch (position) {
    case Position::Top:
        return {0, far.y - kTitle};
    case Position::Bottom:
        return {std::min(0.0f, (screen.x - size.x) / 2 - kMainButton), -far.y};
    case Position::Left:
        return {-far.x, 0};
    case Position::Right:
        return {far.x, 0};
    case Position::BottomLeft:
        return {-far.x, CornerHeight(screen) - far.y};
    default:
        return Vec2(0);
    }
}
} // namespace

void UISpeaker::Draw(Canvas& canvas, const Rect& area) const
{
    UIPortrait::Paint(canvas, area, {}, {});
    if (!GetTexture()) return;
    const Rect face = area.Grown(-area.width * 0.08f); // within the ring
    const auto kept = canvas.Keep();
    canvas.Clip(Shape::Oval(face));
    GetTexture()->Paint(canvas, face);
}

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
    const bool isPerson = hasPortrait && std::ranges::any_of(CommonDef::CHARACTER_PREFAB_PREFIXES, [&](const char* prefix) {
                              return words.portrait.starts_with(prefix);
                          });
    const bool isMirrored = words.position == Position::Right;
    portrait->GetObject().SetActive(hasPortrait && !isPerson);
    if (hasPortrait && !isPerson) portrait->Show(words.portrait);
    if (isPerson)
        person->Enter(words.portrait, "", words.rotateAngle);
    else
        person->GetObject().SetActive(false);

    // The width depends on the text; in the corner beside the heroes' cards there is less room.
    const float most = words.position == Position::BottomLeft ? 590.0f : 900.0f;
    const float face = hasPortrait ? portrait->Width() + 12 : 0, edges = 72;
    labelContent->SetSize({most - edges - face, labelContent->Height()});
    labelContent->SetText(words.content);
    const float room = std::min(std::max(labelContent->PrintedSize().x + 16, 240.0f), labelContent->Width());
    labelContent->SetSize({room, labelContent->Height()});
    back->SetSize({room + edges + face, back->Height()});
    const float side = isMirrored ? 1.0f : -1.0f, aside = side * ((back->Width() - portrait->Width()) / 2 - 20);
    for (UIWidget* speaker : {static_cast<UIWidget*>(portrait.Get()), static_cast<UIWidget*>(person.Get())})
        speaker->GetObject().SetLocalPosition({aside, speaker->GetObject().LocalPosition().y, 0});
    labelContent->GetObject().SetLocalPosition({-side * face / 2, labelContent->GetObject().LocalPosition().y, 0});
    tapTip->GetObject().SetLocalPosition({back->Width() / 2 - 42, tapTip->GetObject().LocalPosition().y, 0});
    if (m_typewriter) m_typewriter->Restart(); // null while a prompt hides all lessons; it starts when they are shown
    m_hasTip = !words.tip.IsEmpty();
    tapTip->GetObject().SetActive(m_hasTip);
    tapTip->GetObject().SetLocalRotation(TurnAbout(Vec3(0, 0, 1), 90)); // upright once the text is complete
    m_position = words.position;
    Fit();
}

void UITutorialText::Fit()
{
    if (const UIRoot* root = UIRoot::Above(GetObject()))
        GetObject().SetLocalPosition(Vec3(PlaceOf(m_position, {root->ActiveWidth(), root->ActiveHeight()}, back->Size()), 0));
}

void UITutorialText::HandleTypewriterEndWork() { tapTip->GetObject().SetLocalRotation(TurnAbout(Vec3(0, 0, 1), 0)); }

void UITutorialText::Update()
{
    m_breath += static_cast<float>(Clock::RealFrame());
    tapTip->SetAlpha(std::round((0.7f + 0.3f * std::cos(m_breath * 5)) * 8) / 8);
}

} // namespace kelmor
