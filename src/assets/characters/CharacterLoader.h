#pragma once

#include "assets/characters/CharacterDef.h"
#include "core/Restart.h"
#include "engine/Process.h"
#include "engine/Singleton.h"

#include <deque>
#include <functional>

namespace kelmor
{

// Loads a model, and its bundle if necessary. Three loaders run at a time, up to thirty can wait. To show different models in
// turn, use ModelSlot instead.
//     CharacterLoader::BeginLoad("RIG_HC101_Harl", LoadType::City, [self = Ref(this)](const Ref<Object>& model, bool) { ... });
class CharacterLoader : public Component
{
    PLAIN_COMPONENT(CharacterLoader)

    enum class AssetStrategy // what to do while the bundle isn't available
    {
        Null, // returns no model
        Wait, // waits for the additional bundles
        Placeholder
    };
    // Called once, unless the load is cancelled. The callback's owner becomes responsible for the model. Null: there is no such
    // model.
    using LoadCallback = std::function<void(const Ref<Object>& model, bool isPlaceholder)>;
    struct Options
    {
        std::string awakeningType{};
        bool giaFallback = false; // see CharacterDef::UseGiaFallback
        AssetStrategy strategy = AssetStrategy::Placeholder;
    };
    // Returns null if the load can't start; the callback isn't called then.
    static Ref<CharacterLoader> BeginLoad(std::string model, LoadType type, LoadCallback onLoaded, Options options);
    static Ref<CharacterLoader> BeginLoad(std::string model, LoadType type, LoadCallback onLoaded)
    {
        return BeginLoad(std::move(model), type, std::move(onLoaded), Options());
    }
    void Cancel() { m_cancelled = true; }

    static constexpr int BUSY_COUNT = 3, MAX_COUNT = 30;
    static bool IsEmpty() { return s_totalCount == 0; }
    static bool IsBusy() { return s_workingCount >= BUSY_COUNT; }
    static bool IsFull() { return s_totalCount >= MAX_COUNT; }

private:
    void Created() override { ++s_totalCount; }
    void Started() override { LoadProcess(); }
    void Destroyed() override;
    Process LoadProcess();
    bool IsOver() const { return m_cancelled || IsRestarting(); }
    bool UsePlaceholder(); // false if there is none

    inline static int s_workingCount = 0, s_totalCount = 0;
    const RestartHold m_untilGone;
    std::string m_bundle, m_model;
    LoadType m_type = LoadType::Invalid;
    Options m_options;
    LoadCallback m_onLoaded;
    bool m_started = false;
    bool m_cancelled = false;
    bool m_isPlaceholder = false;
};

// Loads models into the cache while no other model is being loaded.
//     CharacterPreloader::Instance().PreLoad(hero.model, LoadType::Combat);
class CharacterPreloader final : public Singleton<CharacterPreloader>
{
    PLAIN_COMPONENT(CharacterPreloader)

    void PreLoad(std::string_view model, LoadType type);
    bool IsPreloaded(std::string_view model, LoadType type) const; // also true if it is in the queue

private:
    void Update() override;
    struct PreloadInfo
    {
        std::string model;
        LoadType type;
    };
    std::deque<PreloadInfo> m_preloadingList;
    Ref<CharacterLoader> m_loader;
    std::string m_pending; // the model being loaded
};

} // namespace kelmor
