#pragma once

#include "alliance/BlessingRows.h"
#include "alliance/raids/RaidView.h"
#include "engine/Singleton.h"
#include "net/Pending.h"

#include <map>

namespace kelmor
{

struct UIAllianceBlessingInfo
{
    std::string blessingId;
    int level = 0;
    std::string blessingIcon;
    Text BlessingNameStr, NextLevelEffectStr, BlessDescStr;
    int curDonateCount = 0, requireDonateCount = 0; // gold towards the next level; 0 needed: the last level
    int activateCost = 0;                           // essences
    int essencesCount = 0, essencesMaxCount = 0;
    Deadline blessingBuffKeepTime; // while it works
    const std::string& Key() const { return blessingId; }
};

// Blessings of a whole alliance. Members give gold for a blessing's next level, gather essences, and spend these on an hour in
// which victories bring more.
//     AllianceBlessings::Instance().DonateBlessing("HARVEST", 300);
class AllianceBlessings : public Singleton<AllianceBlessings>
{
    PLAIN_COMPONENT(AllianceBlessings)
public:
    static bool HasAny();                                               // false in a game without blessings
    Process Open();                                                     // the dialog; a toast if the server has no blessings
    std::vector<UIAllianceBlessingInfo> GetAllBlessingInfo() const;     // empty until the server has sent them
    Deadline requestCD() const;                                         // until essences can be requested again
    std::vector<UIRaidDonor> GetBlessingContribute(bool essence) const; // else of gold
    Outcome<Answer> ReqBlessingData();
    Process DonateBlessing(std::string id, int gold); // each call counts, up to the blessing's next level
    void ActivateBlessing(const std::string& id);
    void RequestEssence(const std::string& id);
    Event<> OnBlessingDataReady;

    void HandleDonate(const proto::MsgAllianceDonateRsp& answer);
    void HandleBuffs(const proto::MessageBody& news);

private:
    std::vector<proto::AllianceBuff> m_buffs; // levels, and the gold towards the next ones
    proto::MsgAllianceBlessingsRsp m_gathered;
    std::map<std::string, int> m_onTheWay; // gold that the server hasn't taken yet, by blessing
    Pending m_asking, m_deed;
};

using IAllianceBlessingInfoProvider = AllianceBlessings;

inline Message<std::string> OnBlessingItemSelect_{"OnBlessingItemSelect"};
class UIAllianceBlessingItem : public UIButton
{
    COMPONENT(UIAllianceBlessingItem)
    Ref<UISprite> icon;
    Ref<UILabel> title, count, caption;
    Ref<UIProgress> upgradeProgress;
    bool Show(const UIAllianceBlessingInfo& blessing);
    void SetChosen(bool isChosen);

protected:
    void Tapped() override { SendUp(OnBlessingItemSelect_, m_id); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }

private:
    std::string m_id;
    bool m_isChosen = false;
};

// The selected blessing: its effect, and the buttons to donate and to request essences.
class UIBlessingSelectedView : public ProviderView<IAllianceBlessingInfoProvider>
{
    COMPONENT(UIBlessingSelectedView)
    Ref<UISprite> blessingIcon;
    Ref<UILabel> blessingName, buffDesc, nextLevelBuff, upgradeValue, maxLevelNotice, essenceValue;
    Ref<UIProgress> upgradeProgress;
    Ref<UITimeLeft> keepTime;
    Ref<UIStepper> donate;
    Ref<UIButton> btnContribute, btnRequest;
    void Choose(const std::string& id);
    const std::string& Chosen() const { return m_id; }

protected:
    void Attach(IAllianceBlessingInfoProvider& blessings) override;
    void Fill(IAllianceBlessingInfoProvider& blessings) override;

private:
    enum class UIEssenceOpType
    {
        request,
        activate,
        inWork
    };
    static UIEssenceOpType StateOf(const UIAllianceBlessingInfo& blessing);
    void Contribute();
    void Act();
    std::string m_id;
    UIEssenceOpType m_opType{};
};

// The list of blessings, and beside it the donors or the selected blessing.
class UIAllianceBlessingView : public ProviderDialog<IAllianceBlessingInfoProvider>
{
    COMPONENT(UIAllianceBlessingView)
    Ref<UILabel> labelTitle, updatingRoot;
    Rows<UIAllianceBlessingItem> blessingItems;
    Ref<UIWidget> contributeView;
    Ref<UIToggle> btnEssence, btnGold;
    Rows<UIAllianceRaidContributionItem> contributeRoot;
    Ref<UILabel> labelEmpty; // instead of donors
    Ref<UIBlessingSelectedView> blessingSelectView;
    Ref<UIButton> btnClose;
    void OnOpen(const Passby& blessings) override;

protected:
    void Created() override;
    void Attach(IAllianceBlessingInfoProvider& blessings) override;
    void Fill(IAllianceBlessingInfoProvider& blessings) override;
    void Mask(bool isWaiting) override { updatingRoot->GetObject().SetActive(isWaiting); }

private:
    void Ask();
    void Select(const std::string& id);
    void NamesCame() { contributeRoot->ShowAgain(); }
    void ShowTab(const std::string& filter);
    void Leave() { IGameDialog::Close(); }
    std::string m_list = "essence";
};

} // namespace kelmor
