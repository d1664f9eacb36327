#pragma once

#include "alliance/AllianceItems.h"
#include "engine/ui/UIInput.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/Tabs.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

using IAllianceMemberInfoProvider = AllianceMgr;

// A dialog about the player's alliance.
class AlliancePanel : public ProviderDialog<AllianceMgr>
{
public:
    void OnOpen(const Passby&) override { SetProvider(AllianceMgr::Instance()); }

protected:
    void Attach(AllianceMgr&) override { Follow(AllianceMgr::OnAllianceUpdate, &AlliancePanel::Changed); }
    void Leave() { IGameDialog::Close(); }
};

// A choice from a list. The answer is the key of the chosen entry, or empty if the player cancels.
struct UIAllianceChoices
{
    using Answer = std::string;
    Text title;
    std::vector<AllianceChoice> choices, more; // more: on a second tab
    std::string chosen;
    Text tab{}, moreTab{};
};
class GameDialogAllianceChoice : public Dialog<UIAllianceChoices>
{
    COMPONENT(GameDialogAllianceChoice)
    Ref<UILabel> labelTitle;
    Ref<UIToggle> tabIcons, tabFlags;
    Rows<UIAllianceChoiceItem> choices;
    Ref<UIButton> btnClose;

protected:
    void Fill(const UIAllianceChoices& info) override;

private:
    void ShowTab(const std::string& filter);
    void Choose(const std::string& key) { Reply(key); }
    void Leave() { Reply({}); }
};
Outcome<std::string> ChooseLogo(int chosen);
Outcome<std::string> ChooseCountry(const std::string& chosen);

// Says why a name won't do.
bool IsAllianceNameLongEnough(std::string_view name);

// The data of an alliance, for founding and changing it: logo, country, conditions for joining, and texts.
class UIAllianceForm : public Component
{
    COMPONENT(UIAllianceForm)
    Ref<UISprite> iconAlliance, iconCountry;
    Ref<UILabel> countryStr, maxMessageTips;
    Ref<UIButton> btnChangeIcon, btnChangeCountry;
    Ref<UIStepper> allianceType;
    Ref<UIInput> inputMessage;
    int firstType = 0, lastType = 1; // in the order of the list in AllianceForm.cpp

    void Set(const proto::AllianceDetail& alliance);
    void Write(proto::AllianceDetail& alliance) const;

protected:
    void Created() override;

private:
    Process ChangeIcon();
    Process ChangeCountry();
    void ShowLook();
    int m_iconIndex = 1;
    std::string m_country;
};

// The settings that a leader can change.
class GameDialogAllianceSetting : public AlliancePanel
{
    COMPONENT(GameDialogAllianceSetting)
    Ref<UILabel> labelTitle, maxNameLengthTips;
    Ref<UIAmount> nameChangePrice;
    Ref<UIInput> allianceNameValue;
    Ref<UIAllianceForm> form;
    Ref<UIStepper> requireLevel, requireRating;
    Ref<UIButton> btnConfirm, btnClose;

protected:
    void Created() override;
    void Attach(AllianceMgr& alliances) override;
    void Fill(AllianceMgr& alliances) override;

private:
    int NamePrice(const proto::AllianceDetail& own) const;
    std::string NameWished() const;
    bool IsRenamed() const;
    void NameTyped();
    Process Confirm();
    bool m_isFilled = false;
};

} // namespace kelmor
