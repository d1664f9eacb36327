#include "social/PlayerCenterDialogs.h"

#include "core/Ask.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "engine/Unseen.h"
#include "engine/draw/Markup.h"
#include "player/Player.h"
#include "player/Price.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

bool IsNameLongEnough(std::string_view name)
{
    if (Length16(name) >= MIN_PLAYER_NAME) return true;
    Toast(Text("ERROR/NAME_MIN_LENGTH", {std::to_string(MIN_PLAYER_NAME)}), MessageType::Warning);
    return false;
}

static void CleanName(UIInput& input, std::string_view forbidden)
{
    std::string name = StripMarkup(input.Value());
    std::erase_if(name, [&](char letter) { return forbidden.find(letter) != forbidden.npos; });
    input.SetSilently(std::move(name));
}

// ---- a portrait or a frame

void UIPlayerIconSelectHelper::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

void UIPlayerIconSelectHelper::Created()
{
    UIPortrait::Created();
    ShowsTip(&Self::ExplainFrame, kLongPress)(*this, *this);
}

bool UIPlayerIconSelectHelper::Show(const PlayerLook& look)
{
    m_look = look;
    UIPortrait::Show(look.isFrame ? std::string() : look.icon, look.isFrame ? look.icon : std::string());
    return !look.icon.empty();
}

void UIPlayerIconSelectHelper::SetChosen(bool isChosen)
{
    SetAlpha(isChosen ? 1 : 0.55f);
    GetObject().SetLocalScale(Vec3(isChosen ? 1.08f : 0.94f));
}

Tip TipOfFrame(std::string_view icon)
{
    const ResPlayerDefaultFrameIcon* frame = PlayerTables::GetFrameIconDefByName(icon);
    return frame ? Tip(ThingOf(GamePortraitFrame, 0, std::to_string(frame->id))) : Tip();
}

// ---- name, portrait, frame

void GameDialogPlayerEditor::Describe(Type<Self>& type)
{
    type.Parts<&Self::playerIcon, &Self::inputName, &Self::nameCaption, &Self::costValue, &Self::iconGrid,
               &Self::iconFrameGrid>();
    type.Button<&Self::btnUpdateName>(&Self::UpdateName, "PlayerRename");
    type.Text<&Self::btnUpdateName>("PLAYER/RENAME");
    type.Button<&Self::btnEditorClose>(&Self::Leave, "PlayerEditorClose");
    type.Text<&Self::btnEditorClose>("PLAYER/EDITOR_CLOSE");
    type.On(OnLookChosen_, &Self::Choose);
}

void GameDialogPlayerEditor::Created()
{
    inputName->validator = &CharacterValidator::OnInputValidateCommon;
    inputName->limit = MAX_PLAYER_NAME;
    On(inputName->onChanged, &Self::CleanUp);
    On(inputName->onSubmit, &Self::Submit);
    iconGrid->SetRoom({1130, 340});
    iconFrameGrid->SetRoom({780, 140}); // beside the button
}

void GameDialogPlayerEditor::OnOpen(const Passby& passby)
{
    m_curIconStr = Me().Portrait();
    m_curIconFrameStr = Me().PortraitFrame();
    inputName->SetSilently(Me().Name());
    m_sentName.clear();
    m_unpaidName.clear();
    m_isNew = true;
    ProviderDialog::OnOpen(passby);
}

void GameDialogPlayerEditor::Attach(PlayerMgr&)
{
    Follow(PlayerMgr::OnPlayerInfoChanged, &Self::NameChanged);
    Follow(Player::OnPlayerDataChanged, &Self::Changed); // gems
}

void GameDialogPlayerEditor::NameChanged()
{
    inputName->SetSilently(Me().Name());
    Changed();
}

void GameDialogPlayerEditor::Fill(PlayerMgr& players)
{
    const Price price{GameGemCurrency, players.UpdateNameCost()};
    costValue->Show(price);
    costValue->GetObject().SetActive(price.amount > 0);
    const int later = PlayerMgr::LaterNameCost();
    nameCaption->SetText(price.amount > 0 || later < 1 ? Text("PLAYER/EDITOR_NAME")
                                                       : Text("PLAYER/EDITOR_NAME_FREE", {std::to_string(later)}));
    NameTyped();
    playerIcon->Show(m_curIconStr, m_curIconFrameStr);
    const bool isNew = std::exchange(m_isNew, false);
    const auto show = [isNew](const Rows<UIPlayerIconSelectHelper>& grid, const std::vector<std::string>& icons, bool areFrames,
                              const std::string& chosen) {
        std::vector<PlayerLook> looks;
        for (const std::string& icon : icons) // heroes share some abilities
            if (!icon.empty() && !Contains(looks, icon, &PlayerLook::icon)) looks.push_back({icon, areFrames});
        const auto place = std::ranges::find(looks, chosen, &PlayerLook::icon) - looks.begin();
        grid.Show(std::move(looks), {.keepPlace = true});
        if (isNew) grid->ScrollTo(static_cast<int>(place));
        grid->Choose(chosen);
    };
    show(iconGrid, PlayerMgr::GetSelectIconList(), false, m_curIconStr);
    show(iconFrameGrid, PlayerMgr::GetSelectFrameIconList(), true, m_curIconFrameStr);
}

