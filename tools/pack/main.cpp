#include "AssetPacker.h"

#include <fmt/core.h>

// pack_assets DATA FOLDER [SOUNDS]: packs the game's data, and the sounds made for it, for an asset server that offers the
// folder.
int main(int count, char** arguments)
try {
    if (count != 3 && count != 4) return fmt::print(stderr, "pack_assets DATA FOLDER [SOUNDS]\n"), 2;
    const auto [bundles, changed] = kelmor::PackAssets(arguments[1], arguments[2], count == 4 ? arguments[3] : "");
    if (changed > 0) fmt::print("{} of {} bundles are new\n", changed, bundles);
} catch (const std::exception& failure) {
    fmt::print(stderr, "The assets can't be packed: {}\n", failure.what());
    return 1;
}
