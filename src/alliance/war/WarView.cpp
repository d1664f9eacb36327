#include "alliance/war/WarView.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "player/PlayerMgr.h"
#include "proto/system.pb.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<int> kBonus{"AllianceWarWinBonus", 0};
const Setting<bool> kBarsBefore{"DisableNewMemberPrepareInWar", true}, kBarsDuring{"DisableNewMemberProcessingInWar", true};

// Members that joined after the declaration can't take part, depending on the settings.
bool IsBarred(const AllianceWarMgr& wars)
{
    return !wars.CanAllianceWar() && (wars.GetPhase() == AllianceWarMgr::Phase::Prepare ? kBarsBefore : kBarsDuring);
}
} // namespace

void UIAllianceWarOpponentItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::allianceName, &Self::rating, &Self::power, &Self::bonus>();
}

bool UIAllianceWarOpponentItem::Show(const AllianceWarOpponentInfo& opponent)
{
    m_allianceId = opponent.allianceId;
    SetName("WarOpponent_" + std::string(opponent.name));
    icon->SetName(AllianceMgr::GetLogoIcon(opponent.logo));
    allianceName->SetText(Text::Plain(std::string(opponent.name)));
    rating->SetText(Text("ALLIANCEWAR/RATING", {UIUtility::NumFormat(opponent.rating)}));
    power->SetText(Text("ALLIANCEWAR/OPPONENT_POWER", {UIUtility::NumFormat(opponent.power)}));
    const bool hasBonus = opponent.bonusTarget && kBonus > 0;
    bonus->SetText(hasBonus ? Text("ALLIANCEWAR/OPPONENT_BONUS", {std::to_string(kBonus.Get())}) : Text());
    return true;
}

void UIAllianceWarOpponentItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
}

void UIAllianceWarAllianceItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::allianceName, &Self::pointRate, &Self::result>();
}

void UIAllianceWarAllianceItem::SetContent(const AllianceWarAlliance& side, AllianceWarMgr::Phase phase)
{
    icon->SetName(AllianceMgr::GetLogoIcon(side.logo));
    allianceName->SetText(Text::Plain(std::string(side.name)));
    const int most = AllianceWarMgr::GetMaxWarPoint();
    const std::int64_t now = phase == AllianceWarMgr::Phase::Rest ? side.generateTime.Get() : KUtility::NowMilliSec();
    const int points = WarPointsAt(side, now, most); // after the war they grow no more
    pointRate->GetObject().SetActive(phase != AllianceWarMgr::Phase::Prepare);
    pointRate->SetText(most > 0 ? fmt::format("{}/{}", points, most) : std::to_string(points));
    result->GetObject().SetActive(phase == AllianceWarMgr::Phase::Rest);
    result->SetText(Text(side.win ? "BATTLE_RESULT_VICTORY" : "BATTLE_RESULT_DEFEAT"));
    result->SetColor(side.win ? theme::kGold : theme::kMuted);
    constexpr float kLine = 48;
    // The visible lines stay in the middle of the card.
    const int below = pointRate->GetObject().IsActiveSelf() + result->GetObject().IsActiveSelf();
    float y = kLine / 2 * static_cast<float>(below);
    for (UILabel* line : {allianceName.Get(), pointRate.Get(), result.Get()}) {
        line->GetObject().SetLocalPosition({line->GetObject().LocalPosition().x, y, 0});
        y -= kLine;
    }
}

void UIAllianceWarView::Describe(Type<Self>& type)
{
    type.Parts<&Self::phaseTitle, &Self::phaseTime, &Self::noneLabel, &Self::opponentGrid, &Self::sides, &Self::first,
               &Self::second, &Self::labelRating, &Self::rankListGrid>();
    type.Text<&Self::noneLabel>("ALLIANCEWAR/NO_OPPONENT");
    type.Button<&Self::warbtn>(&Self::EnterMap, "EnterAllianceWar");
    type.Text<&Self::warbtn>("ALLIANCEWAR/TO_THE_MAP");
    type.Button<&Self::btnRules>(&Self::ExplainWar);
    type.Button<&Self::btnRule>(&Self::ExplainRating);
    type.Text<&Self::btnRule>("ALLIANCEWAR/RATING_RULES");
    type.Button<&Self::btnReward>(&Self::ShowRewards);
    type.Text<&Self::btnReward>("ALLIANCEWAR/REWARDS");
    type.On(OnOpponentClicked_, &Self::Declare);
}

void UIAllianceWarView::Created()
{
    opponentGrid->SetRoom({964, 250});
    opponentGrid->centered = true;
    rankListGrid->SetRoom({964, 320});
}

void UIAllianceWarView::Attach(AllianceWarMgr& wars)
{
    Follow(wars.OnAllianceWarUpdate, &Self::Changed);
    Await(wars.RequestWarInfo());
    wars.SendAllianceWarRankReq();
    KeepAsking(&Self::FetchNews);
}

// The server sends its news together with any answer. The points also grow without news.
void UIAllianceWarView::FetchNews()
{
    Send<MSG_UPDATE_REAL_TIME_REQ>();
    Changed();
}

void UIAllianceWarView::Fill(AllianceWarMgr& wars)
{
    using enum AllianceWarMgr::Phase;
    const AllianceWarMgr::Phase phase = wars.GetPhase();
    const AllianceWarInfo& info = wars.Info();
    const bool isChoice = phase == Choose;
    static constexpr std::array kTitles{"ALLIANCEWAR/CHOOSE", "ALLIANCEWAR/WAR_START_IN", "ALLIANCEWAR/UNDER_WAY",
                                        "ALLIANCEWAR/REST"};
    const bool isUnknown = m_isWaiting && isChoice && info.warOpponents.empty();
    phaseTitle->SetText(isUnknown ? Text() : Text(kTitles[static_cast<std::size_t>(phase)]));
    phaseTime->Show(wars.PhaseEnd(), {}, &Self::PhaseEnds, {.clock = true});
    opponentGrid->GetObject().SetActive(isChoice);
    if (isChoice) opponentGrid.Show(info.warOpponents, {.keepPlace = true});
    noneLabel->GetObject().SetActive(isChoice && info.warOpponents.empty() && !isUnknown);
    const bool hasSides = !isChoice && info.alliances.size() == 2;
    sides->GetObject().SetActive(hasSides);
    if (hasSides) {
        first->SetContent(info.alliances[0], phase);
        second->SetContent(info.alliances[1], phase);
    }
    warbtn->GetObject().SetActive(phase == Prepare || phase == Fight);
    warbtn->PaintDisabled(IsBarred(wars));
    labelRating->SetText(wars.AllianceWarRating() >= 0
                             ? Text("ALLIANCEWAR/OWN_RATING", {UIUtility::NumFormat(wars.AllianceWarRating())})
                             : Text());
    rankListGrid.Show(wars.GetWarRankList(), {.keepPlace = true});
}

void UIAllianceWarView::PhaseEnds()
{
    if (AllianceWarMgr* wars = GetProvider()) wars->RequestWarInfo();
}

void UIAllianceWarView::EnterMap()
{
    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    if (IsBarred(wars)) return Toast("ALLIANCEWAR/CAME_TOO_LATE", MessageType::Warning);
    wars.EnterMap();
}

void UIAllianceWarView::Declare(const std::int64_t& opponent) { AllianceWarMgr::Instance().DeclareWar(opponent); }

} // namespace kelmor
