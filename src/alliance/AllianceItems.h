#pragma once

#include "alliance/AllianceMgr.h"
#include "engine/ui/UIRows.h"
#include "ui/UIPortrait.h"

// The rows of lists about alliances.
namespace kelmor
{

// A value between two arrows. An arrow is hidden at the end of the range.
class UIStepper : public Component
{
    COMPONENT(UIStepper)
    Ref<UILabel> value;
    Ref<UIButton> btnLess, btnMore;
    int least = 0, most = 1, step = 1;
    Text (*words)(int value) = nullptr; // none: the number itself

    int Value() const { return m_value; }
    void Set(int value); // a value out of range is shown, and corrected by the next step

private:
    void Less() { Step(-step); }
    void More() { Step(step); }
    void Step(int by);
    int m_value = 0;
};

// An alliance to join.
inline Message<std::int64_t> HandleAllianceJoin_{"HandleAllianceJoin"}, HandleAllianceWithdraw_{"HandleAllianceWithdraw"};
class UIAllianceListItem : public Component
{
    COMPONENT(UIAllianceListItem)
    Ref<UISprite> iconAlliance, iconCountry;
    Ref<UILabel> nameValue, declaration, memberValue, levelValue, ratingValue, countryStr;
    Ref<UIButton> btnJoin, btnWithdraw;
    bool Show(const proto::AllianceBrief& alliance);

private:
    void Join() { SendUp(HandleAllianceJoin_, m_allianceId); }
    void Withdraw() { SendUp(HandleAllianceWithdraw_, m_allianceId); }
    std::int64_t m_allianceId = 0;
};

// An alliance in the ranking by power.
class UIAllianceRankItem : public Component
{
    COMPONENT(UIAllianceRankItem)
    int TOP_NUM = 3; // ranks that are highlighted
    Ref<UISprite> iconValue;
    Ref<UILabel> allianceName, allianceLastName, labelPower, rankValue, rankValueEx;
    bool Show(const proto::AllianceLeaderBoardEntry& alliance);
};

Text PositionName(proto::AlliancePosition position);

// A player in a list. A tap sends ShowMemberMenu.
inline Message<std::string> ShowMemberMenu_{"ShowMemberMenu"};
class UIAllianceMemberItemBase : public UIButton
{
    COMPONENT(UIAllianceMemberItemBase)
    Ref<UIPortrait> portrait;
    Ref<UILabel> playerNameValue, memberTypeValue, labelRating;

protected:
    void ShowPerson(std::string userId, std::string_view name, std::string_view icon, std::string_view frame, int level,
                    int rating);
    void Tapped() override { SendUp(ShowMemberMenu_, m_playerId); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }
    std::string m_playerId;
    bool m_isOwn = false;
};

class UIAllianceMemberItem : public UIAllianceMemberItemBase
{
    COMPONENT(UIAllianceMemberItem)
    Ref<UILabel> activePointValue, labelLastlogin;
    bool Show(const UIAllianceMemberItemInfo& info);
};

// A player that has applied to join.
inline Message<std::string> HandleApplicationOn_{"HandleApplicationOn"}, HandleApplicationOff_{"HandleApplicationOff"};
class UIAllianceApplicationItem : public UIAllianceMemberItemBase
{
    COMPONENT(UIAllianceApplicationItem)
    Ref<UIButton> btnOn, btnOff;
    bool Show(const proto::AllianceApplicationInfo& application);

protected:
    void Tapped() override; // shows the player's heroes

private:
    void Accept() { SendUp(HandleApplicationOn_, m_playerId); }
    void Refuse() { SendUp(HandleApplicationOff_, m_playerId); }
    int m_level = 0;
};

// An entry of the alliance's history: the members, their action and its time.
class UIAllianceTransactionRecordItem : public Component
{
    COMPONENT(UIAllianceTransactionRecordItem)
    Ref<UILabel> message, timeLabel;
    bool Show(const proto::AllianceRecordInfo& deed);
};

// A choice among pictures or lands.
struct AllianceChoice
{
    std::string key, icon;
    Text name{};
    const std::string& Key() const { return key; }
};
inline Message<std::string> OnAllianceChoice_{"OnAllianceChoice"};
class UIAllianceChoiceItem : public UIButton
{
    PLAIN_COMPONENT(UIAllianceChoiceItem)
    UIAllianceChoiceItem() { SetSize({170, 190}); }
    bool Show(const AllianceChoice& choice);
    void SetChosen(bool isChosen);

protected:
    void Tapped() override { SendUp(OnAllianceChoice_, m_choice.key); }
    void Draw(Canvas& canvas, const Rect& area) const override;

private:
    AllianceChoice m_choice;
    bool m_isChosen = false;
};

} // namespace kelmor
