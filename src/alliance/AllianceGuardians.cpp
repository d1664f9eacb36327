#include "alliance/AllianceGuardians.h"

#include "battle/team/HireableGuardians.h"
#include "collection/heroes/HeroMgr.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/ServerTime.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "player/PlayerMgr.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<int> kPerHire{"AllianceGuardianIncomePerHire", 0}, kPerHour{"AllianceGuardianIncomePerHour", 0};

const std::string& CoinIcon()
{
    static const std::string icon = Price{GameAllianceCurrency}.Icon();
    return icon;
}
} // namespace

// ---- the player's guardians

int AllianceGuardians::deployCurCount() const
{
    return static_cast<int>(std::ranges::count_if(Own(), [](const AllianceGuardianInfo& one) { return one.hero.Has(); }));
}

const AllianceGuardianInfo* AllianceGuardians::GetOwnGuardian(std::string_view heroId) const
{
    const std::string_view kind = HeroMgr::GetDefIdFromHeroId(heroId);
    for (const AllianceGuardianInfo& guardian : Own())
        if (guardian.hero.Has() && HeroMgr::GetDefIdFromHeroId(guardian.hero->id) == kind) return &guardian;
    return nullptr;
}

int AllianceGuardians::HireIncome(const AllianceGuardianInfo& guardian) { return guardian.totalEarned * kPerHire; }

int AllianceGuardians::SecondsOnGuard(const AllianceGuardianInfo& guardian)
{
    return guardian.time < 1 ? 0 : std::max(0, static_cast<int>((KUtility::NowMilliSec() - guardian.time) / 1000));
}

int AllianceGuardians::GuardIncome(const AllianceGuardianInfo& guardian) { return SecondsOnGuard(guardian) / 3600 * kPerHour; }

bool AllianceGuardians::IsLent(std::string_view heroId) const
{
    return GetOwnGuardian(heroId) ||
           std::ranges::any_of(m_lending, [heroId](const auto& slot) { return slot.second == heroId; });
}

Process AllianceGuardians::DispatchHero(std::string heroId, int index)
{
    if (!m_lending.try_emplace(index, heroId).second) co_return;
    OnGuardianDataReady();
    Send<MSG_UPDATE_REAL_TIME_REQ>(); // the guardian's time is measured by the server's clock
    co_await Send<MSG_ALLIANCE_GUARDIAN_DISPATCH_REQ>({.index = index, .heroId = heroId});
    m_lending.erase(index);
    OnGuardianDataReady();
}

Outcome<Answer> AllianceGuardians::RecallHero(const std::string& heroId)
{
    return m_deed.Join<MSG_ALLIANCE_GUARDIAN_RECALL_REQ>({.heroId = heroId});
}

void AllianceGuardians::UpdateGuardians(const MsgAllianceGuardiansRsp& answer)
{
    m_guardians = answer.guardians;
    OnGuardianDataReady();
}

void AllianceGuardians::DispatchGuaridan(const MsgAllianceGuardianDispatchRsp& answer)
{
    const auto place = static_cast<std::size_t>(answer.index);
    if (answer.index < 0 || place >= Own().size()) return;
    m_guardians.ownGuardians[place] = answer.guardian;
    OnGuardianDataReady();
}

void AllianceGuardians::RecallGuardian(const MsgAllianceGuardianRecallRsp& answer)
{
    auto* guardian = FindIn(m_guardians.ownGuardians, [&](const AllianceGuardianInfo& one) {
        return one.hero.Has() && one.hero->id == answer.heroId.Get();
    });
    if (!guardian) return;
    *guardian = {};
    OnGuardianDataReady();
}

// ---- a place

void UIAllianceGuardianListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::heroItem, &Self::heroName, &Self::guardingTime, &Self::earnedItem>();
    type.Button<&Self::btnRecall>(&Self::Recall);
    type.Text<&Self::btnRecall>("ALLIANCE/GUARDIAN_RECALL");
    type.Button<&Self::btnTarget>(&Self::Lend, "AllianceGuardianLend");
}

