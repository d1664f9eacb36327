#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "battle/team/GameScreenEditTeam.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Game.h"
#include "core/GameCore.h"
#include "core/Refuse.h"
#include "engine/Find.h"
#include "modes/bosses/BossScreens.h"
#include "modes/bosses/GameScreenTenHeroSelect.h"
#include "net/Answers.h"
#include "net/CombatMessage.h"
#include "ui/Entrances.h"
#include "ui/Notices.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kTenHeroes{"TenHeroMaxHeroesCount", 10};

// ---- what their sheets say, and how each is asked

struct WorldSheets
{
    inline static const SheetTable<TimedBossRow> bosses{"WorldBossCampaign", &DescribeTimedBoss, {.variants = true}};
    inline static const SheetTable<BossRewardRow> rewards{"WorldBossFinalRewards", &DescribeBossReward};
};
struct TenHeroSheets
{
    inline static const SheetTable<TimedBossRow> bosses{"TenHeroBossCampaign", &DescribeTimedBoss, {.variants = true}};
    inline static const SheetTable<BossRewardRow> rewards{"TenHeroFinalRewards", &DescribeBossReward};
};
struct AllianceSheets
{
    inline static const SheetTable<TimedBossRow> bosses{"AllianceMiniCampaign", &DescribeTimedBoss, {.variants = true}};
    inline static const SheetTable<BossRewardRow> rewards{"AllianceMiniEventFinalRewards", &DescribeBossReward};
};

template <MessageId id>
Outcome<Answer> Ask()
{
    if constexpr (requires(RecordOf<id> record) { record.campaignId; })
        return Send<id>({.campaignId = ""}); // the server expects the field
    else if constexpr (requires { BodyOf<id>::kField; })
        return Send<id>();
    else
        return RequestServer(id, MessageBody());
}
template <MessageId id>
Outcome<Answer> AskFor(int most)
{
    return Send<id>({.maxCount = most});
}
template <class Sheets, MessageId update, MessageId record, MessageId history>
BossRules With(BossRules rules)
{
    rules.rows = []() -> const std::vector<TimedBossRow>& { return Sheets::bosses.Rows(); };
    rules.rewards = []() -> const std::vector<BossRewardRow>& { return Sheets::rewards.Rows(); };
    rules.ask = &Ask<update>;
    rules.askRecord = &Ask<record>;
    rules.askRanking = &AskFor<history>;
    return rules;
}
} // namespace

TimedBoss& WorldBossMgr::Instance()
{
    static TimedBoss boss(With<WorldSheets, MSG_WORLDBOSS_UPDATE_REQ, MSG_WORLDBOSS_RECORD_REQ, MSG_WORLDBOSS_HISTORY_REQ>(
        {.entrance = "WorldBoss",
         .encounters = "WorldBoss",
         .texts = "WORLDBOSS/MESSAGE_",
         .caption = "WORLDBOSS/ENTRANCE",
         .mode = BATTLE_MODE_WORLDBOSS,
         .team = BattleTeam_WorldBoss,
         .screen = "WorldBossCampaignSetup",
         .setup = ContextNodeType::WorldBossCampaignSetup,
         .edit = ContextNodeType::WorldBossCampaignEditTeam,
         .way = "worldboss_campaign",
         .back = "screen_worldboss_ccampaign_btn_back",
         .lock = {.levelSetting = "WorldBossCampaignLevelLimit"},
         .fight = [](CombatMessage::Encounter who, std::string_view, std::string_view commander) {
             CombatMessage::SendWorldBossCampaignCombatInitReq(who, CampaignDifficultyNormal, commander);
         }}));
    return boss;
}

TimedBoss& TenHeroMgr::Instance()
{
    static TimedBoss boss(With<TenHeroSheets, MSG_TENHERO_UPDATE_REQ, MSG_TENHERO_RECORD_REQ, MSG_TENHERO_HISTORY_REQ>(
        {.entrance = "TenHeroBoss",
         .encounters = "TenHero",
         .texts = "TENHEROBOSS/MESSAGE_",
         .caption = "TENHEROBOSS/ENTRANCE",
         .mode = BATTLE_MODE_TEN_HERO,
         .team = BattleTeam_TenHero,
         .screen = "TenHeroBossCampaignSetup",
         .setup = ContextNodeType::TenHeroBossCampaignSetup,
         .edit = ContextNodeType::TenHeroEditTeam,
         .way = "tenheroboss_campaign",
         .back = "screen_tenheroboss_ccampaign_btn_back",
         .lock = {.on = "EnableTenHero", .nodeIfSet = "TenHeroUnlock", .levelSetting = "WorldBossCampaignLevelLimit"},
         .slots = [] { return kTenHeroes.Get(); },
         .fight = [](CombatMessage::Encounter who, std::string_view,
                     std::string_view) { CombatMessage::SendTenHeroCombatInitReq(who, CampaignDifficultyNormal); }}));
    return boss;
}

