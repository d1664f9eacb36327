#include "modes/tv/GameScreenTV.h"

#include "assets/Effects.h"
#include "battle/flow/ReplayTimes.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/draw/Theme.h"
#include "modes/city/ManorMgr.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "social/chat/ChatMgr.h"
#include "ui/Dialog.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

namespace
{
const Setting<std::string> kMusic{"MusicTv", ""};
constexpr double kFade = 0.35; // s

using Phase = TVMgr::Phase;

// The card and the texts of each phase.
struct CardRow
{
    Phase phase;
    Ref<UITvCard> GameScreenTV::* card;
    const char *title, *info, *after; // after: once its seconds are over
    bool covers;                      // the field
};
constexpr CardRow kCards[]{
    {Phase::Opening, &GameScreenTV::tvIntroScreen, "", "TV/TV_PREPARING", "TV/TV_PREPARING", true},
    {Phase::NoMatch, &GameScreenTV::tvIntroScreen, "", "TV/TV_NEXT", "TV/TV_NO_MATCH_FOUND", true},
    {Phase::MatchIntro, &GameScreenTV::tvMatchIntroScreen, "TV/NEXT_UP", "TV/TV_START", "TV/TV_PREPARING", true},
    {Phase::Syncing, &GameScreenTV::tvMatchIntroScreen, "TV/NEXT_UP", "TV/TV_SYNCING", "TV/TV_SYNCING", true},
    {Phase::Playing, &GameScreenTV::tvHud, "", "", "", false},
    {Phase::Results, &GameScreenTV::tvMatchResult, "TV/RESULT", "TV/TV_NEXT", "TV/TV_PREPARING", true},
};
const CardRow* RowOf(Phase phase) { return FindIn(kCards, phase, &CardRow::phase); }

Ref<GameScreenTV> s_screen;
} // namespace

// ---- the players

void UITvPlayerInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::name, &Self::level, &Self::stats1, &Self::stats2, &Self::winner>();
    type.Text<&Self::winner>("TV/WINNER");
}

void UITvPlayerInfo::SetContent(const UIReplayPlayerInfo& player, bool isWinner)
{
    const auto line = [](const char* caption, int value) {
        return value > 0 ? Text::Ready(Localisation::Get(caption) + " " + UIUtility::NumFormat(value)) : Text();
    };
    portrait->Show(player.icon, player.iconFrame);
    name->SetText(player.name.empty() ? Text("CAMPAIGN/ENEMY_NAME") : Text::Plain(player.name));
    level->SetText(player.level > 0 ? Text("REPORT/LEVEL", {std::to_string(player.level)}) : Text());
    stats1->SetText(line("EDITTEAM/POWER_COLON", player.power));
    stats2->SetText(line("TV/RATING", player.rating));
    winner->GetObject().SetActive(isWinner);
}

void UITvCard::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::infoLabel, &Self::numberLabel, &Self::player1, &Self::player2>();
}

void UITvCard::SetContent(const TVUIData* match, bool tellsWinner)
{
    player1->GetObject().SetActive(match);
    player2->GetObject().SetActive(match);
    if (!match) return;
    UIReplayPlayerInfo enemy = match->EnemyInfo;
    if (!match->CampaignName.empty()) {
        enemy = {};
        enemy.name = match->EnemyName();
        enemy.icon = match->PveIcon;
        enemy.iconFrame = match->PveFrame;
    }
    const bool hasWon = match->WinnerId == match->PlayerInfo.userId;
    const bool isMarked = tellsWinner && !match->PlayerInfo.userId.empty();
    player1->SetContent(match->PlayerInfo, isMarked && hasWon);
    player2->SetContent(enemy, isMarked && !hasWon);
}

// ---- hearts

void UICheerFxMgr::Describe(Type<Self>& type) { type.Fields<&Self::m_fxInterval, &Self::cheerFxName>(); }

// The number comes from the chat and is limited.
void UICheerFxMgr::PlayCheerFx(int count) { m_fxCount = std::clamp(m_fxCount + std::clamp(count, 0, 20), 0, 20); }

void UICheerFxMgr::Update()
{
    if (m_fxCount < 1 || Clock::Real() - m_lastPlayTime < m_fxInterval) return;
    --m_fxCount;
    m_lastPlayTime = Clock::Real();
    Play(cheerFxName, "♥", Color::Hex(0xFF5A6E));
}

// Game data can bring effects of its own.
void UICheerFxMgr::Play(const std::string& effect, const char* sign, Color color)
{
    if (!PlayEffect(effect, GetObject()).IsPlaying()) Rise(sign, color);
}

