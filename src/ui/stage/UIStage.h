#pragma once

#include "assets/ModelSlot.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

struct StageWish
{
    std::string name; // of the model; empty: nobody
    LoadType as = LoadType::Viewer;
    std::string awakeningType = {};
    std::string left = {}, right = {}; // soldiers beside and a little behind; empty: nobody
    bool greets = false;               // moves a little once he has arrived
    bool operator==(const StageWish&) const = default;
};

// Somebody in person, as a picture among others: he stands before a camera of his own. One that takes touches is turned by
// the finger.
//     stage->Show({.name = hero.model, .as = hero.IsOwned() ? LoadType::Viewer : LoadType::Statue});
// The latest wish wins, however long the models take to arrive. Only who is seen is drawn. A statue that is to come to life
// bursts, and there he stands.
class UIStage : public UISceneView
{
    COMPONENT(UIStage)
    bool hasGround = false; // a stone to stand on

    void Show(StageWish wish);
    void Cheer(); // something went well
    bool IsLoading() const { return m_main && m_main->IsLoading(); }
    bool IsBursting() const { return m_isBursting; }
    Object* Model() const { return m_main ? m_main->Model() : nullptr; } // null until he has arrived

protected:
    void Disabled() override;

private:
    void Load();
    void Arrived(Object* model);
    void Turn(const Vec2& pixels);
    Process Burst();
    void Scatter(float height);
    void Sweep();
    void Greet();
    void Rest();
    ModelSlot& Slot(Ref<ModelSlot>& slot, const char* name, const Vec3& place);

    StageWish m_wish;
    Ref<ModelSlot> m_main, m_left, m_right;
    Ref<Object> m_splinters;
    float m_turned = 0; // degrees, by the finger
    bool m_isBursting = false;
};

} // namespace kelmor
