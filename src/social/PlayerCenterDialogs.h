#pragma once

#include "engine/ui/UIRows.h"
#include "player/PlayerDialogs.h"
#include "player/PlayerMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/TextInput.h"
#include "ui/UIPortrait.h"
#include "ui/UIThingCell.h"

// Dialogs for the player's name and portrait.
namespace kelmor
{

Tip TipOfFrame(std::string_view icon); // what a portrait's frame was given for

// A portrait or a frame to choose.
struct PlayerLook
{
    std::string icon;
    bool isFrame = false;
    const std::string& Key() const { return icon; }
};
inline Message<PlayerLook> OnLookChosen_{"OnLookChosen"};

class UIPlayerIconSelectHelper : public UIPortrait
{
    COMPONENT(UIPlayerIconSelectHelper)
    UIPlayerIconSelectHelper() { SetSize({124, 124}); }
    bool Show(const PlayerLook& look);
    void SetChosen(bool isChosen);

protected:
    void Created() override;

private:
    void Click() { SendUp(OnLookChosen_, m_look); }
    Tip ExplainFrame() { return m_look.isFrame ? TipOfFrame(m_look.icon) : Tip(); } // held down for a while
    PlayerLook m_look;
};

// Changes the name, for gems from the second time on, and the portrait with its frame. Sends the choice when it closes.
class GameDialogPlayerEditor : public ProviderDialog<PlayerMgr>
{
    COMPONENT(GameDialogPlayerEditor)
    Ref<UIPortrait> playerIcon;
    Ref<UIInput> inputName;
    Ref<UILabel> nameCaption;
    Ref<UIAmount> costValue;
    Ref<UIButton> btnUpdateName, btnEditorClose;
    Rows<UIPlayerIconSelectHelper> iconGrid, iconFrameGrid;

    void OnOpen(const Passby& passby) override;
    bool OnClose() override;

protected:
    void Created() override;
    void Attach(PlayerMgr& players) override;
    void Fill(PlayerMgr& players) override;

private:
    void CleanUp();
    void NameTyped();
    void NameChanged();
    void Submit() { btnUpdateName->GetObject().Tell(OnClick_); }
    Process UpdateName();
    void Choose(const PlayerLook& look);
    Process Leave();
    std::string TypedName() const;
    std::string m_curIconStr, m_curIconFrameStr;
    std::string m_sentName;   // the last one, also while its answer is on the way
    std::string m_unpaidName; // the last one for which the player lacked the gems when leaving
    bool m_isNew = true;      // shows what the player has; afterwards the lists stay where they are
};

// Asks for a name. Stays open for further attempts until the caller closes it.
class GameDialogPlayerName : public Dialog<UISetPlayerNameInfo>
{
    COMPONENT(GameDialogPlayerName)
    Ref<UILabel> labelTitle, labelContent;
    Ref<UIInput> inputName;
    Ref<UIButton> buttonClose, buttonConfirm, buttonCancel;

protected:
    void Created() override;
    void Fill(const UISetPlayerNameInfo& info) override;

private:
    void CleanUp();
    void Submit();
    void Confirm();
    void Cancel() { Reply(false); }
};

// Whether the name has enough letters. If not, tells the player.
bool IsNameLongEnough(std::string_view name);

} // namespace kelmor
