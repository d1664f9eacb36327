#pragma once

#include <vector>

namespace kelmor
{

// A further state of a screen for the gallery, besides its sample. The picture is named "Tournament_Placing".
//     const ScreenState placing{"Tournament", "Placing", [] { ShowField(TSP_DEPLOY); }};
struct ScreenState
{
    const char *screen, *name;
    void (*show)();

    ScreenState(const char* ofScreen, const char* itsName, void (*opens)()) : screen(ofScreen), name(itsName), show(opens)
    {
        All().push_back(*this);
    }
    static std::vector<ScreenState>& All()
    {
        static std::vector<ScreenState> all;
        return all;
    }
};

} // namespace kelmor
