#pragma once

#include "assets/ModelSlot.h"
#include "modes/campaign/map/CampaignNode.h"

#include <map>

namespace kelmor
{

// The statue on a won node. It rises out of the ground after the node, and sinks with it.
class CampaignNodeBasicStatue : public CampaignNodeComponent
{
    COMPONENT(CampaignNodeBasicStatue)
public:
    Vec3 bob_offset{0};    // from the node's place
    float size = 1;        // of a statue
    float previewSize = 1; // the scale of an animated model

    void UpStatue(bool immediately);
    void DownStatue();
    const ModelSlot* Current() const; // null: there is none for this difficulty
    static MaterialPtr LoadMaterialByStar(int star);

protected:
    void OnAwake() override;
    void Disabled() override;
    void Destroyed() override;
    virtual bool CtrlSymbols() const { return false; }   // shows the stars; hidden without any
    virtual bool CtrlAnimation() const { return false; } // animated, and visible from the beginning
    virtual int CurrentStatue() const { return 0; }      // the key of the entry that is meant now
    virtual Color Side() const { return CharacterDef::PLAYER_TROOP_COLOR; }
    virtual void Init();
    virtual void OnInitFinish(Object* model);
    // Entries of the same model are one.
    void AddStatue(int tag, const std::string& model, bool isBoss, float bossDelay, const std::string& awakeningType);

private:
    struct StatueCtrl
    {
        std::string model, awakeningType;
        Ref<ModelSlot> slot;
    };
    bool LoadStatue(); // true: it isn't there yet
    bool WaitForRefresh();
    void ActiveCurrent();
    void NodeRisen();
    void OnNodeRefresh();
    void ReRiseStatue();
    Vec3 Scale() const { return Vec3(CtrlAnimation() && !CtrlSymbols() ? previewSize : size); }

    std::vector<StatueCtrl> m_statues;
    std::map<int, std::size_t> m_byTag;
    Ref<Object> m_root; // moves; beside the node, not on it
    bool m_isUp = false, m_isBoss = false;
    float m_bossDelay = 0;
};

// Always the same hero.
class CampaignNodeStatue : public CampaignNodeBasicStatue
{
    COMPONENT(CampaignNodeStatue)
    std::string hero_id;

protected:
    void OnAwake() override;
};

// The enemy that the sheet names for each difficulty, in red.
class CampaignNodeFlag : public CampaignNodeBasicStatue
{
    PLAIN_COMPONENT(CampaignNodeFlag)
protected:
    bool CtrlSymbols() const override;
    bool CtrlAnimation() const override;
    int CurrentStatue() const override;
    Color Side() const override { return {1, 0, 0, 1}; }
    void Init() override;
    void OnInitFinish(Object* model) override;
};

} // namespace kelmor
