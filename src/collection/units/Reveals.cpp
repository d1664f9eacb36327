#include "collection/units/Reveals.h"

#include "assets/Effects.h"
#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "core/ButtonMgr.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Tween.h"
#include "engine/ui/UITrigger.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{

// The texts for each kind of unit.
struct Words
{
    SpellUnitType kind;
    const char *arrived, *legendary, *relic, *relicDesc;
};
constexpr Words kHero{SUT_NONE, "HERO/SUMMON_HERO_TITLE", "HERO/SUMMON_HERO_LEGENDARY", "HERO/SUMMON_RELIC_TITLE",
                      "HERO/SUMMON_RELIC"};
constexpr Words kTroop{SUT_NONE, "TROOP/SUMMON_TROOP_TITLE", "TROOP/SUMMON_TROOP_LEGENDARY", "TROOP/SUMMON_RELIC_TITLE",
                       "TROOP/SUMMON_RELIC"};
constexpr Words kOthers[]{
    {SUT_TRAP, "HERO/SUMMON_HERO_TITLE", "SPELL/SUMMON_TRAP_TITLE_LEGENDARY", "TOWER/SUMMON_RELIC_TITLE",
     "UNIT/TRAP_SUMMON_RELIC"},
    {SUT_BARRIER, "HERO/SUMMON_HERO_TITLE", "UNIT/SUMMON_BARRIER_TITLE_LEGENDARY", "TOWER/SUMMON_RELIC_TITLE",
     "UNIT/BARRIER_SUMMON_RELIC"},
    {SUT_TOTEM, "HERO/SUMMON_HERO_TITLE", "UNIT/SUMMON_TOTEM_TITLE_LEGENDARY", "SPELL/SUMMON_RELIC_TITLE",
     "UNIT/TOTEM_SUMMON_RELIC"},
    {SUT_SPELL, "HERO/SUMMON_HERO_TITLE", "SPELL/SUMMON_SPELLBOOK_TITLE_LEGENDARY", "SPELL/SUMMON_RELIC_TITLE",
     "UNIT/SPELL_SUMMON_RELIC"},
    {SUT_TOWER, "TOWER/SUMMON_TOWER_TITLE", "TOWER/SUMMON_TOWER_TITLE", "TOWER/SUMMON_RELIC_TITLE", "TOWER/SUMMON_RELIC"}};

const Words& WordsOf(const UIHeroSummonedInfo& info)
{
    if (info.IsTroop()) return kTroop;
    const auto* other = std::ranges::find(kOthers, info.spellType, &Words::kind);
    return other == std::end(kOthers) ? kHero : *other;
}

std::string ModelOf(const UIHeroSummonedInfo& info)
{
    const HeroDef* def = info.model.empty() ? HeroMgr::GetDef(info.id) : nullptr;
    return def ? HeroMgr::GetModel(*def, 1, 0) : info.model;
}

void Appear(UIWidget& who, float from)
{
    who.GetObject().SetLocalScale(Vec3(from));
    Tweens::Scale(who.GetObject(), Vec3(1), {.seconds = 0.6, .ease = Ease::OutBack});
}

constexpr double kFirstFx = 1.3, kSecondFx = 3.3; // seconds until the hero and the stars appear

} // namespace

Outcome<bool> Reveal(UIHeroSummonedInfo info, const std::string& context)
{
    const bool isPlain = info.star < 3 || info.chestRelic || info.towerUpgraded;
    const char* dialog = info.IsAuxiliary() ? isPlain ? "TowerSummoned" : "TowerSummonedEx"
                         : isPlain          ? "HeroSummoned"
                                            : "HeroSummonedEx";
    return ShowDialog(dialog, std::move(info), context);
}

// ---- a hero

void GameDialogHeroSummoned::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelName, &Self::relic_desc, &Self::model, &Self::stars, &Self::itemStone>();
    type.Part<&Self::iconRarity>(ShowsTip(&Self::ExplainRarity));
    type.Button<&Self::buttonClose>(&Self::Close, "CloseNewHeroDialog");
    type.On(OnTapOutside_, &Self::Leave);
}

// The tap that opened a chest may be repeated.
void GameDialogHeroSummoned::Leave()
{
    constexpr double kLeast = 1; // seconds
    if (!m_seenSince || Clock::Real() < *m_seenSince + kLeast) return;
    if (ButtonMgr::NotifyButtonActivate("CloseNewHeroDialog")) Close();
}
void GameDialogHeroSummoned::Appeared() { m_seenSince = Clock::Real(); }

