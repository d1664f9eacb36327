#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/tv/TVMgr.h"
#include "social/chat/GamePanelChat.h"
#include "ui/Screens.h"
#include "ui/TextInput.h"
#include "ui/UIPortrait.h"

namespace kelmor
{

// A player of the fight.
class UITvPlayerInfo : public UIWidget
{
    COMPONENT(UITvPlayerInfo)
    Ref<UIPortrait> portrait;
    Ref<UILabel> name, level, stats1, stats2, winner;
    void SetContent(const UIReplayPlayerInfo& player, bool isWinner);
};

// A card of a broadcast. There are four: the programme, the players, the line above the fight, and the winner.
class UITvCard : public UIWidget
{
    COMPONENT(UITvCard)
    Ref<UILabel> title, infoLabel, numberLabel;
    Ref<UITvPlayerInfo> player1, player2;
    void SetContent(const TVUIData* match, bool tellsWinner);
};

// Hearts rise, one after the other.
class UICheerFxMgr : public UIWidget
{
    COMPONENT(UICheerFxMgr)
    float m_fxInterval = 0.2f;
    std::string cheerFxName = "fx_ui_heart";
    void PlayCheerFx(int count);
    void PlayGem() { Play("fx_ui_gem", "◆", Color::Hex(0x5FD8FF)); }

protected:
    void Enabled() override { m_fxCount = 0; }
    void Update() override;

private:
    void Play(const std::string& effect, const char* sign, Color color); // the sign, if there is no such effect
    void Rise(const char* sign, Color color);
    Process Fly(Ref<UILabel> sign);
    double m_lastPlayTime = 0;
    int m_fxCount = 0;
};

class GameScreenTV : public Component, public IGameScreen
{
    COMPONENT(GameScreenTV)
    Ref<UIWidget> backdrop;
    Ref<UITvCard> tvIntroScreen, tvMatchIntroScreen, tvHud, tvMatchResult;
    Ref<UIButton> btnClose, btnHeart, btnChannel, btnStats, btnGem;
    Ref<UILabel> lblChannel, lblPlayerNextCombat;
    Ref<GamePanelChat> chatRoot;
    Ref<UICheerFxMgr> cheerFxMgr, gemFx; // gemFx: at the gem's button, which hides when it is pressed

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    Ref<UITvCard> Wanted() const;
    void PhaseChanged();
    void FillCard();
    void EnterChatRoom();
    Process HandleBtnCloseClick();
    Process HandleBtnChannelClick();
    void HandleHeartClick();
    void HandleBtnGemOnClick() { TVMgr::Instance().TakeGem(); }
    void HandleBtnStatsClick();
    void HeartsCame(int count) { cheerFxMgr->PlayCheerFx(count); }
    void GemWasTaken() { gemFx->PlayGem(); }
    static bool IsCovered();

    Ref<UITvCard> m_card; // that is shown, or fades out for the next one
    UIDotDotDot m_dots{0.5f, 5};
};

} // namespace kelmor
