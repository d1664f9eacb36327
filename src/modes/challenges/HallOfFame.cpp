#include "modes/challenges/HallOfFame.h"

#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroes/HeroTables.h"
#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "core/ChatLinks.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "net/CombatMessage.h"
#include "player/PlayerMgr.h"
#include "social/Rankings.h"
#include "ui/Notices.h"
#include "ui/Seen.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
std::string s_shown; // the record whose holders are listed

bool IsWon(const GuinnessChallengeInfo& record, bool isHeroChallenge)
{
    const std::size_t place = isHeroChallenge ? 1 : 0;
    return place < record.victoryRecord.size() && record.victoryRecord[place];
}
// For a player's hero, the server tells the power without runes.
int HeroPower(const MemHero& hero, bool isPlayers) { return isPlayers ? EvaluateHeroPower(hero) : hero.power; }
int TeamPower(const std::vector<BattleHero>& army, bool isPlayers)
{
    int power = 0;
    for (const BattleHero& one : army) power += HeroPower(one.memHero, isPlayers);
    return power;
}
// The rewards of a table. Only uncertain ones show their chance.
std::vector<Thing> Rewards(std::string_view table)
{
    constexpr int kCertain = 10'000;
    std::vector<Thing> things = LootMgr::GetCombatRewardsFromLoots(table);
    for (Thing& thing : things)
        if (thing.dropRate >= kCertain) thing.dropRate = 0;
    return things;
}
IdNameMapping CardOf(const GuinnessChallengeRecord& record)
{
    return {.userId = record.userId,
            .userName = record.userName,
            .level = record.level,
            .allianceName = record.allianceName,
            .portrait = record.portrait,
            .portraitFrame = record.portraitFrame};
}
// A fight that the player has won once is free.
Price CostOf(std::string_view id, bool isHeroChallenge)
{
    const GuinnessChallengeInfo* record = GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo(id);
    return {GameFoodCurrency, !record || IsWon(*record, isHeroChallenge) ? 0 : record->foodCost.Get()};
}
} // namespace

const GuinnessChallengeInfo* GuinnessChallengeMgr::GetGuinnessChallengeInfo(std::string_view id) const
{
    for (const Group& group : m_groups)
        for (const GuinnessChallengeInfo& record : group)
            if (record.challengeId == id) return &record;
    return nullptr;
}

// Groups stand in the order in which their first record came.
void GuinnessChallengeMgr::Update(const std::vector<GuinnessChallengeInfo>& records)
{
    GuinnessChallengeMgr& self = Instance();
    self.m_groups.clear();
    for (const GuinnessChallengeInfo& record : records) {
        auto group = std::ranges::find(self.m_groups, record.challengeIndex.Get(),
                                       [](const Group& one) { return one.front().challengeIndex.Get(); });
        if (group == self.m_groups.end()) group = self.m_groups.insert(group, Group());
        group->push_back(record);
    }
    Notices::Touch("HallOfFame");
    self.onUpdate();
}

static Process ShowChallenges(GuinnessChallengeMgr&)
{
    const Sight city("Manor");
    co_await Until([&city] { return !city.IsBehindNotice(); });
    if (city.IsSeen()) SwitchIn(ContextNodeType::GuinnessChallengePreview); // the player may have left the city meanwhile
}

void GuinnessChallengeMgr::UpdateGuinnessChallenge(const MsgGuinnessChallengeOpenRsp& answer)
{
    Update(answer.guinnessChallenges);
    if (!answer.openScreen) return;
    if (!answer.guinnessChallenges.empty())
        ShowChallenges(Instance());
    else if (IsSeen("Manor"))
        Toast("HALL_OF_FAME_COMING_SOON", MessageType::Warning);
}

bool GuinnessChallengeMgr::ShowNotice()
{
    if (!Exists() || Instance().m_groups.empty()) return false;
    for (const Group& group : Instance().m_groups)
        for (const GuinnessChallengeInfo& record : group)
            if (record.breakRecord ||
                (record.victoryRecord.size() >= 2 && (record.victoryRecord[0] || record.victoryRecord[1])))
                return false;
    return true;
}

// ---- a fight

