#include "config/SheetSource.h"
#include "core/Happenings.h"
#include "engine/Engine.h"
#include "modes/events/SeasonEventMgr.h"
#include "player/PlayerMgr.h"
#include "social/mail/MailMgr.h"
#include "social/quests/QuestMgr.h"
#include "support/Bench.h"

#include "SourceFolder.h"

// Counting frequent actions for all active quests, and opening a long mailbox.
using namespace kelmor;
using namespace kelmor::proto;

int main()
{
    Engine::Begin();
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    PlayerMgr::Instance().UpdatePlayer("me");

    // More quests than the game will have, all counting the same action.
    std::vector<ResQuestInfo> rows(200);
    std::vector<Goal> goals;
    for (ResQuestInfo& row : rows) {
        row = {.questID = "Quest", .tempType = GAME_EVENT_TYPE_USEITEM, .requireCount = 1'000'000, .requireID = "Elixir"};
        goals.push_back(GoalOf(row));
    }
    struct Nobody final : Reached
    {
        int Level() const override { return 1; }
        int BuildingLevel(BuildingType) const override { return 1; }
        int Heroes(int) const override { return 1; }
        int HeroesOfKind(int) const override { return 1; }
        int AwakenedHeroes(int, std::string_view) const override { return 1; }
        int Nodes(int, std::string_view) const override { return 1; }
        int FirstStarsOf(std::string_view) const override { return 1; }
    } const nobody;
    const Happening drunk{.kind = GAME_EVENT_TYPE_USEITEM, .id = "Large_Elixir_Of_Patience", .count = 1};

    SeasonEventMgr& season = SeasonEventMgr::Instance();
    SeasonEventData busy{.season = "1", .state = SES_START, .remainingTime = 1'000'000};
    busy.currentEventNode.assign(200, {.baseId = "Names_Feast", .state = QUEST_STATE_TYPE_INPROGRESS});
    season.UpdateInfo(busy);
    const Happening sip{.kind = GAME_EVENT_TYPE_USEITEM, .id = "Large_Elixir_Of_Patience"}; // counts 0: no task ends

    std::vector<Mail> mails;
    for (int i = 1; i <= 200; ++i)
        mails.push_back({.mailId = i, .senderId = "100", .title = "MAIL/POWER_RANK", .text = "MAIL/POWER_RANK_TEXT#3"});
    const auto [counted, told, opened] = Fastest(
        [&] {
            for (const Goal& goal : goals) Use(Count(goal, 3, drunk, nobody));
        },
        [&] { Happened(sip); }, [&] { MailMgr::Instance().ReloadMails(mails); });
    Show("a deed that concerns 200 quests", counted * 1e3, "ms", AtMost(0.01));
    Show("one that concerns 200 tasks of a season", told * 1e3, "ms", AtMost(0.01));
    Show("200 letters", opened * 1e3, "ms", AtMost(2));
    Engine::Quit();
    return Verdict();
}