void UICheerFxMgr::Rise(const char* sign, Color color)
{
    auto& label = Object::Make("cheer", &GetObject()).Add<UILabel>();
    label.SetSize({80, 80});
    label.SetFontSize(56);
    label.SetAlign(Align::Center);
    label.SetColor(color);
    label.SetDepth(Depth() + 1);
    label.SetText(sign);
    Fly(label);
}

Process UICheerFxMgr::Fly(Ref<UILabel> sign)
{
    constexpr double kLasts = 1.4;
    const Guard gone = [sign] { // or the player has left the TV
        if (sign) sign->GetObject().Destroy();
    };
    const double begin = Clock::Real();
    const auto aside = static_cast<float>(std::fmod(begin * 7, 1) * 120 - 60);
    while (sign && Clock::Real() < begin + kLasts) {
        const auto share = static_cast<float>((Clock::Real() - begin) / kLasts);
        sign->GetObject().SetLocalPosition(Vec3(aside + 16 * std::sin(share * 9), 320 * share, 0));
        sign->SetAlpha(1 - share * share);
        co_await NextFrame();
    }
}

// ---- the screen

void GameScreenTV::Describe(Type<Self>& type)
{
    type.Parts<&Self::backdrop, &Self::tvIntroScreen, &Self::tvMatchIntroScreen, &Self::tvHud, &Self::tvMatchResult,
               &Self::lblChannel, &Self::lblPlayerNextCombat, &Self::chatRoot, &Self::cheerFxMgr, &Self::gemFx>();
    type.Button<&Self::btnClose>(&Self::HandleBtnCloseClick, "TvClose");
    type.Button<&Self::btnChannel>(&Self::HandleBtnChannelClick, "TvChannel");
    type.Button<&Self::btnHeart>(&Self::HandleHeartClick, "TvHeart");
    type.Button<&Self::btnGem>(&Self::HandleBtnGemOnClick, "TvGem");
    type.Button<&Self::btnStats>(&Self::HandleBtnStatsClick, "TvStats");
    type.Text<&Self::btnChannel>("TV/CHANGE_CHANNEL");
    type.Text<&Self::btnStats>("TV/STATS");
}

void GameScreenTV::Created()
{
    btnClose->TakeBackKey();
    for (const auto& card : {tvIntroScreen, tvMatchIntroScreen, tvHud, tvMatchResult}) card->GetObject().SetActive(false);
}

void GameScreenTV::Enabled()
{
    s_screen = *this;
    TVMgr& tv = TVMgr::Instance();
    tv.isCovered = &IsCovered;
    On(tv.onPhase, &Self::PhaseChanged);
    On(tv.onHearts, &Self::HeartsCame);
    On(tv.onGem, &Self::GemWasTaken);
    tv.StartTV(std::max(Me().tvChannel, 1));
    PhaseChanged();
}

// However the screen is left, it ends the fight, leaves the channel's chat room, and restores speed and sound.
void GameScreenTV::Disabled()
{
    TVMgr& tv = TVMgr::Instance();
    Off(tv.onPhase, &Self::PhaseChanged);
    Off(tv.onHearts, &Self::HeartsCame);
    Off(tv.onGem, &Self::GemWasTaken);
    tv.isCovered = nullptr;
    tv.CloseTV();
    if (ChatMgr::Exists()) ChatMgr::Instance().ExitTVRoom(false);
}

Ref<UITvCard> GameScreenTV::Wanted() const
{
    const CardRow* row = RowOf(TVMgr::Instance().Now());
    return row ? this->*row->card : Ref<UITvCard>();
}

bool GameScreenTV::IsCovered()
{
    if (!s_screen) return true;
    const GameScreenTV& screen = *s_screen;
    return screen.m_card && screen.m_card.Get() == screen.Wanted().Get() && screen.m_card->Alpha() >= 1;
}

void GameScreenTV::PhaseChanged()
{
    TVMgr& tv = TVMgr::Instance();
    const bool mayLeave = !tv.IsLoading(), isPlaying = tv.Now() == Phase::Playing;
    btnClose->GetObject().SetActive(mayLeave);
    btnChannel->GetObject().SetActive(mayLeave);
    lblChannel->GetObject().SetActive(mayLeave);
    btnHeart->GetObject().SetActive(isPlaying && !tv.HasGivenHeart());
    btnStats->GetObject().SetActive(tv.Now() == Phase::Results); // before that they would reveal the winner
    const TVChannelRes& channel = tv.CurrentChannel();
    lblChannel->SetText(Text("TV/SCREEN_CHANNEL", {Localisation::Get(channel.NameLocKey)}));
    const CardRow* row = RowOf(tv.Now());
    if (row && row->covers && tv.Now() != Phase::Syncing) PlayMusic(*kMusic);
    const bool isAnnounced = row && row->card == &GameScreenTV::tvMatchIntroScreen; // only one match at a time is the next one
    const TVUIData* match = isAnnounced ? nullptr : tv.Match();
    const std::string next = !match ? std::string()
                             : match->NextEnemy.empty()
                                 ? match->NextPlayer
                                 : match->NextPlayer + " " + Localisation::Get("BATTLE_RESULT_VS") + " " + match->NextEnemy;
    lblPlayerNextCombat->SetText(match && !match->NextPlayer.empty() ? Text("TV/SCREEN_NEXTFIGHT", {next}) : Text());
    EnterChatRoom();
    if (m_card && m_card.Get() == Wanted().Get()) FillCard();
}

