#include "alliance/AllianceItems.h"

#include "config/Friendly.h"
#include "config/ServerTime.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "social/PeekMgr.h"
#include "ui/ButtonHabits.h"
#include "ui/TwoLines.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{

using namespace proto;

// ---- a value between two arrows

void UIStepper::Describe(Type<Self>& type)
{
    type.Parts<&Self::value>();
    type.Button<&Self::btnLess>(&Self::Less);
    type.Button<&Self::btnMore>(&Self::More);
    type.Part<&Self::btnLess>(RepeatsWhileHeld);
    type.Part<&Self::btnMore>(RepeatsWhileHeld);
    type.Fields<&Self::least, &Self::most, &Self::step>();
}

void UIStepper::Set(int number)
{
    m_value = number;
    value->SetText(words ? words(number) : Text::Ready(std::to_string(number)));
    btnLess->SetClickable(number != least);
    btnMore->SetClickable(number != most);
}

void UIStepper::Step(int by) { Set(std::clamp(m_value + by, least, most)); }

// ---- an alliance

void UIAllianceListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconAlliance, &Self::iconCountry, &Self::nameValue, &Self::declaration, &Self::memberValue,
               &Self::levelValue, &Self::ratingValue, &Self::countryStr>();
    type.Button<&Self::btnJoin>(&Self::Join);
    type.Button<&Self::btnWithdraw>(&Self::Withdraw);
    type.Text<&Self::btnWithdraw>("ALLIANCE/WITHDRAW");
}

bool UIAllianceListItem::Show(const AllianceBrief& alliance)
{
    m_allianceId = alliance.allianceId;
    const std::string logo = AllianceMgr::GetLogoIcon(alliance.logo);
    iconAlliance->SetName(logo);
    iconCountry->SetName(UIUtility::GetCountryIcon(alliance.country));
    countryStr->SetText(UIUtility::GetCountryStr(alliance.country));
    nameValue->SetText(Text::Plain(std::string(alliance.name)));
    declaration->SetText(Text::Plain(std::string(alliance.declaration)));
    memberValue->SetText(Text("ALLIANCE/MEMBER_NUM", {std::to_string(alliance.memberCount)}));
    levelValue->SetText(Text("ALLIANCE/MEMBER_LEVEL", {std::to_string(alliance.levelReq)}));
    ratingValue->SetText(Text::Ready(Text("ALLIANCE/LEAST_RATING").Shown() + " " + std::to_string(int(alliance.ratingReq))));
    ratingValue->GetObject().SetActive(alliance.ratingReq > 0);
    btnJoin->SetText(Text(alliance.type == AT_OPEN ? "ALLIANCE/JOIN" : "ALLIANCE/REQUEST"));
    btnJoin->SetName("AllianceJoin_" + std::string(alliance.name));
    const bool isOpen = Me().Level() >= alliance.levelReq && Me().pvpInfo.rating >= alliance.ratingReq;
    btnJoin->SetRole(isOpen ? ButtonRole::Usual : ButtonRole::Quiet);
    btnJoin->GetObject().SetActive(!alliance.applied);
    btnWithdraw->GetObject().SetActive(alliance.applied);
    return true;
}

void UIAllianceRankItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconValue, &Self::allianceName, &Self::allianceLastName, &Self::labelPower, &Self::rankValue,
               &Self::rankValueEx>();
    type.Fields<&Self::TOP_NUM>();
}

bool UIAllianceRankItem::Show(const AllianceLeaderBoardEntry& alliance)
{
    const bool isRenamed = !alliance.lastName.empty() && alliance.lastName != alliance.name;
    allianceLastName->SetText(isRenamed ? Text("ALLIANCE/ALLIANCE_FORMER_STR", {std::string(alliance.lastName)}) : Text());
    allianceName->SetText(Text::Plain(std::string(alliance.name)));
    PlaceTwoLines(*allianceName, *allianceLastName);
    const AllianceDetail* own = AllianceMgr::Instance().Own();
    allianceName->SetColor(own && own->name == alliance.name ? theme::kGold : theme::kText);
    iconValue->SetName(AllianceMgr::GetLogoIcon(alliance.logo));
    labelPower->SetText(UIUtility::NumFormat(alliance.conquerPower));
    const bool isTop = alliance.rank <= TOP_NUM;
    rankValueEx->SetText(std::to_string(alliance.rank));
    rankValueEx->GetObject().SetActive(isTop);
    rankValue->SetText(UIUtility::NumFormat(alliance.rank));
    rankValue->GetObject().SetActive(!isTop);
    return true;
}

// ---- members

Text PositionName(AlliancePosition position)
{
    static constexpr std::array kNames{"ALLIANCE/TYPE_STR_MEMBER", "ALLIANCE/TYPE_STR_OFFICER", "ALLIANCE/TYPE_STR_LEADER"};
    const auto place = static_cast<std::size_t>(position);
    return place < kNames.size() ? kNames[place] : "ALLIANCE/TYPE_STR_NONE";
}