Text GameDialogHeroSummoned::Title(const UIHeroSummonedInfo& info) const
{
    return info.chestRelic ? WordsOf(info).relic : WordsOf(info).arrived;
}

void GameDialogHeroSummoned::Fill(const UIHeroSummonedInfo& info)
{
    m_seenSince.reset();
    Later(0, &GameDialogHeroSummoned::Appeared);
    model->SetTouchable(true); // a drag turns it
    On(model->GetObject().GetOrAdd<UITrigger>().onClick, &GameDialogHeroSummoned::Leave);
    labelTitle->SetText(Title(info));
    labelName->SetText(Text(info.name));
    const HeroDef* hero =
        info.unitType == TOWER || info.IsTroop() ? nullptr : HeroMgr::GetDef(info.id); // only heroes have a story
    relic_desc->SetText(info.chestRelic ? Text(WordsOf(info).relicDesc) : hero ? Text(hero->Story) : Text());
    model->Show({.name = ModelOf(info),
                 .as = info.statue ? LoadType::Statue : LoadType::Summoned,
                 .awakeningType = info.awakeningType,
                 .left = info.IsTroop() ? info.leftModel : std::string(),
                 .right = info.IsTroop() ? info.rightModel : std::string(),
                 .greets = !info.chestRelic});
    stars->SetStars(info.star);
    for (UIWidget* part : std::initializer_list<UIWidget*>{labelName.Get(), stars.Get()})
        part->GetObject().SetActive(!info.chestRelic); // for a relic, they appear together with the stones
    iconRarity->GetObject().SetActive(!info.iconRarity.empty() && !info.chestRelic);
    UIUtility::SetImage(*iconRarity, info.iconRarity);
    itemStone->GetObject().SetActive(false);
    itemStone->GetObject().SetLocalPosition(model->GetObject().LocalPosition());
    itemStone->GetObject().SetLocalScale(Vec3(1));
    itemStone->Show(info.itemStone);
    Tweens::StopAll(model->GetObject()); // the previous unit may still be shrinking
    model->GetObject().SetLocalScale(Vec3(1));
    model->SetTint(kWhite);
    PlayUISound(info.chestRelic ? "new_relic_summoned" : "new_hero_summoned");
    Play();
}

bool GameDialogHeroSummoned::OnClose()
{
    const UIHeroSummonedInfo& info = Info();
    const std::string hero =
        info.isAwakening || info.chestRelic || info.IsAuxiliary() || !HeroMgr::GetDef(info.id) ? "" : info.id;
    const bool stays = Dialog::OnClose();
    if (!hero.empty()) OnGreeted(hero);
    return stays;
}

Process GameDialogHeroSummoned::Play()
{
    Appear(*model, 0.4f);
    if (Info().chestRelic) co_await Shrink();
}

Process GameDialogHeroSummoned::Shrink()
{
    co_await Until([this] { return !model->IsLoading(); });
    PlayEffect("fx_ui_hero_statue_to_relics_bg", model->GetObject());
    co_await Seconds(0.5);
    Tweens::Scale(model->GetObject(), Vec3(0), {.seconds = 1});
    co_await Seconds(1);
    itemStone->GetObject().SetActive(true);
    PlayEffect("fx_ui_hero_statue_to_relics_icon", itemStone->GetObject());
    if (Info().towerExpInfo) co_return;
    labelName->GetObject().SetActive(true);
    stars->GetObject().SetActive(true);
    iconRarity->GetObject().SetActive(!Info().iconRarity.empty());
}

// ---- from three stars on

Text GameDialogHeroSummonedEx::Title(const UIHeroSummonedInfo& info) const
{
    return info.isAwakening ? "AWAKENING/AWAKEN_HERO_LEGENDARY" : WordsOf(info).legendary;
}

Process GameDialogHeroSummoned::PlayGrandly()
{
    model->SetTint(kBlack); // a shadow until the hero appears
    stars->SetStars(0);
    PlayEffect("fx_ui_hero_summon_stage", GetObject());
    co_await Seconds(kFirstFx);
    PlayEffect("fx_ui_hero_summon", model->GetObject());
    model->SetTint(kWhite);
    Appear(*model, 0.7f);
    co_await Seconds(kSecondFx - kFirstFx);
    PlayEffect("fx_ui_hero_summon_stars", stars->GetObject());
    stars->SetStars(Info().star);
}