GuinnessChallengeSetupProvider::GuinnessChallengeSetupProvider(std::string_view id, bool isHeroChallenge)
    : m_id(id), m_isHeroChallenge(isHeroChallenge)
{
    const GuinnessChallengeInfo* record = GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo(id);
    if (!record) return;
    constexpr std::array<std::pair<int, int>, 6> kPlaces{{{1, 1}, {2, 2}, {3, 1}, {3, 2}, {1, 2}, {3, 0}}};
    const std::string text = "GUINNESS/" + ToUpper(m_id), kind = isHeroChallenge ? "" : "_1";
    const bool isWon = IsWon(*record, isHeroChallenge);
    const auto& army = isHeroChallenge ? record->playerHeroes : record->enemyHeroes;
    UICampaignBaseInfo info{
        .campaignName = text + "_NAME" + kind,
        .campaignDescription = isHeroChallenge && record->userId == Me().UserId()
                                   ? Text("GUINNESS/OWN_TEAM")
                                   : Text(text + "_DESCRIPTION" + kind, {KUtility::GetFriendlyTimeString(record->time)}),
        .cost = CostOf(id, isHeroChallenge),
        .enemiesPower = TeamPower(army, isHeroChallenge),
        .rule = {.title = "GUINNESS/GUINNESS_CHALLENGE_INFO_TITLE", .content = "GUINNESS/GUINNESS_CHALLENGE_INFO_DESC"}};
    for (const BattleHero& one : army) {
        const MemHero& hero = one.memHero;
        EncounterInfo unit{.UnitId = hero.id, .UnitLevel = hero.level, .ColorRank = hero.colorRank, .Stars = hero.star};
        const std::size_t place = info.armyHeros.size();
        if (place < kPlaces.size()) std::tie(unit.Row, unit.Column) = kPlaces[place];
        UIBattlePveHeroInfo& card = info.armyHeros.emplace_back(CreateArmyHero(unit));
        card.power = HeroPower(hero, isHeroChallenge);
    }
    if (isHeroChallenge || !isWon) info.rewards = Rewards(record->victoryLoot);
    if (!isHeroChallenge && !record->breakRecord) info.loots = Rewards(record->breakLoot);
    for (Thing& thing : info.loots) thing.context = "Special";
    if (!isHeroChallenge && (record->breakRecord || !info.loots.empty()))
        info.campaignDescription =
            Text::Ready(info.campaignDescription.Shown() + " " +
                        Text(record->breakRecord ? "GUINNESS/BREAK_RECORD_TIP" : "GUINNESS/RECORD_REWARDS").Shown());
    if (isHeroChallenge && isWon) info.beaten = "MINIBOSS/CURRENT_MINI_BOSS_DEFEATED";
    m_info = std::move(info);
}

bool GuinnessChallengeSetupProvider::EnterEdit()
{
    if (!m_info || !Afford(m_info->cost)) return false;
    const CampaignDifficulty difficulty = m_isHeroChallenge ? CampaignDifficultyElite : CampaignDifficultyNormal;
    const auto team = BattleEditTeamBasicSnapshot::Make(
        {.mode = BATTLE_MODE_GUINNESS_CHALLENGE,
         .team = BattleTeam_GuinnessChallenge,
         .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
         .cost = [id = m_id, isHero = m_isHeroChallenge] { return CostOf(id, isHero); },
         .mayRepeat = [isHero = m_isHeroChallenge] { return !isHero; },
         .send = [id = m_id, difficulty](
                     std::string_view commander) { CombatMessage::SendGuinnessChallengeInitReq(id, difficulty, commander); }});
    return SwitchIn(ContextNodeType::GuinnessChallengeEditTeam,
                    {key::Snapshot = Passby(team), key::BI = std::string("screen_battle_guinness_challenge_setup")});
}

// ---- the hall

void UIGuinnessChallengeInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelKind, &Self::playerName, &Self::allianceName, &Self::powerValue, &Self::tier, &Self::time,
               &Self::icon, &Self::rewards>();
    type.Button<&Self::btnEnter>(&Self::Enter);
    type.Button<&Self::btnRecord>(&Self::ShowRecord);
    type.Text<&Self::btnRecord>("GUINNESS/RECORDS");
}

void UIGuinnessChallengeInfo::Created()
{
    rewards->SetRoom({500, 104});
    rewards->SetTouchable(false); // its empty part lies over the buttons
}

bool UIGuinnessChallengeInfo::Show(const UIGuinnessEntry& entry)
{
    const GuinnessChallengeInfo* record = GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo(entry.id);
    if (!record) return false;
    m_entry = entry;
    const GuinnessUserInfo& holder = record->userInfo;
    labelKind->SetText(Text("GUINNESS/" + ToUpper(entry.id) + (entry.isHeroChallenge ? "_NAME" : "_NAME_1")));
    playerName->SetText(Text::Plain(std::string(holder.name)));
    allianceName->SetText(Text::Plain(std::string(holder.allianceName)));
    // A record to break can have a picture of its own.
    const std::string picture =
        entry.isHeroChallenge
            ? ""
            : Configuration().Get(std::string(record->specialChallengeId) + "HallOfFameIcon", "icon_chat_reward_1");
    icon->Show(picture.empty() ? std::string(holder.portrait) : picture, std::string(holder.frameIcon), holder.level);
    powerValue->SetText(Text("GUINNESS/POWER",
                             {UIUtility::NumFormat(TeamPower(entry.isHeroChallenge ? record->playerHeroes : record->enemyHeroes,
                                                             entry.isHeroChallenge))}));
    tier->SetText(Text("GUINNESS/CHALLENGE_TIER", {std::to_string(record->tier)}));
    time->GetObject().SetActive(record->time.Has());
    time->SetText(Text("GUINNESS/GUINNESS_VICTORY_TIME", {KUtility::GetFriendlyTimeString(record->time)}));
    std::vector<Thing> things = Rewards(entry.isHeroChallenge ? record->victoryLoot : record->breakLoot);
    for (Thing& thing : things) thing.name = {};
    rewards.Show(std::move(things), {.most = 3});
    btnEnter->SetText(Text(IsWon(*record, entry.isHeroChallenge) ? "CAMPAIGN/CLEARED" : "PVP/CHALLENGE"));
    btnEnter->SetName("Record_" + entry.Key());
    Changed();
    return true;
}