bool UIAllianceGuardianListItem::Show(const UIAllianceGuardianOwnItemInfo& info)
{
    m_info = info;
    auto card = info.guardian.hero.Has() ? LentHeroCardOf(info.guardian.hero) : std::nullopt;
    if (const HeroMgr::Entry own = card ? Me().Get<HeroMgr>().Find(card->id) : HeroMgr::Entry())
        card->power = own->info.power; // the server's leaves out runes and soldiers
    const HeroDef* def = card ? HeroMgr::GetDef(card->id) : nullptr;
    for (Component* part : std::initializer_list<Component*>{heroItem.Get(), heroName.Get(), guardingTime.Get(),
                                                             earnedItem.Get(), btnRecall.Get()})
        part->GetObject().SetActive(def != nullptr);
    btnTarget->GetObject().SetActive(!def);
    btnTarget->SetClickable(!info.isBeingLent);
    btnTarget->SetText(Text(info.isBeingLent ? "ALLIANCE/UPDATING" : "ALLIANCE/GUARDIAN_LEND"));
    if (!def) return true;
    heroItem->Show(*card);
    heroName->SetText(Text(def->DisplayName));
    Tick();
    return true;
}

void UIAllianceGuardianListItem::Tick()
{
    if (!m_info.guardian.hero.Has()) return;
    guardingTime->SetText(KUtility::GetFriendlyTimeString(AllianceGuardians::SecondsOnGuard(m_info.guardian)));
    earnedItem->Show(CoinIcon(),
                     AllianceGuardians::GuardIncome(m_info.guardian) + AllianceGuardians::HireIncome(m_info.guardian));
}

void UIAllianceGuardianListItem::Recall() { SendUp(HandleGuardianRecall_, std::string(m_info.guardian.hero->id)); }

void UIAllianceGuardianListItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
}

// ---- other members' guardians

bool UIAllianceGuardianListItemBase::Show(const AllianceGuardianInfo& guardian)
{
    const auto card = guardian.hero.Has() ? LentHeroCardOf(guardian.hero) : std::nullopt;
    if (!card) return false;
    m_owner = PlayerMgr::Instance().GetNameById(HeroMgr::GetUserIdFromHeroId(guardian.hero->id));
    return UIBattlePlayerHeroItem::Show(*card);
}

void UIAllianceGuardianListItemBase::Draw(Canvas& canvas, const Rect& area) const
{
    constexpr float kName = 40;
    UIBattlePlayerHeroItem::Draw(canvas, {area.x, area.y, area.width, area.height - kName});
    const TextBlock owner(m_owner, {.size = theme::kSmallSize, .color = theme::kMuted, .align = Align::Center},
                          {{area.width, kName}, Overflow::Shrink, 1, true});
    owner.Draw(canvas, {area.x, area.Bottom() - kName + 2});
}

// ---- all of them

void UIAllianceGuardianView::Describe(Type<Self>& type)
{
    type.Parts<&Self::deployedValue, &Self::mineRoot, &Self::labelAll, &Self::allRoot, &Self::labelEmpty,
               &Self::guardiansUpdating>();
    type.Text<&Self::labelAll>("ALLIANCE/GUARDIANS_OF_OTHERS");
    type.Text<&Self::guardiansUpdating>("ALLIANCE/UPDATING");
    type.Button<&Self::btnRule>(&Self::ExplainRules);
    type.On(HandleOwnGuardianItemClick_, &Self::Lend);
    type.On(HandleGuardianRecall_, &Self::Recall);
}

void UIAllianceGuardianView::Created()
{
    mineRoot->SetRoom({964, 336});
    allRoot->SetRoom({964, 340});
}

void UIAllianceGuardianView::Attach(AllianceGuardians& guardians)
{
    Follow(guardians.OnGuardianDataReady, &Self::Changed);
    Follow(PlayerMgr::onNameCacheUpdated, &Self::Changed);
    Await(guardians.ReqGuardianData());
}

void UIAllianceGuardianView::Mask(bool isWaiting) { guardiansUpdating->GetObject().SetActive(isWaiting); }

