#include "alliance/Blessings.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "player/PlayerMgr.h"
#include "player/Price.h"
#include "ui/GameUI.h"
#include "ui/Seen.h"
#include "ui/Waiting.h"

#include <algorithm>
#include <fmt/format.h>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<int> kMostEssences{"AllianceBlessingMaxEssences", 0};
SheetTable<ResAllianceBlessing> s_rows{"AllianceBlessing", &DescribeBlessing};
} // namespace

// ---- what is known of them, and what the player does for them

bool AllianceBlessings::HasAny() { return !s_rows.Rows().empty(); }

std::vector<UIAllianceBlessingInfo> AllianceBlessings::GetAllBlessingInfo() const
{
    std::vector<UIAllianceBlessingInfo> all;
    for (const AllianceBuff& buff : m_buffs) {
        const std::string id(buff.id);
        const ResAllianceBlessing *row = s_rows.Find(id, int(buff.lv)), *next = s_rows.Find(id, buff.lv + 1);
        const auto* gathered = FindIn(m_gathered.blessings, id, &AllianceBlessing::id);
        if (!row || !gathered) continue;
        all.push_back({.blessingId = id,
                       .level = row->level,
                       .blessingIcon = ThingOf(row->thing, 1).icon,
                       .BlessingNameStr = "BLESSING/" + id,
                       .NextLevelEffectStr = next ? Text("ALLIANCE/BLESSING_NEXT", {std::to_string(next->percent)}) : Text(),
                       .BlessDescStr = Text("BLESSING/" + id + "_DESC", {std::to_string(row->percent)}),
                       .curDonateCount = buff.exp,
                       .requireDonateCount = row->needed,
                       .activateCost = row->cost,
                       .essencesCount = gathered->essences,
                       .essencesMaxCount = kMostEssences,
                       .blessingBuffKeepTime = Deadline::At(gathered->endTime / 1000)});
    }
    return all;
}

Deadline AllianceBlessings::requestCD() const { return Deadline::At(m_gathered.askAgainTime / 1000); }

std::vector<UIRaidDonor> AllianceBlessings::GetBlessingContribute(bool essence) const
{
    std::vector<UIRaidDonor> donors;
    for (const AllianceRaidsContribution& gift : essence ? m_gathered.essences : m_gathered.gold)
        donors.push_back({.userId = std::string(gift.userId),
                          .place = static_cast<int>(donors.size()) + 1,
                          .contribution = gift.contribution});
    return donors;
}

Outcome<Answer> AllianceBlessings::ReqBlessingData() { return m_asking.Join<MSG_ALLIANCE_BUFF_NTY_REQ>(); }

Process AllianceBlessings::Open()
{
    if (m_gathered.blessings.empty()) {
        if (!co_await Covered(ReqBlessingData()) || !IsSeen("Alliance")) co_return;
        if (m_gathered.blessings.empty()) co_return Toast("ALLIANCE/BLESSINGS_COMEIN_NOTICE", MessageType::Success);
    }
    GameUI::OpenDialog("AllianceBlessings", *this);
}

Process AllianceBlessings::DonateBlessing(std::string id, int gold)
{
    const auto* buff = FindIn(m_buffs, id, &AllianceBuff::id);
    const ResAllianceBlessing* row = buff ? s_rows.Find(id, int(buff->lv)) : nullptr;
    if (!row) co_return;
    int& onTheWay = m_onTheWay[id];
    gold = std::min(gold, row->needed - buff->exp - onTheWay);
    int all = gold;
    for (const auto& [blessing, other] : m_onTheWay) all += other;
    if (gold < 1 || !Afford({GameGoldCurrency, all})) co_return;
    onTheWay += gold;
    co_await Send<MSG_ALLIANCE_DONATE_REQ>({.id = id, .num = gold});
    onTheWay -= gold;
}
void AllianceBlessings::ActivateBlessing(const std::string& id) { m_deed.Join<MSG_ALLIANCE_GET_BUFF_REQ>({.id = id}); }
void AllianceBlessings::RequestEssence(const std::string& id)
{
    RequestServer(MSG_ALLIANCE_BUFF_NTY_REQ,
                  MessageBody(MessageBody::allianceBlessingsReq, MsgAllianceBlessingsReq{.askFor = id}));
}

