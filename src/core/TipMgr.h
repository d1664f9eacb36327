#pragma once

#include "engine/Color.h"

#include <string>
#include <string_view>

namespace kelmor
{

// Chooses the tip and the picture for the loading screen, at random by weight and without recent ones. The sheets are "Tip" and
// "LoadingImage". An empty category means all.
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

    static void Init(); // reloads the sheets: start-up begins with those that ship with the game
    static bool IsInit();
    static std::string GetRandomTip(std::string_view category = {}); // a text key; empty if there is none
    static const ImageInfo* GetRandomImage(std::string_view category = {});
    static const ImageInfo* GetImage(int index); // in the sheet's order
};

} // namespace kelmor
