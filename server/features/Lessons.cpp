#include "proto/city.pb.h"
#include "server/Battles.h"
#include "server/Handler.h"
#include "server/Time.h"

// The lessons of the tutorial that a player has finished.
namespace kelmor::practice
{

namespace
{

const Handler<MSG_TUTORIAL_LESSON_COMPLETE> finish = [](Player& player, const MsgTutorialLessonComplete& request) {
    constexpr std::size_t kMost = 500, kLongestName = 64;
    auto& lessons = player.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList;
    std::erase_if(lessons, [&](const MsgLessonInfo& lesson) { return lesson.lessonName == request.lessonName; });
    if (lessons.size() >= kMost || request.lessonName.Get().size() > kLongestName) return player.Refuse(SYSTEM);
    lessons.push_back({.lessonName = request.lessonName,
                       .lessonComplete = true,
                       .lessonEnabled = true,
                       .lastZoneDate = DaysOf(player).Date()});
    player.Send(MSG_TUTORIAL_LESSON_COMPLETE);
    player.Send<MSG_TUTORIAL_LESSON_UPDATE>({.lessonList = {lessons.back()}});
};

const Handler<MSG_TUTORIAL_RESET> reset = [](Player& player) {
    MsgTutorialLessonUpdate& held = player.Change<MSG_TUTORIAL_LESSON_UPDATE>();
    MsgTutorialLessonUpdate gone = std::move(held);
    held = {};
    for (MsgLessonInfo& lesson : gone.lessonList) lesson.lessonComplete = false;
    player.Send(MSG_TUTORIAL_RESET);
    player.Send<MSG_TUTORIAL_LESSON_UPDATE>(std::move(gone));
};

const Handler<MSG_TUTORIAL_BI_STEP_COMPLETE> step = [](Player& player) { player.Send(MSG_TUTORIAL_BI_STEP_COMPLETE); };

// A fight in a lesson. The tab "Tutorial" contains the enemies for its name. It has no rewards.
const BattleKind lesson{{.mode = BATTLE_MODE_TUTORIAL,
                         .team = BattleTeam_Tutorial,
                         .begin =
                             [](Player&, const MsgCombatInitReq& request, MsgCombatInitRsp& battle) {
                                 battle.scene = "battle/Meadows";
                                 battle.configuredHeros =
                                     EnemiesOf("Tutorial_" + request.campaignName, CampaignDifficultyNormal);
                                 return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
                             },
                         .end = [](Player&, const MsgCombatInitRsp&, const MsgCombatEndReq&, MsgCombatEndRsp&) {}}};

} // namespace

} // namespace kelmor::practice
