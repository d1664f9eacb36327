#pragma once

#include "engine/ui/UIRows.h"
#include "player/PlayerMgr.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIPortrait.h"

namespace kelmor
{

using IPlayerCenterInfoProvider = PlayerMgr;

// A number about the player with its caption, such as the best rank or the victories so far.
struct PlayerRecordLine
{
    Text caption;
    std::string icon;
    int value = 0;
    bool isPlace = false; // in a ranking; 0: none yet
};
class UIPlayerRecordItem : public UIWidget
{
    PLAIN_COMPONENT(UIPlayerRecordItem)
    UIPlayerRecordItem() { SetSize({400, 84}); }
    bool Show(const PlayerRecordLine& line);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    PlayerRecordLine m_line{};
};

// The player's amount of one currency. A long press explains it.
class UIBankResItem : public UIPlayerRecordItem
{
    PLAIN_COMPONENT(UIBankResItem)
    bool Show(const proto::GameThing& resource);

protected:
    void Created() override;

private:
    Tip Explain();
    proto::GameThing m_thing{};
};

// The player's own page: profile, achievements and collection.
class GameScreenPlayer : public ProviderScreen<IPlayerCenterInfoProvider>
{
    COMPONENT(GameScreenPlayer)
    Ref<UIPortrait> playerIcon;
    Ref<UILabel> labelName, expValue, allianceName, ratingValue, playerID, updatingRoot;
    Ref<UILikes> beLikedTwice;
    Ref<UIProgress> meterExp;
    Rows<UIPlayerRecordItem> panelRoot; // the numbers
    Rows<UIBankResItem> resources;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> btnBack, btnEdit, btnSettings, buttonCityTheme, buttonQuorvane;

protected:
    void Created() override;
    void Attach(PlayerMgr& players) override;
    void Fill(PlayerMgr& players) override;
    void Mask(bool isWaiting) override;

private:
    void Edit();
    void OpenSettings();
    void OpenThemes();
    void OpenAccount();
    void TurnBack();
    void Leave() { Back(); }
    bool m_started = false; // the numbers have been there once
};

} // namespace kelmor
