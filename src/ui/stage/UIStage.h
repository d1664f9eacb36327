#pragma once

#include "engine/ui/UIPictures.h"
#include "ui/stage/Stages.h"

namespace kelmor
{

// Somebody in person, as a picture among others: he stands on a stage that is borrowed as long as he can be seen. One that
// takes touches is turned by the finger.
//     stage->Show({.name = hero.model, .as = hero.IsOwned() ? LoadType::Viewer : LoadType::Statue});
// The latest wish wins, hidden or not; nobody asks whether the last one is still loading.
class UIStage : public UITexture
{
    COMPONENT(UIStage)
    std::string viewer; // how he is shown: see Stages.h

    void Show(StageWish wish);
    void Cheer(); // something went well
    bool IsLoading() const { return !m_wish.name.empty() && (!m_stage || m_stage->IsLoading()); }
    bool IsBursting() const { return m_stage && m_stage->IsBursting(); }
    Object* Model() const { return m_stage ? m_stage->Model() : nullptr; } // null until he has arrived

protected:
    void Enabled() override;
    void Disabled() override;
    void SizeChanged() override { Fit(); }
    virtual void Arrived() {} // he can be seen

private:
    void SetUp();
    void Fit();
    void Turn(const Vec2& pixels);
    StageWish m_wish;
    Ref<Stage> m_stage;
};

} // namespace kelmor
