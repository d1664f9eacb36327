#include "SourceFolder.h"
#include "app/gallery/Pictures.h"
#include "assets/AnimatorProxy.h"
#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/draw/Fonts.h"
#include "support/Bench.h"

using namespace kelmor;

namespace
{
// Handles the events of the clips, as in a battle.
const Message<> DEF_ExecuteEvent_{"DEF_ExecuteEvent"}, SND_Footstep_{"SND_Footstep"};
class Ears : public Component
{
    COMPONENT(Ears)
    void Hear() { ++s_heard; }
    inline static long s_heard = 0;
};
void Ears::Describe(Type<Self>& type)
{
    type.On(DEF_ExecuteEvent_, &Self::Hear);
    type.On(SND_Footstep_, &Self::Hear);
}

// Two hundred soldiers and twelve commanders, marching or attacking.
std::vector<AnimatorProxy> Armies()
{
    constexpr const char* kHeroes[]{"Harl",  "Maren", "Tilo", "Jorun", "Runa",  "Wenna",
                                    "Borek", "Gisla", "Osk",  "Vigga", "Torge", "Sael"};
    std::vector<AnimatorProxy> armies;
    for (int i = 0; i < 212; ++i) {
        const std::string name = i < 200 ? "RIG_INF_Footman" : std::string("RIG_HC101_") + kHeroes[i - 200];
        const Ref<Object> model = CharacterDef::Load(name, LoadType::Combat);
        model->Add<Ears>();
        armies.emplace_back(*model);
    }
    return armies;
}
} // namespace

int main()
{
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    if (const char* pictures = std::getenv("KELMOR_PICTURES")) {
        Fonts::Load();
        DrawCast(pictures);
    }
    if (const char* pictures = std::getenv("KELMOR_PORTRAITS")) return DrawPortraits(pictures) ? 0 : 1;
    UseLooseBundles(SourceFolder("data/bundles"));
    const std::vector<AnimatorProxy> armies = Armies();

    // Sets the same values as their owners in each frame.
    static const Name kMove{"Move"}, kMoveStart{"MoveStart"}, kAttack{"AttackDefault"}, kSpeedRatio{"SpeedRatio"};
    int frame = 0;
    const auto step = [&] {
        ++frame;
        for (std::size_t i = 0; i < armies.size(); ++i) {
            const bool marches = (static_cast<int>(i) + frame) % 240 < 120;
            armies[i].SetBool(kMove, marches);
            armies[i].SetFloat(kSpeedRatio, 0.6f);
            if ((static_cast<int>(i) + frame) % 120 == 0) armies[i].SetTrigger(marches ? kMoveStart : kAttack);
            armies[i].SetSpeed(1);
        }
        Engine::Step(1.0 / 60);
    };
    for (int i = 0; i < 500; ++i) step();
    const long before = Allocations();
    for (int i = 0; i < 500; ++i) step();
    Show("memory asked for in a frame", static_cast<double>(Allocations() - before) / 500, "times", AtMost(0));
    const auto [moving] = Fastest(step);
    Show("200 soldiers and 12 commanders moving", moving * 1e3, "ms", AtMost(0.1));
    return Ears::s_heard > 0 ? Verdict() : 1;
}
