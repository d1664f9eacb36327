#include "collection/spells/SpellWidgets.h"

#include "collection/abilities/AbilityData.h"
#include "collection/abilities/AbilityLocalizationParser.h"
#include "collection/items/ItemKinds.h"
#include "config/Friendly.h"
#include "core/Ask.h"
#include "engine/draw/Canvas.h"
#include "engine/ui/UIBackButton.h"
#include "engine/ui/UITouch.h"
#include "player/PlayerMgr.h"
#include "ui/RankColor.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

using State = UISpellInfo::State;

std::string SpellDescription(const ResSpellInfo& spell, int level)
{
    return AbilityLocalizationParser::LocalizeAbilityData(spell.desc, std::max(level, 1));
}

// ---- tool-tip

void UISpellTipsPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::icon, &Self::book, &Self::labelLevel, &Self::labelDesc>();
}

void UISpellTipsPanel::Show(const UISpellItemDetailInfo& spell)
{
    const ResSpellInfo* row = MgrResSpellInfo::GetSpellInfo(spell.id);
    if (!row) return;
    labelTitle->SetText(Text(row->name));
    labelLevel->SetText(Text("HERO/LEVEL", {std::to_string(spell.level)}));
    labelDesc->SetText(SpellDescription(*row, spell.level));
    UIUtility::SetImage(*icon, row->icon);
    const ItemDef* item = spell.isBook ? ItemMgr::GetInfo(spell.id) : nullptr;
    icon->GetObject().SetActive(!item);
    book->GetObject().SetActive(item);
    if (!item) return;
    Thing shown = ItemThing(*item, 0);
    shown.name = {};
    book->SetSize({136, 136});
    book->Show(shown);
}

// ---- a book

void UIInventorySpellBook::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

bool UIInventorySpellBook::Show(const UISpellBook& book)
{
    m_id = book.itemDef->id;
    const ResSpellInfo* spell = MgrResSpellInfo::GetSpellInfo(m_id);
    return UIThingCell::Show({.thing = proto::GameItem,
                              .id = m_id,
                              .count = book.quantity,
                              .name = spell ? Text(spell->name) : Text(book.itemDef->name),
                              .icon = book.itemDef->icon,
                              .frameIcon = spell ? spell->spellFrame : std::string(),
                              .colorRank = book.itemDef->colorRank});
}

void UIInventorySpellBook::SetChosen(bool isChosen) { SetAlpha(isChosen ? 1 : 0.75f); }

// ---- a spell in the stock

void UIInventorySpellInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelState, &Self::completeTime, &Self::cooldownProgressBar>();
}

bool UIInventorySpellInfo::Show(const UISpellInfo& spell)
{
    const ResSpellInfo* row = spell.Row();
    m_index = spell.index;
    m_rank = row ? MgrResSpellInfo::GetRank(*row) : 0;
    const bool isBrewing = spell.state == State::Brewing && !spell.IsDone();
    if (row) UIUtility::SetImage(*icon, row->icon);
    icon->GetObject().SetActive(row);
    icon->SetAlpha(spell.IsDone() ? 1 : isBrewing ? 0.7f : 0.4f);
    labelState->GetObject().SetActive(!isBrewing);
    labelState->SetText(Text(spell.IsDone() ? "SPELL/SPELL_STATUS_COMPLETE" : "SPELL/SPELL_STATUS_PENDING"));
    cooldownProgressBar->GetObject().SetActive(isBrewing);
    // If the time was over before, Done is called at once and requests the current state.
    completeTime.Get()->Show(spell.state == State::Brewing ? spell.ready : Deadline(), {}, &Self::Done);
    completeTime->GetObject().SetActive(spell.state == State::Brewing);
    if (isBrewing && row) completeTime->ShowBar(*cooldownProgressBar, row->brewTime, true);
    Changed();
    return true;
}

void UIInventorySpellInfo::ShowEmpty()
{
    m_index = -1;
    for (Component* part :
         std::initializer_list<Component*>{icon.Get(), labelState.Get(), cooldownProgressBar.Get(), completeTime.Get()})
        part->GetObject().SetActive(false);
    Changed();
}

void UIInventorySpellInfo::SetChosen(bool isChosen)
{
    m_isChosen = isChosen;
    Changed();
}

void UIInventorySpellInfo::Done()
{
    labelState->GetObject().SetActive(true);
    labelState->SetText(Text("SPELL/SPELL_STATUS_COMPLETE"));
    completeTime->GetObject().SetActive(false);
    cooldownProgressBar->GetObject().SetActive(false);
    icon->SetAlpha(1);
    SpellsProvider::Instance().Refresh();
}

void UIInventorySpellInfo::Tapped()
{
    if (m_index >= 0) SendUp(SelectSpellInfo_, m_index);
}

void UIInventorySpellInfo::Draw(Canvas& canvas, const Rect& area) const
{
    const Shape shape = Shape::Box(area.Grown(-4), theme::kRadius);
    if (m_index < 0) return canvas.Fill(shape, theme::kInset);
    const Color rank = RankColor(m_rank);
    canvas.Fill(shape, Paint::Down({theme::kPanelTop.Mixed(rank, 0.3f), theme::kInset}));
    canvas.Outline(Shape::Box(area.Grown(-6), theme::kRadius), m_isChosen ? theme::kGold : rank, m_isChosen ? 5 : 3);
}

