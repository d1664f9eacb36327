#pragma once

#include "core/ITask.h"
#include "engine/Object.h"
#include "proto/collection.pb.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

// Who walks about in the city: the heroes who defend the player, townspeople, and whoever has challenged him. The scene says
// how many there are and where they may stand:
//     baker
//         [CityTroopVisualCfg]
//             cfg_type: Special
//             speical_model: RIG_TF001_Baker
//             tag_param: market
//     by the well
//         [CityTroopVisualPoint]
//             point_tag: market
//             neighbors: by the gate, by the stalls
// What they do there says the tree "CityEntity".
namespace kelmor
{

struct Entrance;

// A place to stand, and where one can go from there. Who stops there looks as it does.
class CityTroopVisualPoint : public Component
{
    COMPONENT(CityTroopVisualPoint)
    std::string point_tag;
    std::vector<Ref<CityTroopVisualPoint>> neighbors;

    bool Occupy() const { return static_cast<bool>(m_occupy); }
    void SetOccupy(Object* who) { m_occupy = Ref<Object>(who); }
    bool IsOf(const Object& who) const { return m_occupy == &who; }
    static CityTroopVisualPoint* GetFilterFreePoint(std::string_view tag); // the first one; null: all are taken

private:
    Ref<Object> m_occupy;
};

// On everybody who walks there.
class CityVisualEntity : public Component
{
    COMPONENT(CityVisualEntity)
    struct InitParam
    {
        std::string target_tag;
        float move_speed = 0.5f; // units a second
    };
    InitParam init_param;

    void StartProgress(std::string_view tree);
    void SetOnSelect(std::function<void(bool)> selected) { m_OnSelected = std::move(selected); }

protected:
    void Disabled() override; // his place is free

private:
    void OnSelectionChanged(const bool& selected);
    std::function<void(bool)> m_OnSelected;
};

// One of them: who it may be.
class CityTroopVisualCfg : public Component
{
    COMPONENT(CityTroopVisualCfg)
    enum class Type
    {
        PlayerHero, // the next defender who isn't there yet; if there is none, the special one
        Special,
        DailyChallenge,
        SpecialChallenge
    };
    Type cfg_type = Type::PlayerHero;
    float move_spd = 0.5f;
    std::string speical_model; // sic: scenes say so
    std::string tag_param;
    proto::UnitType unit_type = proto::UNIT_NONE; // of the defender; none: any

    void CreateCityTroop();                           // once
    Object* Figure() const { return m_figure.Get(); } // of a challenge, while there is one

private:
    bool CreateDefender();
    void UpdateChallenger();
    const Entrance* Challenge() const;
    bool m_isCreated = false;
    Ref<Object> m_figure;
    bool m_isComing = false;
};

class CityTroopVisual : public Component, public ITask
{
    COMPONENT(CityTroopVisual)
    static constexpr int LOADING_THREAD_LIMIT = 3;
    std::string m_behavior = "trees/CityEntity";

    struct SetupParam
    {
        std::string character, awakeningType{};
        CityVisualEntity::InitParam entityParam{};
        std::function<void(bool)> onSelected{}; // can be tapped like a building
        float localScaleAdd = 0;
        bool waits = false;                       // for his own bundle; else a stand-in will do. He isn't counted
        std::function<void(Object*)> onCreated{}; // null: he can't be shown
    };
    void CreateCharacter(SetupParam who);
    void NotifyManorEntry();                          // the player comes home; the first time everybody comes, too
    bool PlayerHeroRegister(const std::string& hero); // false: he is there already

    static CityTroopVisual* Instance(); // null outside the city
    const std::vector<Ref<CityVisualEntity>>& Entities() const { return m_entities; }

    // Of those who still have to come. A scene without any is ready.
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override;
    std::string TaskDescription() const override { return {}; }

protected:
    void Created() override;

private:
    void Load(SetupParam who);
    void Loaded(const SetupParam& who, const Ref<Object>& figure);
    void LoadNext();
    CityVisualEntity& SetUp(Object& figure, const SetupParam& who);

    bool m_inited = false;
    std::vector<Ref<CityVisualEntity>> m_entities;
    std::vector<std::string> m_playerHeroes;
    int m_loadingCount = 0, m_totalCount = 0;
    std::deque<SetupParam> m_loadWaitQueue;
};

// Its children rest while nothing of the world can be seen.
class RestsUnseen : public Component
{
    PLAIN_COMPONENT(RestsUnseen)

protected:
    void Update() override;

private:
    bool m_rests = false;
};

} // namespace kelmor
