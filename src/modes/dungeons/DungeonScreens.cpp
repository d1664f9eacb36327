/*
 * Shows the list of dungeons and the set-up screen of a single one. Both ask the server through
 * DungeonMgr when they are attached, follow onDungeonListUpdate, and fill themselves from what
 * DungeonMgr holds at that moment. A click on a row travels up as OnPlayRoL_ to the list screen,
 * which opens the set-up screen with a DungeonSetupSnapshot for that id. While an answer is
 * awaited, both hide what depends on a record they don't have yet.
 */
#include "modes/dungeons/DungeonScreens.h"

#include "config/Configurations.h"
#include "config/Timers.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "modes/city/ManorMgr.h"
#include "platform/Sound.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

namespace kelmor
{

static const Setting<std::string> kMusic{"MusicROL", ""};

// ---- the list

void DungeonListSnapshot::TurnBack()
{
    SwitchOut();
    // The list may have started its own music in Attach, so the city's has to be started again.
    ManorMgr::PlayCityMusic();
}
void DungeonListSnapshot::Rule() { GameUI::OpenDialog("PvpRankingRol"); }
void DungeonListSnapshot::Play(const std::string& id, const std::string& way)
{
    SwitchIn(ContextNodeType::RolSetup, {key::Snapshot = Passby(std::make_shared<DungeonSetupSnapshot>(id)), key::BI = way});
}

void UIRolListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::ui3DIcon, &Self::rolName, &Self::tierValue, &Self::triesValue, &Self::labelWins, &Self::labelbonue,
               &Self::lockInfo>();
    type.Button<&Self::btnPlay>(&Self::HandlePlayRol);
    type.Text<&Self::labelbonue>("ROL/TIP_BONUS_TITLE");
    type.Text<&Self::lockInfo>("ROL/LOCKED");
}

bool UIRolListItem::Show(const UIRolListItemInfo& dungeon)
{
    m_rolId = dungeon.rolId;
    rolName->SetText(Text(dungeon.name));
    tierValue->SetText(Text("ROL/TIER", {std::to_string(dungeon.tier)}));
    triesValue->SetText(Text("ROL/TRIES", {std::to_string(dungeon.triesValue), std::to_string(dungeon.triesCapacity)}));
    labelWins->SetText(Text("ROL/WINS", {dungeon.runes}));
    // Tier, tries and runes of a locked row are only defaults, so they give way to the lock label.
    for (const UILabel* open : {tierValue.Get(), triesValue.Get(), labelWins.Get()})
        open->GetObject().SetActive(!dungeon.locked);
    lockInfo->GetObject().SetActive(dungeon.locked);
    labelbonue->GetObject().SetActive(dungeon.isBonus);
    btnPlay->SetText(Text(dungeon.isFree ? "BUILDING/FORTUNETELLER_COST_FREE" : "ROL/GO"));
    // Locked is tested first, then free, so the main role goes only to an open dungeon whose next
    // try costs nothing.
    btnPlay->SetRole(dungeon.locked ? ButtonRole::Quiet : dungeon.isFree ? ButtonRole::Main : ButtonRole::Usual);
    btnPlay->SetName("Rol_" + dungeon.rolId);
    ui3DIcon->Show({.name = dungeon.icon, .as = dungeon.locked ? LoadType::Statue : LoadType::Viewer});
    return true;
}
void UIRolListItem::HandlePlayRol()
{
    // The id is empty until Show has run for the first time.
    if (!m_rolId.empty()) SendUp(OnPlayRoL_, m_rolId);
}

void GameScreenRolCityEntrances::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemRoot>();
    type.Button<&Self::btnBack>(&Self::TurnBack, "RolListBack");
    type.Button<&Self::btnRule>(&Self::Rule);
    type.Text<&Self::btnRule>("ROL/RANKING");
    type.On(OnPlayRoL_, &Self::OnPlayRoL);
}

void GameScreenRolCityEntrances::Created()
{
    btnBack->TakeBackKey();
    itemRoot->SetRoom({1400, 790});
    itemRoot->perLine = 4;
    itemRoot->centered = true;
}

void GameScreenRolCityEntrances::Attach(DungeonListSnapshot&)
{
    if (!kMusic.Get().empty()) PlayMusic(kMusic.Get());
    Follow(DungeonMgr::onDungeonListUpdate, &Self::Changed);
    // A new local day resets the tries and can change which dungeons are free, so the records are
    // requested again.
    Follow(DailyTimerMgr::Instance().onLocalDayChanged, &Self::Ask);
    Ask();
}
void GameScreenRolCityEntrances::Ask()
{
    // With nothing unlocked, the query would go out with an empty list of ids.
    if (DungeonMgr::GetUnlockCount() > 0) Await(DungeonMgr::SendDungeonQueryReq());
}
void GameScreenRolCityEntrances::Fill(DungeonListSnapshot&) { itemRoot.Show(DungeonMgr::GetRolList(), {.keepPlace = true}); }
void GameScreenRolCityEntrances::Mask(bool isWaiting)
{
    // True if at least one row is not locked, which means a record has arrived. Rows already known
    // therefore stay visible during a refresh. They are hidden only while the first answer is
    // awaited, and appear as locked if the wait ends without records.
    const bool isKnown = Contains(DungeonMgr::GetRolList(), false, &UIRolListItemInfo::locked);
    itemRoot->GetObject().SetActive(isKnown || !isWaiting);
}

