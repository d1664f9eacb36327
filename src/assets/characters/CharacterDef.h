#pragma once

#include "engine/Animator.h"
#include "engine/Color.h"
#include "engine/Renderer.h"
#include "engine/Template.h"

#include <map>
#include <string>
#include <string_view>

// Creates the models of characters. The name determines the bundle: RIG_HC101_Harl is in "char_hc101". The bundle must be
// loaded before the first model is created; see CharacterLoader.h.
//     if (const Ref<Object> model = CharacterDef::Load("RIG_HC101_Harl", LoadType::Combat)) model->SetParent(&root);
//     CharacterDef::Unload(*model);              // keeps it for the next request for the same model
namespace kelmor
{

// Where the model is shown.
enum class LoadType
{
    Invalid,
    Combat,
    Viewer,
    City,
    TOC, // the Crusade
    Summoned,
    Statue,
    CampaignStatue,
    Icon,
    Preview,
    Count
};

// All assets of a character's bundle. They are kept while one of the models exists, even if the bundle is unloaded.
class CharacterAssets
{
public:
    explicit CharacterAssets(const std::vector<AssetPtr>& assets);
    TemplatePtr GetModel(std::string_view name) const; // null if there is none
    AnimatorControllerPtr GetController(std::string_view name) const;

private:
    const AssetPtr* Find(std::string_view name, std::string_view kind) const;
    std::map<std::string, AssetPtr, std::less<>> m_assets;
    mutable std::map<const Asset*, TemplatePtr> m_models; // created at first use
    mutable std::map<const Asset*, AnimatorControllerPtr> m_controllers;
};

class CharacterDef : public Component
{
    PLAIN_COMPONENT(CharacterDef)

    static constexpr const char* TAG_CHARACTER_MODEL = "CharacterModel";
    static constexpr const char* BLOB_SHADOW_OBJECT_NAME = "MSH_Shadow";
    static constexpr const char* LEADER_MARK_OBJECT_NAME = "LeaderMark";
    static constexpr Color PLAYER_TROOP_COLOR{0.168627f, 0.45098f, 1, 1}, ENEMY_TROOP_COLOR{1, 0.258824f, 0.152941f, 1};
    static constexpr Color PLAYER_TEAM_COLOR{0, 0.05f, 0, 1}, ENEMY_TEAM_COLOR{0.05f, 0, 0, 1};

    // A row of the sheet "Character".
    struct Info
    {
        std::string name = "Default";
        float viewerCameraOffset = 0, viewerRotateAngle = 0;
        float viewerScale = 1, combatScale = 1, crusaderScale = 1, previewScale = 1;
        std::string iconMaskTexture;
        float boundsX = 1.5f, boundsY = 2, boundsZ = 1;
        std::string emoteFXPack;
    };
    static const Info& GetInfo(std::string_view model); // a skin without a row of its own uses that of the default skin

    // Returns an active model. Returns null and logs the reason if there is none.
    static Ref<Object> Load(std::string_view model, LoadType type, std::string_view awakeningType = {},
                            bool giaFallback = false);
    static void Unload(Object& model);

    std::shared_ptr<const CharacterAssets> assets;
    LoadType loadType = LoadType::Invalid;
    std::string prefabName, awakeningType;
    Vec3 originalScale{1};

    static void SetupAwakening(Object& model, std::string_view awakeningType);
    // Returns the effect of an awakening by its type. Set by the awakening feature.
    inline static std::string (*s_awakeningEffect)(std::string_view awakeningType) = nullptr;
    // Raised when a model has been set up for a place. Features that attach something to models only in certain places handle
    // it.
    static Event<Object&, LoadType>& OnSetup();

    // ---- what is kept in memory
    static void Init(); // reads the sheet
    static bool IsPrefabCached(std::string_view model);
    static bool IsBundleCached(std::string_view bundle);
    static std::string ToCacheKey(std::string_view model, LoadType type);
    static void RemoveCached(std::string_view model, LoadType type);
    static void RemoveCached(std::string_view model);
    static void RemoveCachedContains(std::string_view part);
    static void ClearCache();
    static void LockCache(); // keeps all assets of bundles until the cache is unlocked
    static void UnlockCache();
    // Frees idle models when memory is low, then asks the stages to free theirs.
    static void ShrinkCache();
    static void TryUnload();
    static Event<>& OnTryUnload();

    static bool UseGiaFallback();

    // ---- look. These change the values of single renderers, so other models aren't affected.
    static void SetColor(Renderer& renderer, const Color& color); // white: unchanged
    static void SetDyeColor(Renderer& renderer, const Color& color);
    static void SetBrightness(Renderer& renderer, float brightness);
    static void SetDecay(Renderer& renderer, float decay); // 0 to 1
    static void SetDyeColor(Object& model, const Color& color);
    static void SetBustDyeColor(Object& model, const Color& color); // affects everything on the model
    static bool IsNormalCharacterShader(std::string_view shader);
};

} // namespace kelmor
