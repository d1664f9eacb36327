#include "modes/dungeons/RandomDungeonMgr.h"

#include "battle/Plan.h"
#include "battle/team/EditTeam.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapNews.h"
#include "modes/dungeons/Realms.h"
#include "net/CombatMessage.h"

namespace kelmor
{
using namespace proto;
using namespace std::string_literals;

namespace
{
const SheetTable<RandomDungeonDef> kDefs{"RandomDungeonDef", &DescribeRandomDungeon};
const SheetTable<RandomDungeonTier> kTiers{"RandomDungeonTier", &DescribeRandomDungeonTier};
const Setting<bool> kPrompts{"EnableRandomDungeonPrompt", true};
constexpr int kRunes = 10; // the number of runes shown as possible rewards

struct State
{
    std::string id;
    CampaignDifficulty difficulty = CampaignDifficultyUnknown;
    int chapter = 0, foodCost = 0;
    Deadline until;
};
Session<State> s;

Text TheyAreGone() { return Text("RANDOM_DUNGEON_CLOSED_MSG", {Text(RandomDungeonMgr::GetNameLocKey(s->id)).Shown()}); }

struct RandomDungeonSetupSnapshot : PassbyRecord, IBattleBaseSetupInfoProvider
{
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override
    {
        if (s->id.empty()) return {};
        const std::string upper = ToUpper(s->id);
        UICampaignBaseInfo info{.campaignName = RandomDungeonMgr::GetNameLocKey(s->id),
                                .campaignDescription = "REALMS/" + upper + "_DESC",
                                .chapter = s->chapter,
                                .cost = {GameFoodCurrency, s->foodCost},
                                .until = s->until,
                                .closed = TheyAreGone(),
                                .rule = {.title = "RULE/" + upper + "_TITLE", .content = "RULE/" + upper + "_CONTENT"}};
        if (const RandomDungeonTier* tier = kDefs.Find(s->id) ? kTiers.Find(s->id, s->difficulty) : nullptr)
            info.armyHeros = ArmyOf(RealmMgr::GetUIEncounterInfo(tier->realmId));
        info.enemiesPower = ArmyPower(info.armyHeros);
        info.loots = {ThingOf(GameGoldCurrency, 0),
                      {.name = "GAMETHING/RUNE", .icon = "icon_rune", .itemType = UIItemType::Rune}};
        return info;
    }
    bool Back() override
    {
        if (RandomDungeonMgr::Chapter() == 0) return ToTheMap();
        SwitchBack("screen_random_dungeon_btn_back");
        return true;
    }
    bool EnterEdit() override
    {
        if (!CampaignMgr::Instance().RuneFullWarning(true, kRunes, {[] { RandomDungeonSetupSnapshot().EnterEdit(); }}))
            return false;
        if (!Afford({GameFoodCurrency, s->foodCost})) return false;
        Lessons::Trigger(TutorialEventTrigger::SetupConifrm);
        const auto team = RandomDungeonMgr::Team();
        return team && SwitchIn(ContextNodeType::RandomDungeonEditTeam,
                                {key::Snapshot = Passby(team), key::BI = "screen_random_dungeon_btn_enter"s});
    }
    static bool ToTheMap() // the dungeon has closed
    {
        const auto map = ContextNodeType::CampaignRegion;
        SwitchOut(ClientContext::Instance().HasNodeInStack(map) ? map : ContextNodeType::None);
        return true;
    }
};

// The team's screen leads out, too.
struct RandomDungeonEditTeamSnapshot : BattleEditTeamBasicSnapshot
{
    using BattleEditTeamBasicSnapshot::BattleEditTeamBasicSnapshot;
    bool TurnBack() override
    {
        return RandomDungeonMgr::Chapter() == 0 ? RandomDungeonSetupSnapshot::ToTheMap()
                                                : BattleEditTeamBasicSnapshot::TurnBack();
    }
};
} // namespace

kelmor::Event<>& RandomDungeonMgr::onRandomDungeonUpdated()
{
    static kelmor::Event<> event;
    return event;
}

std::string RandomDungeonMgr::IdOf(std::string_view realmId)
{
    const auto* tier = FindIn(kTiers.Rows(), realmId, &RandomDungeonTier::realmId);
    return tier ? tier->id : std::string();
}
int RandomDungeonMgr::Chapter() { return !s->id.empty() && s->until && !s->until.HasPassed() ? s->chapter : 0; }
Deadline RandomDungeonMgr::Until() { return s->until; }
std::string RandomDungeonMgr::GetNameLocKey(std::string_view id) { return "REALMS/" + ToUpper(std::string(id)) + "_NAME"; }

void RandomDungeonMgr::HandleRandomDungeonUpdate(const MsgRandomDungeonUpdateRsp& news)
{
    const bool isKnown = Chapter() == news.triggerChapter && s->id == news.id; // only the player's data was reloaded
    *s = {.id = std::string(news.id),
          .difficulty = news.difficulty,
          .chapter = news.triggerChapter,
          .foodCost = news.foodCost,
          .until = Deadline::At(news.closeTime / 1000)};
    Log("Random dungeon update \"{}\" Chapter=\"{}\" TriggerTime={} CloseTime={}", s->id, s->chapter,
        KUtility::MsToUserLocalTime(news.triggerTime).ToText(), KUtility::MsToUserLocalTime(news.closeTime).ToText());
    if (!isKnown && !s->id.empty() && CampaignMgr::GetChapterInfo(s->chapter)) {
        const std::string name = Text(GetNameLocKey(s->id)).Shown();
        TellFromTheRoad({.title = Text::Plain(name),
                         .content = Text("RANDOM_DUNGEON_TRIGGERED_MSG", {name, NumberOf(s->chapter)}),
                         .icon = "icon_dungeon",
                         .isCurrent = [id = s->id] { return Chapter() > 0 && s->id == id; }},
                        s->chapter,
                        kPrompts ? UIPromptInfo{.title = "RANDOMGOBLINS_CHALLENGE_TITLE",
                                                .content = "MINIBOSS/MINIBOSS_TRIGGER_IN_CAMPAIGN_CONTENT"}
                                 : UIPromptInfo());
    }
    onRandomDungeonUpdated()();
}

void RandomDungeonMgr::Finish()
{
    if (s->id.empty()) return;
    Log("Random dungeon finished \"{}\"", s->id);
    *s = {};
    onRandomDungeonUpdated()();
}

std::shared_ptr<PassbyRecord> RandomDungeonMgr::Setup() { return std::make_shared<RandomDungeonSetupSnapshot>(); }

std::shared_ptr<BattleEditTeamBasicSnapshot> RandomDungeonMgr::Team()
{
    const int chapter = Chapter();
    if (chapter == 0) return nullptr;
    BattlePlan plan{
        .mode = BATTLE_MODE_RANDOM_DUNGEON,
        .team = BattleTeam_Dungeon,
        .secondary = s->id,
        .ifEmpty = "ERROR/EMPTY_DUNGEON_HERO_TEAM",
        .back = "screen_random_dungeon_editteam_btn_back",
        .cost = [food = s->foodCost] { return Price{GameFoodCurrency, food}; },
        .check =
            [chapter] {
                if (IsTriggered(chapter)) return true;
                Toast("ERROR/DUNGEON_NOT_EXIST", MessageType::Error);
                return false;
            },
        .until = s->until,
        .closed = TheyAreGone(),
        .send = [id = s->id](std::string_view commander) { CombatMessage::SendRandomDungeonCombatInitReq(id, commander); }};
    TeamBaseInfo team = BattleEditTeamBasicSnapshot::LastTeam(plan.team, plan.secondary);
    auto shown = std::make_shared<RandomDungeonEditTeamSnapshot>(std::move(plan), std::move(team));
    shown->titleValue = "EDITTEAM/RANDOM_DUNGEON_TITLE";
    return shown;
}

} // namespace kelmor
