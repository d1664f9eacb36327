#include "battle/report/GameScreenCombatReport.h"

#include "assets/Effects.h"
#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Plan.h"
#include "battle/Ways.h"
#include "battle/report/ReportFacts.h"
#include "battle/ui/BattlePrice.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/items/ItemDef.h"
#include "collection/units/Reveals.h"
#include "collection/units/UnitRecords.h"
#include "config/Configurations.h"
#include "core/BattleProgressContextLock.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/TextFormat.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"
#include "player/CampaignRecords.h"
#include "player/Player.h"
#include "player/PlayerDialogs.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "ui/Prompts.h"
#include "ui/RankColor.h"
#include "ui/TutorialOverlay.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kPromoteTipUnlock{"CombatReportPromoteTipUnlock", ""};
constexpr float kNextHero = 0.08f, kNextThing = 0.14f; // seconds between two that come
constexpr float kFlight = 0.5f;                        // seconds until a flying picture lands
constexpr int kMostHeroes = 5, kMostEnemies = 6;

UIHeroSummonedInfo ArrivalOf(const std::string& hero)
{
    const HeroDef* def = HeroTables::GetDef(hero);
    if (!def) return {.id = hero};
    return {.id = def->id,
            .name = def->DisplayName,
            .quality = 1,
            .unitType = def->type,
            .model = HeroTables::GetModel(*def, def->defaultStarRating, 0),
            .star = def->defaultStarRating,
            .iconRarity = def->RarityIcon,
            .locTagRarityDesc = def->LocTagRarityDesc};
}

// The hero that can now be summoned with these stones; this is then the main message. Null: none.
const HeroDef* WhoCanBeCalled(const std::vector<GameThingInfo>& stones)
{
    for (const GameThingInfo& reward : stones) {
        const ItemDef* stone = reward.thing == GameItem ? ItemMgr::GetInfo(std::string(reward.key.Get())) : nullptr;
        if (stone && !stone->HeroId().empty() && HeroSnapshot::CanBeCalled(stone->HeroId()))
            return HeroTables::GetDef(stone->HeroId());
    }
    return nullptr;
}

bool IsWon() { return CombatMgr::Instance().Result().result == CombatResult_Victory; }
} // namespace

void GameScreenCombatReport::Describe(Type<Self>& type)
{
    type.Fields<&Self::playerLevelUpDelay, &Self::playerLevelUpDelay2>();
    type.Parts<&Self::stars, &Self::picture, &Self::starRoot, &Self::iconStars, &Self::starNum, &Self::starCap,
               &Self::labelLost, &Self::playerInfo, &Self::labelExp, &Self::progressbar, &Self::maxProgressbar,
               &Self::chestIcon, &Self::labelFacts, &Self::labelEnemies, &Self::enemies, &Self::heroes, &Self::labelReward,
               &Self::brought, &Self::rewards, &Self::card, &Self::labelAdvice, &Self::labelRetryFoodCost,
               &Self::labelRetryTicket>();
    type.Button<&Self::buttonRetry>(&Self::Again, "ReportRetry");
}

static void ShowPicture(const Battle& battle, const MsgCombatEndRsp& end, UIWidget& place)
{
    place.GetObject().ClearChildren();
    const auto show = BattleModeFeature::Of(battle.mode->mode).picture;
    if (end.result != CombatResult_Victory || !show) return;
    Object& frame = Object::Make("frame", &place.GetObject());
    show(battle, end, frame);
    auto* picture = frame.Get<UIWidget>();
    if (!picture) return;
    picture->SetSize(place.Size());
    picture->SetDepth(place.Depth());
}

void GameScreenCombatReport::Fill(CombatMgr& battle)
{
    if (!IsFirstFill()) return;
    const MsgCombatEndRsp& result = battle.Result();
    const Battle& last = Battle::Current();
    const bool isWon = IsWon();
    Announce(GetReportTitle(last, result), isWon);
    stars->GetObject().SetActive(isWon && ShowsStars(last));
    stars->Clear(result.oldStar);
    ShowPicture(last, result, *picture);
    ShowChapter();
    ShowProgress();
    ShowHeroes();
    m_brought.clear();
    m_isLevelTold = false;
    Bring(GetRewards(last, result), !isWon ? 0.5f : ShowsStars(last) ? 2.3f : 0.9f);
    labelReward->SetText(HasNewTier()        ? NewTier()
                         : m_brought.empty() ? WhatItWasFor(last, result)
                                             : RewardCustomisedText(last, result));
    labelReward->GetObject().SetLocalPosition({0, m_brought.empty() ? -130.0f : -50.0f, 0}); // above them, or in their place
    ShowDefeat();
    ShowButtons(!isWon || result.rewardsFirstConquering.empty());
    if (isWon) Celebrate();
    OnReportOpened(last);
    if (isWon && result.record.Has()) OnVictoryReported();
}

