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

// The music of scenes that name none: that of the row without scene and mode.
std::string UsualMusic()
{
    const Row* row = kScenes.Find(std::string());
    return row && !row->music.empty() ? row->music : "mus_battle_01";
}
} // namespace

std::string SceneInfo::GetBattleMusic(const Battle& battle)
{
    if (!battle.mode) return UsualMusic();
    const std::string scene = battle.scene.substr(0, battle.scene.find('@'));
    const std::string mode = EnumName(battle.mode->mode).substr(std::string_view("BATTLE_MODE_").size());
    for (const std::string& key : {scene + mode, kModeFirst ? mode : scene, kModeFirst ? scene : mode})
        if (const Row* row = kScenes.Find(key)) return row->music.empty() ? UsualMusic() : row->music;
    return UsualMusic();
}

} // namespace kelmor