void GameScreenTV::EnterChatRoom()
{
    const TVMgr& tv = TVMgr::Instance();
    if (tv.Now() != Phase::Closed && ChatMgr::Exists()) ChatMgr::Instance().EnterTVRoom(tv.CurrentChannel().ChatChannel);
}

void GameScreenTV::FillCard()
{
    const TVMgr& tv = TVMgr::Instance();
    const CardRow* row = RowOf(tv.Now());
    if (!row) return;
    m_card->title->SetText(*row->title ? Text(row->title) : Text());
    m_card->SetContent(row->phase == Phase::Opening || row->phase == Phase::NoMatch ? nullptr : tv.Match(),
                       row->phase == Phase::Results);
}

// A card fades out before the next one appears.
void GameScreenTV::Update()
{
    const float speed = m_card && m_card.Get() == tvIntroScreen.Get() ? ReplayTimes::Get().introSpeed : 1;
    const float step = static_cast<float>(Clock::RealFrame() / kFade) * speed;
    const Ref<UITvCard> wanted = Wanted();
    if (m_card && m_card.Get() != wanted.Get()) {
        m_card->SetAlpha(std::max(m_card->Alpha() - step, 0.0f));
        if (m_card->Alpha() <= 0) m_card->GetObject().SetActive(false), m_card = nullptr;
    } else if (!m_card && wanted) {
        m_card = wanted;
        m_card->SetAlpha(0);
        m_card->GetObject().SetActive(true);
        FillCard();
    } else if (m_card && m_card->Alpha() < 1) {
        m_card->SetAlpha(std::min(m_card->Alpha() + step, 1.0f));
    }
    const TVMgr& tv = TVMgr::Instance();
    btnGem->GetObject().SetActive(tv.OffersGem());
    const CardRow* row = RowOf(tv.Now());
    const bool covers = !row || row->covers;
    backdrop->GetObject().SetActive(covers || (m_card && m_card.Get() != tvHud.Get()));
    if (!m_card || !row || m_card.Get() != wanted.Get()) return;
    const int seconds = static_cast<int>(std::lround(tv.SecondsLeft()));
    const bool isCounting = seconds > 0 && !tv.IsLoading();
    const char* info = isCounting ? row->info : row->after;
    m_card->infoLabel->SetText(*info ? Text(info) : Text());
    const bool isWorking = !isCounting && row->phase != Phase::Playing && row->phase != Phase::NoMatch;
    m_card->numberLabel->SetText(isWorking ? m_dots.GetDots() : isCounting ? std::to_string(seconds) : std::string());
}

static Task<bool> MayStopWatching(const char* title, const char* content)
{
    const TVMgr& tv = TVMgr::Instance();
    co_return !tv.IsLoading() && (tv.Now() == TVMgr::Phase::NoMatch || co_await Ask(title, content));
}

Process GameScreenTV::HandleBtnCloseClick()
{
    if (!co_await MayStopWatching("TV/CLOSE_TITLE", "TV/CLOSE_CONTENT")) co_return;
    TVMgr::Instance().CloseTV();
    ManorMgr::PlayCityMusic();
    const bool hasCome = ClientContext::Instance().HasNodeInStack(ContextNodeType::Manor);
    SwitchOut(hasCome ? ContextNodeType::Manor : ContextNodeType::None);
}

Process GameScreenTV::HandleBtnChannelClick()
{
    if (!co_await MayStopWatching("TV/CHANGE_CHANNEL_TITLE", "TV/CHANGE_CHANNEL_CONTENT")) co_return;
    TVMgr::Instance().ChangeTVChannel();
}

void GameScreenTV::HandleHeartClick()
{
    TVMgr::Instance().GiveHeart();
    PhaseChanged();
}

void GameScreenTV::HandleBtnStatsClick()
{
    if (const TVUIData* match = TVMgr::Instance().Match()) Show(GetMatchStats(*match));
}

} // namespace kelmor
