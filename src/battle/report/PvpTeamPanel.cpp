#include "battle/report/PvpTeamPanel.h"

#include "engine/draw/Theme.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <cstdlib>

namespace kelmor
{

void UITeamMemberItem::Created()
{
    UIPresetHeroItem::Created();
    ShowsTip (&Self::Explain)(*this, *this);
}

bool UITeamMemberItem::Show(const UIBattlePlayerHeroInfo& member)
{
    m_member = member;
    SetInfo(member, member.status);
    return true;
}

void UIPvpTeamPanel::Describe(Type<Self>& type)
{
    type.Fields<&Self::RatingAnimationTime, &Self::RatingAniamtionDelay>();
    type.Parts<&Self::icon, &Self::labelName, &Self::allianceName, &Self::labelLevel, &Self::labelPower, &Self::labelRating,
               &Self::addRatingValue, &Self::noRatingChange, &Self::towerItem, &Self::troopItem, &Self::teamView,
               &Self::heroes>();
    type.Text<&Self::noRatingChange>("REPORT/RATING_SAME");
}

void UIPvpTeamPanel::Show(const UIPVPTeamBaseInfo& team)
{
    labelName->SetText(Text::Plain(team.name));
    allianceName->SetText(Text::Plain(team.guildShortName));
    icon->Show(team.playerIcon, team.playerFrameIcon);
    labelLevel->SetText(Text("REPORT/LEVEL", {std::to_string(team.level)}));
    labelPower->GetObject().SetActive(team.power > 0);
    labelPower->SetText(Text("REPORT/POWER", {UIUtility::NumFormat(team.power)}));
    const float closer = team.guildShortName.empty() ? 14 : 0; // no empty line without an alliance
    const auto put = [](UIWidget& widget, float y) {
        widget.GetObject().SetLocalPosition({widget.GetObject().LocalPosition().x, y, 0});
    };
    put(*labelName, 272 - closer);
    put(*labelLevel, 198 + closer);
    put(*labelPower, 198 + closer);
    ShowRating(team);

    std::vector<UIBattlePlayerHeroInfo> members = team.heroes;
    const auto tower = std::ranges::find(members, proto::TOWER, &UIBattlePlayerHeroInfo::unitType);
    towerItem->GetObject().SetActive(tower != members.end());
    if (tower != members.end()) {
        towerItem->Show(*tower);
        members.erase(tower);
    }
    troopItem->GetObject().SetActive(team.troopInfo.has_value());
    if (team.troopInfo) troopItem->Show(*team.troopInfo);
    heroes->SetRoom({580, 130});
    heroes->centered = true;
    heroes.Show(std::move(members));
    if (teamView->GetObject().IsActiveSelf()) teamView->Show(team.heroes, !isOwn);
}

void UIPvpTeamPanel::ShowRating(const UIPVPTeamBaseInfo& team)
{
    const int change = team.addRating.value_or(0);
    const bool isCounted = change != 0 && !team.isPast;
    labelRating->GetObject().SetActive(!team.addRating || change != 0);
    labelRating->SetPlayInfo(team.rating, isCounted ? team.rating + change : team.rating, isCounted ? RatingAnimationTime : 0,
                             isCounted ? RatingAniamtionDelay : 0, Text("REPORT/RATING", {"{0}"}).Shown());
    noRatingChange->GetObject().SetActive(team.addRating && change == 0);
    addRatingValue->GetObject().SetActive(change != 0);
    addRatingValue->SetText((change < 0 ? "▼ " : "▲ ") + std::to_string(std::abs(change)));
    addRatingValue->SetColor(change < 0 ? theme::kBad : theme::kGood);
}

} // namespace kelmor
