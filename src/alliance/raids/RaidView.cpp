#include "alliance/raids/RaidView.h"

#include "alliance/AllianceMgr.h"
#include "battle/report/RaidReport.h"
#include "config/Days.h"
#include "core/Ask.h"
#include "core/Refuse.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "modes/campaign/CampaignMgr.h"
#include "player/PlayerMgr.h"
#include "proto/system.pb.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{

using namespace proto;

namespace
{
Text NameOf(int chapter)
{
    const ResChapterInfo* row = CampaignMgr::GetChapterInfo(chapter);
    return row ? Text(row->name) : Text();
}
} // namespace

// ---- a chapter

void UIAllianceRaidItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::bossIcon, &Self::chapterInfo, &Self::condition, &Self::progressBar, &Self::progressValue,
               &Self::remainingTime>();
}

bool UIAllianceRaidItem::Show(const AllianceRaidsChapterBrief& chapter)
{
    m_chapter = chapter.chapter;
    SetName("RaidChapter_" + std::to_string(m_chapter));
    const ResChapterInfo* row = CampaignMgr::GetChapterInfo(m_chapter);
    if (row) bossIcon->SetName(row->icon);
    chapterInfo->SetText(NameOf(m_chapter));
    const bool isOpen = chapter.state == AllianceRaidsInProcess;
    const AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
    const ErrorCode trouble = isOpen ? AllianceCampaignMgr::CanDoRaidsChapter(chapter) : raids.CanUnlockRaidsChapter(chapter);
    const bool hasBar = isOpen || trouble == NONE;
    const int whole = AllianceCampaignMgr::GiftFor(m_chapter).whole, sum = SumOf(chapter.contributions);
    const float progress = isOpen      ? static_cast<float>(chapter.progress) / 10000
                           : whole > 0 ? static_cast<float>(sum) / static_cast<float>(whole)
                                       : 0;
    condition->SetText(Text(trouble != NONE                        ? "RAID/CLOSED"
                            : isOpen                               ? "RAID/OPEN"
                            : chapter.state == AllianceRaidsFailed ? "RAID/FAILED"
                                                                   : "RAID/NEEDS_MANA"));
    condition->SetColor(isOpen && trouble == NONE ? theme::kGood : theme::kMuted);
    progressBar->GetObject().SetActive(hasBar);
    progressBar->Set(progress);
    progressValue->GetObject().SetActive(hasBar);
    progressValue->SetText(isOpen ? PercentOf(progress) + "%" : fmt::format("{}/{}", sum, whole));
    remainingTime->Show(isOpen && m_chapter > 0 ? raids.EndOf(m_chapter) : Deadline(), "RAID/TIME_LEFT");
    return true;
}

void UIAllianceRaidItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
}

// ---- people

void UIAllianceRaidContributionItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::labelNum, &Self::memerberName, &Self::contributionValue>();
}

bool UIAllianceRaidContributionItem::Show(const UIRaidDonor& donor)
{
    const AllianceMember* member = AllianceMgr::Instance().GetMember(donor.userId);
    const IdNameMapping* card = member ? nullptr : PlayerMgr::Instance().GetInfoById(donor.userId); // has left the alliance
    if (member)
        portrait->Show(std::string(member->portrait), std::string(member->portraitFrame), member->level);
    else
        portrait->Show(card ? std::string(card->portrait) : "", card ? std::string(card->portraitFrame) : "",
                       card ? int(card->level) : 0);
    memerberName->SetText(Text::Plain(member ? std::string(member->name) : PlayerMgr::Instance().GetNameById(donor.userId)));
    labelNum->SetText(std::to_string(donor.place));
    contributionValue->SetText(UIUtility::NumFormat(donor.contribution));
    return true;
}

void UIAllianceRaidRequestQueueItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::valueNum, &Self::valueContribution, &Self::contributionBar>();
    type.Button<&Self::btnReplay>(&Self::Replay);
    type.Text<&Self::btnReplay>("RAID/WATCH");
}