// ---- one of them

void UIRolReward::Describe(Type<Self>& type) { type.Parts<&Self::icon, &Self::labelName, &Self::labelAmount>(); }

bool UIRolReward::Show(const RolReward& reward)
{
    Thing thing = reward.thing;
    // Moves the name to the label and leaves it empty in the copy, so that the icon cell gets no
    // name to show a second time.
    labelName->SetText(std::exchange(thing.name, {}));
    thing.count = 0; // shown by the label instead
    icon->Show(thing);
    labelAmount->SetText(Text::Ready(reward.isSpecial ? "[F4C869]" + reward.amount : reward.amount));
    return true;
}

void UIPopLootRolTips::Describe(Type<Self>& type) { type.Parts<&Self::rewards>(); }

void UIPopLootRolTips::Show(const DungeonSetupSnapshot::Chest& chest)
{
    // Makes two or three rows: the sure item, the loot item if there is one, and runes. The sure
    // item's count already includes the free day's factor from GetChests, so only the bonus title
    // is added to its amount and nothing is multiplied again.
    std::vector<RolReward> shown{{chest.normalItem, UIUtility::NumFormat(chest.normalItem.count), chest.isFreeDayBonus}};
    if (chest.isFreeDayBonus) shown.back().amount += "  " + Text("ROL/TIP_BONUS_TITLE").Shown();
    if (chest.lootItem) shown.push_back({*chest.lootItem, UIUtility::NumFormat(chest.lootItem->count)});
    const bool hasRunes = !chest.runeDesc.empty();
    // The rune row is present even without runes and then says that there are none. It is
    // highlighted only in the last chest, and only if that has runes.
    shown.push_back({{.name = "GAMETHING/RUNE", .icon = "icon_rune", .itemType = UIItemType::Rune},
                     hasRunes ? chest.runeDesc : Text("ROL/TIP_NOT_EXIST_TAG").Shown(),
                     hasRunes && chest.isLast});
    rewards->perLine = 1;
    rewards.Show(shown);
}

void UIRolChest::Created()
{
    SetSize({112, 104});
    ShowsTip (&Self::Explain)(*this, *this);
}

bool UIRolChest::Show(const DungeonSetupSnapshot::Chest& chest)
{
    // Keeps a copy because the tip is built later, when the list that Fill passed in is gone.
    m_chest = chest;
    SetName(chest.icon);
    return true;
}

Tip UIRolChest::Explain() { return m_chest; }

void GameScreenRolSetup::Describe(Type<Self>& type) { type.Parts<&Self::chestIcons>(); }

void GameScreenRolSetup::Created()
{
    GameScreenCombatSetupBase::Created();
    chestIcons->SetRoom({560, 112});
    chestIcons->centered = true;
}

void GameScreenRolSetup::Attach(IBattleBaseSetupInfoProvider& place)
{
    GameScreenCombatSetupBase::Attach(place);
    Follow(DungeonMgr::onDungeonListUpdate, &Self::Changed);
    Lessons::Add(TutorialEventCondition::In_RolSetup); // also when the player returns from the team screen
    // Requests this dungeon again even if a record exists, since its tier and tries may have
    // changed since the list was loaded.
    Ask();
}

void GameScreenRolSetup::Ask()
{
    // The base screen works with any provider, but only a DungeonSetupSnapshot has an id to ask
    // for; with another one nothing is sent.
    if (const auto* dungeon = dynamic_cast<const DungeonSetupSnapshot*>(&*GetProvider()))
        Await(DungeonMgr::SendDungeonQueryReq({dungeon->Id()}));
}

void GameScreenRolSetup::Fill(IBattleBaseSetupInfoProvider& place)
{
    // The base class goes first, because the lines below replace or hide some of what it has set,
    // such as the name and the price.
    GameScreenCombatSetupBase::Fill(place);
    const auto* dungeon = dynamic_cast<const DungeonSetupSnapshot*>(&place);
    if (!dungeon) return;
    const proto::Dungeon* record = DungeonMgr::Item(dungeon->Id());
    const auto info = place.GetCampaignInfo();
    // Adds the tier to the name: a dungeon shown as "Goblins" at tier 3 becomes "Goblins 3".
    // Without a record the name stays as the base class set it.
    if (record && info) labelCampainName->SetText(Text::Plain(info->campaignName.Shown() + " " + std::to_string(record->tier)));
    chestIcons.Show(dungeon->GetChests());
    // Also true when the wait is over without a record; the screen then shows what it has instead
    // of staying hidden.
    const bool isKnown = record || !m_isWaiting; // enemies and price depend on the player's progress
    for (const Component* part : std::initializer_list<const Component*>{previewTexture.Get(), chestIcons.Get()})
        part->GetObject().SetActive(isKnown);
    // Before the record arrives the price would be kNoCost, so entering could only fail on the
    // cost.
    btnEnterBattle->SetClickable(isKnown);
    if (!isKnown) labelFoodCost->GetObject().SetActive(false);
    // Counts down to the player's local midnight and then asks for the record again.
    labelResetTime->Show(Deadline::After(UserDays().Left()), "ROL/RESET", &Self::Ask); // until tries are counted from 0 again
}

} // namespace kelmor
