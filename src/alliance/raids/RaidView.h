#pragma once

#include "alliance/AllianceItems.h"
#include "alliance/raids/AllianceCampaignMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/Tabs.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

using IAllianceRaidInfoProvider = AllianceCampaignMgr;

// A chapter: how far its bosses are, or how much mana it still lacks.
inline Message<int> HandleAllianceRaidView_{"HandleAllianceRaidView"};
class UIAllianceRaidItem : public UIButton
{
    COMPONENT(UIAllianceRaidItem)
    Ref<UISprite> bossIcon;
    Ref<UILabel> chapterInfo, condition, progressValue;
    Ref<UIProgress> progressBar;
    Ref<UITimeLeft> remainingTime;
    bool Show(const proto::AllianceRaidsChapterBrief& chapter);

protected:
    void Tapped() override { SendUp(HandleAllianceRaidView_, m_chapter); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }

private:
    int m_chapter = 0;
};

// A member that has donated mana.
struct UIRaidDonor
{
    std::string userId;
    int place = 0, contribution = 0;
    const std::string& Key() const { return userId; }
};
class UIAllianceRaidContributionItem : public Component
{
    COMPONENT(UIAllianceRaidContributionItem)
    Ref<UIPortrait> portrait;
    Ref<UILabel> labelNum, memerberName, contributionValue;
    bool Show(const UIRaidDonor& donor);
};

// A member's damage to the boss.
inline Message<std::int64_t> ReplayAllianceCampaign_{"ReplayAllianceCampaign"};
class UIAllianceRaidRequestQueueItem : public UIAllianceMemberItemBase
{
    COMPONENT(UIAllianceRaidRequestQueueItem)
    Ref<UILabel> valueNum, valueContribution;
    Ref<UIProgress> contributionBar;
    Ref<UIButton> btnReplay;
    bool Show(const UIRaidContributionMemberInfo& info);

private:
    void Replay() { SendUp(ReplayAllianceCampaign_, m_battle); }
    std::int64_t m_battle = 0;
};

// The hall's raids: the chapters, the mana for one that is closed, or the boss of an open one.
class UIAllianceRaidView : public ProviderView<IAllianceRaidInfoProvider>
{
    COMPONENT(UIAllianceRaidView)
    Ref<UIButton> btnUp; // back to the chapters
    Ref<UILabel> chapterTitle, noneLabel;
    Rows<UIAllianceRaidItem> allianceRaidRoot;

    Ref<UIWidget> unlockPanel;
    Ref<UIProgress> unlockProgress;
    Ref<UILabel> unlockRequire, ownMana;
    Rows<UIAllianceRaidContributionItem> contributionRoot;
    Ref<UIStepper> contribute;
    Ref<UIButton> btnDonate;

    Ref<UIWidget> viewPanel;
    Ref<UISprite> bossIcon;
    Ref<UILabel> bossName, progressValue;
    Ref<UIProgress> progressBar;
    Ref<UITimeLeft> campaginRemainTimeValue, triestRemainTimeValue;
    Ref<UIButton> btnAttack, btnLoot, btnNotice, btnRecord, btnRule;
    Rows<UIAllianceRaidRequestQueueItem> damageDetailView;

    void ShowChapters(); // from any open view
    static void Loot();
    static void Record();

protected:
    void Created() override;
    void Attach(AllianceCampaignMgr& raids) override;
    void Fill(AllianceCampaignMgr& raids) override;
    void Mask(bool isWaiting) override;

private:
    void FillUnlock(AllianceCampaignMgr& raids, const proto::AllianceRaidsChapterBrief& chapter);
    void FillBoss(AllianceCampaignMgr& raids);
    void Choose(const int& chapter);
    void NamesCame();
    void Donate();
    void Attack() { AllianceCampaignMgr::Instance().Attack(); }
    void Bonus() { AllianceCampaignMgr::Instance().OpenBounsReward(); }
    void Replay(const std::int64_t& battle) { AllianceCampaignMgr::Instance().ReplayAllianceCampaign(battle); }
    void AskAgain() { AllianceCampaignMgr::Instance().ReqGetRaidData(); }
    void FetchNews();
    bool m_isWaiting = false;
    int m_unlocking = -1; // the closed chapter that is looked at; below 0: none
};

// ---- dialogs about a boss

// The boss's loot, and the members waiting for it.
inline Message<std::string> OnRaidRequestLootItemRequest_{"OnRaidRequestLootItemRequest"},
    OnRaidRequestLootItemDetailClick_{"OnRaidRequestLootItemDetailClick"};
class UIAllianceRaidRequestItem : public Component
{
    COMPONENT(UIAllianceRaidRequestItem)
    Ref<UIThingCell> generic;
    Ref<UILabel> itemName, appliedValue, requestQueueValue;
    Ref<UIButton> btnRequest, btnDetails;
    bool Show(const UIRaidRequestLootInfo& info);

private:
    void Tell() { SendUp(OnRaidRequestLootItemDetailClick_, m_item); }
    void Request() { SendUp(OnRaidRequestLootItemRequest_, m_item); }
    std::string m_item;
};

class UIAllianceRaidRequestLootPopPanel : public ProviderDialog<AllianceCampaignMgr>
{
    COMPONENT(UIAllianceRaidRequestLootPopPanel)
    Ref<UILabel> labelTitle, appliedInfo;
    Rows<UIAllianceRaidRequestItem> allianceRaidRoot;
    Ref<UIButton> btnClose;

protected:
    void Created() override;
    void Attach(AllianceCampaignMgr& raids) override;
    void Fill(AllianceCampaignMgr& raids) override;

private:
    void Tell(const std::string& item);
    void Request(const std::string& item) { AllianceCampaignMgr::Instance().RequestLoot(item); }
    void Leave() { IGameDialog::Close(); }
};

// All attackers of the boss, by their best fight or their total damage; or the members waiting for an item.
struct UIRaidDamageDetailInfo
{
    Text title;
    std::vector<UIRaidContributionMemberInfo> perBattleList, totalDamageList;
    int inStock = 0, priority = 0; // the item's number; the player's place in the queue, 0: not waiting
};
class DialogAllianceRaidDamageDetail : public Dialog<UIRaidDamageDetailInfo>
{
    COMPONENT(DialogAllianceRaidDamageDetail)
    Ref<UILabel> labelTitle, labelEmpty;
    Ref<UIToggle> btnTotal, btnPerBattle;
    Rows<UIAllianceRaidRequestQueueItem> raidRquestQueueRoot;
    Ref<UIButton> btnClose;

protected:
    void Created() override;
    void Fill(const UIRaidDamageDetailInfo& info) override;

private:
    void ShowTab(const std::string& filter);
    void Replay(const std::int64_t& battle);
    void Leave() { Reply(true); }
};

class UIAllianceRaidRequestQueuePopPanel : public DialogAllianceRaidDamageDetail
{
    COMPONENT(UIAllianceRaidRequestQueuePopPanel)
    Ref<UILabel> stockValue, appliedValue, priorityValue;

protected:
    void Fill(const UIRaidDamageDetailInfo& info) override;
};

} // namespace kelmor
