#include "alliance/Blessings.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

#include <algorithm>
#include <fmt/format.h>

namespace kelmor
{

static std::string OutOf(int count, int most) { return fmt::format("{}/{}", count, most); }
static float Share(const UIAllianceBlessingInfo& blessing)
{
    if (blessing.requireDonateCount < 1) return 0;
    return static_cast<float>(blessing.curDonateCount) / static_cast<float>(blessing.requireDonateCount);
}
static Text NameOf(const UIAllianceBlessingInfo& blessing)
{
    return {"ALLIANCE/BLESSING_LEVEL", {blessing.BlessingNameStr.Shown(), std::to_string(blessing.level)}};
}

// ---- one of all

void UIAllianceBlessingItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::title, &Self::count, &Self::upgradeProgress>();
}

bool UIAllianceBlessingItem::Show(const UIAllianceBlessingInfo& blessing)
{
    m_id = blessing.blessingId;
    SetName("Blessing_" + m_id);
    icon->SetName(blessing.blessingIcon);
    title->SetText(NameOf(blessing));
    count->SetText(OutOf(blessing.essencesCount, blessing.essencesMaxCount));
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
    Follow(blessings.OnBlessingItemUpdate, &Self::Updated);
}
void UIBlessingSelectedView::Updated(const std::string& id)
{
    if (id == m_id) Changed();
}
void UIBlessingSelectedView::Choose(const std::string& id)
{
    m_id = id;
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
    const auto found = std::ranges::find(all, m_id, &UIAllianceBlessingInfo::blessingId);
    if (found == all.end()) return;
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
    donate->least = 1;
    donate->most = std::max(blessing.requireDonateCount - blessing.curDonateCount, 1);
    btnContribute->SetClickable(!isHighest);

    m_opType = StateOf(blessing);
    using enum UIEssenceOpType;
    const Deadline wait = m_opType == inWork     ? blessing.blessingBuffKeepTime
                          : m_opType == activate ? Deadline()
                                                 : blessings.requestCD();
    essenceValue->SetText(OutOf(blessing.essencesCount, blessing.activateCost));
    keepTime->Show(wait.Remaining() > 0 ? wait : Deadline(),
                   m_opType == inWork ? "ALLIANCE/BLESSING_WORKS" : "ALLIANCE/BLESSING_ASK_AGAIN", &Self::Changed);
    btnRequest->SetText(Text(m_opType == request ? "ALLIANCE/BLESSING_ASK" : "ALLIANCE/BLESSING_BEGIN"));
    btnRequest->SetClickable(wait.Remaining() <= 0);
}

void UIBlessingSelectedView::Contribute()
{
    if (auto* blessings = static_cast<IAllianceBlessingInfoProvider*>(GetProvider()))
        blessings->DonateBlessing(m_id, donate->Value());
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
               &Self::blessingSelectView>();
    type.Text<&Self::labelTitle>("ALLIANCE/BLESSINGS");
    type.Text<&Self::updatingRoot>("ALLIANCE/UPDATING");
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
    Follow(blessings.OnBlessingDataReady, &Self::DataReady);
    Follow(blessings.OnBlessingItemUpdate, &Self::Updated);
    m_isReady = false;
    Select({});
    blessings.ReqBlessingData();
}

void UIAllianceBlessingView::DataReady()
{
    m_isReady = true;
    Changed();
}

void UIAllianceBlessingView::Fill(IAllianceBlessingInfoProvider& blessings)
{
    updatingRoot->GetObject().SetActive(!m_isReady);
    if (!m_isReady) return;
    const std::string& chosen = blessingSelectView->Chosen();
    contributeView->GetObject().SetActive(chosen.empty());
    blessingSelectView->GetObject().SetActive(!chosen.empty());
    blessingItems.Show(blessings.GetAllBlessingInfo(), {.keepPlace = true});
    blessingItems->Choose(chosen);
    contributeRoot.Show(blessings.GetBlessingContribute(m_list == "essence"), {.keepPlace = true});
}

// The same one again: back to who has given.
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
