#include "battle/report/GameScreenRaidReport.h"

#include "battle/Battle.h"
#include "core/Ask.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{

void UIRaidLootItem::SetChosen(bool isChosen)
{
    if (!m_check && isChosen) {
        m_check = Object::Make("checkMarkImage", &GetObject()).Add<UISprite>();
        m_check->SetName("icon_check");
        m_check->SetSize(Vec2(64));
        m_check->SetDepth(Depth() + 1);
        m_check->GetObject().SetLocalPosition({40, 44, 0});
    }
    if (m_check) m_check->GetObject().SetActive(isChosen);
}

void GameScreenRaidReport::Describe(Type<Self>& type)
{
    type.Parts<&Self::progressbar, &Self::progressValue, &Self::addProgressValue, &Self::damageValue, &Self::lblRefundFood,
               &Self::rewards, &Self::lootRoot, &Self::lootLabel, &Self::loot, &Self::team>();
    type.Text<&Self::lootLabel>("ALLIANCE/ALLIANCE_CAMPAIGN_LOOT");
    type.On(OnItemClicked_, &Self::OnItemClicked);
}

void GameScreenRaidReport::Fill(CombatMgr& battle)
{
    if (!IsFirstFill()) return; // the choice stays
    m_report = GetRaidReport(Battle::Current(), battle.Result());
    Announce(m_report.showAddProgress ? "ALLIANCE/BATTLE_END" : "BATTLE_RESULT_VICTORY", true);
    progressbar->Set(m_report.progress);
    progressValue->SetText(Text("RAID/DONE", {PercentOf(m_report.progress)}));
    addProgressValue->SetText(fmt::format("+{:.1f}%", m_report.addProgress * 100));
    addProgressValue->GetObject().SetActive(m_report.showAddProgress);
    damageValue->SetText(m_report.inVain.IsEmpty() ? Text("RAID/DAMAGE", {UIUtility::NumFormat(m_report.damage)})
                                                   : m_report.inVain);
    lblRefundFood->GetObject().SetActive(m_report.refundFood > 0);
    lblRefundFood->SetText(Text("RAID/REFUND", {std::to_string(m_report.refundFood)}));
    rewards->SetRoom({1100, 200});
    rewards->centered = true;
    std::vector<BroughtThing> landing;
    for (const Thing& thing : m_report.rewards) landing.push_back({thing, 0.8f});
    rewards.Show(std::move(landing));
    constexpr float kUp = 166; // if there are no rewards for damage
    lootRoot->GetObject().SetLocalPosition({0, m_report.rewards.empty() ? kUp : 0, 0});
    lootLabel->GetObject().SetActive(!m_report.loot.empty());
    loot->SetRoom({1100, 200});
    loot->centered = true;
    std::vector<RaidLoot> drops;
    for (const Thing& thing : m_report.loot) drops.push_back({thing, static_cast<int>(drops.size())});
    loot.Show(std::move(drops));
    ShowTeam(battle.Result());
    buttonStats->GetObject().SetActive(HasStats());
    buttons->Reposition();
    ShowChoice();
}

void GameScreenRaidReport::ShowTeam(const proto::MsgCombatEndRsp& result)
{
    team->GetObject().SetActive(m_report.rewards.empty() && m_report.loot.empty());
    if (!team->GetObject().IsActiveSelf()) return;
    std::vector<UI3DHeroGroup::HeroInfo> group;
    for (const UICombatReportHeroInfo& hero : GetPlayerHeroes(Battle::Current(), result))
        group.push_back({.model = hero.model, .awakeningType = hero.awakeningType, .row = static_cast<int>(group.size())});
    team->SetModel(std::move(group));
}

// A grey button still reacts: it tells why the loot can't be taken.
void GameScreenRaidReport::ShowChoice()
{
    const bool isChosen = m_report.Selected() != nullptr;
    loot->Choose(isChosen ? RaidLoot{.place = m_report.selected}.Key() : std::string());
    const bool isReady = isChosen || m_report.loot.empty();
    buttonConfirm->SetRole(isReady ? ButtonRole::Main : ButtonRole::Quiet);
    buttonConfirm->PaintDisabled(!isReady);
}

void GameScreenRaidReport::OnItemClicked(const Thing& thing)
{
    if (m_report.SetSelectedItem(thing)) ShowChoice();
}

Process GameScreenRaidReport::Confirm()
{
    const auto turn = m_leaving.Take();
    if (!turn) co_return;
    const Thing* chosen = m_report.Selected();
    if (m_report.HasToChoose() && !chosen) {
        Toast("PRE_BATTLE_LOOT_WARN", MessageType::Warning);
        co_return;
    }
    const Thing taken = chosen ? *chosen : Thing();
    const bool isAsked = m_report.SaveSelectedThing();
    if (isAsked && m_report.wait) {
        if (const Answer answer = co_await m_report.answer) // otherwise the player has already seen the error
            co_await Notice(taken.name, m_report.wait(answer));
    } else if (isAsked) {
        co_await ShowGains({.things = {taken}, .title = "ALLIANCE/LOOT/REWARD_TITLE", .desc = "ALLIANCE/LOOT/REWARD_CONTENT"});
    }
    TurnForward();
}

// The choice can't be made afterwards.
void GameScreenRaidReport::BeforeReplay() { m_report.SaveSelectedThing(); }

} // namespace kelmor
