#include "alliance/AllianceMgr.h"
#include "alliance/Blessings.h"
#include "core/Game.h"

#include <algorithm>

// Blessings as an alliance could have them, to be looked at.
namespace kelmor
{

namespace
{
class SampleBlessings final : public IAllianceBlessingInfoProvider
{
public:
    std::vector<UIAllianceBlessingInfo> GetAllBlessingInfo() const override { return m_all; }
    Deadline requestCD() const override { return m_asked; }
    std::vector<UIRaidDonor> GetBlessingContribute(bool essence) const override
    {
        std::vector<UIRaidDonor> donors;
        for (const UIAllianceMemberItemInfo& one : AllianceMgr::Instance().GetAllMembers(AllianceMgr::Order::Hall)) {
            const int place = static_cast<int>(donors.size()) + 1;
            donors.push_back({.userId = one.Key(), .place = place, .contribution = (essence ? 60 : 12'000) / place});
        }
        return donors;
    }
    void ReqBlessingData() override { OnBlessingDataReady(); }
    bool DonateBlessing(const std::string& id, int amount) override
    {
        return Change(id, [=](UIAllianceBlessingInfo& blessing) {
            blessing.curDonateCount = std::min(blessing.curDonateCount + amount, blessing.requireDonateCount);
        });
    }
    bool ActivateBlessing(const std::string& id) override
    {
        return Change(id, [](UIAllianceBlessingInfo& blessing) {
            blessing.essencesCount -= blessing.activateCost;
            blessing.blessingBuffKeepTime = Deadline::After(3600);
        });
    }
    bool RequestEssence(const std::string& id) override
    {
        m_asked = Deadline::After(600);
        return Change(id, [](UIAllianceBlessingInfo&) {});
    }

private:
    template <class Deed>
    bool Change(const std::string& id, const Deed& deed)
    {
        const auto blessing = std::ranges::find(m_all, id, &UIAllianceBlessingInfo::blessingId);
        if (blessing == m_all.end()) return false;
        deed(*blessing);
        OnBlessingItemUpdate(id);
        return true;
    }
    Deadline m_asked;
    std::vector<UIAllianceBlessingInfo> m_all{{.blessingId = "Shields",
                                               .level = 3,
                                               .blessingIcon = "icon_shield",
                                               .BlessingNameStr = Text::Ready("Shields"),
                                               .NextLevelEffectStr = Text::Ready("Next level: armour +8%"),
                                               .BlessDescStr = Text::Ready("All members have 6% more armour."),
                                               .curDonateCount = 40,
                                               .requireDonateCount = 100,
                                               .activateCost = 20,
                                               .essencesCount = 25,
                                               .essencesMaxCount = 50},
                                              {.blessingId = "Blades",
                                               .level = 2,
                                               .blessingIcon = "icon_sword",
                                               .BlessingNameStr = Text::Ready("Blades"),
                                               .NextLevelEffectStr = Text::Ready("Next level: blows +6%"),
                                               .BlessDescStr = Text::Ready("All members strike 4% harder."),
                                               .curDonateCount = 70,
                                               .requireDonateCount = 80,
                                               .activateCost = 20,
                                               .essencesCount = 12,
                                               .essencesMaxCount = 50},
                                              {.blessingId = "Harvest",
                                               .level = 5,
                                               .blessingIcon = "icon_chest",
                                               .BlessingNameStr = Text::Ready("Harvest"),
                                               .BlessDescStr = Text::Ready("Victories bring 10% more gold."),
                                               .activateCost = 30,
                                               .essencesCount = 4,
                                               .essencesMaxCount = 50,
                                               .blessingBuffKeepTime = Deadline::After(5400)}};
};
} // namespace

const Feature blessings = [](Game& game) {
    game.dialogs
        .Add<UIAllianceBlessingView>("AllianceBlessings",
                                     {.prefab = "Game/dialog_blessings", .indoors = true, .place = "alliance"})
        .sample = [] { GameUI::OpenDialog("AllianceBlessings", std::make_shared<SampleBlessings>()); };
};

} // namespace kelmor
