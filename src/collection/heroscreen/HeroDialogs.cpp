#include "collection/heroscreen/HeroDialogs.h"

#include "assets/Effects.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemKinds.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Commanders.h"
#include "core/Game.h"
#include "engine/Tween.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void ShowHeroPreview(std::string_view heroId, int star, std::span<const int> abilityLevels, bool showPower)
{
    if (auto info = GetHeroPreviewInfo(heroId, star, abilityLevels, showPower))
        Show(std::move(*info));
    else
        LogWarning("Nobody is the hero {}; there is nothing to preview", heroId);
}

void ShowTroopPreview(std::string_view troopType, int star)
{
    if (auto info = GetTroopPreviewInfo(troopType, star))
        Show(std::move(*info));
    else
        LogWarning("There are no soldiers {} to preview", troopType);
}

// ---- an ability

void UIHeroAbilityItem::Describe(Type<Self>& type)
{
    type.Part<&Self::icon>(ShowsTip(&Self::Explain));
    type.Parts<&Self::abilityName>();
}

bool UIHeroAbilityItem::Show(const UIHeroAbilityInfo& ability)
{
    m_info = ability;
    UIUtility::SetImage(*icon, ability.icon, "icon_ability_unknown");
    abilityName->SetText(Text(ability.displayName));
    return true;
}

// ---- preview

void GameDialogHeroPreview::Describe(Type<Self>& type)
{
    type.Parts<&Self::previewer, &Self::labelName, &Self::profession, &Self::description, &Self::labelHeroPower,
               &Self::troopAbilityName, &Self::troopAbility, &Self::troopLevelAbility, &Self::starRating, &Self::grid>();
    type.Part<&Self::iconRarity>(ShowsTip(&Self::ExplainRarity));
    type.Part<&Self::iconRace>(ShowsTip(&Self::ExplainRace));
    type.Part<&Self::roleIcon>(ShowsTip(&Self::ExplainRole));
    type.Part<&Self::iconSoloCmd>(ShowsTip(&Self::ExplainSoloCmd));
    type.Part<&Self::iconTeamCmd>(ShowsTip(&Self::ExplainTeamCmd));
    type.Button<&Self::buttonClose>(&Self::Close);
}

void GameDialogHeroPreview::Fill(const UIHeroPreviewInfo& info)
{
    float x = 1; // badges stand side by side without gaps
    for (const auto& [badge, image] :
         std::initializer_list<std::pair<UISprite*, const std::string&>>{{iconRarity.Get(), info.iconRarity},
                                                                         {iconRace.Get(), info.iconRace},
                                                                         {roleIcon.Get(), info.roleIcon},
                                                                         {iconSoloCmd.Get(), info.soloCmdIcon},
                                                                         {iconTeamCmd.Get(), info.teamCmdIcon}}) {
        badge->GetObject().SetActive(!image.empty());
        if (image.empty()) continue;
        UIUtility::SetImage(*badge, image);
        badge->GetObject().SetLocalPosition({x, badge->GetObject().LocalPosition().y, 0});
        x += 70;
    }
    labelName->SetText(Text(info.name));
    profession->SetText(Text(info.profession));
    description->SetText(info.description.empty() ? Text() : Text(info.description));
    starRating->SetStars(info.star);
    labelHeroPower->SetText(info.autoChessPower > 0 ? Text("HERO/POWER_IS", {UIUtility::NumFormat(info.autoChessPower)})
                                                    : Text());
    grid->GetObject().SetActive(!info.useTroop);
    grid.Show(info.abilities);
    troopAbilityName->SetText(info.troopAbilityName.empty() ? Text() : Text(info.troopAbilityName));
    troopAbility->SetText(info.troopAbility);
    troopLevelAbility->SetText(info.troopLevelAbility);
    previewer->SetTouchable(true);
    previewer->Show({.name = info.model, .greets = true});
}

static Tip TextTip(const std::string& key) { return key.empty() ? Tip() : Tip(UIResTipsInfo{Text(key)}); }

Tip GameDialogHeroPreview::ExplainRarity()
{
    if (Info().useTroop) return TextTip(GetTroopOverrideData(Info().id).LocTagRarityDesc);
    const HeroDef* def = HeroMgr::GetDef(Info().id);
    return def ? TextTip(def->LocTagRarityDesc) : Tip();
}

Tip GameDialogHeroPreview::ExplainRace()
{
    const HeroDef* def = HeroMgr::GetDef(Info().id);
    const std::string race = Info().useTroop ? GetTroopOverrideData(Info().id).Race : def ? def->Race : std::string();
    const auto people = HeroMgr::GetHeroRaceInfo(race);
    if (!people) return {};
    if (!Info().useTroop) return TextTip(people->LocalDesc);
    return people->TroopAbility.empty()
               ? Tip()
               : Tip(UIResTipsInfo{Text::Ready(GetAbilityStat1Local(people->TroopAbility, people->TroopAbilityLevel))});
}

Tip GameDialogHeroPreview::ExplainRole()
{
    const HeroDef* def = HeroMgr::GetDef(Info().id);
    const HeroProfessionInfo* craft =
        def && !HeroMgr::IsAutoChessHero(*def) ? HeroMgr::GetHeroProfessionInfo(def->ProfessionId) : nullptr;
    if (!craft || craft->Ability.empty()) return {};
    const int level = HeroMgr::GetProfessionAbilityLevel(def->defaultStarRating);
    return UIResTipsInfo{Text::Ready(GetAbilityStat1Local(craft->Ability, level))};
}