// ---- the one for the next battle

void UISpellSelectItem::Created()
{
    UIButton::Created();
    if (!IsTouchable()) return; // only the picture on another button, which has a tool-tip itself
    ShowsTip(&Self::Explain, kLongPress)(*this, *this);
}

bool UISpellSelectItem::Show(const UISpellInfo& spell)
{
    m_spell = spell;
    Changed();
    return spell.Row();
}

Tip UISpellSelectItem::Explain() { return UISpellItemDetailInfo{m_spell.id, m_spell.level}; }

void UISpellSelectItem::Draw(Canvas& canvas, const Rect& area) const
{
    const ResSpellInfo* row = m_spell.Row();
    if (!row) return;
    const Color rank = RankColor(MgrResSpellInfo::GetRank(*row));
    canvas.Fill(Shape::Box(area.Grown(-4), 16), theme::kInset.Mixed(rank, 0.3f));
    canvas.Outline(Shape::Box(area.Grown(-6), 14), rank, 4);
    if (const TexturePtr texture = Atlas::Default()->Find(row->icon)) texture->Paint(canvas, area.Grown(-18));
}

void UISpellSelectButton::Describe(Type<Self>& type)
{
    type.Parts<&Self::list, &Self::grid, &Self::lockRoot, &Self::labelCaption>();
    type.Part<&Self::textureSelected>([](Self&, UISpellSelectItem& spell) {
        spell.SetTouchable(false);
        spell.SetClickable(false);
    });
    type.Button<&Self::spellSelectBtn>(&Self::HandleOnSpellSelectClick, "SpellSelect");
    type.Text<&Self::labelCaption>("SPELL/FOR_BATTLE");
    type.On(OnSpellItemSelect_, &Self::HandleOnSpellItemSelect);
}

void UISpellSelectButton::Created()
{
    On(SpellInventory::OnUpdateRsp, &Self::Refresh);
    On(UITouch::OnTouched(), &Self::Touched);
    On(list->GetObject().GetOrAdd<UIBackButton>().onBack, &Self::CloseList);
    grid->perLine = 1;
    ShowsTip(&Self::Explain, kLongPress)(*this, *spellSelectBtn);
}

void UISpellSelectButton::Enabled()
{
    Refresh();
    if (SpellsProvider::HasSpellBook() && !SpellsProvider::Stock().IsKnown()) SpellsProvider::Instance().Refresh();
}

void UISpellSelectButton::Admit(SpellInventory::MayUse mayUse)
{
    m_mayUse = std::move(mayUse);
    Refresh();
}

const UISpellInfo* UISpellSelectButton::Chosen() const { return SpellsProvider::Stock().PreUseSpell(m_mayUse); }

std::vector<UISpellInfo> UISpellSelectButton::Ready() const
{
    std::vector<UISpellInfo> ready;
    for (const UISpellInfo& spell : SpellsProvider::Stock().All())
        if (spell.IsReady() && (!m_mayUse || m_mayUse(spell.id))) ready.push_back(spell);
    return ready;
}

void UISpellSelectButton::Refresh()
{
    const UISpellInfo* chosen = Chosen();
    if (chosen) SpellsProvider::Stock().Keep(*chosen);
    const ResSpellInfo* row = chosen ? chosen->Row() : nullptr;
    lockRoot->GetObject().SetActive(!SpellsProvider::HasSpellBook());
    textureSelected->GetObject().SetActive(row);
    spellSelectBtn->SetText(row || !SpellsProvider::HasSpellBook() ? Text() : Text::Ready("+"));
    if (row) textureSelected->Show(*chosen);
    OpenList(false);
}

// A touch elsewhere closes the list.
void UISpellSelectButton::Touched(const UIFinger& finger)
{
    if (!finger.pressed || !finger.pressed->IsBelow(GetObject())) CloseList();
}

void UISpellSelectButton::HandleOnSpellSelectClick()
{
    if (!SpellsProvider::HasSpellBook()) return Toast("SPELL/LOCKED", MessageType::Warning);
    std::vector<UISpellInfo> ready = Ready();
    if (ready.empty()) return Toast("SPELL/NO_ENABLE_SPELL_MSG");
    const bool isOpen = !list->GetObject().IsActiveSelf();
    OpenList(isOpen);
    if (!isOpen) return;
    constexpr float kSpell = 112, kBottom = 68;
    constexpr std::size_t kMost = 3;
    const float height = static_cast<float>(std::min(ready.size(), kMost)) * (kSpell + grid->gap) - grid->gap;
    grid->SetRoom({kSpell + 12, height});
    list->GetObject().SetLocalPosition({0, kBottom + height / 2, 0});
    grid.Show(std::move(ready));
}

void UISpellSelectButton::HandleOnSpellItemSelect(const UISpellInfo& spell)
{
    SpellsProvider::Stock().SetPreUseSpell(spell);
    Refresh();
}

Tip UISpellSelectButton::Explain()
{
    const UISpellInfo* chosen = Chosen();
    return chosen ? Tip(UISpellItemDetailInfo{chosen->id, chosen->level}) : Tip();
}

} // namespace kelmor
