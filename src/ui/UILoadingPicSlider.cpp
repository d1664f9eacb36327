#include "ui/UILoadingPicSlider.h"

#include "engine/Tween.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void UILoadingPicSlider::Describe(Type<Self>& type)
{
    type.Fields<&Self::slideTextures, &Self::pictureSize, &Self::interval, &Self::moveTime, &Self::moveInDelay,
                &Self::moveEaseType, &Self::firstTextureOnStart, &Self::idleLocalPosition, &Self::prepareLocalPosition,
                &Self::startLocalPosition, &Self::exitLocalPosition>();
}

void UILoadingPicSlider::Enabled()
{
    if (m_pictures.empty())
        for (std::size_t i = 0; i < slideTextures.size(); ++i) {
            if (slideTextures[i].empty()) continue;
            auto& picture = Object::Make("Pic_" + std::to_string(i), &GetObject()).Add<UISprite>();
            picture.SetSize(pictureSize);
            UIUtility::SetImage(picture, slideTextures[i]);
            m_pictures.emplace_back(picture);
        }
    for (const Ref<UISprite>& picture : m_pictures) picture->GetObject().SetLocalPosition(idleLocalPosition);
    m_playIndex = firstTextureOnStart && !m_pictures.empty() ? 1 : 0;
    if (m_playIndex == 1) m_pictures.front()->GetObject().SetLocalPosition(startLocalPosition);
    StartMove();
}

void UILoadingPicSlider::Disabled()
{
    Invoker::CancelInvoke(m_sliderInvoker);
    for (const Ref<UISprite>& picture : m_pictures)
        if (picture) Tweens::Stop(picture->GetObject(), "slide");
}

// A single picture moves in once and stays.
void UILoadingPicSlider::StartMove()
{
    Invoker::CancelInvoke(m_sliderInvoker);
    if (m_pictures.size() > m_playIndex || m_pictures.size() > 1)
        m_sliderInvoker = Invoker::Invoke(interval, *this, &Self::Move);
}

void UILoadingPicSlider::Move()
{
    const std::size_t count = m_pictures.size();
    const TweenPlan plan{.seconds = moveTime, .ease = moveEaseType, .name = "slide"};
    if (m_playIndex > 0) Tweens::Move(m_pictures[(m_playIndex - 1) % count]->GetObject(), exitLocalPosition, plan);
    Object& next = m_pictures[m_playIndex % count]->GetObject();
    next.SetLocalPosition(prepareLocalPosition);
    TweenPlan in = plan;
    in.delay = moveInDelay;
    Tweens::Move(next, startLocalPosition, in).OnEnd(*this, &Self::StartMove);
    ++m_playIndex;
}

} // namespace kelmor
