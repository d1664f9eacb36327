#pragma once

#include "engine/Animator.h"
#include "engine/Color.h"
#include "engine/Renderer.h"
#include "engine/Template.h"

#include <map>
#include <string>
#include <string_view>

// The models of everybody who fights, walks or stands on a stage. A model's name tells its bundle: RIG_HC101_Harl lies in
// "char_hc101", which must be loaded (see CharacterLoader.h) before its first model is made.
//     if (const Ref<Object> model = CharacterDef::Load("RIG_HC101_Harl", LoadType::Combat)) model->SetParent(&root);
//     CharacterDef::Unload(*model);              parks it for the next one who wants the same
namespace kelmor
{

// Where it is shown.
enum class LoadType
{
    Invalid,
    Combat,
    Viewer,
    City,
    TOC, // the crusader's journey
    Summoned,
    Statue,
    CampaignStatue,
    Icon,
    Preview,
    Count
};

// All that a bundle holds of its characters. Kept as long as one of them lives, whether or not the bundle is.
class CharacterAssets
{
public:
    explicit CharacterAssets(const std::vector<AssetPtr>& assets);
    TemplatePtr GetModel(std::string_view name) const; // null: there is none
    AnimatorControllerPtr GetController(std::string_view name) const;

private:
    const AssetPtr* Find(std::string_view name, std::string_view kind) const;
    std::map<std::string, AssetPtr, std::less<>> m_assets;
    mutable std::map<const Asset*, TemplatePtr> m_models; // read at first use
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

    // What the sheet "Character" says.
    struct Info
    {
        std::string name = "Default";
        float viewerCameraOffset = 0, viewerRotateAngle = 0;
        float viewerScale = 1, combatScale = 1, crusaderScale = 1, previewScale = 1;
        std::string iconMaskTexture;
        float boundsX = 1.5f, boundsY = 2, boundsZ = 1;
        std::string emoteFXPack;
    };
    static const Info& GetInfo(std::string_view model); // of its default skin, if it has no row of its own

    // Active. Null, with the reason in the log, if there is no such model.
    static Ref<Object> Load(std::string_view model, LoadType type, std::string_view awakeningType = {},
                            bool giaFallback = false);
    static void Unload(Object& model);

    std::shared_ptr<const CharacterAssets> assets;
    LoadType loadType = LoadType::Invalid;
    std::string prefabName, awakeningType;
    Vec3 originalScale{1};

    static void SetupAwakening(Object& model, std::string_view awakeningType);
    // The effect of an awakening, by its type; set by who knows them.
    inline static std::string (*s_awakeningEffect)(std::string_view awakeningType) = nullptr;
    // A new model has been set up for its place: who has something on it that belongs only there looks after it.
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
    static void LockCache(); // until it is unlocked no bundle's assets go
    static void UnlockCache();
    // Memory runs low: what is idle goes, then the stages are asked for theirs.
    static void ShrinkCache();
    static void TryUnload();
    static Event<>& OnTryUnload();

    static bool UseGiaFallback();

    // ---- how it looks. A renderer's own values, so that all others of its kind keep theirs.
    static void SetColor(Renderer& renderer, const Color& color); // white: as it is
    static void SetDyeColor(Renderer& renderer, const Color& color);
    static void SetBrightness(Renderer& renderer, float brightness);
    static void SetDecay(Renderer& renderer, float decay); // 0 to 1
    static void SetDyeColor(Object& model, const Color& color);
    static void SetBustDyeColor(Object& model, const Color& color); // of everything on it
    static bool IsNormalCharacterShader(std::string_view shader);
};

} // namespace kelmor
