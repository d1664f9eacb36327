#include "social/GameScreenPlayer.h"

#include "config/Configurations.h"
#include "engine/Device.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "modes/city/life/CityThemes.h"
#include "net/Send.h"
#include "player/Player.h"
#include "player/PlayerSnapshot.h"
#include "social/PlayerCenterDialogs.h"
#include "ui/ButtonEffect.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"
#include "ui/hud/HudButtons.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kShowVersion{"ShowVersion", false}, kAccount{"LoginQuorvaneEnabled", true};
constexpr const char* kThemes = "CityTheme";
} // namespace

// ---- a number

bool UIPlayerRecordItem::Show(const PlayerRecordLine& line)
{
    m_line = line;
    Changed();
    return true;
}

void UIPlayerRecordItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    const Rect icon{area.x + 14, area.Center().y - 28, 56, 56};
    if (const TexturePtr texture = Atlas::Default()->Find(m_line.icon)) texture->Paint(canvas, icon);
    const TextBlock value(m_line.isPlace && m_line.value < 1 ? "–" : UIUtility::ThousandStatsFormat(m_line.value),
                          {.size = 36, .bold = true, .color = theme::kGold, .align = Align::End},
                          {{120, 50}, Overflow::Shrink, 1});
    value.Draw(canvas, {area.Right() - 138, area.Center().y - value.Size().y / 2});
    const float left = icon.Right() + 14;
    const TextBlock caption(UIUtility::GetLocal(m_line.caption), {.size = 26, .color = theme::kText},
                            {{area.Right() - value.Size().x - 32 - left, 64}, Overflow::Shrink, 2});
    caption.Draw(canvas, {left, area.Center().y - caption.Size().y / 2});
}

// ---- a thing

bool UIBankResItem::Show(const GameThing& resource)
{
    m_thing = resource;
    const Price all{resource};
    return UIPlayerRecordItem::Show({all.Name(), all.Icon(), all.Held()});
}

void UIBankResItem::Created()
{
    UIPlayerRecordItem::Created();
    ShowsTip (&Self::Explain)(*this, *this);
}

Tip UIBankResItem::Explain() { return ThingOf(m_thing, Price{m_thing}.Held()); }

// ---- the page

void GameScreenPlayer::Describe(Type<Self>& type)
{
    type.Parts<&Self::playerIcon, &Self::labelName, &Self::expValue, &Self::allianceName, &Self::ratingValue, &Self::playerID,
               &Self::meterExp, &Self::panelRoot, &Self::resources, &Self::updatingRoot, &Self::beLikedTwice>();
    type.Text<&Self::updatingRoot>("PLAYER/UPDATING");
    type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameGoldCurrency, GameGemCurrency}));
    type.Button<&Self::btnBack>(&Self::TurnBack, "ExitPlayerCenter");
    type.Button<&Self::btnEdit>(&Self::Edit, "PlayerEdit");
    type.Text<&Self::btnEdit>("PLAYER/EDIT");
    type.Button<&Self::btnSettings>(&Self::OpenSettings, "PlayerSettings");
    type.Text<&Self::btnSettings>("HUD/SETTINGS");
    type.Button<&Self::buttonCityTheme>(&Self::OpenThemes, "PlayerCityTheme");
    type.Text<&Self::buttonCityTheme>("PLAYER/CITY_THEME");
    type.Button<&Self::buttonQuorvane>(&Self::OpenAccount, "PlayerAccount");
}

void GameScreenPlayer::Created()
{
    btnBack->TakeBackKey();
    panelRoot->SetRoom({832, 500});
    panelRoot->perLine = 2;
    resources->SetRoom({832, 190});
    resources->perLine = 2;
}

void GameScreenPlayer::Attach(PlayerMgr&)
{
    Follow(PlayerMgr::OnPlayerInfoChanged, &Self::Changed);
    Follow(PlayerMgr::OnPlayerBehaviourDataReady, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    Await(Send<MSG_PLAYER_BEHAVIOUR_INFO_REQ>());
}

void GameScreenPlayer::Mask(bool isWaiting)
{
    m_started |= !isWaiting;
    updatingRoot->GetObject().SetActive(!m_started);
    panelRoot->GetObject().SetActive(m_started);
}

void GameScreenPlayer::Fill(PlayerMgr& players)
{
    const UIPlayerInfo info = UIPlayerInfo::Of(Me());
    playerIcon->Show(info.icon, info.frameIcon, info.level);
    labelName->SetText(Text::Plain(info.name));
    allianceName->SetText(Text::Plain(info.allianceName));
    ratingValue->SetText(std::to_string(info.rating));
    const bool isHighest = info.level >= PlayerMgr::kMostLevels || info.expTotal <= 0;
    meterExp->Set(isHighest ? 1 : static_cast<float>(info.expCurrent) / static_cast<float>(info.expTotal));
    expValue->SetText(isHighest ? Text("PLAYER/HIGHEST_LEVEL")
                                : Text::Ready(std::to_string(info.expCurrent) + "/" + std::to_string(info.expTotal)));
    const std::string& version = Device::Facts().appVersion;
    playerID->SetText(
        Text::Plain("ID:" + info.playerID + (kShowVersion && !version.empty() ? "(" + version + ")" : std::string())));

    const MsgPlayerBehaviourInfoRsp& done = players.GetPlayerBehaviour();
    panelRoot.Show({{"PLAYER/BEST_RANK", "icon_rank", done.bestPvPRankAttained, true},
                    {"PLAYER/BEST_RATING", "icon_crown", done.bestPvPRatingAttained},
                    {"PLAYER/TOTAL_KILLS", "icon_dead", done.totalKills},
                    {"PLAYER/CHESTS_OPENED", "icon_chest", done.chestsOpened},
                    {"PLAYER/TOTAL_ENCOUNTER", "icon_campaign", done.totalEncounter},
                    {"PLAYER/ENCOUNTER_VICTORY", "icon_flag", done.encounterVictory},
                    {"PLAYER/TOTAL_PVP_ATTACK", "icon_pvp", done.totalPvpAttack},
                    {"PLAYER/PVP_ATTACK_VICTORY", "icon_sword", done.pvpAttackVictory},
                    {"PLAYER/TOTAL_PVP_DEFEND", "icon_fortress", done.totalPvpDefend},
                    {"PLAYER/PVP_DEFEND_VICTORY", "icon_shield", done.pvpDefendVictory}});
    resources.Show({GameAbilityCurrency, GamePvpTicket, GamePvpCurrency, GameWarToken}, {.keepPlace = true});
    btnSettings->GetObject().SetActive(Dialogs::Has("Options"));
    buttonCityTheme->GetObject().SetActive(Dialogs::Has(kThemes) && MgrResCityTheme::Owned().size() > 1);
    const auto hasAccount = HudButtons::Of(HudButton::Quorvane).isShown;
    buttonQuorvane->GetObject().SetActive(kAccount && hasAccount && hasAccount());
}

void GameScreenPlayer::TurnBack() { AfterButtonEffect(*this, &Self::Leave); }

// The window of the publisher's service.
void GameScreenPlayer::OpenAccount() { HudButtons::Of(HudButton::Quorvane).press(); }

void GameScreenPlayer::OpenSettings() { GameUI::OpenDialog("Options", PlayerMgr::Instance()); }
void GameScreenPlayer::Edit() { GameUI::OpenDialog("PlayerEditor", PlayerMgr::Instance()); }

void GameScreenPlayer::OpenThemes() { Show(UICityThemeList{MgrResCityTheme::Owned()}); }

} // namespace kelmor
