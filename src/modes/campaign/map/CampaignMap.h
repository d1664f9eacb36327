#pragma once

#include "assets/Effects.h"
#include "engine/Physics.h"
#include "engine/Renderer.h"
#include "engine/draw/Texture.h"
#include "proto/shared.pb.h"

namespace kelmor
{

struct Gesture;
class CampaignRegionArea;

// The world map of the campaign. A tap opens the chapter below the finger, which is encoded in the opacity of a mask.
class CampaignMap : public Component
{
    COMPONENT(CampaignMap)
public:
    Ref<GroundCollider> ground; // the mask covers it
    TexturePtr worldMaskTexture;
    std::vector<Ref<Object>> fogRoots; // the clouds over each chapter that isn't reached yet
    Ref<Light> mapLight;               // its colour follows the difficulty
    std::vector<Ref<Object>> fxRoot;   // for each chapter: the place of the fire in Hell

    static CampaignMap* Instance(); // null without the map's scene

    void Init(std::vector<CampaignRegionArea*> areas);
    CampaignRegionArea* GetArea(int chapter) const;
    void FogCheck(int reached); // `reached`: the last chapter that the player has reached
    void SetMapLightColor(const Color& color);
    void SetMapLightingFX(int regionNo, proto::CampaignDifficulty difficulty);
    int AlphaAt(Vec2 share) const; // 0 to 255, by the place on the mask from its lower left corner
    void TapChapter(int chapter);  // opens the chapter, or tells why it is locked

    Event<int> onChapterTap; // raised if the chapter can be opened

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    void OnSimpleTap(const Gesture& gesture);
    std::vector<Ref<CampaignRegionArea>> m_areas;
    std::vector<EffectHandle> m_fx;
    Color m_daylight = kClear; // the light's own; clear: not known yet
};

} // namespace kelmor
