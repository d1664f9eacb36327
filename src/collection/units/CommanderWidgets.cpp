#include "collection/units/CommanderWidgets.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroTables.h"
#include "player/PlayerMgr.h"
#include "ui/UIUtility.h"

namespace kelmor
{

std::optional<CmdProgressInfo> GetCmdProgress(const CommanderTable& offices, std::string_view heroId)
{
    const ResCommander* row = offices.GetResCmdByHeroId(heroId);
    if (!row) return {};
    const Player* player = PlayerMgr::GetLocalPlayer();
    return CmdProgressInfo{.itemName = row->itemId,
                           .itemCount = player ? player->ItemCount(row->itemId) : 0,
                           .ability = row->ability,
                           .abilityLevel = row->abilityLevel,
                           .icon = row->icon,
                           .unlockCount = row->unlockCount,
                           .unlockCondition = row->unlockLevel,
                           .buyShardCurrency = row->buyShardCurrency,
                           .buyShardPrice = row->buyShardPrice};
}

// ---- one office

void UIHeroCommanderInfo::Describe(Type<Self>& type)
{
    type.Part<&Self::itemIcon>(ShowsTip(&Self::ExplainAbility));
    type.Part<&Self::abilityIcon>(ShowsTip(&Self::ExplainAbility));
    type.Parts<&Self::abilityName, &Self::progressLabel, &Self::progressBar>();
    type.Button<&Self::btnAddItem>(&Self::AddItems);
    type.Button<&Self::btnUnlockCmd>(&Self::Unlock);
    type.Text<&Self::btnAddItem>("STORE/BUY");
    type.Text<&Self::btnUnlockCmd>("COMMANDER/UNLOCK");
}

void UIHeroCommanderInfo::ShowParts(bool isHeld)
{
    for (Component* part : std::initializer_list<Component*>{&*itemIcon, &*progressLabel, &*progressBar})
        part->GetObject().SetActive(!isHeld);
    for (Component* part : std::initializer_list<Component*>{&*abilityIcon, &*abilityName}) part->GetObject().SetActive(isHeld);
    btnUnlockCmd->GetObject().SetActive(!isHeld && m_info.Missing() == 0);
    btnAddItem->GetObject().SetActive(!isHeld && m_info.Missing() > 0);
}

void UIHeroCommanderInfo::SetInfo(const CmdProgressInfo& info, bool isSoloCmd)
{
    m_info = info;
    m_isSoloCmd = isSoloCmd;
    m_abilityName = info.ability;
    ShowParts(false);
    UIUtility::SetImage(*itemIcon, info.icon, "icon_ability_unknown");
    progressLabel->SetText(Text::Ready(fmt::format("{} / {}", info.itemCount, info.unlockCount)));
    progressBar->Set(info.unlockCount > 0 ? static_cast<float>(info.itemCount) / static_cast<float>(info.unlockCount) : 1);
}

void UIHeroCommanderInfo::SetInfo(const UIHeroAbilityInfo& info, bool isSoloCmd)
{
    m_info = {};
    m_isSoloCmd = isSoloCmd;
    m_abilityName = info.name;
    ShowParts(true);
    UIUtility::SetImage(*abilityIcon, info.icon, "icon_ability_unknown");
    abilityName->SetText(Text::Ready(UIUtility::GetLocal(isSoloCmd ? "PRIMALFORCE/TITLE" : "LEADERSHIP/TITLE") + " " +
                                     UIUtility::GetLocal(info.displayName)));
}

Tip UIHeroCommanderInfo::ExplainAbility()
{
    if (m_abilityName.empty()) return {};
    return UIResTipsInfo{Text::Ready(CreatAbilityInfo(m_abilityName, 1).stats1)};
}

void UIHeroCommanderInfo::AddItems()
{
    if (m_info.itemName.empty()) return;
    SendUp(HandleBtnAddItemOnClicked_, {.itemId = m_info.itemName,
                                        .price = {.thing = m_info.buyShardCurrency, .amount = m_info.buyShardPrice},
                                        .count = m_info.Missing()});
}

// ---- who may earn one

bool UICommanderHero::Show(const std::string& heroId)
{
    const HeroDef* def = HeroTables::GetDef(heroId);
    return UIThingCell::Show({.thing = proto::GameHero,
                              .id = heroId,
                              .name = def ? Text(def->DisplayName) : Text(),
                              .icon = def ? def->portrait : std::string(),
                              .itemType = UIItemType::Hero});
}

void UICommanderHeroRoot::Describe(Type<Self>& type) { type.Parts<&Self::texture, &Self::label, &Self::grid>(); }

bool UICommanderHeroRoot::Show(const UICommanderHeroes& info)
{
    label->SetText(Text(info.profession));
    const HeroDef* first = info.heroes.empty() ? nullptr : HeroTables::GetDef(info.heroes.front());
    if (first) UIUtility::SetImage(*texture, first->RoleIcon, "icon_ability_unknown");
    grid.Show(info.heroes);
    return true;
}

void DialogMiniEventHeroDisplay::Describe(Type<Self>& type)
{
    type.Parts<&Self::desc, &Self::desc1, &Self::grid>();
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void DialogMiniEventHeroDisplay::Fill(const UICommanderHeroList& list)
{
    desc->SetText("COMMANDER/CAN_UNLOCK_CMD_HEROES_LIST");
    desc1->SetText("COMMANDER/CAN_UNLOCK_CMD_HEROES_NOTE");
    grid->SetRoom({820, 640});
    grid.Show(list.professions);
}

} // namespace kelmor
