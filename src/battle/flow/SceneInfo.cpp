#include "battle/flow/SceneInfo.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"

namespace kelmor
{

namespace
{
struct Row
{
    std::string scene, mode, music; // the mode without "BATTLE_MODE_"
};
const SheetTable<Row> kScenes{"SceneInfo", [](Columns<Row>& column) {
                                  column("Scene Name", &Row::scene);
                                  column("Battle Mode", &Row::mode);
                                  column("Scene Music", &Row::music);
                                  column.Key(column->scene + column->mode);
                              }};
const Setting<bool> kModeFirst{"SceneInfoBattleModeFirst", false};
constexpr const char* kUsualMusic = "music_battle";
} // namespace

std::string SceneInfo::GetBattleMusic(const Battle& battle)
{
    if (!battle.mode) return kUsualMusic;
    const std::string scene = battle.scene.substr(0, battle.scene.find('@'));
    const std::string mode = EnumName(battle.mode->mode).substr(std::string_view("BATTLE_MODE_").size());
    for (const std::string& key : {scene + mode, kModeFirst ? mode : scene, kModeFirst ? scene : mode, std::string()})
        if (const Row* row = kScenes.Find(key)) return row->music.empty() ? kUsualMusic : row->music;
    return kUsualMusic;
}

} // namespace kelmor