void GameDialogPlayerEditor::CleanUp()
{
    CleanName(*inputName, "\r\t\n");
    NameTyped();
}

std::string GameDialogPlayerEditor::TypedName() const { return std::string(TrimUnseen(inputName->Value())); }

void GameDialogPlayerEditor::NameTyped()
{
    const std::string name = TypedName();
    const bool isNew = !name.empty() && name != TrimUnseen(Me().Name());
    btnUpdateName->SetClickable(isNew);
}

Process GameDialogPlayerEditor::UpdateName()
{
    const std::string name = TypedName();
    PlayerMgr* players = GetProvider();
    if (!IsNameLongEnough(name) || !players) co_return;
    const Price price{GameGemCurrency, players->UpdateNameCost()};
    if (price.amount > 0 &&
        !co_await AskToPay(price, "PLAYER/UPDATE_PLAYER_NAME_TITLE", "PLAYER/UPDATE_PLAYER_NAME_CONTENT", "update_player_name"))
        co_return;
    m_sentName = name;
    PlayerMgr::Instance().UpdatePlayerName(name);
}

// A typed name counts like the chosen portrait. The window stays open if the name is too short, and once if the player lacks
// the gems for it.
Process GameDialogPlayerEditor::Leave()
{
    const std::string name = TypedName();
    const bool canPay = Price{GameGemCurrency, PlayerMgr::Instance().UpdateNameCost()}.IsHeld();
    const bool isNew = btnUpdateName->IsClickable() && name != m_sentName;
    if (isNew && (canPay || std::exchange(m_unpaidName, name) != name)) {
        if (!IsNameLongEnough(name)) co_return;
        co_await UpdateName();
        if (!canPay) co_return;
    }
    IGameDialog::Close();
}

void GameDialogPlayerEditor::Choose(const PlayerLook& look)
{
    (look.isFrame ? m_curIconFrameStr : m_curIconStr) = look.icon;
    (look.isFrame ? iconFrameGrid : iconGrid)->Choose(look.icon);
    playerIcon->Show(m_curIconStr, m_curIconFrameStr);
}

bool GameDialogPlayerEditor::OnClose()
{
    const auto isNew = [](const std::string& chosen, const std::string& now) { return !chosen.empty() && chosen != now; };
    if (isNew(m_curIconStr, Me().Portrait()) || isNew(m_curIconFrameStr, Me().PortraitFrame()))
        PlayerMgr::Instance().UpdatePlayerIcon(m_curIconStr, m_curIconFrameStr);
    m_curIconStr.clear();
    m_curIconFrameStr.clear();
    return ProviderDialog::OnClose();
}

// ---- the first name

void GameDialogPlayerName::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelContent, &Self::inputName>();
    type.Text<&Self::labelTitle>("PLAYER/SET_NAME_TITLE");
    type.Text<&Self::labelContent>("PLAYER/SET_NAME_CONTENT");
    type.Button<&Self::buttonClose>(&Self::Cancel, "DialogPlayerNameClose");
    type.Button<&Self::buttonCancel>(&Self::Cancel, "DialogPlayerNameCancel");
    type.Text<&Self::buttonCancel>("CANCEL");
    type.Button<&Self::buttonConfirm>(&Self::Confirm, "DialogPlayerNameConfirm");
    type.Text<&Self::buttonConfirm>("CONFIRM");
}

void GameDialogPlayerName::Created()
{
    inputName->validator = &CharacterValidator::OnInputValidateCommon;
    inputName->limit = MAX_PLAYER_NAME;
    On(inputName->onChanged, &Self::CleanUp);
    On(inputName->onSubmit, &Self::Submit);
}

void GameDialogPlayerName::Fill(const UISetPlayerNameInfo&) { inputName->SetSilently({}); }

void GameDialogPlayerName::CleanUp() { CleanName(*inputName, "\r\t\n "); }

// A lesson may forbid the button.
void GameDialogPlayerName::Submit() { buttonConfirm->GetObject().Tell(OnClick_); }

void GameDialogPlayerName::Confirm()
{
    const std::string name(TrimUnseen(inputName->Value()));
    if (name.empty()) return Toast("SET_PLAYER_NAME_INVALID_NAME", MessageType::Warning);
    if (IsNameLongEnough(name) && Info().confirmed) Info().confirmed(name);
}

} // namespace kelmor