void UIAllianceGuardianView::Fill(AllianceGuardians& guardians)
{
    deployedValue->SetText(Text("ALLIANCE/GUARDIANS_LENT",
                                {std::to_string(guardians.deployCurCount()), std::to_string(guardians.deployMaxCount())}));
    std::vector<UIAllianceGuardianOwnItemInfo> own;
    for (const AllianceGuardianInfo& guardian : guardians.Own()) {
        const int index = static_cast<int>(own.size());
        own.push_back({index, guardian, guardians.IsBeingLent(index)});
    }
    mineRoot.Show(std::move(own));
    allRoot.Show(guardians.Others(), {.keepPlace = true});
    labelEmpty->SetText(
        guardians.Others().empty() && !guardiansUpdating->GetObject().IsActiveSelf() ? Text("ALLIANCE/NO_GUARDIANS") : Text());
}

void UIAllianceGuardianView::ExplainRules()
{
    ShowRule({.title = "ALLIANCE/ALLIANCE_GUARDIAN_TITLE",
              .content = {"ALLIANCE_GUARDIAN_DESC", {std::to_string(kPerHour), std::to_string(kPerHire)}}});
}

Process UIAllianceGuardianView::Lend(const int& place)
{
    const int index = place;
    UIAllianceGuardianChoice choice;
    for (const HeroMgr::Entry& hero : Me().Get<HeroMgr>().ReadyHeroes()) {
        const bool isLent = AllianceGuardians::Instance().IsLent(hero->info.id);
        auto card =
            CreateUIBattlePvePlayerHeroInfo(isLent ? HeroItemStatus::Invalid : HeroItemStatus::Common, hero->info, true);
        if (card) choice.heroes.push_back(std::move(*card));
    }
    std::ranges::sort(choice.heroes, {}, [](const UIBattlePlayerHeroInfo& card) { return std::tuple(-card.power, card.id); });
    const std::string heroId = co_await kelmor::Show(std::move(choice));
    if (!heroId.empty()) AllianceGuardians::Instance().DispatchHero(heroId, index);
}

Process UIAllianceGuardianView::Recall(const std::string& hero)
{
    const std::string heroId = hero; // NOLINT(performance-unnecessary-copy-initialization): outlives the argument
    const AllianceGuardianInfo* guardian = AllianceGuardians::Instance().GetOwnGuardian(heroId);
    if (!guardian) co_return;
    if (co_await kelmor::Show(UIAllianceGuardianIncomeInfo{heroId, AllianceGuardians::HireIncome(*guardian),
                                                           AllianceGuardians::GuardIncome(*guardian)}))
        AllianceGuardians::Instance().RecallHero(heroId);
}

void GameDialogGuardianChoice::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::selectRoot>();
    type.Text<&Self::labelTitle>("ALLIANCE/GUARDIAN_CHOOSE");
    type.Button<&Self::btnCloseSelect>(&Self::Leave);
    type.On(OnHeroReserveClicked_, &Self::Choose);
}

void GameDialogGuardianChoice::Choose(const std::string& heroId) { Reply(heroId); }

void GameDialogGuardianRecall::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::hireHeroValue, &Self::defenseValue>();
    type.Text<&Self::labelTitle>("ALLIANCE/GUARDIAN_RECALL_TITLE");
    type.Caption<&Self::hireHeroValue>("ALLIANCE/GUARDIAN_BY_HIRE");
    type.Caption<&Self::defenseValue>("ALLIANCE/GUARDIAN_BY_TIME");
    type.Button<&Self::btnRecallClose>(&Self::Leave);
    type.Button<&Self::btnRecallConfirm>(&Self::Confirm);
    type.Text<&Self::btnRecallConfirm>("ALLIANCE/GUARDIAN_RECALL");
}

void GameDialogGuardianRecall::Fill(const UIAllianceGuardianIncomeInfo& info)
{
    hireHeroValue->Show(CoinIcon(), info.hireValue);
    defenseValue->Show(CoinIcon(), info.defenseValue);
}

} // namespace kelmor
