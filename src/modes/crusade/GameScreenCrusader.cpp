#include "modes/crusade/GameScreenCrusader.h"

#include "config/Timers.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/draw/Theme.h"
#include "modes/crusade/CrusaderVisualMgr.h"
#include "player/PlayerMgr.h"
#include "player/Price.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"

namespace kelmor
{
using namespace proto;

// ---- over the map

void GameScreenCrusader::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelCampaignName>();
    type.Part<&Self::resPanel>(ShowsResources({GameTocCurrency, GameGoldCurrency, GameGemCurrency}));
    type.Button<&Self::btnBack>([] { SwitchOut(); }, "TocBack");
    type.Button<&Self::btnReset>(&Self::Reset, "TocReset");
    type.Button<&Self::btnRule>(&Self::Explain);
    type.Button<&Self::btnRedeem>(&Self::Redeem, "TocRedeem");
    type.Button<&Self::btnFight>(&Self::Fight, "TocFight");
    type.Text<&Self::btnReset>("TOC/TIERS");
    type.Text<&Self::btnRedeem>("PVP/STORE");
    type.Text<&Self::btnFight>("TOC/NEXT_ROUND");
}

void GameScreenCrusader::Attach(CrusaderMgr& crusade)
{
    btnBack->TakeBackKey();
    m_isOffered = false;
    Follow(crusade.onCrusaderUpdate, &Self::Changed);
}

void GameScreenCrusader::Fill(CrusaderMgr& crusade)
{
    const bool isUnderWay = !crusade.IsOpponentEmpty();
    labelCampaignName->SetText(isUnderWay ? Text("TOC_TITLE", {std::to_string(crusade.State()->tier)}) : Text("SCENE_TOC"));
    btnFight->GetObject().SetActive(isUnderWay && crusade.Opponent(crusade.Round()));
    btnRedeem->GetObject().SetActive(ClientContext::CanEnter(ContextNodeType::Store));
    if (isUnderWay)
        m_isOffered = false;
    else if (!std::exchange(m_isOffered, true))
        Reset();
}

void GameScreenCrusader::Reset() { Show(UITocTierSelectInfo{CrusaderMgr::Instance().Tiers()}); }
void GameScreenCrusader::Redeem() { SwitchIn(ContextNodeType::Store, {key::Store = std::string("ChampionStore")}); }
void GameScreenCrusader::Fight()
{
    if (CrusaderVisualMgr* map = CrusaderVisualMgr::Current()) map->EnterDetail(CrusaderMgr::Instance().Round());
}

// ---- where a run begins

void UITocTierItem::Created()
{
    UIButton::Created();
    OnPressed(*this, &Self::Choose);
}

bool UITocTierItem::Show(const UITocTierItemInfo& tier)
{
    m_tier = tier.tier;
    const std::string name = Text("TOC_TIER", {std::to_string(tier.tier)}).Shown();
    SetText(Text::Ready(tier.isSpecial && tier.enable ? "[FFFF00]" + name : name));
    m_isOpen = tier.enable;
    PaintDisabled(!tier.enable);
    SetName("TocTier_" + std::to_string(tier.tier));
    return true;
}
void UITocTierItem::SetChosen(bool isChosen)
{
    SetRole(isChosen ? ButtonRole::Chosen : m_isOpen ? ButtonRole::Usual : ButtonRole::Quiet);
}
void UITocTierItem::Choose()
{
    if (m_isOpen)
        SendUp(OnTierChosen_, m_tier);
    else
        Toast(Text("TOC/TIER_LOCKED", {std::to_string(m_tier - 1)}), MessageType::Warning);
}

void GameDialogTocTierSelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::firstLootCaption, &Self::tierRoot, &Self::firstLootRoot, &Self::lootHeroesRoot,
               &Self::labelCost>();
    type.Text<&Self::labelTitle>("TOC/TIERS");
    type.Text<&Self::firstLootCaption>("TOC/FIRST_REWARD");
    type.Button<&Self::btnStart>(&Self::Start, "TocStart");
    type.Button<&Self::btnRaid>(&Self::Raid, "TocRaid");
    type.Button<&Self::btnClose>(&Self::Leave, "TocTierClose");
    type.Text<&Self::btnStart>("TOC/START");
    type.Text<&Self::btnRaid>("CAMPAIGN/SWEEP");
    type.On(OnTierChosen_, &Self::Choose);
}

