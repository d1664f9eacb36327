#include "modes/challenges/DailyChallenge.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Plan.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroStats.h"
#include "collection/items/LootMgr.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/troops/TroopTables.h"
#include "config/ChatText.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "core/ChatLinks.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "core/WorldNotice.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Preferences.h"
#include "modes/festival/SpecialEventMgr.h"
#include "net/CombatMessage.h"
#include "net/KNetworkClient.h"
#include "net/PlayerMessage.h"
#include "player/Player.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatReplays.h"
#include "social/chat/ChatSetting.h"
#include "social/chat/ChatWords.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResDailyChallenge> s_rows{"DailyChallenge", &DescribeDailyChallenge};
const Setting<int> kCostFood{"DailyChallengeHelpCostFood", 20}, kLevelUp{"DailyChallengeHelpLevelUpLimit", 10},
    kLevelLow{"DailyChallengeHelpLevelLowLimit", 5}, kCooldown{"DailyChallengeHelpCoolDown", 600},
    kScaleEnds{"DailyChallengeAbilityScaleLevelParam", 0}, kFirstLevel{"DailyChallengeEnableLevel", 0};
const Setting<float> kShare{"DailyChallengeShare", 0.5f};
const Setting<bool> kCountsTroop{"DailyChallengeShareCalcTroop", false};
const Setting<bool> kOnlyForHelpers{"DailyChallengeHelpLevelShowLimit", false}; // hides requests that the player can't answer

// ---- posts about victories in the chat
const Setting<bool> kOnlyAnswers{"InvisibleDailyChallengeReplay", true}; // hides those that don't answer a request for help
const Setting<int> kSteps{"DailyChallengeSharePrefixCount", 0}, kHardEnough{"DailyChallengeShareOwnLimitParam", 1},
    kPrefixOfOwn{"DailyChallengeSelfCompleteSharePrefix", 99};
const Setting<float> kLevelMiddle{"DailyChallengeShareLevelParam1", 0}, kLevelSpread{"DailyChallengeShareLevelParam2", 0},
    kLevelFactor{"DailyChallengeShareLevelParam3", 0}, kStepOffset{"DailyChallengeShareOffset", 0};
const Setting<float> kAnswerFades{"DailyChallengeCompleteDisappearAnimTime", 1};
constexpr const char *kAsked = "ChallengeRequestHelpTime", *kChannels = "ChallengeToggle";

struct State
{
    std::optional<DailyChallenge> challenge;
    Deadline opens, ends;
};
Session<State> s;

std::string AskedKey() { return kAsked + Me().UserId(); }

int Positive(int value, int usual) { return value > 0 ? value : usual; }

std::vector<UIBattlePveHeroInfo> EnemiesOf(const DailyChallenge& challenge, const ResDailyChallenge& row)
{
    const ChallengePlace place = row.Place();
    return ArmyOf(place.encounter, challenge.heros, place.difficulty,
                  {.bossScale = row.abilityLevelScale, .scaleEnds = kScaleEnds, .fixedAbilities = true}, true);
}
} // namespace

const ResDailyChallenge* MgrResDailyChallenge::GetResDailyChallenge(std::string_view id)
{
    return s_rows.Find(std::string(id));
}

