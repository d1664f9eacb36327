#include "collection/awakening/AwakeningPanel.h"

#include "collection/awakening/AwakeningMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "collection/items/ItemDef.h"
#include "collection/units/Ordered.h"
#include "config/Configurations.h"
#include "engine/Localisation.h"
#include "engine/Preferences.h"
#include "engine/TextFormat.h"
#include "player/Player.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"

namespace kelmor
{
using namespace proto;

static const Setting<std::string> kNotSold{"HideAwakenShardAdd", "NONE"};

std::vector<UIAwakeningPageInfo> AwakeningPagesOf(std::string_view heroId)
{
    using Kind = UIAwakeningPageInfo::Kind;
    const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(heroId);
    if (!hero) return {};
    const std::string id(heroId);
    std::vector<UIAwakeningPageInfo> scrolls, shards;
    for (const ResAwakening* row : AwakeningsOf(heroId))
        if (Me().ItemCount(row->awakeningScroll) > 0 && !AwakeningMgr::IsCompleteAwakeningTrial(heroId, row->awakeningType))
            scrolls.push_back({.kind = Kind::Scroll, .heroId = id, .type = row->awakeningType});
    for (const auto& [type, count] : AwakeningMgr::GetScrollShardStats(heroId, true)) {
        const ResAwakening* row = GetAwakeningRes(heroId, type);
        if (row && Me().ItemCount(row->awakeningScroll) < 1 && !AwakeningMgr::IsCompleteAwakeningTrial(heroId, type))
            shards.push_back({.kind = Kind::Shards, .heroId = id, .type = type, .count = count});
    }
    const auto priority = [](const UIAwakeningPageInfo& page) { return GetAwakeningPriority(page.type); };
    std::vector<UIAwakeningPageInfo> pages = Ordered(std::move(scrolls), priority);
    std::ranges::move(Ordered(std::move(shards), [&](const auto& page) { return -priority(page); }), std::back_inserter(pages));
    if (const std::string type = SelectedAwakening(hero->info); !type.empty())
        pages.push_back({.kind = Kind::Ability, .heroId = id, .type = type});
    return pages;
}

static bool IsReady(const UIAwakeningPageInfo& page)
{
    using Kind = UIAwakeningPageInfo::Kind;
    const ResAwakeningInfo* type = GetAwakeningInfo(page.type);
    return page.kind == Kind::Scroll || (page.kind == Kind::Shards && type && page.count >= type->count);
}

bool CanBeginAwakening(std::string_view heroId)
{
    return AwakeningMgr::CanAwakening(heroId, false) && !AwakeningMgr::IsInAwakeningTrialProgress(heroId) &&
           std::ranges::any_of(AwakeningPagesOf(heroId), &IsReady);
}

// ---- a page

void UIAwakeningPage::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelName, &Self::labelAwakeningDesc, &Self::labelAbility>();
}

const TypeInfo& UIAwakeningPage::CellFor(const UIAwakeningPageInfo& page)
{
    using Kind = UIAwakeningPageInfo::Kind;
    return page.kind == Kind::Scroll   ? TypeOf<UIAwakeningTrigger>()
           : page.kind == Kind::Shards ? TypeOf<UIAwakeningShards>()
                                       : TypeOf<UIAwakeningAbility>();
}

// The ability that the awakening would give; empty if it is unknown.
static std::string WillGain(std::string_view heroId, std::string_view type)
{
    const HeroDef* def = HeroMgr::GetDef(heroId);
    const auto ability = AwakeningAbilityOf(heroId, type);
    return def && ability ? Format(Localisation::Get("AWAKENING/WILL_GAIN_NEW_ABILITY"), Localisation::Get(def->DisplayName),
                                   ability->abilityName, ability->abilityDesc)
                          : std::string();
}

// The item's own picture, otherwise that of its kind.
static std::string IconOf(std::string_view item, const std::string& usual)
{
    const ItemDef* def = ItemMgr::GetInfo(item);
    return def && !def->icon.empty() ? def->icon : usual;
}

bool UIAwakeningPage::Show(const UIAwakeningPageInfo& page)
{
    m_page = page;
    const ResAwakeningInfo* type = GetAwakeningInfo(page.type);
    if (!type) return false;
    const ResAwakening* row = GetAwakeningRes(page.heroId, page.type);
    UIUtility::SetImage(*icon, IconOf(row ? row->awakeningScroll : "", type->scrollFrame));
    labelName->SetText(Text("AWAKENING/AWAKENING_SCROLL_" + page.type + "_NAME"));
    labelAwakeningDesc->SetText(Text(type->awakenLoc));
    labelAbility->SetText(WillGain(page.heroId, page.type));
    return true;
}