// Why a victory hasn't brought all stars.
static Text LostStars(const MsgCombatEndRsp& result)
{
    const std::size_t fell = result.deadHeroes.size();
    const bool counts = Battle::Current().mode->mode == BATTLE_MODE_CAMPAIGN; // elsewhere stars bring nothing
    if (!IsWon() || !counts || StarsOf(result.score) == UIReportStars::kMost || fell == 0) return {};
    if (fell > 1) return {"REPORT/STARS_LOST", {std::to_string(fell)}};
    const HeroDef* hero = HeroTables::GetDef(std::string(result.deadHeroes.front()));
    return hero ? Text("REPORT/STAR_LOST", {Text(hero->DisplayName).Shown()}) : Text();
}

// Shows the stars of the chapter and the player's experience as they were before the battle; both then increase visibly.
void GameScreenCombatReport::ShowChapter()
{
    const MsgCombatEndRsp& result = GetProvider()->Result();
    const Battle& last = Battle::Current();
    const auto chapterStars = BattleModeFeature::Of(last.mode->mode).chapterStars;
    const auto [earned, cap] = IsWon() && chapterStars ? chapterStars(last) : std::pair(0, 0);
    const int more = std::max(StarsOf(result.score) - result.oldStar, 0);
    starRoot->GetObject().SetActive(cap > 0);
    starCap->SetText("/ " + std::to_string(cap));
    starNum->SetPlayInfo(earned, earned - more);
    labelLost->SetText(LostStars(result));
    const int gained = GetPlayerExp(result);
    playerInfo->GetObject().SetActive(IsWon() && last.mode->mode == BATTLE_MODE_CAMPAIGN && gained > 0);
    playerInfo->SetInfo(GetLastPlayerInfo(Me(), GetProvider()->PlayerLevels().first, gained));
    const bool isInVain = ShowsStars(last) && IsWon() && more == 0;
    labelExp->SetPlayInfo(0, 0, 0, 0, isInVain ? Text("REPORT/NO_NEW_STAR").Shown() : std::string()); // ends an earlier count
}

static std::string FactsOf(const MsgCombatEndRsp& result, const char* between = "    ")
{
    std::string facts;
    for (const ReportFact& fact : GetReportFacts(Battle::Current(), result))
        facts += (facts.empty() ? "" : between) + UIUtility::GetLocal(fact.caption) + "  [F4C869]" + fact.value + "[-]";
    return facts;
}

static std::string ChestOf(const MsgCombatEndRsp& result)
{
    const auto icon = BattleModeFeature::Of(Battle::Current().mode->mode).chestIcon;
    const std::string own = icon ? icon(result) : std::string();
    return own.empty() ? "icon_chest" : own;
}

void GameScreenCombatReport::ShowProgress()
{
    const MsgCombatEndRsp& result = GetProvider()->Result();
    const Battle& last = Battle::Current();
    const std::optional<float> progress = GetDungeonProgress(last, result);
    progressbar->GetObject().SetActive(progress.has_value());
    progressbar->Set(progress.value_or(0));
    const bool isRealm = last.mode->mode == BATTLE_MODE_DUNGEON;
    maxProgressbar->GetObject().SetActive(isRealm);
    maxProgressbar->SetColors(theme::kInset, theme::kEdge, theme::kEdge);
    maxProgressbar->Set(result.realmResult->maxProgress);
    chestIcon->GetObject().SetActive(isRealm && result.realmResult->stage > 0);
    chestIcon->SetName(ChestOf(result));
    const bool hasStars = IsWon() && ShowsStars(last); // the facts are shown beside them, below each other
    labelFacts->SetSize(hasStars ? Vec2(430, 150) : Vec2(1160, 50));
    labelFacts->GetObject().SetLocalPosition(hasStars ? Vec3(-480, 268, 0) : Vec3(0, 232, 0));
    labelFacts->SetText(FactsOf(result, hasStars ? "\n" : "    "));
    constexpr float kBeside = 130;
    picture->GetObject().SetLocalPosition(
        {-labelFacts->PrintedSize().x / 2 - kBeside, picture->GetObject().LocalPosition().y, 0});
}

