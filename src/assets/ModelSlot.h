#pragma once

#include "assets/characters/CharacterLoader.h"

namespace kelmor
{

// A place for one model at a time, on a stage or in a street. The latest wish counts: what arrives for an earlier one is put
// back unseen, and what is shown stays until the new one is there. A placeholder gives way as soon as the model itself has
// come.
//     auto& slot = Object::Make("left", &stage).Add<ModelSlot>();
//     On(slot.onShown, &Self::Dress);                        null: there is no such model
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
        Color side = CharacterDef::PLAYER_TROOP_COLOR; // of his cloth
        bool operator==(const Wish&) const = default;
    };
    void Show(Wish wish); // the same one again changes nothing
    void Clear() { Show({}); }
    const Wish& Wished() const { return m_wish; }
    Object* Model() const { return m_model.Get(); }
    bool IsLoading() const { return m_isWaiting; } // what is shown isn't what is wished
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