void UIAllianceMemberItemBase::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::playerNameValue, &Self::memberTypeValue, &Self::labelRating>();
}

void UIAllianceMemberItemBase::ShowPerson(std::string userId, std::string_view name, std::string_view icon,
                                          std::string_view frame, int level, int rating)
{
    m_playerId = std::move(userId);
    portrait->Show(std::string(icon), std::string(frame), level);
    playerNameValue->SetText(Text::Plain(std::string(name)));
    SetName("AllianceMember_" + std::string(name));
    labelRating->SetText(UIUtility::NumFormat(rating));
}

void UIAllianceMemberItemBase::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isOwn) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

void UIAllianceMemberItem::Describe(Type<Self>& type) { type.Parts<&Self::activePointValue, &Self::labelLastlogin>(); }

bool UIAllianceMemberItem::Show(const UIAllianceMemberItemInfo& info)
{
    const AllianceMember& member = info.member;
    ShowPerson(info.Key(), member.name, member.portrait, member.portraitFrame, member.level, member.rating);
    if (std::exchange(m_isOwn, info.isOwner) != info.isOwner) UIAllianceMemberItemBase::Changed();
    SetClickable(!m_isOwn);
    memberTypeValue->SetText(PositionName(member.position));
    activePointValue->SetText(Text("ALLIANCE/DEEDS", {UIUtility::NumFormat(member.activityPoint)}));
    labelLastlogin->SetText(
        info.isOnline() ? Text("ALLIANCE/ONLINE")
                        : Text("ALLIANCE/LAST_LOGIN_TIME", {KUtility::GetFriendlyTimeString(info.lastLoginTime, true)}));
    labelLastlogin->SetColor(info.isOnline() ? theme::kGood : theme::kMuted);
    return true;
}

void UIAllianceApplicationItem::Describe(Type<Self>& type)
{
    type.Button<&Self::btnOn>(&Self::Accept);
    type.Text<&Self::btnOn>("ALLIANCE/ACCEPT");
    type.Button<&Self::btnOff>(&Self::Refuse);
    type.Text<&Self::btnOff>("ALLIANCE/REFUSE");
}

bool UIAllianceApplicationItem::Show(const AllianceApplicationInfo& application)
{
    ShowPerson(std::string(application.userId), application.name, application.portrait, application.portraitFrame,
               application.level, application.teampower);
    m_level = application.level;
    memberTypeValue->SetText(Text("ALLIANCE/TYPE_STR_APPLICATION"));
    btnOn->SetName("AllianceAccept_" + std::string(application.name));
    btnOff->SetName("AllianceRefuse_" + std::string(application.name));
    return true;
}

void UIAllianceApplicationItem::Tapped()
{
    PeekMgr::Peek(m_playerId, playerNameValue->GetText(), Text("LEVEL_WITH_COLON").Shown() + " " + std::to_string(m_level));
}

// ---- a deed

void UIAllianceTransactionRecordItem::Describe(Type<Self>& type) { type.Parts<&Self::message, &Self::timeLabel>(); }

bool UIAllianceTransactionRecordItem::Show(const AllianceRecordInfo& deed)
{
    if (deed.time == 0 || deed.executorName.empty() || deed.targetName.empty() || deed.operation.empty()) return false;
    message->SetText(Text(fmt::format("ALLIANCE/{}_DESC", std::string(deed.operation)),
                          {std::string(deed.executorName), std::string(deed.targetName)}));
    timeLabel->SetText(KUtility::DateTimeToString(KUtility::MsToUserLocalTime(deed.time)));
    timeLabel->SetColor(theme::kGood);
    return true;
}

// ---- a choice

bool UIAllianceChoiceItem::Show(const AllianceChoice& choice)
{
    m_choice = choice;
    Changed();
    return true;
}

void UIAllianceChoiceItem::SetChosen(bool isChosen)
{
    if (std::exchange(m_isChosen, isChosen) != isChosen) Changed();
}

void UIAllianceChoiceItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isChosen) canvas.Outline(Shape::Box(area.Grown(-3), theme::kButtonRadius), theme::kGold, 4);
    const bool hasName = !m_choice.name.IsEmpty();
    const float side = area.width * (hasName ? 0.62f : 0.76f);
    const Rect icon = Rect::Around({area.Center().x, area.Center().y - (hasName ? 20.0f : 0.0f)}, Vec2(side));
    if (const TexturePtr texture = Atlas::Default()->Find(m_choice.icon)) texture->Paint(canvas, icon);
    if (!hasName) return;
    const TextBlock name(m_choice.name.Shown(), {.size = theme::kSmallSize, .align = Align::Center},
                         {{area.width - 12, 40}, Overflow::Shrink, 1});
    name.Draw(canvas, {area.x + 6, area.Bottom() - 46});
}

} // namespace kelmor
