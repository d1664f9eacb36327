#pragma once

#include "alliance/raids/RaidView.h"

// Blessings of a whole alliance: members give gold for their height, gather essences, and spend these on a while of it.
namespace kelmor
{

struct UIAllianceBlessingInfo
{
    std::string blessingId;
    int level = 0;
    std::string blessingIcon, smallIcon;
    Text BlessingNameStr, NextLevelEffectStr, BlessDescStr;
    int curDonateCount = 0, requireDonateCount = 0; // towards the next level; needs none: it is the last
    int activateCost = 0;                           // essences
    int essencesCount = 0, essencesMaxCount = 0;
    Deadline blessingBuffKeepTime; // while it works
    const std::string& Key() const { return blessingId; }
};

// Where they come from. The hall has a button for them only in a game that has one.
class IAllianceBlessingInfoProvider : public PassbyRecord
{
public:
    virtual std::vector<UIAllianceBlessingInfo> GetAllBlessingInfo() const = 0;
    virtual Deadline requestCD() const = 0;                                         // until essences may be asked for again
    virtual std::vector<UIRaidDonor> GetBlessingContribute(bool essence) const = 0; // else of gold
    virtual void ReqBlessingData() = 0;                                             // OnBlessingDataReady follows
    // True: it was sent, and OnBlessingItemUpdate follows.
    virtual bool DonateBlessing(const std::string& id, int amount) = 0;
    virtual bool ActivateBlessing(const std::string& id) = 0;
    virtual bool RequestEssence(const std::string& id) = 0;
    Event<> OnBlessingDataReady;
    Event<std::string> OnBlessingItemUpdate;

    inline static std::shared_ptr<IAllianceBlessingInfoProvider> s_current;
};

inline Message<std::string> OnBlessingItemSelect_{"OnBlessingItemSelect"};
class UIAllianceBlessingItem : public UIButton
{
    COMPONENT(UIAllianceBlessingItem)
    Ref<UISprite> icon;
    Ref<UILabel> title, count;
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

// The chosen one: what it does, and what the player can do for it.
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
    void Updated(const std::string& id);
    void Contribute();
    void Act();
    std::string m_id;
    UIEssenceOpType m_opType{};
};

// All of them, and beside them who has given how much, or the one that was tapped.
class UIAllianceBlessingView : public ProviderDialog<IAllianceBlessingInfoProvider>
{
    COMPONENT(UIAllianceBlessingView)
    Ref<UILabel> labelTitle, updatingRoot;
    Rows<UIAllianceBlessingItem> blessingItems;
    Ref<UIWidget> contributeView;
    Ref<UIToggle> btnEssence, btnGold;
    Rows<UIAllianceRaidContributionItem> contributeRoot;
    Ref<UIBlessingSelectedView> blessingSelectView;
    Ref<UIButton> btnClose;
    void OnOpen(const Passby& blessings) override;

protected:
    void Created() override;
    void Attach(IAllianceBlessingInfoProvider& blessings) override;
    void Fill(IAllianceBlessingInfoProvider& blessings) override;

private:
    void DataReady();
    void Updated(const std::string&) { Changed(); }
    void Select(const std::string& id);
    void ShowTab(const std::string& filter);
    void Leave() { IGameDialog::Close(); }
    std::string m_list = "essence";
    bool m_isReady = false;
};

} // namespace kelmor