// ---- a scroll

void UIAwakeningTrigger::Describe(Type<Self>& type)
{
    type.Button<&Self::btnTrigger>(&Self::Trigger, "AwakeningTrigger");
    type.Text<&Self::btnTrigger>("AWAKENING/BEGIN");
}

// ---- shards

void UIAwakeningShards::Describe(Type<Self>& type)
{
    type.Parts<&Self::caption, &Self::labelShard, &Self::shardProgressBar>();
    type.Button<&Self::btnUnlock>(&Self::Unlock, "AwakeningUnlock");
    type.Text<&Self::btnUnlock>("AWAKENING/UNLOCK");
    type.Button<&Self::shardAdd>(&Self::FindMore);
}

bool UIAwakeningShards::Show(const UIAwakeningPageInfo& page)
{
    const ResAwakening* row = GetAwakeningRes(page.heroId, page.type);
    const ResAwakeningInfo* type = GetAwakeningInfo(page.type);
    if (!row || !UIAwakeningPage::Show(page)) return false;
    m_shard = row->awakeninScrollShard;
    UIUtility::SetImage(*icon, IconOf(m_shard, type->shardFrame));
    const bool isEnough = page.count >= type->count;
    labelShard->SetText(std::to_string(page.count) + "/" + std::to_string(type->count));
    shardProgressBar->Set(isEnough ? 1 : static_cast<float>(page.count) / static_cast<float>(type->count));
    caption->GetObject().SetActive(!isEnough);
    labelShard->GetObject().SetActive(!isEnough);
    shardProgressBar->GetObject().SetActive(!isEnough);
    btnUnlock->GetObject().SetActive(isEnough);
    shardAdd->GetObject().SetActive(!isEnough && m_shard.find(kNotSold.Get()) == m_shard.npos);
    return true;
}

// ---- the hero's awakening

void UIAwakeningAbility::Describe(Type<Self>& type)
{
    type.Parts<&Self::buttons>();
    type.Button<&Self::btnCheckBox>(&Self::SwitchLook);
    type.Text<&Self::btnCheckBox>("AWAKENING/SHOW_LOOK");
    type.Button<&Self::btnOption>(&Self::Choose);
    type.Text<&Self::btnOption>("AWAKENING/CHOOSE");
}

bool UIAwakeningAbility::Show(const UIAwakeningPageInfo& page)
{
    const auto ability = AwakeningAbilityOf(page.heroId, page.type);
    const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(page.heroId);
    if (!ability || !hero) return false;
    m_page = page;
    UIUtility::SetImage(*icon, ability->abilityIcon, "icon_ability_unknown");
    labelName->SetText(ability->abilityTitle);
    labelAwakeningDesc->SetText(
        Text(page.type.find("ICE") != page.type.npos ? "AWAKENING/FROST_SKIN" : "AWAKENING/" + page.type + "_SKIN"));
    labelAbility->SetText(ability->abilityDesc);
    btnCheckBox->SetSilently(!Preferences::Has(AwakeningMgr::HideKey(page.heroId)));
    btnOption->GetObject().SetActive(hero->info.awakening->awakenings.size() > 1);
    buttons->Reposition();
    return true;
}

void UIAwakeningAbility::SwitchLook()
{
    const std::string key = AwakeningMgr::HideKey(m_page.heroId);
    btnCheckBox->IsOn() ? Preferences::Delete(key) : Preferences::SetInt(key, 1);
    Preferences::Save();
    SendUp(RefreshHeroViewForAwaken_);
}

// ---- all pages

void UIHeroAwakening::Describe(Type<Self>& type)
{
    type.Parts<&Self::root, &Self::awakeningTrialSelect, &Self::iconFrame, &Self::resumeIcon, &Self::progressLabel,
               &Self::labelAbility, &Self::progressBar, &Self::resetCountDown>();
    type.Button<&Self::btnLeft>(&Self::Previous);
    type.Button<&Self::btnRight>(&Self::Next);
    type.Button<&Self::resumeBtn>(&Self::ResumeAwakeningBossFight, "AwakeningResume");
    type.Text<&Self::resumeBtn>("AWAKENING/RESUME");
    type.On(StartAwakening_, &Self::Start);
    type.On(UnlockAwakeningScroll_, &Self::Unlock);
    type.On(ChooseAwakening_, &Self::Choose);
    type.On(OnTrialAbilityChange_, &Self::Select);
}

void UIHeroAwakening::Created()
{
    root->movement = UIScrollView::Movement::Horizontal;
    root->snaps = true;
    root->gap = 0;
    root->SetRoom({716, 560});
    On(root->onCentered, &Self::PageCentered);
    On(AwakeningMgr::OnAwakeningUpdated, &Self::RefreshUI);
}

