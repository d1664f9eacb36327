#pragma once

#include "engine/ui/UIRows.h"
#include "proto/collection.pb.h"
#include "ui/SmallWidgets.h"

#include <optional>

// Which of his awakenings a hero shows and brings to battle.
//     awakeningTrialSelect->Show(hero->info);
//     type.On(OnTrialAbilityChange_, &Self::Select);      void Select(const std::string& type);
namespace kelmor
{

inline Message<std::string> OnTrialAbilityChange_{"OnTrialAbilityChange"}; // the type that the player has picked

struct AwakeningTrialAbility
{
    std::string awakeningType;
    std::string abilityTitle, abilityName, abilityIcon, abilityDesc; // ready to be shown; the title names both
    const std::string& Key() const { return awakeningType; }
};
// None: nothing is known of that ability.
std::optional<AwakeningTrialAbility> AwakeningAbilityOf(std::string_view heroId, std::string_view type);

// One of them.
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
    void Show(const proto::MemHero& hero); // nothing opens for who has no choice
    void Close() { GetObject().SetActive(false); }

protected:
    void Created() override;
};

} // namespace kelmor