static Tip OfficeTip(const ResCommander* office)
{
    return office ? Tip(UIResTipsInfo{Text::Ready(GetAbilityStat1Local(office->ability, office->abilityLevel))}) : Tip();
}
Tip GameDialogHeroPreview::ExplainSoloCmd() { return OfficeTip(MgrResSoloCommander.GetResCmdByHeroId(Info().id)); }
Tip GameDialogHeroPreview::ExplainTeamCmd() { return OfficeTip(MgrResTeamCommander.GetResCmdByHeroId(Info().id)); }

// ---- a look

void UIPopHeroSkinTips::Describe(Type<Self>& type) { type.Parts<&Self::heroView, &Self::heroName>(); }

void UIPopHeroSkinTips::Show(const UIHeroSkinTipsInfo& skin)
{
    heroView->Show({.name = skin.model, .greets = true});
    heroName->SetText(skin.name);
}

// ---- stones have come

void GameDialogHeroRelicGains::Describe(Type<Self>& type)
{
    type.Parts<&Self::heroIcon, &Self::labelName, &Self::relicCurrent, &Self::starRating, &Self::relicProgressBar>();
    type.On(OnTapOutside_, &IGameDialog::Close);
}

void GameDialogHeroRelicGains::Fill(const UIHeroCouncilInfo& info)
{
    UIUtility::SetImage(*heroIcon, info.icon);
    labelName->SetText(Text(info.name));
    starRating->SetStars(info.starRating);
    relicCurrent->SetText(std::to_string(info.stoneCurrent) + " / " + std::to_string(info.stoneRequired));
    if (info.stoneRequired > 0)
        relicProgressBar->Set(std::min(static_cast<float>(info.stoneCurrent) / static_cast<float>(info.stoneRequired), 1.0f));
    GoAway();
}

bool ShowHeroRelicGains(const std::vector<proto::GameThingInfo>& rewards, const std::string& context)
{
    for (const proto::GameThingInfo& reward : rewards) {
        const ItemDef* item = reward.thing == proto::GameItem ? ItemMgr::GetInfo(reward.key) : nullptr;
        const auto hero = item ? PlayerCouncilSnapshot::GetLockHeroInfo(item->HeroId()) : std::nullopt;
        if (!hero) continue;
        Show(*hero, context);
        return true;
    }
    return false;
}

Process GameDialogHeroRelicGains::GoAway()
{
    co_await Seconds(S_CLOSE_DELAY_TIME + kFades);
    Close();
}

// ---- a scroll

void GameDialogUnlockScroll::Describe(Type<Self>& type)
{
    type.Parts<&Self::title_relic, &Self::scrollInfo, &Self::iconAwakening, &Self::viewer>();
    type.Button<&Self::buttonClose>(&Self::Close);
}

void GameDialogUnlockScroll::Fill(const UIUnlockScroll& info)
{
    title_relic->SetText(Text("AWAKENING/UNLOCK_SCROLL_TITLE"));
    const ResAwakeningInfo* type = GetAwakeningInfo(info.awakeningType);
    UIUtility::SetImage(*iconAwakening, type ? type->scrollIcon : std::string());
    const ItemDef* item = ItemMgr::GetInfo(info.scroll);
    scrollInfo->SetText(item ? Text(item->locShortDesc) : Text());
    const ResAwakening* row = FindAwakening(&ResAwakening::awakeningScroll, info.scroll);
    const HeroDef* hero = row ? HeroMgr::GetDef(row->heroId) : nullptr;
    viewer->Show({.name = hero ? HeroMgr::GetModel(*hero, 1, 0) : std::string(),
                  .as = LoadType::Summoned,
                  .awakeningType = info.awakeningType,
                  .greets = true});
    PlayEffect("fx_ui_hero_summon_stage", viewer->GetObject());
    PlayUISound("new_hero_summoned");
}

const Feature heroDialogs = [](Game& game) {
    Tips::Add<UIPopHeroSkinTips>("show_hero_tips");
    game.itemKinds.Add("Skin", {.tip = [](const Thing& thing, const ItemDef& item) {
                           const HeroSkinDef* skin = HeroMgr::GetSkinDef(item.id);
                           return skin ? Tip(UIHeroSkinTipsInfo{thing.name, skin->prefab}) : Tip(thing);
                       }});
    game.dialogs.Add<GameDialogHeroPreview>("HeroPreview", {.priority = 80, .prefab = "Game/dialog_hero_preview"}).sample = [] {
        ShowHeroPreview("HC012", 5, HeroMgr::maxAbilityLevel);
    };
    game.dialogs.Add<GameDialogHeroRelicGains>("HeroRelicGains", {.prefab = "Game/dialog_hero_relic_gains"}).sample = [] {
        UIHeroCouncilInfo sael{{.id = "HC012", .starRating = 1, .icon = "portrait_sael", .stoneCurrent = 7}, "HERO/SAEL"};
        sael.stoneRequired = 10;
        Show(sael);
    };
    game.dialogs.Add<GameDialogUnlockScroll>("UnlockScroll", {.prefab = "Game/dialog_unlock_scroll"}).sample = [] {
        Show(UIUnlockScroll{.scroll = "Scroll_HC001_FLAME", .awakeningType = "FLAME"});
    };
};

} // namespace kelmor