bool UIAllianceRaidRequestQueueItem::Show(const UIRaidContributionMemberInfo& info)
{
    const AllianceMember& member = info.member;
    ShowPerson(info.Key(), member.name, member.portrait, member.portraitFrame, member.level, member.rating);
    SetClickable(info.Key() != Me().UserId() && GetObject().GetAbove<UIAllianceRaidView>()); // dialogs have no player's menu
    memberTypeValue->SetText(PositionName(member.position));
    valueNum->SetText(std::to_string(info.place));
    valueNum->SetColor(info.place <= 3 ? theme::kGold : theme::kMuted);
    valueContribution->SetText(UIUtility::NumFormat(info.damageValue));
    contributionBar->Set(info.contribution);
    m_battle = info.recordId;
    btnReplay->GetObject().SetActive(m_battle > 0);
    return true;
}

// ---- the hall's raids

void UIAllianceRaidView::Describe(Type<Self>& type)
{
    type.Parts<&Self::chapterTitle, &Self::noneLabel, &Self::allianceRaidRoot, &Self::unlockPanel, &Self::unlockProgress,
               &Self::unlockRequire, &Self::ownMana, &Self::contributionRoot, &Self::contribute, &Self::viewPanel,
               &Self::bossIcon, &Self::bossName, &Self::progressBar, &Self::progressValue, &Self::campaginRemainTimeValue,
               &Self::triestRemainTimeValue, &Self::damageDetailView>();
    type.Text<&Self::noneLabel>("RAID/NONE");
    type.Button<&Self::btnUp>(&Self::ShowChapters);
    type.Text<&Self::btnUp>("RAID/ALL_CHAPTERS");
    type.Button<&Self::btnDonate>(&Self::Donate, "RaidDonate");
    type.Text<&Self::btnDonate>("RAID/DONATE");
    type.Button<&Self::btnAttack>(&Self::Attack, "RaidAttack");
    type.Text<&Self::btnAttack>("RAID/ATTACK");
    type.Button<&Self::btnLoot>(&Self::Loot);
    type.Part<&Self::btnLoot>(ShowsNotice("RaidLoot"));
    type.Text<&Self::btnLoot>("RAID/LOOT");
    type.Button<&Self::btnNotice>(&Self::Bonus);
    type.Button<&Self::btnRecord>(&Self::Record);
    type.Text<&Self::btnRecord>("RAID/DAMAGE_LIST");
    type.Button<&Self::btnRule>([] { ShowRule({.title = "ALLIANCE/ALLIANCE_RAID_TITLE", .content = "ALLIANCE_RAID_DESC"}); });
    type.On(HandleAllianceRaidView_, &Self::Choose);
    type.On(ReplayAllianceCampaign_, &Self::Replay);
}

void UIAllianceRaidView::Created()
{
    btnUp->TakeBackKey();
    allianceRaidRoot->SetRoom({964, 730});
    contributionRoot->SetRoom({964, 420});
    damageDetailView->SetRoom({964, 380});
}

