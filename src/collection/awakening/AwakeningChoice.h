#pragma once

#include "engine/ui/UIRows.h"
#include "proto/collection.pb.h"
#include "ui/SmallWidgets.h"

#include <optional>

// Lets the player choose which of a hero's awakenings is used.
//     awakeningTrialSelect->Show(hero->info);
//     type.On(OnTrialAbilityChange_, &Self::Select);      void Select(const std::string& type);
namespace kelmor
{

inline Message<std::string> OnTrialAbilityChange_{"OnTrialAbilityChange"}; // the type that the player has picked

struct AwakeningTrialAbility
{
    std::string awakeningType;
    std::string abilityTitle, abilityName, abilityIcon, abilityDesc; // finished texts; the title names hero and awakening
    const std::string& Key() const { return awakeningType; }
};
// Empty if the ability is unknown.
std::optional<AwakeningTrialAbility> AwakeningAbilityOf(std::string_view heroId, std::string_view type);

// An awakening to choose.
class UIHeroAwakeningIconSelectHelper : public UIChoiceCard
{
    COMPONENT(UIHeroAwakeningIconSelectHelper)
    Ref<UISprite> abilityIcon;
    Ref<UILabel> titleLabel, abilityLabel;
    UIHeroAwakeningIconSelectHelper();
    bool Show(const AwakeningTrialAbility& ability);

private:
    void Click() { SendUp(OnTrialAbilityChange_, m_type); }
    std::string m_type;
};

class UIHeroAwakeningAbilitySelect : public Component
{
    COMPONENT(UIHeroAwakeningAbilitySelect)
    Ref<UISurface> back;
    Rows<UIHeroAwakeningIconSelectHelper> root;
    Ref<UIButton> btnClose;
    void Show(const proto::MemHero& hero); // does nothing if the hero has fewer than two
    void Close() { GetObject().SetActive(false); }

protected:
    void Created() override;
};

} // namespace kelmor
