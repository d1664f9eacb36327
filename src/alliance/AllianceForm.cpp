#include "alliance/AllianceForm.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "engine/Unseen.h"
#include "engine/draw/Markup.h"
#include "player/PlayerMgr.h"
#include "ui/TextInput.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<int> kNamePrice{"ResetAllianceNamePrice", 500};

// In the order of the choices: from open to closed.
constexpr std::array kTypes{AT_OPEN, AT_APPLICATION, AT_CLOSE};
Text DoorOf(int index) { return Text::Ready(UIUtility::GetAllianceTypeStr(kTypes[std::clamp(index, 0, 2)])); }
int IndexOf(AllianceType type) { return static_cast<int>(std::ranges::find(kTypes, type) - kTypes.begin()) % 3; }

constexpr int kHighestLevel = 99, kHighestRating = 9900, kRatingStep = 100;

std::vector<AllianceChoice> LogosOf(std::string_view tag)
{
    std::vector<AllianceChoice> logos;
    for (const int index : AllianceMgr::GetLogoList(tag))
        logos.push_back({std::to_string(index), AllianceMgr::GetLogoIcon(index)});
    return logos;
}
} // namespace

bool IsAllianceNameLongEnough(std::string_view name)
{
    if (name.empty())
        Toast("ERROR/ALLIANCE_CREATE_NAME_EMPTY", MessageType::Warning);
    else if (Length16(name) < MIN_ALLIANCE_NAME_LENGTH)
        Toast({"ERROR/NAME_MIN_LENGTH", {std::to_string(int(MIN_ALLIANCE_NAME_LENGTH))}}, MessageType::Warning);
    else
        return true;
    return false;
}

// ---- choice of an icon or a country

void GameDialogAllianceChoice::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::choices>();
    type.Part<&Self::tabIcons>(IsTab("icons"));
    type.Part<&Self::tabFlags>(IsTab("flags"));
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnAllianceChoice_, &Self::Choose);
}

void GameDialogAllianceChoice::Fill(const UIAllianceChoices& info)
{
    labelTitle->SetText(info.title);
    tabIcons->GetObject().SetActive(!info.more.empty());
    tabFlags->GetObject().SetActive(!info.more.empty());
    tabIcons->SetText(info.tab);
    tabFlags->SetText(info.moreTab);
    const bool isAmongMore = Contains(info.more, info.chosen, &AllianceChoice::key);
    GetObject().Get<TabManager>()->SwitchToTab(isAmongMore ? "flags" : "icons", false);
    ShowTab(isAmongMore ? "flags" : "icons");
}

void GameDialogAllianceChoice::ShowTab(const std::string& filter)
{
    choices.Show(filter == "flags" ? Info().more : Info().choices);
    choices->Choose(Info().chosen);
}

Outcome<std::string> ChooseLogo(int chosen)
{
    return Show(UIAllianceChoices{.title = "ALLIANCE/CHOOSE_LOGO",
                                  .choices = LogosOf("ICON"),
                                  .more = LogosOf("FLAG"),
                                  .chosen = std::to_string(chosen),
                                  .tab = "ALLIANCE/LOGO_ICONS",
                                  .moreTab = "ALLIANCE/LOGO_FLAGS"});
}

Outcome<std::string> ChooseCountry(const std::string& chosen)
{
    UIAllianceChoices lands{.title = "ALLIANCE/CHOOSE_COUNTRY", .chosen = chosen};
    for (const std::string& country : AllianceMgr::GetCountryList())
        lands.choices.push_back({country, UIUtility::GetCountryIcon(country), Text::Ready(UIUtility::GetCountryStr(country))});
    return Show(std::move(lands));
}

// ---- form

void UIAllianceForm::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconAlliance, &Self::iconCountry, &Self::countryStr, &Self::allianceType, &Self::inputMessage,
               &Self::maxMessageTips>();
    type.Button<&Self::btnChangeIcon>(&Self::ChangeIcon);
    type.Text<&Self::btnChangeIcon>("ALLIANCE/CHANGE_LOGO");
    type.Button<&Self::btnChangeCountry>(&Self::ChangeCountry);
    type.Text<&Self::btnChangeCountry>("ALLIANCE/CHANGE_COUNTRY");
    type.Fields<&Self::firstType, &Self::lastType>();
}

void UIAllianceForm::Created()
{
    inputMessage->validator = &CharacterValidator::OnInputValidateCommon;
    inputMessage->limit = MAX_ALLIANCE_DECLARATION_LENGTH;
    inputMessage->hint = Text("ALLIANCE/DECLARATION_HINT").Shown();
    maxMessageTips->SetText(Text("INPUT/MAX_CHAR_TIPS", {std::to_string(int(MAX_ALLIANCE_DECLARATION_LENGTH))}));
}

void UIAllianceForm::Set(const AllianceDetail& alliance)
{
    m_iconIndex = alliance.logo;
    m_country = ToUpper(alliance.country);
    if (alliance.allianceId < 1) { // an existing alliance keeps a logo or country that this version doesn't know
        const std::vector<std::string> countries = AllianceMgr::GetCountryList();
        if (!AllianceMgr::GetLogoStr(m_iconIndex)) m_iconIndex = 1;
        if (!Contains(countries, m_country)) m_country = countries.empty() ? "" : countries.front();
    }
    allianceType->least = firstType;
    allianceType->most = lastType;
    allianceType->words = &DoorOf;
    allianceType->Set(IndexOf(alliance.type));
    inputMessage->SetSilently(std::string(alliance.declaration));
    ShowLook();
}