// The server sends this boss only during the small event.
TimedBoss& AllianceMiniBossMgr::Instance()
{
    static TimedBoss boss(
        With<AllianceSheets, MSG_ALLIANCE_MINI_UPDATE_REQ, MSG_ALLIANCE_MINI_BOSS_SETUP_REQ, MSG_ALLIANCE_MINI_RECORD_REQ>(
            {.entrance = "AllianceMiniBoss",
             .encounters = "AllianceMini",
             .texts = "MINIEVENT/MESSAGE_ALLIANCE_MINIBOSS_",
             .caption = "MINIEVENT/ENTRANCE",
             .mode = BATTLE_MODE_ALLIANCE_MINIBOSS,
             .team = BattleTeam_AllianceMiniBoss,
             .screen = "AllianceMiniCampaignSetup",
             .setup = ContextNodeType::AllianceMiniSetup,
             .edit = ContextNodeType::WorldBossCampaignEditTeam,
             .way = "alliance_miniboss_campaign",
             .back = "screen_alliance_miniboss_campaign_setup_btn_back",
             .lock = {.nodeIfSet = "AllianceMiniBossUnlock", .alliance = true},
             .countsStarted = false,
             .fight = [](CombatMessage::Encounter who, std::string_view key, std::string_view commander) {
                 CombatMessage::SendAllianceMiniBossCampaignCombatInitReq(who, CampaignDifficultyNormal, key, commander);
             }}));
    return boss;
}