void UIAllianceRaidView::Attach(AllianceCampaignMgr& raids)
{
    Follow(raids.OnRaidDataReady, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    Follow(PlayerMgr::onNameCacheUpdated, &Self::NamesCame);
    m_unlocking = -1;
    raids.LeaveChapter();
    raids.ReturnTo(std::exchange(raids.contextChapter, -1)); // the chapter of the last fight
    Await(raids.ReqGetRaidData());
    KeepAsking(&Self::FetchNews);
}

// The server sends its news together with any answer.
void UIAllianceRaidView::FetchNews() { Send<MSG_UPDATE_REAL_TIME_REQ>(); }

void UIAllianceRaidView::NamesCame() { contributionRoot->ShowAgain(); }

void UIAllianceRaidView::Mask(bool isWaiting) { m_isWaiting = isWaiting; }

void UIAllianceRaidView::ShowChapters()
{
    m_unlocking = -1;
    if (AllianceCampaignMgr* raids = GetProvider()) raids->LeaveChapter();
    Changed();
}

void UIAllianceRaidView::Fill(AllianceCampaignMgr& raids)
{
    const AllianceRaidsChapterBrief* closed = raids.GetChapterBrief(m_unlocking);
    if (closed && closed->state == AllianceRaidsInProcess) closed = nullptr;
    // A running hunt that was chosen before may still be on its way.
    const bool isUnlock = closed, isBoss = !isUnlock && raids.Chapter(), isList = !isBoss && !isUnlock;
    btnUp->GetObject().SetActive(!isList);
    chapterTitle->SetText(isBoss ? NameOf(raids.Chapter()->chapter) : isUnlock ? NameOf(m_unlocking) : Text("RAID/TITLE"));
    allianceRaidRoot->GetObject().SetActive(isList);
    unlockPanel->GetObject().SetActive(isUnlock);
    viewPanel->GetObject().SetActive(isBoss);
    noneLabel->GetObject().SetActive(isList && raids.Chapters().empty() && !m_isWaiting);
    if (isList) allianceRaidRoot.Show(raids.Chapters(), {.keepPlace = true});
    if (isUnlock) FillUnlock(raids, *closed);
    if (isBoss) FillBoss(raids);
}

void UIAllianceRaidView::FillUnlock(AllianceCampaignMgr& raids, const AllianceRaidsChapterBrief& chapter)
{
    const RaidGift rule = AllianceCampaignMgr::GiftFor(chapter.chapter);
    const int sum = SumOf(chapter.contributions), most = raids.MayGive(chapter);
    unlockProgress->Set(rule.whole > 0 ? static_cast<float>(sum) / static_cast<float>(rule.whole) : 0);
    unlockRequire->SetText(fmt::format("{}/{}", sum, rule.whole));
    ownMana->SetText(Text("RAID/OWN_MANA", {UIUtility::NumFormat(Price{GameAbilityCurrency, 0}.Held())}));
    ownMana->SetColor(Price{GameAbilityCurrency, rule.step}.IsHeld() ? theme::kText : theme::kBad);
    std::vector<UIRaidDonor> donors;
    for (const AllianceRaidsContribution& gift : chapter.contributions)
        donors.push_back({.userId = std::string(gift.userId), .contribution = gift.contribution});
    std::ranges::stable_sort(donors, std::greater(), &UIRaidDonor::contribution);
    for (int place = 0; UIRaidDonor & donor : donors) donor.place = ++place;
    contributionRoot.Show(std::move(donors), {.keepPlace = true});
    contribute->GetObject().SetActive(most > 0);
    contribute->least = std::min(rule.step, most);
    contribute->most = most;
    contribute->step = std::max(rule.step, 1);
    const int chosen = contribute->Value(); // remains after an update
    contribute->Set(chosen >= contribute->least && chosen <= most ? chosen : contribute->least);
    btnDonate->PaintDisabled(most < 1);
}

void UIAllianceRaidView::Donate()
{
    AllianceCampaignMgr* raids = GetProvider();
    const AllianceRaidsChapterBrief* chapter = raids ? raids->GetChapterBrief(m_unlocking) : nullptr;
    if (!chapter) return;
    if (raids->MayGive(*chapter) > 0) return static_cast<void>(raids->Contribute(m_unlocking, contribute->Value()));
    if (raids->IsContributing()) return; // a hasty tap after the last possible gift
    const int step = AllianceCampaignMgr::GiftFor(m_unlocking).step;
    if (Price{GameAbilityCurrency, step}.IsHeld())
        Notice("ALLIANCE/DONATE_REACH_LIMIT_DLG_TITLE", "ALLIANCE/DONATE_REACH_LIMIT_DLG_MSG");
    else
        Notice("ALLIANCE/DONATE_NOT_ENOUGH_MANA_DLG_TITLE",
               Text("ALLIANCE/DONATE_NOT_ENOUGH_MANA_DLG_MSG", {std::to_string(step)}));
}

void UIAllianceRaidView::FillBoss(AllianceCampaignMgr& raids)
{
    const AllianceRaidsChapter& chapter = *raids.Chapter();
    const ResAllianceCampaignInfo* boss = raids.Boss();
    const AllianceRaidsRecord* record = raids.BossRecord();
    const std::string last = !boss && !chapter.records.empty() ? std::string(chapter.records.back().campaign) : std::string();
    const float progress = record ? AllianceCampaignMgr::ProgressOf(*record) : boss ? 0.0f : 1.0f;
    bossIcon->GetObject().SetActive(boss);
    if (boss) bossIcon->SetName(boss->icon);
    bossName->SetText(boss ? Text(boss->displayName) : Text("RAID/ALL_BEATEN"));
    progressBar->Set(progress);
    progressValue->SetText(PercentOf(progress) + "%");
    const Deadline end = chapter.chapter > 0 ? Deadline::At(chapter.endTime / 1000) : Deadline();
    campaginRemainTimeValue->Show(end.HasPassed() ? Deadline() : end, "RAID/TIME_LEFT", &Self::AskAgain); // asks once
    triestRemainTimeValue->Show(boss ? Deadline::After(UserDays().Left()) : Deadline(), "RAID/PRICES_FALL", &Self::AskAgain);
    for (const auto& button : {btnAttack, btnLoot}) button->GetObject().SetActive(boss);
    btnNotice->GetObject().SetActive(boss);
    Notices::Touch("RaidLoot");
    damageDetailView.Show(raids.GetDamageDealt(boss ? boss->name : last, false), {.keepPlace = true});
}

void UIAllianceRaidView::Choose(const int& chapter)
{
    AllianceCampaignMgr* raids = GetProvider();
    const AllianceRaidsChapterBrief* brief = raids ? raids->GetChapterBrief(chapter) : nullptr;
    if (!brief) return;
    if (brief->state == AllianceRaidsInProcess) return static_cast<void>(raids->RaidView(chapter));
    if (const ErrorCode trouble = raids->CanUnlockRaidsChapter(*brief); trouble != NONE)
        return Toast(ErrorText(trouble), MessageType::Warning);
    m_unlocking = chapter;
    contribute->Set(0); // FillUnlock then offers the lowest amount
    Changed();
}

void UIAllianceRaidView::Loot()
{
    GameUI::OpenDialog("AllianceRaidsRequestLoot", AllianceCampaignMgr::Instance(), "dialog_alliance_campaign_loot_click");
}

void UIAllianceRaidView::Record()
{
    const AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
    const AllianceRaidsChapter* chapter = raids.Chapter();
    const ResAllianceCampaignInfo* boss = raids.Boss(); // none: all are beaten
    if (!boss && chapter && !chapter->records.empty())
        boss = AllianceCampaignMgr::Find(std::string(chapter->records.back().campaign));
    if (!boss || !raids.GetRaidsRecord(boss->name)) return Toast("ALLIANCE/RAID_RECORD_EMPTY", MessageType::Warning);
    const std::string& campaign = boss->name;
    ShowDialog("AllianceRaidsDamageDealt",
               UIRaidDamageDetailInfo{.title = Text(boss->displayName),
                                      .perBattleList = raids.GetDamageDealt(campaign, true),
                                      .totalDamageList = raids.GetDamageDealt(campaign, false)},
               "dialog_alliance_campaign_record_click");
}

// ---- loot

void UIAllianceRaidRequestItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::generic, &Self::itemName, &Self::appliedValue, &Self::requestQueueValue>();
    type.Button<&Self::btnRequest>(&Self::Request);
    type.Text<&Self::btnRequest>("RAID/REQUEST");
    type.Button<&Self::btnDetails>(&Self::Tell, "RaidLootQueue");
}

