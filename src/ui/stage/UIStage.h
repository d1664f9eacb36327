#pragma once

#include "engine/ui/UIPictures.h"
#include "ui/stage/Stages.h"

namespace kelmor
{

// A widget that shows the model of a character. It uses a stage while it is visible. If the widget is touchable, the player can
// rotate the model.
//     stage->Show({.name = hero.model, .as = hero.IsOwned() ? LoadType::Viewer : LoadType::Statue});
// The latest call counts, also while the widget is hidden or another model is still loading.
class UIStage : public UITexture
{
    COMPONENT(UIStage)
    std::string viewer; // kind of viewer: see Stages.h
    Vec2 air{0};        // units at the sides, and at top and bottom, for gestures: a model at rest doesn't reach into them

    void Show(StageWish wish);
    void Cheer(); // plays the cheering animation
    bool IsLoading() const { return !m_wish.name.empty() && (!m_stage || m_stage->IsLoading()); }
    bool IsBursting() const { return m_stage && m_stage->IsBursting(); }
    Object* Model() const { return m_stage ? m_stage->Model() : nullptr; } // null until it has been loaded

protected:
    void Enabled() override;
    void Disabled() override;
    void SizeChanged() override { Fit(); }
    virtual void Arrived() {}   // called when the model has appeared
    void SetMoving(bool moves); // false: the model stands still, and its picture is drawn only once

private:
    void SetUp();
    void Fit();
    void Appear();
    void Turn(const Vec2& pixels);
    StageWish m_wish;
    Ref<Stage> m_stage;
};

} // namespace kelmor