void UIGuinnessChallengeInfo::Enter()
{
    SwitchIn(ContextNodeType::GuinnessChallengeSetup,
             {key::Snapshot = Passby(std::make_shared<GuinnessChallengeSetupProvider>(m_entry.id, m_entry.isHeroChallenge))});
}

void UIGuinnessChallengeInfo::ShowRecord()
{
    const GuinnessChallengeInfo* record = GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo(m_entry.id);
    if (!record) return;
    if (record->records.empty()) return Toast("GUINNESS/GUINNESS_CHALLENGE_NOT_RECORD", MessageType::Warning);
    s_shown = m_entry.id;
    for (const GuinnessChallengeRecord& one : record->records) {
        IdNameMapping card = CardOf(one);
        PlayerMgr::Instance().UpdateIdNameCache(card);
    }
    ShowRanking("GuinnessChallengeRecord");
}

void UIGuinnessChallengeInfo::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (!m_entry.isHeroChallenge) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 3);
}

void GameScreenGuinnessPreview::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::grid>();
    type.Text<&Self::labelTitle>("GUINNESS/GUINNESS_CHALLENGE_PREVIEW_TITLE");
    type.Button<&Self::btnBack>(&Self::Back, "HallOfFameBack");
}

void GameScreenGuinnessPreview::Attach(GuinnessChallengeMgr& hall) { Follow(hall.onUpdate, &Self::Changed); }

// The first record of each group is to be broken, and the teams of its first three holders to be beaten.
void GameScreenGuinnessPreview::Fill(GuinnessChallengeMgr& hall)
{
    constexpr std::size_t kLeast = 3;
    std::vector<UIGuinnessEntry> entries;
    for (const GuinnessChallengeMgr::Group& group : hall.GetGuinnessChallengeInfos()) {
        if (group.size() < kLeast) continue;
        entries.push_back({std::string(group.front().challengeId), false});
        for (std::size_t i = 0; i < kLeast; ++i) entries.push_back({std::string(group[i].challengeId), true});
    }
    grid->SetRoom({1380, 880});
    grid->perLine = 2;
    grid.Show(std::move(entries), {.keepPlace = true});
}

const Feature hallOfFameBoard = [](Game&) {
    static kelmor::Event<> none;
    AddRankingBoard({.dialog = "GuinnessChallengeRecord",
                     .title = "GUINNESS/GUINNESS_CHALLENGE_RANK_TITLE",
                     .columns = {"ROL/RANKINGS_TIME"},
                     .rows =
                         [](int) {
                             std::vector<RankingLine> lines;
                             if (const auto* record = GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo(s_shown))
                                 for (const GuinnessChallengeRecord& one : record->records)
                                     lines.push_back({.playerId = std::string(one.userId),
                                                      .place = static_cast<int>(lines.size()) + 1,
                                                      .values = {KUtility::GetFriendlyTimeString(one.time)},
                                                      .card = CardOf(one)});
                             return lines;
                         },
                     .onUpdate = &none});
};

namespace
{
const Setting<int> kNewsStays{"GuinnessChallegneBreakRecordDisappearTime", 300};
const Setting<float> kNewsFades{"GuinnessChallegneBreakRecordDisappearAnimTime", 1};
const ChatLink broken{"guinness_challenge",
                      {.least = 4,
                       .words =
                           [](const ChatLine& line) {
                               return Text("GUINNESS/GUINNESS_BREAK_MESSAGE",
                                           {line.values[0], line.values[1], KUtility::GetFriendlyTimeString(line.Number(3)),
                                            Text("GUINNESS/" + ToUpper(line.values[2]) + "_NAME").Shown()});
                           },
                       .stays = [](const ChatLine&) { return *kNewsStays; },
                       .fades = [] { return *kNewsFades; },
                       .isNotice = true}};
} // namespace

} // namespace kelmor