bool UIAllianceRaidRequestItem::Show(const UIRaidRequestLootInfo& info)
{
    m_item = info.Key();
    Thing thing = info.thing;
    itemName->SetText(thing.name);
    thing.name = {};
    generic->Show(thing);
    appliedValue->SetText(Text("RAID/APPLIED", {std::to_string(info.applied)}));
    appliedValue->GetObject().SetActive(info.applied > 0);
    btnDetails->GetObject().SetActive(info.applied > 0);
    requestQueueValue->GetObject().SetActive(info.requestQueue > 0);
    requestQueueValue->SetText(Text("RAID/YOUR_PLACE", {std::to_string(info.requestQueue)}));
    const AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
    btnRequest->GetObject().SetActive(info.requestQueue < 1);
    btnRequest->PaintDisabled(raids.GetLootRequest() >= raids.GetMaxLootRequest());
    return true;
}

void UIAllianceRaidRequestLootPopPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::appliedInfo, &Self::allianceRaidRoot>();
    type.Text<&Self::labelTitle>("RAID/LOOT");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
    type.On(OnRaidRequestLootItemRequest_, &Self::Request);
    type.On(OnRaidRequestLootItemDetailClick_, &Self::Tell);
}

void UIAllianceRaidRequestLootPopPanel::Tell(const std::string& item)
{
    const AllianceCampaignMgr* raids = GetProvider();
    if (!raids) return;
    const auto things = raids->GetLootList();
    const auto* thing = FindIn(things, item, &UIRaidRequestLootInfo::Key);
    if (!thing) return;
    ShowDialog("AllianceRaidsLootRequestDetail", UIRaidDamageDetailInfo{.title = thing->thing.name,
                                                                        .totalDamageList = raids->GetRaidLootDetail(item),
                                                                        .inStock = thing->thing.count,
                                                                        .priority = thing->requestQueue});
}