void GameDialogTocTierSelect::Created()
{
    btnClose->TakeBackKey();
    tierRoot->SetRoom({360, 400});
    firstLootRoot->SetRoom({420, 250});
    firstLootRoot->centered = true;
}

void GameDialogTocTierSelect::Enabled()
{
    On(CrusaderMgr::Instance().onCrusaderUpdate, &Self::PricesChanged);
    On(Player::OnPlayerDataChanged, &Self::PricesChanged);
    On(DailyTimerMgr::Instance().onLocalDayChanged, &Self::PricesChanged);
}

// The hardest that can be tried.
void GameDialogTocTierSelect::Fill(const UITocTierSelectInfo& info)
{
    m_tiers = info.tierList;
    m_tier = 0;
    for (const UITocTierItemInfo& tier : m_tiers)
        if (tier.enable) m_tier = tier.tier;
    tierRoot.Show(m_tiers);
    if (m_tier > 1) tierRoot->ScrollTo(m_tier - 1);
    Choose(m_tier);
}

const UITocTierItemInfo* GameDialogTocTierSelect::Chosen() const { return FindIn(m_tiers, m_tier, &UITocTierItemInfo::tier); }

void GameDialogTocTierSelect::PricesChanged()
{
    m_tiers = CrusaderMgr::Instance().Tiers();
    Choose(m_tier);
}

void GameDialogTocTierSelect::Choose(const int& tier)
{
    m_tier = tier;
    tierRoot->Choose(std::to_string(tier));
    const UITocTierItemInfo* chosen = Chosen();
    if (!chosen) return;
    const bool canRaid = CrusaderMgr::Instance().IsRaid() && !chosen->firstLootEnable;
    btnRaid->GetObject().SetActive(canRaid);
    btnStart->GetObject().SetActive(!canRaid);
    const bool showsHeroes = chosen->firstLootEnable && chosen->showLootHeroes;
    firstLootCaption->GetObject().SetActive(showsHeroes || (chosen->firstLootEnable && !chosen->lootList.empty()));
    lootHeroesRoot->GetObject().SetActive(showsHeroes);
    firstLootRoot->GetObject().SetActive(chosen->firstLootEnable && !showsHeroes);
    firstLootRoot.Show(chosen->lootList);
    if (chosen->gemCost > 0)
        labelCost->Show(Price{GameGemCurrency, chosen->gemCost});
    else
        labelCost->Show({}, Text("AWAKENING/FREE").Shown());
}

Process GameDialogTocTierSelect::Start()
{
    const UITocTierItemInfo tier = *Chosen();
    const Price price{GameGemCurrency, tier.gemCost};
    if (tier.gemCost > 0 && !Afford(price)) co_return;
    AskOptions options;
    if (tier.gemCost > 0) options = {.costIcon = price.Icon(), .cost = tier.gemCost};
    CrusaderMgr& crusade = CrusaderMgr::Instance();
    const bool isUnderWay = crusade.Opponent(crusade.Round()), endsSweep = crusade.EndsFreeSweep();
    Text title("TOC/START_ANEW_TITLE"), content("TOC/START_ANEW_CONTENT");
    if (endsSweep) {
        content = isUnderWay ? "TOC/START_ANEW_SWEEP_LEFT" : "TOC/START_SWEEP_LEFT";
    } else if (!isUnderWay) {
        title = "GEM/COST_TITLE";
        content = "GEM/COST_CONTENT";
    }
    if ((isUnderWay || endsSweep || tier.gemCost > 0) && !co_await Ask(title, content, options)) co_return;
    if (co_await Covered(crusade.SelectTier(tier.tier))) Leave();
}

// Keeps the dialog open, because there may be more tiers to sweep.
Process GameDialogTocTierSelect::Raid()
{
    const UITocTierItemInfo tier = *Chosen();
    const Price price{GameGemCurrency, tier.gemCost};
    if (tier.gemCost > 0 && !Afford(price)) co_return;
    if (tier.gemCost > 0 && !co_await PromptGemCost({.title = "CAMPAIGN/TOC_RAID_TITLE",
                                                     .content = "CAMPAIGN/TOC_RAID_DESC",
                                                     .cost = tier.gemCost,
                                                     .costIcon = price.Icon()}))
        co_return;
    co_await Covered(CrusaderMgr::Instance().Raid(tier.tier));
}

} // namespace kelmor