void GameScreenCombatReport::ShowHeroes()
{
    std::vector<UICombatReportHeroInfo> fought = GetPlayerHeroes(Battle::Current(), GetProvider()->Result());
    for (std::size_t i = 0; i < fought.size(); ++i) fought[i].delay = 0.4f + static_cast<float>(i) * kNextHero;
    heroes->SetRoom({1180, 290});
    heroes->centered = true;
    heroes.Show(std::move(fought), {.most = kMostHeroes});
}

// Adds rewards one after the other, beside those already shown.
void GameScreenCombatReport::Bring(const std::vector<Thing>& things, float delay)
{
    for (const Thing& thing : things) {
        auto* known = FindIn(m_brought, thing.Key(), &BroughtThing::Key);
        if (known)
            known->thing.count += thing.count;
        else
            m_brought.push_back({thing, delay});
        delay += kNextThing;
    }
    rewards->GetObject().SetActive(!m_brought.empty()); // an empty list would block touches
    rewards->centered = true;
    PlaceRewards();
    rewards.Show(m_brought);
}

// A few rewards are shown larger; together with text or advice they keep their normal size.
void GameScreenCombatReport::PlaceRewards()
{
    const bool isAdvised = advice->GetObject().IsActiveSelf() && !m_brought.empty();
    const bool isCaptioned = !isAdvised && !labelReward->GetText().empty();
    const bool areFew = !isAdvised && !isCaptioned && m_brought.size() < 5;
    const float scale = areFew ? 1.1f : 1;
    rewards->SetRoom({1180 / scale, isAdvised ? 152.0f : 200.0f});
    brought->GetObject().SetLocalScale(Vec3(scale));
    brought->GetObject().SetLocalPosition({0, isCaptioned ? -184.0f : areFew ? -152.0f : -144.0f, 0});
    constexpr float kTop = 80;
    card->SetSize({card->Width(), isAdvised ? 410.0f : areFew ? 366.0f : isCaptioned ? 376.0f : 348.0f});
    card->GetObject().SetLocalPosition({0, kTop - card->Height() / 2, 0});
}

void GameScreenCombatReport::ShowDefeat()
{
    const bool isLost = !IsWon();
    const std::vector<UIReportEnemyInfo> against = isLost && !GetDungeonProgress(Battle::Current(), GetProvider()->Result())
                                                       ? GetEnemies(GetProvider()->Result())
                                                       : std::vector<UIReportEnemyInfo>();
    const auto fallen = std::ranges::count_if(against, [](const UIReportEnemyInfo& enemy) { return enemy.left <= 0; });
    enemies->GetObject().SetActive(!against.empty());
    labelEnemies->GetObject().SetActive(!against.empty());
    labelFacts->GetObject().SetActive(against.empty()); // the enemies take their place
    const std::string facts = FactsOf(GetProvider()->Result());
    labelEnemies->SetText(Text("REPORT/ENEMIES", {std::to_string(fallen), std::to_string(against.size())}).Shown() +
                          (facts.empty() ? "" : "    " + facts));
    enemies->SetRoom({900, 150});
    enemies->centered = true;
    enemies.Show(against, {.most = kMostEnemies});
    const BattleMode mode = Battle::Current().mode->mode;
    // The player's own heroes don't take part there.
    const bool areLent = mode == BATTLE_MODE_AUTOCHESS || mode == BATTLE_MODE_TOURNAMENT;
    const bool canLearn = isLost && !areLent;
    advice->GetObject().SetActive(canLearn);
    const bool isFull = canLearn && !m_brought.empty(); // something was given back: both have to fit
    labelAdvice->GetObject().SetActive(canLearn && !isFull);
    advice->GetObject().SetLocalPosition({0, isFull ? -262.0f : -150.0f, 0});
    PlaceRewards();
}

