#pragma once

#include "engine/Color.h"

#include <string>
#include <string_view>

namespace kelmor
{

// What the loading screen says and shows meanwhile: chosen by weight, not what was shown last. The sheets are "Tip" and
// "LoadingImage"; an empty category means all of them.
class TipMgr
{
public:
    struct ImageInfo
    {
        std::string image;
        Color backgroundColor = Color::Hex(0x183076);
        Color frameColor = Color::Hex(0x00183A, 0.36f);
        Color ghostBarColor = Color::Hex(0x273B9D, 0.17f);
        Color progressForegroundColor = Color::Hex(0xF9AC4B);
        Color progressBackgroundColor = Color::Hex(0x273B9D);
        Color progressThumbColor = Color::Hex(0xFFBF18);
        std::string category;
        int weight = 1;
    };

    static void Init(); // reads the sheets anew: the first ones came with the game
    static bool IsInit();
    static std::string GetRandomTip(std::string_view category = {}); // the key of its text; empty if there is none
    static const ImageInfo* GetRandomImage(std::string_view category = {});
    static const ImageInfo* GetImage(int index); // in the sheet's order
};

} // namespace kelmor