void UIAllianceRaidRequestLootPopPanel::Created() { allianceRaidRoot->SetRoom({980, 520}); }

void UIAllianceRaidRequestLootPopPanel::Attach(AllianceCampaignMgr& raids) { Follow(raids.OnRaidDataReady, &Self::Changed); }

void UIAllianceRaidRequestLootPopPanel::Fill(AllianceCampaignMgr& raids)
{
    const int asked = raids.GetLootRequest();
    appliedInfo->SetText(Text(asked < 1 ? "ALLIANCE/RAID_LOOTS_APPLY_NOTICE" : "ALLIANCE/RAID_LOOTS_APPLIED",
                              {std::to_string(asked), std::to_string(raids.GetMaxLootRequest())}));
    allianceRaidRoot.Show(raids.GetLootList(), {.keepPlace = true});
    allianceRaidRoot->ShowAgain(); // the limit may have been reached
}

// ---- damage of the members

void DialogAllianceRaidDamageDetail::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::raidRquestQueueRoot, &Self::labelEmpty>();
    type.Text<&Self::labelEmpty>("ALLIANCE/RAID_RECORD_EMPTY");
    type.Part<&Self::btnTotal>(IsTab("total"));
    type.Text<&Self::btnTotal>("RAID/TOTAL_DAMAGE");
    type.Part<&Self::btnPerBattle>(IsTab("battle"));
    type.Text<&Self::btnPerBattle>("RAID/BEST_FIGHT");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(ReplayAllianceCampaign_, &Self::Replay);
}

void DialogAllianceRaidDamageDetail::Created() { raidRquestQueueRoot->SetRoom({980, 500}); }

void DialogAllianceRaidDamageDetail::Fill(const UIRaidDamageDetailInfo& info)
{
    labelTitle->SetText(info.title);
    ShowTab(GetObject().Get<TabManager>()->Current());
}

void UIAllianceRaidRequestQueuePopPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::stockValue, &Self::appliedValue, &Self::priorityValue>();
}

void UIAllianceRaidRequestQueuePopPanel::Fill(const UIRaidDamageDetailInfo& info)
{
    DialogAllianceRaidDamageDetail::Fill(info);
    for (const auto& tab : {btnTotal, btnPerBattle}) tab->GetObject().SetActive(false);
    stockValue->SetText(Text("RAID/IN_STOCK", {std::to_string(info.inStock)}));
    appliedValue->SetText(Text("RAID/APPLIED", {std::to_string(info.totalDamageList.size())}));
    priorityValue->SetText(info.priority > 0 ? Text("RAID/YOUR_PLACE", {std::to_string(info.priority)}) : Text());
}

void DialogAllianceRaidDamageDetail::ShowTab(const std::string& filter)
{
    const auto& people = filter == "battle" ? Info().perBattleList : Info().totalDamageList;
    labelEmpty->GetObject().SetActive(people.empty());
    raidRquestQueueRoot.Show(people);
}

void DialogAllianceRaidDamageDetail::Replay(const std::int64_t& battle)
{
    Leave();
    AllianceCampaignMgr::Instance().ReplayAllianceCampaign(battle);
}

} // namespace kelmor