namespace
{
// ---- the same for each of them

template <class Mgr>
TimedBoss& Boss()
{
    return Mgr::Instance();
}

const TimedBossRow* RowOf(const TimedBoss& boss, const Battle& battle)
{
    const auto& rows = boss.rules.rows();
    return FindIn(rows, battle.campaign, &TimedBossRow::campaignId);
}

template <class Mgr>
struct Fight
{
    static std::string Title(const Battle& battle)
    {
        const TimedBossRow* row = RowOf(Boss<Mgr>(), battle);
        return Text(row ? row->nameKey : battle.mode->title).Shown();
    }
    static std::string Icon(const Battle& battle)
    {
        const TimedBossRow* row = RowOf(Boss<Mgr>(), battle);
        return row ? row->icon : std::string();
    }
    static int PartnerOf(std::string_view hero)
    {
        const auto& army = Boss<Mgr>().ArmyOf(Battle::Current().campaign);
        const auto* unit = FindIn(army, hero, &EncounterInfo::UnitId);
        return unit ? static_cast<int>(unit->EncounterPartnerType) : 0;
    }
    static void Apply(const Battle& battle, const MsgCombatEndRsp&) { Boss<Mgr>().AddTry(battle); }
    // Leads to the next try as long as the boss stands.
    static BattleWay Way(const Battle&, const MsgCombatEndRsp&)
    {
        return {.to = Boss<Mgr>().Who() ? Boss<Mgr>().rules.setup : ContextNodeType::Manor};
    }
    static constexpr BattleModeFeature::Functions kAll{
        .title = &Title, .partnerType = &PartnerOf, .apply = &Apply, .bossIcon = &Icon, .way = &Way};
};
const BattleModeFeature worldFights{BATTLE_MODE_WORLDBOSS, Fight<WorldBossMgr>::kAll};
const BattleModeFeature tenHeroFights{BATTLE_MODE_TEN_HERO, Fight<TenHeroMgr>::kAll};
const BattleModeFeature allianceFights{BATTLE_MODE_ALLIANCE_MINIBOSS, Fight<AllianceMiniBossMgr>::kAll};

template <class Mgr>
ChatLinkRules LinkTo()
{
    return {.least = std::is_same_v<Mgr, AllianceMiniBossMgr> ? 4 : 3, // other bosses may leave without telling their start
            .from = ChatSender::Service,
            .words = [](const ChatLine& line) { return Boss<Mgr>().WordsOf(line); },
            .arrived = [](const ChatLine& line) { Boss<Mgr>().Hear(line); },
            .isYellow = true};
}
const ChatLink worldLink{"worldboss_campaign", LinkTo<WorldBossMgr>()};
const ChatLink tenHeroLink{"tenherobboss_campaign", LinkTo<TenHeroMgr>()};
const ChatLink allianceLink{"alliance_mini_boss_campaign", LinkTo<AllianceMiniBossMgr>()};

template <class Mgr>
std::optional<EntranceFigure> Figure(bool isPartner)
{
    const TimedBoss& boss = Boss<Mgr>();
    const TimedBossRow* who = boss.Who();
    if (!who) return {};
    for (const EncounterInfo& unit : boss.ArmyOf(who->campaignId)) {
        if (isPartner ? unit.EncounterPartnerType == kelmor::PartnerType::NonePartner : !unit.IsBoss) continue;
        const UIBattlePveHeroInfo card = CreateArmyHero(unit);
        return EntranceFigure{.name = card.name, .model = card.heroModel, .awakeningType = card.awakeningType};
    }
    return {};
}

template <class Mgr, class Told>
void HandleUpdate(const Told* told)
{
    if (!told) return Boss<Mgr>().HandleUpdate(nullptr);
    MsgAllianceMiniBossUpdateRsp state{
        .campaignId = told->campaignId, .usedTime = told->usedTime, .tryCount = told->tryCount, .startTime = told->startTime};
    if constexpr (requires { told->allianceId; }) state.allianceId = told->allianceId;
    Boss<Mgr>().HandleUpdate(&state);
}

// A boss for the gallery that came a quarter of an hour ago. The locks keep the client from asking the server about it.
template <class Mgr>
void Sample()
{
    Configuration().Load("WorldBossCampaignLevelLimit=1000\nAllianceMiniBossUnlock=none\n", "sample");
    TimedBoss& boss = Boss<Mgr>();
    const std::string& id = boss.rules.rows().front().campaignId;
    const MsgAllianceMiniBossUpdateRsp state{.campaignId = id, .usedTime = 900, .tryCount = 1, .startTime = 1};
    boss.HandleUpdate(&state);
    MsgWorldBossRecordRsp record{.tryCount = 1, .maxDamage = 81'200, .totalDamage = 81'200, .maxRank = 7, .totalRank = 9};
    for (const EncounterInfo& unit : boss.ArmyOf(id))
        record.enemyHeroes.push_back({.heroId = unit.UnitId, .defeated = false, .casualty = 333, .hp = 1000});
    for (const char* hero : {"HC001", "HC003", "HC005"})
        record.usedHeroes.push_back({.heroId = hero, .defeated = false, .casualty = 0});
    boss.HandleRecord(&record);
    MsgWorldBossHistoryRsp ranking;
    for (int place = 1; place <= 8; ++place)
        ranking.totalDamageHistory.push_back({.userId = std::to_string(place),
                                              .name = "Jorunn " + std::to_string(place),
                                              .level = 30 - place,
                                              .rank = place,
                                              .damage = 900'000 / place,
                                              .icon = "portrait_torge",
                                              .battleId = place});
    ranking.maxDamageHistory = ranking.totalDamageHistory;
    boss.HandleRanking(&ranking);
}
template <class Mgr>
void ShowSample()
{
    Sample<Mgr>();
    GameUI::SwitchWhenIdle(Boss<Mgr>().rules.screen, std::make_shared<TimedBossSetup>(Boss<Mgr>()));
}

template <class Mgr, class Told>
void Add(Game& game, MessageId update, MessageId record, MessageId history)
{
    game.answers.On(update, &HandleUpdate<Mgr, Told>);
    game.answers.On(record, [](const MsgWorldBossRecordRsp* told) { Boss<Mgr>().HandleRecord(told); });
    game.answers.OnError(record, [](ErrorCode error) {
        Refuse(error);
        Boss<Mgr>().HandleRecord(nullptr); // closes the set-up, because no fight can begin there
    });
    game.answers.On(history, [](MsgWorldBossHistoryRsp* told) { Boss<Mgr>().HandleRanking(told); });
    game.answers.OnError(history, [](ErrorCode error) {
        Refuse(error);
        Boss<Mgr>().HandleRanking(nullptr);
    });
    const auto ask = [] { Boss<Mgr>().Ask(); };
    GameUICommon::OnFirstArrival().Add(ask);
    GameCore::OnApplicationInFocusNetworkRequest().Add(ask);

    TimedBoss& boss = Boss<Mgr>();
    game.screens
        .Add<GameScreenBattleWorldBossSetup>(boss.rules.screen,
                                             {.prefab = "Game/screen_worldbosssetup", .indoors = true, .place = "field"})
        .sample = &ShowSample<Mgr>;
    game.nodes.Add(boss.rules.setup, {.passby = [] { return std::make_shared<TimedBossSetup>(Boss<Mgr>()); }});
    AddRankingBoard({.dialog = boss.Board(),
                     .title = "WORLDBOSS/RANKING",
                     .columns = {"WORLDBOSS/DAMAGE"},
                     .tabs = {"WORLDBOSS/TOTAL_DAMAGE", "WORLDBOSS/MAX_DAMAGE"},
                     .ask = [](int tab) { return tab == 0 ? Boss<Mgr>().AskRanking() : Answer{.error = NONE}; },
                     .rows = [](int tab) { return Boss<Mgr>().Ranking(tab > 0); },
                     .own = [](int tab) { return Boss<Mgr>().Own(tab > 0); },
                     .firstTab = [] { return 0; }, // only this one asks the server
                     .onUpdate = &boss.onRanking,
                     .place = ContextNodeType::WorldBossRanking});
    game.notices.Add(boss.rules.entrance, [] { return Boss<Mgr>().IsUntried(); });
    Entrances::Of(boss.rules.entrance) = {
        .isOn = [] { return Boss<Mgr>().Who() && Boss<Mgr>().rules.lock.IsOpen(); },
        .until = [] { return Boss<Mgr>().Until(); },
        .open = [](const std::string&) { Boss<Mgr>().Open(); },
        .onUpdate = []() -> kelmor::Event<>& { return Boss<Mgr>().onUpdate; },
        .ended = ask,
        .chapter = [] { return Boss<Mgr>().Chapter(); },
        .icon = [] { return Boss<Mgr>().Icon(); },
        .frame = [] { return Boss<Mgr>().Who() ? Boss<Mgr>().Who()->iconFrameColor : kWhite; },
        .frameIcon = [] { return Boss<Mgr>().Who() ? Boss<Mgr>().Who()->iconFrame : std::string(); },
        .caption = boss.rules.caption,
        .notice = boss.rules.entrance,
        .figure = &Figure<Mgr>};
}

const Feature bosses = [](Game& game) {
    game.screens
        .Add<GameScreenBasicEditTeam>("WorldBossCampaignEditTeam",
                                      {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"})
        .sample = [] {
        Sample<WorldBossMgr>();
        GameUI::SwitchWhenIdle("WorldBossCampaignEditTeam", Boss<WorldBossMgr>().Team());
    };
    game.screens.Add<GameScreenRanking>("WorldBossRanking", {.prefab = "Game/screen_ranking", .place = "field"}).sample = [] {
        Sample<WorldBossMgr>();
        GameUI::SwitchWhenIdle("WorldBossRanking", FindRankingBoard(Boss<WorldBossMgr>().Board()));
    };
    game.screens
        .Add<GameScreenTenHeroSelect>("TenHeroEditTeam",
                                      {.prefab = "Game/screen_tenheroselect", .indoors = true, .place = "field"})
        .sample = [] {
        Sample<TenHeroMgr>();
        GameUI::SwitchWhenIdle("TenHeroEditTeam", Boss<TenHeroMgr>().Team());
    };
    game.nodes.Add(ContextNodeType::WorldBossRanking, {});
    game.nodes.Add(ContextNodeType::TenHeroEditTeam, {.passby = [] { // on the way back from a trial
                       return Boss<TenHeroMgr>().Who() ? Passby(Boss<TenHeroMgr>().Team()) : Passby();
                   }});
    game.nodes.Add(ContextNodeType::WorldBossCampaignEditTeam, {.passby = [] { return Passby(); }}); // entered only with a team
    Add<WorldBossMgr, MsgWorldBossUpdateRsp>(game, MSG_WORLDBOSS_UPDATE_RSP, MSG_WORLDBOSS_RECORD_RSP,
                                             MSG_WORLDBOSS_HISTORY_RSP);
    Add<TenHeroMgr, MsgWorldBossUpdateRsp>(game, MSG_TENHERO_UPDATE_RSP, MSG_TENHERO_RECORD_RSP, MSG_TENHERO_HISTORY_RSP);
    Add<AllianceMiniBossMgr, MsgAllianceMiniBossUpdateRsp>(game, MSG_ALLIANCE_MINI_UPDATE_RSP, MSG_ALLIANCE_MINI_BOSS_SETUP_RSP,
                                                           MSG_ALLIANCE_MINI_RECORD_RSP);
};
} // namespace

} // namespace kelmor
