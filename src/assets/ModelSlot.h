#pragma once

#include "assets/characters/CharacterLoader.h"

namespace kelmor
{

// Shows one model at a time and loads it if necessary. Only the latest request counts: models that arrive for an earlier one
// aren't shown. The old model remains visible until the new one is ready. A placeholder is replaced when the real model has
// been loaded.
//     auto& slot = Object::Make("left", &stage).Add<ModelSlot>();
//     On(slot.onShown, &Self::Dress);                        // null: there is no such model
//     slot.Show({.model = "RIG_HC101_Harl"});
class ModelSlot : public Component
{
    PLAIN_COMPONENT(ModelSlot)

    struct Wish
    {
        std::string model;
        LoadType type = LoadType::Viewer;
        std::string awakeningType{};
        CharacterLoader::AssetStrategy strategy = CharacterLoader::AssetStrategy::Placeholder;
        Color side = CharacterDef::PLAYER_TROOP_COLOR; // colour of the clothes
        bool operator==(const Wish&) const = default;
    };
    void Show(Wish wish); // does nothing if the request is unchanged
    void Clear() { Show({}); }
    const Wish& Wished() const { return m_wish; }
    Object* Model() const { return m_model.Get(); }
    bool IsLoading() const { return m_isWaiting; } // the requested model isn't shown yet
    Event<Object*> onShown;

protected:
    void Created() override;
    void Enabled() override { Dye(); }
    void Destroyed() override;

private:
    void Load();
    void Take(const Ref<Object>& model, bool isPlaceholder);
    void Dye();
    void PutBack();
    void BundleArrived(const std::string& bundle);

    Wish m_wish;
    Ref<Object> m_model;
    Ref<CharacterLoader> m_loader;
    bool m_isWaiting = false;
    bool m_isPlaceholder = false;
};

} // namespace kelmor
