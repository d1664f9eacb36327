#include "tutorial/overlay/StoryDialog.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
constexpr float kHeight = 210, kEdge = 60;

StoryDialogHUD* HUD() { return GameUI::Front<StoryDialogHUD>(); }
} // namespace

// ---- the strip

void StoryDialogHUD::Describe(Type<Self>& type)
{
    type.Parts<&Self::storyText, &Self::actionText>();
    type.On(OnClick_, &Self::On_StoryTap);
}

void StoryDialogHUD::Created()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    const float width = root ? root->ActiveWidth() : 1920, height = root ? root->ActiveHeight() : 1080;
    SetSize({width, kHeight});
    SetTouchable(true);
    GetObject().SetLocalPosition({0, (kHeight - height) / 2, 0});
    const auto place = [width](UILabel& label, float y, float high, float size, const Color& color) {
        label.GetObject().SetActive(true);
        label.GetObject().SetLocalPosition({0, y, 0});
        label.SetSize({width - 2 * kEdge, high});
        label.SetDepth(2);
        label.SetFontSize(size);
        label.SetColor(color);
        label.SetAlign(Align::Center);
    };
    place(*storyText, 22, 120, 32, theme::kText);
    place(*actionText, -74, 40, 27, theme::kGold);
    m_typewriter = storyText->GetObject().GetOrAdd<UITypewriter>();
    m_typewriter->charactersPerSecond = 100;
    On(m_typewriter->onFinished, &Self::OnTypingComplete);
    Refresh();
}

void StoryDialogHUD::Draw(Canvas& canvas, const Rect& area) const
{
    canvas.Fill(area, theme::kNight.WithAlpha(0.85f));
    canvas.Fill(Rect{area.x, area.y, area.width, 3}, theme::kGoldDeep);
}

void StoryDialogHUD::SetStoryText(const Text& text, const Callback<>& typed)
{
    m_typed = typed;
    if (std::exchange(m_story, text) == text) return;
    storyText->SetText(text);
    m_typewriter->Restart();
    Refresh();
}

void StoryDialogHUD::SetActionText(const Text& text)
{
    m_action = text;
    Refresh();
}

void StoryDialogHUD::Refresh()
{
    GetObject().SetActive(!m_story.IsEmpty() || !m_action.IsEmpty());
    actionText->SetText(m_typewriter->IsWriting() ? Text() : m_action);
}

void StoryDialogHUD::OnTypingComplete()
{
    Refresh();
    m_typed();
}

void StoryDialogHUD::On_StoryTap()
{
    if (IsTyping())
        m_typewriter->Finish();
    else
        m_tapped();
}

// ---- interface for stories

void StoryDialogMgr::SetStoryText(const Text& text, const Callback<>& typed)
{
    if (StoryDialogHUD* hud = HUD()) hud->SetStoryText(text, typed);
}
void StoryDialogMgr::SetActionText(const Text& text)
{
    if (StoryDialogHUD* hud = HUD()) hud->SetActionText(text);
}
void StoryDialogMgr::SetTap(const Text& text, const Callback<>& tapped)
{
    SetActionText(text);
    if (StoryDialogHUD* hud = HUD()) hud->SetTap(tapped);
}
void StoryDialogMgr::ClearTap() { SetTap({}, {}); }
void StoryDialogMgr::ClearAllText()
{
    SetStoryText({});
    SetActionText({});
}
float StoryDialogMgr::GetHudHeight()
{
    const StoryDialogHUD* hud = HUD();
    return hud && hud->GetObject().IsActive() ? hud->Height() : 0;
}

void StoryDialogWatcher::Update()
{
    const float height = StoryDialogMgr::GetHudHeight();
    const float by = height - std::exchange(m_raised, height);
    if (by != 0) GetObject().SetLocalPosition(GetObject().LocalPosition() + Vec3(0, by, 0));
}

} // namespace kelmor