std::vector<Thing> ChallengePurseOf(const std::string& mode, int power, float share)
{
    const auto setting = [&](const char* name, float usual) {
        const float value = Configuration().GetFloat(mode + name, usual);
        return value > 0 ? value : usual;
    };
    std::vector<GameThingInfo> purse =
        ChallengePurse{.adjust1 = setting("ResourceAdjustParam1", 0.5f),
                       .adjust2 = setting("ResourceAdjustParam2", 300'000),
                       .gold = Configuration().GetFloat(mode + "GoldMultiply2", 100), // 0: no gold
                       .mana = setting("ManaMultiply", 70)}
            .For(power);
    for (GameThingInfo& thing : purse) thing.count = static_cast<int>(share * static_cast<float>(thing.count));
    return ThingsOf(purse);
}

std::optional<EntranceFigure> FigureOf(const std::vector<UIBattlePveHeroInfo>& army, bool isLast)
{
    if (army.empty()) return {};
    const UIBattlePveHeroInfo* boss = nullptr;
    for (const UIBattlePveHeroInfo& one : army)
        if (one.isBoss && (!boss || isLast)) boss = &one;
    const UIBattlePveHeroInfo& who = boss ? *boss : army.front();
    return EntranceFigure{.name = who.name, .model = who.heroModel, .awakeningType = who.awakeningType, .scale = 1.2f};
}

// ---- whether there is one

DailyChallengeMgr::DailyChallengeState DailyChallengeMgr::CurrentState()
{
    using enum DailyChallengeState;
    if (!s->challenge) return NotInited;
    if (s->challenge->isDone) return Done;
    if (s->opens && !s->opens.HasPassed()) return NotStart;
    return s->ends && !s->ends.HasPassed() ? Progressing : Ended;
}

const DailyChallenge* DailyChallengeMgr::Mine() { return s->challenge ? &*s->challenge : nullptr; }
Deadline DailyChallengeMgr::Until() { return CurrentState() == DailyChallengeState::Progressing ? s->ends : Deadline(); }
kelmor::Event<>& DailyChallengeMgr::OnUpdate()
{
    static kelmor::Event<> event;
    return event;
}

void DailyChallengeMgr::Initial(const DailyChallenge& challenge)
{
    s->challenge = challenge;
    s->opens = Deadline::After(challenge.startLeftSecond);
    s->ends = Deadline::After(challenge.endLeftSecond);
    OnUpdate()();
}

void DailyChallengeMgr::OpenMyDailyChallenge()
{
    if (GameUI::CurrentScreen() != "Manor") return LogWarning("The daily challenge is entered from the city");
    if (CurrentState() == DailyChallengeState::Progressing)
        SwitchIn(ContextNodeType::DailyChallengeSetup, {key::BI = std::string("daily_challenge_mine")});
    else
        Toast(CurrentState() == DailyChallengeState::Done ? "ERROR/DAILY_CHALLENGE_IS_DONE"
                                                          : "ERROR/DAILY_CHALLENGE_OUT_OF_TIME");
    PlayerMessage::SendDailyChallengeReq({}, {}, 0); // the current state of the player's own
}

// The challenge opens with the answer. Until then, the dialog "Connecting" is shown, without its usual delay.
static Process WaitForChallenge(KNetworkClient& client, Outcome<Answer> answer)
{
    const int wait = client.Monitor().BeginRequest(TEST_MSG_SIMPLE_REQ, "LOAD_CHALLENGE", true);
    const Guard over = [&client, wait] { client.Monitor().EndRequest(wait); };
    co_await answer;
}

void DailyChallengeMgr::OpenDailyChallenge(const std::string& userId, const std::string& challengeId, int startTime)
{
    if (userId != Me().UserId()) {
        GameUI::CloseDialog("HeroPreview");
        WaitForChallenge(KNetworkClient::Instance(), PlayerMessage::SendDailyChallengeReq(userId, challengeId, startTime));
    } else if (s->challenge && s->challenge->startTime == startTime) {
        OpenMyDailyChallenge();
    } else {
        Toast("ERROR/DAILY_CHALLENGE_OUT_OF_TIME");
    }
}

void DailyChallengeMgr::HandleDailyChallengeRsp(ErrorCode error, const MsgDailyChallengeRsp* answer)
{
    if (error == DAILY_CHALLENGE_NOT_EXIST || error == DAILY_CHALLENGE_IS_DONE || error == DAILY_CHALLENGE_OUT_OF_TIME)
        return Toast(ErrorText(error));
    if (error != NONE) return Refuse(error);
    if (!answer) return;
    if (answer->challengeUserId.Has() && answer->challengeUserId != Me().UserId())
        SwitchIn(ContextNodeType::DailyChallengeSetup,
                 {key::Snapshot = Passby(std::make_shared<DailyChallengeProvider>(
                      *answer->dailyChallenge, std::string(answer->challengeUserId), answer->helpFoodCost)),
                  key::BI = std::string("daily_challenge_help")});
    else if (answer->dailyChallenge.Has())
        Initial(*answer->dailyChallenge);
}

int DailyChallengeMgr::GetCostFood() { return Positive(kCostFood, 20); }
int DailyChallengeMgr::GetHelpLevelUpLimit() { return Positive(kLevelUp, 10); }
int DailyChallengeMgr::GetHelpLevelLowLimit() { return Positive(kLevelLow, 5); }
int DailyChallengeMgr::GetHelpRequestCooldown() { return Positive(kCooldown, 600); }
float DailyChallengeMgr::DailyChallengeSharePercent() { return kShare > 0 ? kShare.Get() : 0.5f; }

Deadline DailyChallengeMgr::HelpRests()
{
    const std::int64_t asked = Preferences::GetInt(AskedKey());
    if (asked == 0) return {};
    return Deadline::After(static_cast<double>(asked + GetHelpRequestCooldown() - KUtility::NowSecond()));
}
void DailyChallengeMgr::HelpAsked()
{
    Preferences::SetInt(AskedKey(), KUtility::NowSecond());
    OnUpdate()();
    Player::OnPlayerDataChanged(Me()); // its screen shows it
}

// ---- what waits there

DailyChallengeProvider::DailyChallengeProvider(DailyChallenge challenge, std::string owner, int foodCost)
    : m_challenge(std::move(challenge)), m_owner(std::move(owner)), m_foodCost(foodCost),
      m_until(m_owner.empty() ? DailyChallengeMgr::Until() : Deadline::After(m_challenge.endLeftSecond))
{
    const ResDailyChallenge* row = MgrResDailyChallenge::GetResDailyChallenge(std::string_view(m_challenge.challengeId));
    if (!row) LogError("There is no daily challenge '{}'", std::string(m_challenge.challengeId));
    if (!row) return;
    UICampaignBaseInfo info{.campaignName = row->nameKey,
                            .campaignDescription = Text(row->descKey),
                            .cost = Cost(),
                            .armyHeros = EnemiesOf(m_challenge, *row),
                            .loots = LootMgr::GetCombatRewardsFromLoots(row->lootTable, true)};
    info.enemiesPower = m_challenge.power.Has() ? m_challenge.power.Get() : ArmyPower(info.armyHeros);
    SpecialEventMgr::CheckEventLoots(BATTLE_MODE_DAILY_CHALLENGE, info.loots);
    const float share = IsOwnChallenge() ? 1 : DailyChallengeMgr::DailyChallengeSharePercent();
    info.rewards = ChallengePurseOf("DailyChallenge", info.enemiesPower, share);
    for (Thing& thing : LootMgr::GetCombatRewardsFromLoots(row->guarenteedLootTable, true)) {
        if (row->guarenteedRollScale > 1) thing.count = row->guarenteedRollScale;
        thing.count = ShareOf(thing.thing, thing.count, share);
        thing.dropRate = 0;
        info.rewards.push_back(std::move(thing));
    }
    info.until = m_until;
    info.closed = ErrorText(DAILY_CHALLENGE_OUT_OF_TIME);
    m_info = std::move(info);
}

std::optional<UICampaignBaseInfo> DailyChallengeProvider::GetCampaignInfo() const
{
    if (!m_info || !IsOwnChallenge()) return m_info;
    UICampaignBaseInfo info = *m_info;
    if (DailyChallengeMgr::CurrentState() == DailyChallengeMgr::DailyChallengeState::Done) {
        info.beaten = "ERROR/DAILY_CHALLENGE_IS_DONE";
        return info;
    }
    info.rests = DailyChallengeMgr::HelpRests();
    info.ways = {{.text = "DAILYCHALLENGE/ASK_FOR_HELP",
                  .go =
                      [] {
                          if (const DailyChallenge* mine = DailyChallengeMgr::Mine())
                              DailyChallengeProvider(*mine).RequestHelp();
                      },
                  .rests = true}};
    return info;
}

Price DailyChallengeProvider::Cost() const
{
    const int food = m_foodCost > 0 ? m_foodCost : DailyChallengeMgr::GetCostFood();
    return {GameFoodCurrency, IsOwnChallenge() ? 0 : food};
}

// A player who has asked for help can't fight until the helper has had time to arrive.
bool DailyChallengeProvider::TellRest(const char* text) const
{
    const Deadline rests = IsOwnChallenge() ? DailyChallengeMgr::HelpRests() : Deadline();
    if (rests.Remaining() <= 0) return false;
    MessageBoxTop({.title = "DAILYCHALLENGE/TITLE",
                   .content = Text(text, {KUtility::GetFriendlyTimeString(rests.Remaining())}),
                   .confirmText = "OKAY"});
    return true;
}

bool DailyChallengeProvider::EnterEdit()
{
    if (TellRest("DAILYCHALLENGE/ENTER_BATTLE_CONTENT") || !Afford(Cost())) return false;
    if (IsOwnChallenge() && DailyChallengeMgr::CurrentState() != DailyChallengeMgr::DailyChallengeState::Progressing) {
        Toast("ERROR/DAILY_CHALLENGE_IS_DONE");
        return false;
    }
    return SwitchIn(ContextNodeType::DailyChallengeEditTeam,
                    {key::Snapshot = Passby(Team()), key::BI = std::string("screen_battle_daily_challenge_setup")});
}

// Why the player's own challenge can't be won any more.
static Text WhyGone(const std::string& challenge)
{
    const DailyChallenge* mine = DailyChallengeMgr::Mine();
    if (!mine || mine->challengeId != challenge) return ErrorText(DAILY_CHALLENGE_OUT_OF_TIME);
    return mine->isDone ? ErrorText(DAILY_CHALLENGE_IS_DONE) : Text();
}

std::shared_ptr<BattleEditTeamBasicSnapshot> DailyChallengeProvider::Team() const
{
    return BattleEditTeamBasicSnapshot::Make(
        {.mode = BATTLE_MODE_DAILY_CHALLENGE,
         .team = BattleTeam_DailyChallenge,
         .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
         .back = "screen_dailychallenge_edit_team_btn_back",
         .cost = [price = Cost()] { return price; },
         .until = m_until,
         .closed = ErrorText(DAILY_CHALLENGE_OUT_OF_TIME),
         .gone = [id = std::string(m_challenge.challengeId),
                  isOwn = IsOwnChallenge()] { return isOwn ? WhyGone(id) : Text(); }, // of others only the time is known
         .mayRepeat = [] { return CombatMgr::Instance().Result().result != CombatResult_Victory; },
         .send = [id = std::string(m_challenge.challengeId), owner = m_owner](
                     std::string_view commander) { CombatMessage::SendDailyChallengeInitReq(id, owner, commander); }});
}

void DailyChallengeProvider::RequestHelp() const
{
    if (TellRest("DAILYCHALLENGE/REQUEST_HELP_DISABLE_CONTENT")) return;
    if (DailyChallengeMgr::CurrentState() != DailyChallengeMgr::DailyChallengeState::Progressing)
        return Toast("ERROR/DAILY_CHALLENGE_IS_DONE");
    Show(UIDailyChallengeInfo{UIUtility::ThousandStatsFormat(m_info ? m_info->enemiesPower : 0)});
}

// ---- asking for help

void GameDialogDailyChallengeHelp::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::content, &Self::tgeAlliance, &Self::tgeWorld>();
    type.Text<&Self::labelTitle>("DAILYCHALLENGE/ASK_FOR_HELP");
    type.Text<&Self::tgeAlliance>("CHAT_TAB_ALLIANCE");
    type.Text<&Self::tgeWorld>("CHAT_TAB_WORLD");
    type.Button<&Self::btnSend>(&Self::HandleSendMsg, "DailyChallengeAsk");
    type.Text<&Self::btnSend>("DAILYCHALLENGE/ASK");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogDailyChallengeHelp::Created()
{
    for (const Ref<UIToggle>& toggle : {tgeAlliance, tgeWorld}) On(toggle->onChanged, &Self::HandleToogeValue);
}

void GameDialogDailyChallengeHelp::Fill(const UIDailyChallengeInfo&)
{
    content->SetText(Text("DAILYCHALLENGE/REQUEST_HELP_CONTENT",
                          {KUtility::GetFriendlyTimeString(DailyChallengeMgr::GetHelpRequestCooldown())}));
    const bool hasAlliance = ChatMgr::AllianceId() > 0;
    const auto choice = Preferences::GetInt(kChannels, 2); // 1: alliance, 2: world, 3: both
    tgeAlliance->SetClickable(hasAlliance);
    tgeAlliance->SetSilently(hasAlliance && (choice & 1));
    tgeWorld->SetSilently(!hasAlliance || (choice & 2));
    HandleToogeValue();
}

void GameDialogDailyChallengeHelp::HandleToogeValue() { btnSend->SetClickable(tgeAlliance->IsOn() || tgeWorld->IsOn()); }

// The pause begins only if the request was posted.
void GameDialogDailyChallengeHelp::HandleSendMsg()
{
    const DailyChallenge* mine = DailyChallengeMgr::Mine();
    if (!mine || DailyChallengeMgr::CurrentState() != DailyChallengeMgr::DailyChallengeState::Progressing)
        return Toast("COMBAT/DAILY_CHALLENGE_NOT_IN_PROGRESS");
    const std::string link = ContructData("daily_challenge", {std::string(mine->challengeId), std::to_string(mine->startTime),
                                                              std::to_string(Me().Level()), Info().enemiesPower});
    bool isHeard = false;
    if (tgeAlliance->IsOn()) isHeard |= bool(ChatMgr::Instance().SendAllianceMsg(link));
    if (tgeWorld->IsOn()) isHeard |= bool(ChatMgr::Instance().SendWorldMsg(link));
    Preferences::SetInt(kChannels, (tgeAlliance->IsOn() ? 1 : 0) + (tgeWorld->IsOn() ? 2 : 0));
    if (!isHeard) return; // the chat has said why
    DailyChallengeMgr::HelpAsked();
    Send<MSG_DAILY_CHALLENGE_HELP_REQ>();
    Leave();
}

// ---- in the chat, and in the fight

namespace
{
// A cry for help has the challenge, its start, the owner's level and the enemies' power. Its answer has the winner's id, the
// battle, both names, the challenge, both levels, the owner's id, how hard it was, and the enemies' power.
std::string TopicOf(std::string_view owner, std::string_view challenge)
{
    return fmt::format("daily_challenge {} {}", owner, challenge);
}
std::string NameOf(std::string_view challenge)
{
    const ResDailyChallenge* row = MgrResDailyChallenge::GetResDailyChallenge(challenge);
    return Text(row ? row->nameKey : "COMBAT/DAILY_CHALLENGE").Shown();
}
// The message if the player's level is too high or too low to help; null if it isn't.
const char* WhyNotHelp(int ownerLevel)
{
    if (Me().Level() < kFirstLevel) return "DAILYCHALLENGE/LEVEL_TOO_LOW";
    const int above = Me().Level() - ownerLevel;
    if (ownerLevel < 1) return nullptr;
    if (above > DailyChallengeMgr::GetHelpLevelUpLimit()) return "DAILYCHALLENGE/LEVEL_TOO_HIGH";
    return -above > DailyChallengeMgr::GetHelpLevelLowLimit() ? "DAILYCHALLENGE/LEVEL_TOO_LOW" : nullptr;
}

Text CryWords(const ChatLine& line)
{
    const std::string name = NameOf(line.values[0]);
    const auto power = line.values.size() > 3 ? UIUtility::ParseStats(line.values[3]) : std::nullopt; // "8,200"
    return WhyNotHelp(line.Number(2))
               ? Text("COMBAT/DAILY_CHALLENGE_REQUEST_HELP_CONTENT_GREY", {name})
               : Text("COMBAT/DAILY_CHALLENGE_REQUEST_HELP_CONTENT", {name, power ? UIUtility::StatsFormat(*power) : ""});
}
bool HidesChallenges(const ChatLine&) { return !ChatSetting::IsDailyChallengeEnabled(); }
bool HidesCry(const ChatLine& line) { return HidesChallenges(line) || (kOnlyForHelpers && WhyNotHelp(line.Number(2))); }

const ChatLink request{"daily_challenge",
                       {.least = 2,
                        .words = &CryWords,
                        .tapped =
                            [](const ChatLine& line) {
                                const char* obstacle = WhyNotHelp(line.Number(2));
                                if (obstacle && line.sender != Me().UserId()) return Toast(obstacle);
                                DailyChallengeMgr::OpenDailyChallenge(line.sender, line.values[0], line.Number(1));
                            },
                        .topic = [](const ChatLine& line) { return TopicOf(line.sender, line.values[0]); },
                        .began = [](const ChatLine& line) { return std::int64_t{line.Number(1)}; },
                        .isHidden = &HidesCry}};
bool NeedsTopic() { return kOnlyAnswers; }

Text AnswerWords(const ChatLine& line)
{
    const bool hasLevels = line.values.size() > 6;
    const std::string winner = hasLevels ? WithLevel(line.values[2], line.values[5]) : line.values[2],
                      owner = hasLevels ? WithLevel(line.values[3], line.values[6]) : line.values[3];
    const std::string challenge = NameOf(line.values[4]);
    const bool isOwn = line.values.size() > 9 && line.values[0] == line.values[7];
    return WithPrefix(line.Number(8), isOwn ? Text("DAILYCHALLENGE/SHARE_CONTEXT_OWN",
                                                   {winner, challenge, UIUtility::StatsFormat(line.Number(9))})
                                            : Text("DAILYCHALLENGE/SHARE_CONTEXT", {winner, owner, challenge}));
}
int AnswerStays(const ChatLine& line)
{
    return Configuration().GetInt("DailyChallengeCompleteDisappearTime" + std::to_string(line.Number(8)), 0);
}
std::string AnsweredTopic(const ChatLine& line)
{
    const std::string owner = line.Value(7);
    return owner.empty() ? "" : TopicOf(owner, line.values[4]);
}
const ChatLink result{"dc_replay",
                      {.least = 5,
                       .words = &AnswerWords,
                       .tapped = [](const ChatLine& line) { WatchFromChat(line.values[1]); },
                       .topic = &AnsweredTopic,
                       .endsTopic = true,
                       .needsTopic = &NeedsTopic,
                       .stays = &AnswerStays,
                       .fades = [] { return *kAnswerFades; },
                       .isHidden = &HidesChallenges,
                       .isNotice = true}};

// The difficulty of the fight, from 1 for the hardest. 0 if it was easier than all steps.
int PrefixOf(int ownPower, int enemies)
{
    const float spread = kLevelSpread != 0 ? std::abs((kLevelMiddle - static_cast<float>(Me().Level())) / kLevelSpread) : 0;
    const float power = (kLevelFactor + spread) * static_cast<float>(ownPower);
    for (int i = 1; i <= kSteps; ++i) {
        const float step = Configuration().GetFloat("DailyChallengeSharePrefix" + std::to_string(i), 0);
        if ((kStepOffset + step) * power <= static_cast<float>(enemies)) return i;
    }
    return 0;
}

int PowerOf(const std::vector<BattleHero>& army)
{
    int power = 0;
    for (const BattleHero& hero : army) power += EvaluateHeroPower(*hero.memHero);
    return power;
}

int TroopPowerOf(const Battle& battle)
{
    const auto leads = [](const BattleHero& hero) {
        return !hero.troopOverrideData.empty() && hero.troopOverrideData != TroopOverrideMgr::UsualType();
    };
    const auto* leader = FindIn(battle.playerHeroes, leads);
    return kCountsTroop && leader ? TroopPowerCalc(leader->troopOverrideLevel, leader->troopOverrideStar) : 0;
}

// Answers the owner's request for help in the chat. A hard victory in the player's own challenge is also posted on its own.
void TellOfVictory(const Battle& battle, const MsgCombatEndRsp& end)
{
    if (end.result != CombatResult_Victory || !end.challengeId.Has()) return;
    const std::string me = Me().UserId(), id = std::to_string(battle.id), challenge(end.challengeId),
                      level = std::to_string(Me().Level());
    const int enemies = PowerOf(battle.enemyHeroes),
              prefix = PrefixOf(PowerOf(battle.playerHeroes) + TroopPowerOf(battle), enemies);
    const std::string power = std::to_string(enemies / 1000 * 1000);
    const bool isOwn = end.challengeOwnerId.empty() || end.challengeOwnerId == me;
    const std::vector<std::string> values{me,
                                          id,
                                          Me().Name(),
                                          isOwn ? Me().Name() : std::string(end.challengeOwnerName),
                                          challenge,
                                          level,
                                          isOwn ? level : std::to_string(end.challengeOwnerLevel),
                                          isOwn ? me : std::string(end.challengeOwnerId),
                                          std::to_string(isOwn ? kPrefixOfOwn.Get() : prefix),
                                          power};
    SendWorldNotify("dc_replay", values);
    if (WorldChat::s_current && WorldChat::s_current->HasAlliance())
        WorldChat::s_current->SendToAlliance(ContructData("dc_replay", values));
    if (isOwn && prefix >= 1 && prefix <= kHardEnough)
        SendWorldNotify("instant_replay", {id, std::to_string(BATTLE_MODE_DAILY_CHALLENGE), challenge, Me().Name(), level,
                                           std::to_string(prefix), power});
}

const BattleModeFeature fights{
    BATTLE_MODE_DAILY_CHALLENGE,
    {.title =
         [](const Battle& battle) {
             const ResDailyChallenge* row = MgrResDailyChallenge::GetResDailyChallenge(battle.challenge);
             return row ? Text(row->nameKey).Shown() : std::string();
         },
     .begin =
         [](Battle& battle) {
             const ResDailyChallenge* row = MgrResDailyChallenge::GetResDailyChallenge(battle.challenge);
             if (row) battle.enemyCooldown = static_cast<float>(row->abilityCD);
         },
     .apply = &TellOfVictory,
     .isFree = [](const Battle& battle) { return battle.plan && battle.plan->cost && battle.plan->cost().amount == 0; }}};
} // namespace

} // namespace kelmor
