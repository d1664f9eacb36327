#include "alliance/GameScreenAllianceJoin.h"

#include "engine/Text.h"
#include "engine/draw/Markup.h"
#include "player/PlayerMgr.h"
#include "ui/TextInput.h"

namespace kelmor
{

using namespace proto;

// ---- create an alliance

void UIAllianceCreateView::Describe(Type<Self>& type)
{
    type.Parts<&Self::inputNameValue, &Self::maxNameTips, &Self::form, &Self::costValue>();
    type.Button<&Self::btnCreate>(&Self::Create, "AllianceCreate");
    type.Text<&Self::btnCreate>("ALLIANCE/CREATE");
}

void UIAllianceCreateView::Created()
{
    inputNameValue->validator = &CharacterValidator::OnInputValidateCommon;
    inputNameValue->limit = MAX_ALLIANCE_NAME_LENGTH;
    maxNameTips->SetText(Text("INPUT/MAX_CHAR_TIPS", {std::to_string(int(MAX_ALLIANCE_NAME_LENGTH))}));
    On(inputNameValue->onChanged, &Self::NameTyped);
    inputNameValue->hint = Text("ALLIANCE/NAME_HINT").Shown();
    form->Set({.logo = 1, .country = "US", .type = AT_APPLICATION});
}

void UIAllianceCreateView::ShowCost() { costValue->Show(Price{GameGemCurrency, AllianceMgr::createCost()}); }

void UIAllianceCreateView::NameTyped()
{
    std::string name = inputNameValue->Value();
    if (std::erase_if(name, [](char letter) { return letter == ' ' || letter == '\t' || letter == '\n' || letter == '\r'; }))
        inputNameValue->SetSilently(std::move(name));
}

void UIAllianceCreateView::Create()
{
    AllianceDetail wish{.name = StripMarkup(inputNameValue->Value())};
    form->Write(wish);
    if (wish.name.empty()) return Toast("ERROR/ALLIANCE_CREATE_NAME_EMPTY", MessageType::Warning);
    if (wish.declaration.empty()) return Toast("ERROR/ALLIANCE_CREATE_DECLARATION_EMPTY", MessageType::Warning);
    if (!IsAllianceNameLongEnough(wish.name)) return;
    AllianceMgr::Instance().CreateAlliance(
        {.logo = wish.logo, .country = wish.country, .name = wish.name, .type = wish.type, .declaration = wish.declaration});
}

// ---- list of alliances

void GameScreenAllianceJoin::Describe(Type<Self>& type)
{
    type.Parts<&Self::joinView, &Self::inputValue, &Self::allianceRoot, &Self::createView, &Self::updatingRoot>();
    type.Text<&Self::updatingRoot>("ALLIANCE/UPDATING");
    type.Part<&Self::resPanel>(ShowsResources({GameGemCurrency}));
    type.Button<&Self::btnBack>(&Self::Back, "ExitAllianceJoin");
    type.Part<&Self::tabJoin>(IsTab("join", &Self::joinView));
    type.Text<&Self::tabJoin>("ALLIANCE/TAB_JOIN");
    type.Part<&Self::tabCreate>(IsTab("create", &Self::createView));
    type.Text<&Self::tabCreate>("ALLIANCE/TAB_CREATE");
    type.Button<&Self::btnSearch>(&Self::HandleAllianceSearch);
    type.Text<&Self::btnSearch>("ALLIANCE/SEARCH");
    type.On(HandleAllianceJoin_, &Self::HandleAllianceJoin);
    type.On(HandleAllianceWithdraw_, &Self::HandleAllianceWithdraw);
}

void GameScreenAllianceJoin::Created()
{
    inputValue->validator = &CharacterValidator::OnInputValidateCommon;
    inputValue->limit = MAX_ALLIANCE_NAME_LENGTH;
    On(inputValue->onSubmit, &Self::HandleAllianceSearch);
    inputValue->hint = Text("ALLIANCE/SEARCH_HINT").Shown();
    allianceRoot->SetRoom({1360, 730});
}

void GameScreenAllianceJoin::Attach(AllianceMgr& alliances)
{
    m_isNewList = true;
    m_isFound = !alliances.InitialSearchWord.empty();
    if (!AllianceMgr::isInAlliance() || !alliances.InitialSearchWord.empty()) // members come back to what they have found
        inputValue->SetSilently(alliances.InitialSearchWord);
    tabCreate->GetObject().SetActive(!AllianceMgr::isInAlliance());
    if (!alliances.InitialSearchWord.empty()) GetObject().Get<TabManager>()->SwitchToTab("join", false);
    Follow(alliances.OnAllianceJoinUpdate, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::ResourcesChanged);
    Await(alliances.JoinViewOpened());
    KeepAsking(&Self::AskForNews);
}

// An alliance may have accepted or refused the player. Leaves the result of a search as it is.
void GameScreenAllianceJoin::AskForNews()
{
    AllianceMgr* alliances = GetProvider();
    if (!alliances || AllianceMgr::isInAlliance()) return;
    m_isFound ? Send<MSG_ALLIANCE_INFO_REQ>() : alliances->Search({});
}

void GameScreenAllianceJoin::Mask(bool isWaiting) { updatingRoot->GetObject().SetActive(isWaiting); }

void GameScreenAllianceJoin::Fill(AllianceMgr& alliances)
{
    allianceRoot.Show(alliances.GetJoinList(), {.keepPlace = !std::exchange(m_isNewList, false)});
}

void GameScreenAllianceJoin::HandleAllianceSearch()
{
    const std::string name(Trim(inputValue->Value()));
    if (Length16(name) == 1)
        return Toast({"ERROR/NAME_MIN_LENGTH", {std::to_string(int(MIN_SEARCH_ALLIANCE_NAME_LENGTH))}}, MessageType::Warning);
    m_isNewList = true;
    m_isFound = !name.empty();
    if (AllianceMgr* alliances = GetProvider()) Await(alliances->Search(name));
}

void GameScreenAllianceJoin::HandleAllianceJoin(const std::int64_t& id)
{
    if (AllianceMgr* alliances = GetProvider()) alliances->JoinAlliance(id);
}

void GameScreenAllianceJoin::HandleAllianceWithdraw(const std::int64_t& id)
{
    if (AllianceMgr* alliances = GetProvider()) alliances->WithdrawAlliance(id);
}

} // namespace kelmor
