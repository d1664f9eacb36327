#pragma once

#include "alliance/AllianceItems.h"
#include "alliance/war/AllianceWarMgr.h"
#include "ui/ProviderView.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// An alliance that would accept a war. A tap declares it.
inline Message<std::int64_t> OnOpponentClicked_{"OnOpponentClicked"};
class UIAllianceWarOpponentItem : public UIButton
{
    COMPONENT(UIAllianceWarOpponentItem)
    Ref<UISprite> icon;
    Ref<UILabel> allianceName, rating, power, bonus;
    bool Show(const proto::AllianceWarOpponentInfo& opponent);

protected:
    void Tapped() override { SendUp(OnOpponentClicked_, m_allianceId); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }

private:
    std::int64_t m_allianceId = 0;
};

// One of the two alliances of a war, in the alliance hall.
class UIAllianceWarAllianceItem : public Component
{
    COMPONENT(UIAllianceWarAllianceItem)
    Ref<UISprite> icon;
    Ref<UILabel> allianceName, pointRate, result;
    void SetContent(const proto::AllianceWarAlliance& side, AllianceWarMgr::Phase phase);
};

// The war in the alliance hall: choice of an opponent, preparation, fight or result, and the ranking of alliances.
class UIAllianceWarView : public ProviderView<AllianceWarMgr>
{
    COMPONENT(UIAllianceWarView)
    Ref<UILabel> phaseTitle, noneLabel, labelRating;
    Ref<UITimeLeft> phaseTime;
    Rows<UIAllianceWarOpponentItem> opponentGrid;
    Ref<UIWidget> sides;
    Ref<UIAllianceWarAllianceItem> first, second;
    Ref<UIButton> warbtn, btnRules, btnRule, btnReward;
    Rows<UIAllianceRankItem> rankListGrid;

protected:
    void Created() override;
    void Attach(AllianceWarMgr& wars) override;
    void Fill(AllianceWarMgr& wars) override;
    void Mask(bool isWaiting) override { m_isWaiting = isWaiting; }

private:
    void PhaseEnds();
    void FetchNews();
    void EnterMap();
    void Declare(const std::int64_t& opponent);
    void ExplainWar() { AllianceWarMgr::Instance().ExplainWar(); }
    void ExplainRating() { AllianceWarMgr::Instance().ShowAllianceWarRankRuleInfo(); }
    void ShowRewards() { AllianceWarMgr::Instance().ShowWeeklyRewards(); }

    bool m_isWaiting = false; // for the state of the war
};

} // namespace kelmor