void UIHeroAwakening::Enabled()
{
    awakeningTrialSelect->Close();
    m_heroId.clear(); // something may have become ready
}

void UIHeroAwakening::Show(const std::string& heroId)
{
    if (std::exchange(m_heroId, heroId) != heroId) {
        m_page = 0;
        awakeningTrialSelect->Close();
        Later(0, &Self::TurnToReady); // when its pages have their places
    }
    RefreshUI();
}

void UIHeroAwakening::TurnToReady()
{
    const auto& pages = root->Records();
    const auto ready = std::ranges::find_if(pages, &IsReady);
    if (ready != pages.end()) TurnPage(static_cast<int>(ready - pages.begin()) - m_page);
}

void UIHeroAwakening::RefreshUI()
{
    if (!IsActive()) return;
    const AwakeningTrial* trial =
        AwakeningMgr::IsInAwakeningTrialProgress(m_heroId) ? AwakeningMgr::GetAwakeningTrial(m_heroId) : nullptr;
    if (Object* resume = GetObject().Child("awakeningResume")) resume->SetActive(trial != nullptr);
    root->GetObject().SetActive(!trial);
    if (trial)
        ShowTrial(*trial);
    else
        root.Show(AwakeningPagesOf(m_heroId), {.keepPlace = m_page > 0});
    ShowArrows();
}

void UIHeroAwakening::ShowTrial(const AwakeningTrial& trial)
{
    const ResAwakening* row = FindAwakening(&ResAwakening::awakeningId, trial.awakeningId);
    const HeroDef* def = HeroMgr::GetDef(m_heroId);
    const ResAwakeningInfo* type = row ? GetAwakeningInfo(row->awakeningType) : nullptr;
    if (!type || !def) return;
    UIUtility::SetImage(*resumeIcon, HeroMgr::GetPortrait(*def, 0));
    UIUtility::SetImage(*iconFrame, type->scrollFrame);
    progressLabel->SetText(Text("AWAKENING/" + row->awakeningType + "_IN_PROGRESS"));
    labelAbility->SetText(WillGain(m_heroId, row->awakeningType));
    progressBar->Set(AwakeningMgr::GetAwakeningProgress(trial));
    resetCountDown->Show(AwakeningMgr::EndOf(trial), "AWAKENING/TIME_LEFT", &UIHeroAwakening::TimeIsUp);
}

void UIHeroAwakening::TimeIsUp() { AwakeningMgr::RefreshAwakeningTrial(); }

// ---- from page to page

void UIHeroAwakening::ShowArrows()
{
    const int last = root->IsActive() ? static_cast<int>(root->Count()) - 1 : 0;
    m_page = std::clamp(m_page, 0, std::max(last, 0));
    btnLeft->GetObject().SetActive(last > 0 && m_page > 0);
    btnRight->GetObject().SetActive(m_page < last);
}

void UIHeroAwakening::TurnPage(int by)
{
    m_page += by;
    ShowArrows();
    root->ScrollTo(m_page, false);
}

void UIHeroAwakening::PageCentered(const int& page)
{
    m_page = page;
    ShowArrows();
}

// ---- deeds

Process UIHeroAwakening::Unlock(std::string type)
{
    const auto turn = m_request.Take();
    if (!turn) co_return;
    if (!co_await Covered(AwakeningMgr::AwakeningShardUnlockReq(m_heroId, type))) co_return;
    m_page = 0; // scrolls come first
    RefreshUI();
}

Process UIHeroAwakening::Start(std::string type)
{
    const ResAwakening* row = GetAwakeningRes(m_heroId, type);
    const auto turn = m_request.Take();
    if (turn && row && co_await AwakeningMgr::TriggerAwakening(row->awakeningId)) AwakeningMgr::OpenTrial(row->awakeningId);
}

Process UIHeroAwakening::ResumeAwakeningBossFight()
{
    const auto turn = m_request.Take();
    if (!turn || !co_await AwakeningMgr::RefreshAwakeningTrial()) co_return;
    if (const AwakeningTrial* trial = AwakeningMgr::GetAwakeningTrial(m_heroId)) AwakeningMgr::OpenTrial(trial->awakeningId);
}

void UIHeroAwakening::Choose()
{
    if (const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(m_heroId)) awakeningTrialSelect->Show(hero->info);
}

void UIHeroAwakening::Select(const std::string& type)
{
    AwakeningMgr::AwakeningSelectReq(m_heroId, type);
    awakeningTrialSelect->Close();
}

} // namespace kelmor
