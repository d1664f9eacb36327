#include "app/gallery/Pictures.h"

#include "app/gallery/Gallery.h"
#include "app/gallery/Shots.h"
#include "engine/Find.h"
#include "engine/Log.h"

namespace kelmor
{
namespace
{
struct Set
{
    const char* name;
    bool (*draw)(const std::filesystem::path& folder);
    const char* folder = "";
};
constexpr Set kWithoutPlayer[]{{"Cast", &DrawCast, "cast"},
                               {"Effects", &DrawEffects, "cast"},
                               {"Clash", &DrawClash, "cast"},
                               {"Fields", &DrawFields, "fields"},
                               {"Camera", &DrawCamera, "camera"}},
    kWithPlayer[]{{"Viewers", &DrawViewers},
                  {"City", &DrawCity},
                  {"Campaign", &DrawMap},
                  {"CombatNew", &DrawBattle},
                  {"Scenes", &DrawScenes, "scenes"}};
} // namespace

bool DrawPictures(const std::filesystem::path& folder, const std::string& only, const std::function<void()>& enter)
{
    if (only == "Portraits") return DrawPortraits(folder);
    bool areAllThere = true;
    const auto draw = [&](const auto& sets) {
        for (const Set& set : sets)
            if (only.empty() || only == set.name) areAllThere &= set.draw(folder / set.folder);
    };
    draw(kWithoutPlayer);
    if (Contains(kWithoutPlayer, only, &Set::name)) return areAllThere;
    if (enter) enter();
    areAllThere &= DrawGallery(folder, only);
    if (enter) draw(kWithPlayer);
    if (areAllThere && CountShots() == 0) return LogError("there is no picture \"{}\"", only), false;
    return areAllThere;
}

} // namespace kelmor