// The golden button is on the right: "continue", or the next fight after a defeat and in a challenge that grows.
void GameScreenCombatReport::ShowButtons(bool areShown)
{
    const Battle& last = Battle::Current();
    const bool isWon = IsWon(), isNewTier = HasNewTier(); // a newly opened tier is shown next
    const bool canRepeat = areShown && !isNewTier && last.plan && last.plan->mayRepeat && last.plan->mayRepeat();
    const bool isClimbing = last.mode->mode == BATTLE_MODE_SPECIAL_CHALLENGE;
    buttonConfirm->GetObject().SetActive(areShown);
    buttonConfirm->SetText(Text(isNewTier ? "REPORT/NEXT_TIER" : "COMBAT/CONTINUE"));
    buttonRetry->GetObject().SetActive(canRepeat);
    buttonRetry->SetText(Text(!RepeatsTeam() ? "COMBAT/REPORT_RETRY"
                              : isClimbing   ? "REPORT/NEXT_TIER"
                                             : "COMBAT/REPORT_REPEAT"));
    const bool areStatsFree = last.mode->mode == BATTLE_MODE_ALLIANCE_WAR; // never locked there
    buttonStats->GetObject().SetActive(areShown && HasStats() && (areStatsFree || AreStatsUnlocked()));
    const bool isAgain = canRepeat && (!isWon || isClimbing);
    buttonRetry->SetRole(isAgain ? ButtonRole::Main : ButtonRole::Usual);
    buttonConfirm->SetRole(isAgain ? ButtonRole::Quiet : ButtonRole::Main);
    buttons->Reposition();
    if (isAgain) {
        const Vec3 place = buttonRetry->GetObject().LocalPosition();
        buttonRetry->GetObject().SetLocalPosition(buttonConfirm->GetObject().LocalPosition());
        buttonConfirm->GetObject().SetLocalPosition(place);
    }
    const auto [middle, aside] = isAgain ? std::pair(Vec3(245, 0, 0), Vec3(0, 26, 0)) // advice is shown above the button
                                         : std::pair(Vec3(0, 88, 0), Vec3(-80, 0, 0));
    ShowBattlePrice(canRepeat ? last.plan.get() : nullptr, *labelRetryFoodCost, *labelRetryTicket, middle, aside);
}

// ---- a victory, step by step. The player can leave at any time.

// Messages wait behind open dialogs, and while the server is asked for the next battle. They are dropped if it begins.
auto GameScreenCombatReport::Undisturbed() const
{
    return Until([this] {
        return CombatMgr::Instance().IsIdle() && !BattleProgressContextLock::IsLocked() && !GameUI::IsAnyDialogOpened() &&
               !m_leaving.IsBusy();
    });
}

// The new level is shown once for each report. A player who leaves before its time sees it then.
Process GameScreenCombatReport::TellOfLevel()
{
    const auto [before, now] = GetProvider() ? GetProvider()->PlayerLevels() : std::pair(0, 0);
    if (!IsWon() || before < 1 || before >= now || std::exchange(m_isLevelTold, true)) co_return;
    heroes->GetObject().SetActive(false);
    co_await TellOfLevels(before, now, "screen_combatreport_level_up");
    heroes->GetObject().SetActive(true);
}