// ---- awakened

void GameDialogHeroAwakenedEx::Describe(Type<Self>& type) { type.Parts<&Self::evolvePanel>(); }

Process GameDialogHeroAwakenedEx::Play()
{
    evolvePanel->HandleClosePanel();
    GameDialogHeroSummonedEx::Play();
    co_await Seconds(3.5);
    ShowChanges();
}

void GameDialogHeroAwakenedEx::ShowChanges()
{
    const UIHeroSummonedInfo& info = Info();
    if (!info.oldHero || !info.newHero) return;
    UIHeroPromotedInfo changes;
    changes.id = info.id;
    changes.name = info.name;
    changes.hide = true;
    const Hero before = MakeHero(*info.oldHero), now = MakeHero(*info.newHero);
    if (now.info.colorRank > before.info.colorRank) changes.stats = Changes(before.stats, now.stats);
    changes.stats.push_back({.name = Text("HERO/POWER").Shown(),
                             .oldValue = static_cast<float>(info.oldHero->power),
                             .newValue = static_cast<float>(info.newHero->power)});
    if (const std::string ability = GetAwakeningAbilityFromType(info.awakeningType, info.id); !ability.empty())
        changes.newSkill = CreateAwakeningAbilityInfo(ability, now);
    evolvePanel->Show(changes, info.name);
}

bool GameDialogHeroAwakenedEx::OnClose()
{
    SwitchTo(ContextNodeType::HeroTempleSelect);
    return GameDialogHeroSummonedEx::OnClose();
}

// ---- towers and troops

void GameDialogTowerSummoned::Describe(Type<Self>& type)
{
    type.Parts<&Self::tip_tower, &Self::labelNameRankExp, &Self::towerItem, &Self::towerRankExpBar, &Self::panelEvolveup>();
}

Text GameDialogTowerSummoned::Title(const UIHeroSummonedInfo& info) const
{
    if (info.towerUpgraded) return info.IsTower() ? "TOWER/SUMMON_TOWER_UPGRADE_TITLE" : "TROOP/SUMMON_TROOP_UPGRADE_TITLE";
    if (info.chestRelic && info.towerExpInfo)
        return info.IsTower() ? "TOWER/SUMMON_TOWER_EXP_TITLE" : "TROOP/SUMMON_TROOP_EXP_TITLE";
    return GameDialogHeroSummoned::Title(info);
}
Text GameDialogTowerSummonedEx::Title(const UIHeroSummonedInfo& info) const { return WordsOf(info).legendary; }

void GameDialogTowerSummoned::Fill(const UIHeroSummonedInfo& info)
{
    GameDialogHeroSummoned::Fill(info);
    panelEvolveup->HandleClosePanel();
    tip_tower->SetText(!info.towerUpgraded
                           ? Text()
                           : Text(info.IsTower() ? "TOWER/SUMMON_TOWER_UPGRADE_DESC" : "TROOP/SUMMON_TROOP_UPGRADE_DESC",
                                  {Text(info.name).Shown()}));
    const bool bringsExp = info.chestRelic && info.towerExpInfo;
    for (Component* part : std::initializer_list<Component*>{towerRankExpBar.Get(), towerItem.Get(), labelNameRankExp.Get()})
        part->GetObject().SetActive(bringsExp);
    if (!bringsExp) return;
    labelNameRankExp->SetText(Text(info.name));
    towerRankExpBar->Set(info.towerExpInfo->oldRate());
    ShowItem(*info.towerExpInfo, info.IsTowerRankUp() ? 1 : 0);
}

void GameDialogTowerSummoned::ShowItem(const UIRankUpExpInfo& exp, int ranksLess)
{
    const UIAuxiliaryItemBaseInfo& unit = exp.auxiliaryInfo;
    towerItem->Show({.id = unit.id,
                     .level = unit.level,
                     .starRating = unit.starRating,
                     .colorRank = std::max(unit.colorRank - ranksLess, 1),
                     .icon = unit.icon,
                     .heroState = HERO_STATE_READY});
}

void GameDialogTowerSummoned::ShowRankUp()
{
    ShowItem(*Info().towerExpInfo, 0);
    PlayEffect("fx_ui_hero_summon", towerItem->GetObject());
    UIHeroPromotedInfo rank;
    static_cast<UIRankPromotedInfo&>(rank) = *Info().towerRankUpInfo;
    panelEvolveup->Show(rank, "HERO/RANK_INCREASED");
}

