#pragma once

#include "core/ITask.h"
#include "engine/Object.h"
#include "proto/collection.pb.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

// The people in the city: the heroes of the player's defence, townspeople and challengers. The scene defines their number and
// the points where they can stand:
//     baker
//         [CityTroopVisualCfg]
//             cfg_type: Special
//             speical_model: RIG_TF001_Baker
//             tag_param: market
//     by the well
//         [CityTroopVisualPoint]
//             point_tag: market
//             neighbors: by the gate, by the stalls
// The behaviour tree "CityEntity" controls them.
namespace kelmor
{

struct Entrance;

// A point where people can stand, with the points that can be reached from there. People at the point have its rotation.
class CityTroopVisualPoint : public Component
{
    COMPONENT(CityTroopVisualPoint)
    std::string point_tag;
    std::vector<Ref<CityTroopVisualPoint>> neighbors;

    bool Occupy() const { return static_cast<bool>(m_occupy); }
    void SetOccupy(Object* who) { m_occupy = Ref<Object>(who); }
    bool IsOf(const Object& who) const { return m_occupy == &who; }
    static CityTroopVisualPoint* GetFilterFreePoint(std::string_view tag); // the first free one; null if there is none

private:
    Ref<Object> m_occupy;
};

// On each person in the city.
class CityVisualEntity : public Component
{
    COMPONENT(CityVisualEntity)
    struct InitParam
    {
        std::string target_tag;
        float move_speed = 0.5f; // units per second
    };
    InitParam init_param;

    void StartProgress(std::string_view tree);
    void SetOnSelect(std::function<void(bool)> selected) { m_OnSelected = std::move(selected); }

protected:
    void Disabled() override; // releases the person's point

private:
    void OnSelectionChanged(const bool& selected);
    std::function<void(bool)> m_OnSelected;
};

// Defines one person in the city.
class CityTroopVisualCfg : public Component
{
    COMPONENT(CityTroopVisualCfg)
    enum class Type
    {
        PlayerHero, // the next hero of the defence that isn't in the city yet; otherwise the special model
        Special,
        DailyChallenge,
        SpecialChallenge
    };
    Type cfg_type = Type::PlayerHero;
    float move_spd = 0.5f;
    std::string speical_model; // sic: spelled this way in scenes
    std::string tag_param;
    proto::UnitType unit_type = proto::UNIT_NONE; // of the defender; UNIT_NONE: any

    void CreateCityTroop();                           // only the first call has an effect
    Object* Figure() const { return m_figure.Get(); } // a running challenge's hero; null: none

private:
    bool CreateDefender();
    void UpdateChallenger();
    const Entrance* Challenge() const;
    bool m_isCreated = false;
    Ref<Object> m_figure;
    std::string m_model; // of the figure
    bool m_hasLight = false;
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
        // Waits for the model's own bundle instead of showing a placeholder, and isn't part of the loading progress.
        bool waits = false;
        std::function<void(Object*)> onCreated{}; // null: the model can't be shown
    };
    void CreateCharacter(SetupParam who);
    void NotifyManorEntry();                          // the player enters the city; the first call creates all people
    bool PlayerHeroRegister(const std::string& hero); // false: already in the city

    static CityTroopVisual* Instance(); // null outside the city
    const std::vector<Ref<CityVisualEntity>>& Entities() const { return m_entities; }

    // The loading progress of the people. Complete if the scene has none.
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

// Deactivates its children while the world is hidden.
class RestsUnseen : public Component
{
    PLAIN_COMPONENT(RestsUnseen)

protected:
    void Update() override;

private:
    bool m_rests = false;
};

} // namespace kelmor