Process GameScreenCombatReport::Celebrate()
{
    const MsgCombatEndRsp result = GetProvider()->Result();
    const bool isFirst = !result.rewardsFirstConquering.empty();
    if (ShowsStars(Battle::Current())) ShowStars(StarsOf(result.score), result.oldStar, !isFirst);
    const bool isSiege = Battle::Current().mode->mode == BATTLE_MODE_CITY_SIEGE; // there are no stars to count first
    co_await Seconds(isSiege ? 0.5 : playerLevelUpDelay);
    co_await Undisturbed();
    if (m_lockTurnForward) co_return;
    if (isFirst) {
        const bool isCampaign = Battle::Current().mode->mode == BATTLE_MODE_CAMPAIGN;
        UIGameThingGainsSnapshot gains{.things = ThingsOf(result.rewardsFirstConquering),
                                       .title = "QUEST/MISSION_COMPLETED",
                                       .descTitle =
                                           isCampaign ? "CAMPAIGN/FIRST_WIN_DESC_TITLE" : "CAMPAIGN/SPECIAL_REWARD_TITLE",
                                       .desc = "CAMPAIGN/FIRST_WIN_DESC"};
        const ItemDef* only = gains.things.size() == 1 ? ItemMgr::GetInfo(gains.things.front().id) : nullptr;
        if (only && !only->locShortDesc.empty()) gains.desc = only->locShortDesc; // what it is for
        if (const HeroDef* hero = WhoCanBeCalled(result.rewardsFirstConquering)) {
            gains.title = Text("HERO/CAN_BE_CALLED", {Text(hero->DisplayName).Shown()});
            gains.descTitle = Text::Ready("\"" + Text(hero->Preamble).Shown() + "\""); // the hero's words
            gains.desc = "HERO/CAN_BE_CALLED_DESC";
        }
        for (Thing& thing : gains.things) thing.context = "chest";
        co_await ShowGains(std::move(gains));
        Bring(SortedRewards(result.rewardsFirstConquering), 0);
        ShowButtons(true);
        if (ShowsStars(Battle::Current())) ShowExperience(StarsOf(result.score), result.oldStar);
    }
    co_await Seconds(isFirst ? playerLevelUpDelay2 + 0.5 : 0.5);
    co_await Undisturbed();
    if (m_lockTurnForward) co_return;
    co_await TellOfLevel();
    bool isSomebodyNew = false;
    for (const auto* rewards : {&result.rewards, &result.rewardsFirstConquering})
        for (const GameThingInfo& reward : *rewards)
            if (reward.thing == GameHero) {
                isSomebodyNew = true;
                co_await Reveal(ArrivalOf(std::string(reward.key.Get())), "screen_pvereport_reward_hero");
            }
    if (!isSomebodyNew) ShowHeroRelicGains(result.rewards, "combat_report_reward");
    if (m_isLevelTold || !CampaignRecords::IsCampaignFinished(kPromoteTipUnlock.Get())) co_return; // one message less
    co_await Undisturbed();
    if (m_lockTurnForward) co_return;
    if (const auto ready = GetPromotionReady(result)) TellOfPromotion(*ready);
}

// Shows the stars one after the other. New ones fly to the chapter's stars and give experience; the reward for three stars
// comes last.
Process GameScreenCombatReport::ShowStars(int score, int history, bool withExperience)
{
    co_await Seconds(0.5);
    for (int star = 1; star <= UIReportStars::kMost; ++star) {
        co_await Seconds(0.5);
        if (star > score) continue;
        stars->Light(star);
        if (star > history && starRoot->GetObject().IsActive()) FlyStar(star);
        if (withExperience) GiveExperience(star, score, history);
    }
    co_await Seconds(1);
    const std::vector<Thing> full = SortedRewards(GetProvider()->Result().rewardsFullStar);
    if (full.empty()) co_return;
    Bring(full, kFlight); // it appears where its picture lands
    co_await NextFrame();
    const auto place = std::ranges::find(m_brought, full.front().Key(), &BroughtThing::Key);
    const UIBroughtItem* cell = rewards->Cell(static_cast<int>(place - m_brought.begin()));
    if (!cell) co_return;
    const float up = (cell->Height() - cell->Width()) / 2; // the name is below the picture
    const Vec3 aim = cell->GetObject().Position() + Vec3(rewards->GetObject().ToWorld() * Vec4(0, up, 0, 0));
    co_await Fly(full.front().icon, stars->PlaceOf(UIReportStars::kMost), aim);
}

Process GameScreenCombatReport::ShowExperience(int score, int history)
{
    for (int star = 1; star <= score; ++star) {
        co_await Seconds(0.5);
        GiveExperience(star, score, history);
    }
}

void GameScreenCombatReport::GiveExperience(int star, int score, int history)
{
    if (star > history || star == score) AddExperience(star, std::max(star - history, 0));
}

// The number grows with each new star, the player's own bar once.
Process GameScreenCombatReport::AddExperience(int star, int newStars)
{
    if (!playerInfo->GetObject().IsActive() || playerInfo->Info().level >= PlayerMgr::kMostLevels) co_return;
    const MsgCombatEndRsp& result = GetProvider()->Result();
    const char* words = newStars > 1 ? "REPORT/EXP_STARS" : newStars == 1 ? "REPORT/EXP_STAR" : "REPORT/EXP_NO_STAR";
    const int before = newStars > 1 ? GetPlayerExp(result, star - 1) : 0;
    labelExp->SetPlayInfo(before, newStars > 0 ? GetPlayerExp(result, star) : GetPlayerExp(result), 0.4f, 0,
                          Text(words, {"{0}", std::to_string(newStars)}).Shown());
    if (newStars > 1) co_return;
    PlayUISound("combat_report_item_lands");
    const UIPlayerInfo now = UIPlayerInfo::Of(Me());
    const bool isNewLevel = playerInfo->Info().level < now.level;
    playerInfo->SetInfo(now);
    if (!isNewLevel) co_return;
    co_await Until([this, level = now.level] { return playerInfo->ShownLevel() >= level; }); // the bar is full
    PlayEffect("fx_ui_hero_ability_levelup", playerInfo->GetObject());
}