void UIAllianceForm::Write(AllianceDetail& alliance) const
{
    alliance.logo = m_iconIndex;
    alliance.country = m_country;
    alliance.type = kTypes[static_cast<std::size_t>(std::clamp(allianceType->Value(), 0, 2))];
    alliance.declaration = TrimUnseen(StripMarkup(inputMessage->Value()));
}

void UIAllianceForm::ShowLook()
{
    iconAlliance->SetName(AllianceMgr::GetLogoIcon(m_iconIndex));
    iconCountry->SetName(UIUtility::GetCountryIcon(m_country));
    countryStr->SetText(UIUtility::GetCountryStr(m_country));
}

Process UIAllianceForm::ChangeIcon()
{
    const std::string chosen = co_await ChooseLogo(m_iconIndex);
    if (chosen.empty()) co_return;
    m_iconIndex = std::stoi(chosen);
    ShowLook();
}

Process UIAllianceForm::ChangeCountry()
{
    const std::string chosen = co_await ChooseCountry(m_country);
    if (chosen.empty()) co_return;
    m_country = chosen;
    ShowLook();
}

// ---- settings of an existing alliance

void GameDialogAllianceSetting::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::allianceNameValue, &Self::maxNameLengthTips, &Self::nameChangePrice, &Self::form,
               &Self::requireLevel, &Self::requireRating>();
    type.Text<&Self::labelTitle>("ALLIANCE/SETTINGS");
    type.Button<&Self::btnConfirm>(&Self::Confirm);
    type.Text<&Self::btnConfirm>("ALLIANCE/SAVE");
    type.Button<&Self::btnClose>(&Self::Leave);
}

void GameDialogAllianceSetting::Created()
{
    requireLevel->least = 1;
    requireLevel->most = kHighestLevel;
    requireRating->most = kHighestRating;
    requireRating->step = kRatingStep;
    allianceNameValue->validator = &CharacterValidator::OnInputValidateCommon;
    allianceNameValue->limit = MAX_ALLIANCE_NAME_LENGTH;
    maxNameLengthTips->SetText(Text("INPUT/MAX_CHAR_TIPS", {std::to_string(int(MAX_ALLIANCE_NAME_LENGTH))}));
    On(allianceNameValue->onChanged, &Self::NameTyped);
}

void GameDialogAllianceSetting::Attach(AllianceMgr&)
{
    m_isFilled = false;
    Follow(AllianceMgr::OnSettingRsp, &Self::Leave);
}

// Only once for each opening, so that later updates don't replace what the player has typed.
void GameDialogAllianceSetting::Fill(AllianceMgr& alliances)
{
    const AllianceDetail* own = alliances.Own();
    if (!own || std::exchange(m_isFilled, true)) return;
    allianceNameValue->SetSilently(std::string(own->name));
    form->Set(*own);
    requireLevel->Set(own->levelReq);
    requireRating->Set(own->ratingReq);
    NameTyped();
}

int GameDialogAllianceSetting::NamePrice(const AllianceDetail& own) const
{
    return kNamePrice << std::clamp<int>(own.nameResetCount, 0, 20);
}

std::string GameDialogAllianceSetting::NameWished() const
{
    return std::string(TrimUnseen(StripMarkup(allianceNameValue->Value())));
}

bool GameDialogAllianceSetting::IsRenamed() const
{
    AllianceMgr* alliances = GetProvider();
    const AllianceDetail* own = alliances ? alliances->Own() : nullptr;
    return own && NameWished() != TrimUnseen(own->name);
}

void GameDialogAllianceSetting::NameTyped()
{
    AllianceMgr* alliances = GetProvider();
    const AllianceDetail* own = alliances ? alliances->Own() : nullptr;
    if (own) nameChangePrice->Show(Price{GameGemCurrency, NamePrice(*own)});
    nameChangePrice->GetObject().SetActive(IsRenamed());
}

Process GameDialogAllianceSetting::Confirm()
{
    AllianceMgr* alliances = GetProvider();
    if (!alliances || !alliances->Own()) co_return;
    AllianceDetail wish = *alliances->Own(); // keeps the notice
    const std::string name = NameWished();
    if (IsRenamed()) {
        if (!IsAllianceNameLongEnough(name)) co_return;
        if (!co_await AskToPay({GameGemCurrency, NamePrice(wish)}, "PLAYER/UPDATE_ALLIANCE_NAME_TITLE",
                               "PLAYER/UPDATE_ALLIANCE_NAME_CONTENT"))
            co_return;
        wish.name = name;
    }
    form->Write(wish);
    if (wish.declaration.empty()) co_return Toast("ERROR/ALLIANCE_CREATE_DECLARATION_EMPTY", MessageType::Warning);
    wish.levelReq = requireLevel->Value();
    wish.ratingReq = requireRating->Value();
    alliances->ModifySettingReq(wish);
}

} // namespace kelmor
