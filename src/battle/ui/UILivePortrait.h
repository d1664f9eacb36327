#pragma once

#include "ui/stage/UISceneView.h"

namespace kelmor
{

class ModelSlot;

// A hero in person where his picture stands, seen from close by. He comes when he has been loaded, and goes gently.
class UILivePortrait : public UISceneView
{
    PLAIN_COMPONENT(UILivePortrait)
    void Enter(const std::string& model, const std::string& awakeningType);
    void Leave();

private:
    void Arrived(Object* model);
    void Left() { GetObject().SetActive(false); }
    Ref<ModelSlot> m_slot;
    bool m_isWanted = false; // a model may arrive after he has gone
};

} // namespace kelmor