Process GameDialogTowerSummoned::Play()
{
    co_await GameDialogHeroSummoned::Play();
    const auto exp = Info().towerExpInfo;
    if (!Info().chestRelic || !exp) co_return;
    co_await Seconds(1);
    constexpr double kFlies = 0.6;
    Tweens::Move(itemStone->GetObject(), towerItem->GetObject().LocalPosition(), {.seconds = kFlies, .ease = Ease::InQuad});
    Tweens::Scale(itemStone->GetObject(), Vec3(0.3f), {.seconds = kFlies, .ease = Ease::InQuad});
    co_await Seconds(kFlies);
    itemStone->GetObject().SetActive(false);
    PlayEffect("fx_ui_hero_ability_levelup", towerItem->GetObject());
    // Past the end of the bar a new rank begins.
    const bool isUp = Info().IsTowerRankUp();
    const float from = exp->oldRate(), to = exp->newRate() + (isUp ? 1.0f : 0.0f);
    constexpr double kFills = 0.5;
    bool isTold = !isUp;
    for (double time = 0; time < kFills; time += Clock::Frame()) {
        const float rate = from + (to - from) * static_cast<float>(time / kFills);
        if (rate > 0.9f && !std::exchange(isTold, true)) ShowRankUp();
        towerRankExpBar->Set(rate >= 1 ? rate - 1 : rate);
        co_await NextFrame();
    }
    towerRankExpBar->Set(exp->newRate());
    if (!isTold) ShowRankUp();
}

// ---- registered

const Feature reveals = [](Game& game) {
    static constexpr auto kSample = [](const char* id, int star) {
        UIHeroSummonedInfo info{.id = id, .star = star};
        if (const HeroDef* def = HeroMgr::GetDef(id)) {
            info.name = def->DisplayName;
            info.iconRarity = def->RarityIcon;
            info.locTagRarityDesc = def->LocTagRarityDesc;
        }
        return info;
    };
    game.dialogs.Add<GameDialogHeroSummoned>("HeroSummoned", {.prefab = "Game/dialog_hero_summoned", .indoors = true}).sample =
        [] { Reveal(kSample("HC006", 1)); };
    game.dialogs.Add<GameDialogHeroSummonedEx>("HeroSummonedEx", {.prefab = "Game/dialog_hero_summoned_ex", .indoors = true})
        .sample = [] { Reveal(kSample("HC010", 4)); };
    game.dialogs.Add<GameDialogHeroAwakenedEx>("HeroAwakenedEx", {.prefab = "Game/dialog_hero_awakened"}).sample = [] {
        UIHeroSummonedInfo info = kSample("HC001", 5);
        info.isAwakening = true;
        info.awakeningType = "FLAME";
        ShowDialog("HeroAwakenedEx", std::move(info));
    };
    game.dialogs.Add<GameDialogTowerSummoned>("TowerSummoned", {.prefab = "Game/dialog_tower_summoned"}).sample = [] {
        UIHeroSummonedInfo info{.id = "Watchtower",
                                .name = "HERO/WATCHTOWER",
                                .unitType = TOWER,
                                .spellType = SUT_TOWER,
                                .model = "RIG_HC019_Lookout",
                                .star = 2,
                                .chestRelic = true,
                                .itemStone = {.thing = GameItem, .id = "Stone_Watchtower", .count = 7, .icon = "icon_stone"}};
        info.towerExpInfo = UIRankUpExpInfo{.oldExp = 40, .oldExpMax = 100, .newExp = 60, .newExpMax = 100};
        info.towerExpInfo->auxiliaryInfo = {.id = "Watchtower", .starRating = 2, .colorRank = 2, .icon = "portrait_lookout"};
        Reveal(std::move(info));
    };
    game.dialogs.Add<GameDialogTowerSummonedEx>("TowerSummonedEx", {.prefab = "Game/dialog_tower_summoned_ex"}).sample = [] {
        Reveal({.id = "Watchtower",
                .name = "HERO/WATCHTOWER",
                .unitType = TOWER,
                .spellType = SUT_TOWER,
                .model = "RIG_HC019_Lookout",
                .star = 4});
    };
};

} // namespace kelmor