void AllianceBlessings::HandleDonate(const MsgAllianceDonateRsp& answer)
{
    auto* known = FindIn(m_buffs, answer.updateBuff->id.Get(), &AllianceBuff::id);
    (known ? *known : m_buffs.emplace_back()) = answer.updateBuff;
    OnBlessingDataReady();
}
void AllianceBlessings::HandleBuffs(const MessageBody& news)
{
    if (const MsgAllianceBuffNty* levels = news.Find(MessageBody::allianceBuffNty)) m_buffs = levels->updateBuff;
    // Not every server has these.
    if (const MsgAllianceBlessingsRsp* gathered = news.Find(MessageBody::allianceBlessingsRsp)) m_gathered = *gathered;
    OnBlessingDataReady();
}

// ---- as it is shown

static std::string OutOf(int count, int most) { return fmt::format("{}/{}", count, most); }
static float Share(const UIAllianceBlessingInfo& blessing)
{
    if (blessing.requireDonateCount < 1) return 1; // the last level
    return static_cast<float>(blessing.curDonateCount) / static_cast<float>(blessing.requireDonateCount);
}
static Text NameOf(const UIAllianceBlessingInfo& blessing)
{
    return {"ALLIANCE/BLESSING_LEVEL", {blessing.BlessingNameStr.Shown(), std::to_string(blessing.level)}};
}

// ---- one of all

void UIAllianceBlessingItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::title, &Self::count, &Self::caption, &Self::upgradeProgress>();
}

bool UIAllianceBlessingItem::Show(const UIAllianceBlessingInfo& blessing)
{
    m_id = blessing.blessingId;
    SetName("Blessing_" + m_id);
    icon->SetName(blessing.blessingIcon);
    title->SetText(NameOf(blessing));
    count->SetText(blessing.requireDonateCount > 0 ? OutOf(blessing.curDonateCount, blessing.requireDonateCount) : "");
    caption->GetObject().SetActive(blessing.requireDonateCount > 0);
    upgradeProgress->Set(Share(blessing));
    return true;
}

void UIAllianceBlessingItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isChosen) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

void UIAllianceBlessingItem::SetChosen(bool isChosen)
{
    if (std::exchange(m_isChosen, isChosen) != isChosen) Changed();
}

// ---- the chosen one

void UIBlessingSelectedView::Describe(Type<Self>& type)
{
    type.Parts<&Self::blessingIcon, &Self::blessingName, &Self::buffDesc, &Self::nextLevelBuff, &Self::upgradeProgress,
               &Self::upgradeValue, &Self::maxLevelNotice, &Self::essenceValue, &Self::keepTime, &Self::donate>();
    type.Text<&Self::maxLevelNotice>("ALLIANCE/BLESSING_HIGHEST");
    type.Button<&Self::btnContribute>(&Self::Contribute);
    type.Text<&Self::btnContribute>("ALLIANCE/BLESSING_GIVE");
    type.Button<&Self::btnRequest>(&Self::Act);
}

void UIBlessingSelectedView::Attach(IAllianceBlessingInfoProvider& blessings)
{
    Follow(blessings.OnBlessingDataReady, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed); // gold
}
void UIBlessingSelectedView::Choose(const std::string& id)
{
    if (std::exchange(m_id, id) != id) donate->Set(0); // each blessing begins with the smallest gift
    Changed();
}

UIBlessingSelectedView::UIEssenceOpType UIBlessingSelectedView::StateOf(const UIAllianceBlessingInfo& blessing)
{
    if (blessing.blessingBuffKeepTime.Remaining() > 0) return UIEssenceOpType::inWork;
    return blessing.essencesCount >= blessing.activateCost ? UIEssenceOpType::activate : UIEssenceOpType::request;
}