Process GameScreenCombatReport::Fly(std::string icon, Vec3 from, Vec3 to)
{
    auto& flying = Object::Make("flying", &GetObject()).Add<UISprite>();
    const Guard landed = [object = Ref<Object>(flying.GetObject())] { // or the screen has gone
        if (object) object->Destroy();
    };
    flying.SetName(icon);
    flying.SetSize(Vec2(96));
    flying.SetDepth(NextWidgetDepth(GetObject()));
    flying.GetObject().SetPosition(from);
    Tweens::MoveInWorld(flying.GetObject(), to, {.seconds = kFlight, .ease = Ease::InOutCubic});
    co_await Seconds(kFlight);
}

Process GameScreenCombatReport::FlyStar(int star)
{
    co_await Fly("icon_star", stars->PlaceOf(star), iconStars->GetObject().Position());
    starNum->SetPlayInfo(starNum->lastValue, starNum->lastValue + 1);
    iconStars->GetObject().SetLocalScale(Vec3(1.6f));
    Tweens::Scale(iconStars->GetObject(), Vec3(1), {.seconds = 0.3, .ease = Ease::OutBack, .name = "Scale"});
}

bool GameScreenCombatReport::HasNewTier() const
{
    const MsgCombatEndRsp& result = GetProvider()->Result();
    return Battle::Current().mode->mode == BATTLE_MODE_DUNGEON && result.dungeon->tier > result.realmResult->tier;
}

Text GameScreenCombatReport::NewTier() const
{
    const std::string name = BattleModeFeature::TitleOf(Battle::Current());
    return {"ROL/NEW_TIER_DESC", {std::to_string(GetProvider()->Result().dungeon->tier), name}};
}

void GameScreenCombatReport::TellOfPromotion(const PromotionReady& ready)
{
    const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(ready.hero);
    const ItemDef* item = ItemMgr::GetInfo(ready.item);
    const HeroDef* def = HeroTables::GetDef(ready.hero);
    if (!hero || !item || !def) return;
    TutorialOverlay::Current().Tell(
        {.content = Text::Ready(Format(Localisation::Get("TIP/PROMOTE_TIP_OF_COMBAT_END"),
                                       "[" + ColorText(RankColor(item->colorRank)) + "]" + Text(item->name).Shown() + "[-]",
                                       RankName(hero->info.colorRank + 1))),
         .position = TutorialOverlay::TextPosition::Left,
         .withPortrait = true,
         .tip = "TUTORIAL/TAP_CONTINUE",
         .portrait = HeroTables::GetTorsoModel(*def, hero->SkinSlot()),
         .rotateAngle = -15});
}

// ---- what the player can do

bool GameScreenCombatReport::RepeatsTeam() const
{
    const bool isCampaign = Battle::Current().mode->mode == BATTLE_MODE_CAMPAIGN; // a better team may win the other stars
    return IsWon() && (!isCampaign || StarsOf(GetProvider()->Result().score) == UIReportStars::kMost);
}

Process GameScreenCombatReport::Again()
{
    const auto turn = m_leaving.Take();
    if (!turn) co_return;
    co_await TellOfLevel();
    Retry();
}

// Fights again with the same team, or lets the player change it first. The server's answer loads the next battle; if it
// refuses, the report stays open.
void GameScreenCombatReport::Retry()
{
    const auto plan = Battle::Current().plan; // a new request replaces the plan
    if (m_lockTurnForward || !plan) return;
    if (plan->warn && !plan->warn({*this, &Self::Retry})) return;
    if (RepeatsTeam()) {
        StartBattle(*plan);
    } else if (!plan->cost || Afford(plan->cost()))
        CombatMgr::Instance().Leave(BattleWay{});
}

} // namespace kelmor
