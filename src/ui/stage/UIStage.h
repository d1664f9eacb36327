#pragma once

#include "assets/characters/CharacterLoader.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

struct StageWish
{
    std::string name; // of the model; empty: nobody
    LoadType as = LoadType::Viewer;
    std::string awakeningType = {};
    bool operator==(const StageWish&) const = default;
};

// Somebody in person, as a picture among others: he stands before a camera of his own.
//     stage->Show({.name = hero.model, .as = hero.IsOwned() ? LoadType::Viewer : LoadType::Statue});
// The latest wish wins, however long the models take to arrive. Only who is seen is drawn.
class UIStage : public UISceneView
{
    PLAIN_COMPONENT(UIStage)

    void Show(StageWish wish);
    bool IsLoading() const { return static_cast<bool>(m_loader); }
    Object* Model() const { return m_model.Get(); } // null until he has arrived

protected:
    void Destroyed() override;

private:
    void Arrived(const Ref<Object>& model);
    void Leave();

    StageWish m_wish;
    Ref<CharacterLoader> m_loader;
    Ref<Object> m_model;
};

} // namespace kelmor