void UIBlessingSelectedView::Fill(IAllianceBlessingInfoProvider& blessings)
{
    const auto all = blessings.GetAllBlessingInfo();
    const auto* found = FindIn(all, m_id, &UIAllianceBlessingInfo::blessingId);
    if (!found) return;
    const UIAllianceBlessingInfo& blessing = *found;
    blessingIcon->SetName(blessing.blessingIcon);
    blessingName->SetText(NameOf(blessing));
    buffDesc->SetText(blessing.BlessDescStr);
    const bool isHighest = blessing.requireDonateCount < 1;
    nextLevelBuff->SetText(isHighest ? Text() : blessing.NextLevelEffectStr);
    maxLevelNotice->GetObject().SetActive(isHighest);
    upgradeProgress->Set(Share(blessing));
    upgradeValue->SetText(isHighest ? std::string() : OutOf(blessing.curDonateCount, blessing.requireDonateCount));
    donate->GetObject().SetActive(!isHighest);
    constexpr int kStep = 100; // gold
    donate->step = kStep;
    const int held = std::max(Price{GameGoldCurrency, 0}.Held() / kStep * kStep, kStep);
    donate->most = std::clamp(blessing.requireDonateCount - blessing.curDonateCount, 1, held);
    donate->least = std::min(kStep, donate->most);
    const int wanted = donate->Value();
    donate->Set(wanted < donate->least || wanted > donate->most ? donate->least : wanted); // also updates the arrows
    btnContribute->SetClickable(!isHighest);

    m_opType = StateOf(blessing);
    using enum UIEssenceOpType;
    const Deadline wait = m_opType == inWork     ? blessing.blessingBuffKeepTime
                          : m_opType == activate ? Deadline()
                                                 : blessings.requestCD();
    essenceValue->SetText(
        Text::Ready(Text("ALLIANCE/BLESSING_ESSENCE").Shown() + " " + OutOf(blessing.essencesCount, blessing.activateCost)));
    keepTime->Show(wait.Remaining() > 0 ? wait : Deadline(),
                   m_opType == inWork ? "ALLIANCE/BLESSING_WORKS" : "ALLIANCE/BLESSING_ASK_AGAIN", &Self::Changed);
    btnRequest->SetText(Text(m_opType == request ? "ALLIANCE/BLESSING_ASK" : "ALLIANCE/BLESSING_BEGIN"));
    btnRequest->SetClickable(wait.Remaining() <= 0);
}

void UIBlessingSelectedView::Contribute()
{
    if (AllianceBlessings* blessings = GetProvider()) blessings->DonateBlessing(m_id, donate->Value());
}
void UIBlessingSelectedView::Act()
{
    IAllianceBlessingInfoProvider* blessings = GetProvider();
    if (!blessings || m_opType == UIEssenceOpType::inWork) return;
    m_opType == UIEssenceOpType::activate ? blessings->ActivateBlessing(m_id) : blessings->RequestEssence(m_id);
}

// ---- all of them

void UIAllianceBlessingView::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::updatingRoot, &Self::blessingItems, &Self::contributeView, &Self::contributeRoot,
               &Self::labelEmpty, &Self::blessingSelectView>();
    type.Text<&Self::labelTitle>("ALLIANCE/BLESSINGS");
    type.Text<&Self::updatingRoot>("ALLIANCE/UPDATING");
    type.Text<&Self::labelEmpty>("ALLIANCE/BLESSING_NOBODY");
    type.Part<&Self::btnEssence>(IsTab("essence"));
    type.Text<&Self::btnEssence>("ALLIANCE/BLESSING_ESSENCE");
    type.Part<&Self::btnGold>(IsTab("gold"));
    type.Text<&Self::btnGold>("GAMETHING/GOLD");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnBlessingItemSelect_, &Self::Select);
}

void UIAllianceBlessingView::Created()
{
    blessingItems->SetRoom({480, 640});
    blessingItems->perLine = 1;
    contributeRoot->SetRoom({500, 540});
    contributeRoot->perLine = 1;
}

void UIAllianceBlessingView::OnOpen(const Passby& blessings)
{
    blessingSelectView->SetProvider(blessings);
    ProviderDialog::OnOpen(blessings);
}

void UIAllianceBlessingView::Attach(IAllianceBlessingInfoProvider& blessings)
{
    Follow(blessings.OnBlessingDataReady, &Self::Changed);
    Follow(PlayerMgr::onNameCacheUpdated, &Self::NamesCame);
    Select({});
    Await(blessings.ReqBlessingData());
    KeepAsking(&Self::Ask);
}

void UIAllianceBlessingView::Ask()
{
    if (IAllianceBlessingInfoProvider* blessings = GetProvider()) blessings->ReqBlessingData();
}

void UIAllianceBlessingView::Fill(IAllianceBlessingInfoProvider& blessings)
{
    const std::string& chosen = blessingSelectView->Chosen();
    contributeView->GetObject().SetActive(chosen.empty());
    blessingSelectView->GetObject().SetActive(!chosen.empty());
    blessingItems.Show(blessings.GetAllBlessingInfo(), {.keepPlace = true});
    blessingItems->Choose(chosen);
    const auto donors = blessings.GetBlessingContribute(m_list == "essence");
    contributeRoot.Show(donors, {.keepPlace = true});
    labelEmpty->GetObject().SetActive(donors.empty() && !updatingRoot->GetObject().IsActiveSelf());
}

// Tapping the selected blessing again shows the list of donors.
void UIAllianceBlessingView::Select(const std::string& id)
{
    blessingSelectView->Choose(id == blessingSelectView->Chosen() ? std::string() : id);
    Changed();
}

void UIAllianceBlessingView::ShowTab(const std::string& filter)
{
    m_list = filter;
    Changed();
}

} // namespace kelmor
