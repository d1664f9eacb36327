#include "SourceFolder.h"
#include "app/gallery/Pictures.h"
#include "assets/LooseBundles.h"
#include "assets/effects/FXMgr.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Particles.h"
#include "engine/Resources.h"
#include "engine/draw/Fonts.h"
#include "support/Bench.h"
#include "support/Frames.h"

#include <algorithm>
#include <chrono>

using namespace kelmor;

int main()
{
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    UseLooseBundles(GameFolder() + "/bundles");
    Engine::Begin();
    Fonts::Load();
    FXMgr::Install();
    if (const char* pictures = std::getenv("KELMOR_PICTURES")) DrawEffects(pictures);

    Object& place = Object::Make("place");
    const auto frames = [] {
        std::vector<double> times;
        for (int i = 0; i < 200; ++i) {
            const auto start = std::chrono::steady_clock::now();
            Engine::Step(1.0 / 60);
            times.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        std::ranges::nth_element(times, times.begin() + 100);
        return times[100];
    };
    const double empty = frames();
    for (int i = 0; i < 100; ++i)
        PlayEffect(std::array{"fx_buff_stun", "fx_buff_shield", "fx_burning", "fx_bolt", "fx_buff_haste"}[i % 5], place);
    const double full = frames();
    Show("effects that play", static_cast<double>(FXMgr::CountPlaying()), "", AtLeast(100));
    std::size_t particles = 0;
    for (const Particles* emitter : Particles::All()) particles += emitter->Count();
    Show("and what flies of them", static_cast<double>(particles), "particles", AtLeast(400));
    Show("100 live effects, a frame without drawing", (full - empty) * 1e3, "ms", AtMost(0.1));

    // Plays the same effect repeatedly, like hits in a fight.
    const auto play = [&place] {
        EffectHandle blow = PlayEffect("fx_hit_steel", place);
        Frames(3);
        blow.Stop();
    };
    for (int i = 0; i < 50; ++i) play();
    const long before = Allocations();
    for (int i = 0; i < 100; ++i) play();
    Show("playing a pooled effect a hundred times", static_cast<double>(Allocations() - before), "allocations", AtMost(0));
    return Verdict();
}
