#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// What one page of the gallery costs on a device with two processors, in the quality that the game chooses there. Times in
// seconds.
struct PageTime
{
    std::string name;
    double first = 0;      // the first picture, before anything on it has been drawn
    double frame = 0;      // a usual frame after that
    double processors = 0; // the same in time of both processors together
    double memory = 0;     // of the whole program after the page, in megabytes
};

// Plays the game with the practice server and measures all pages, or only those of one screen or dialog. Runs in a process of
// its own. Call it before anything else.
std::vector<PageTime> MeasurePages(const std::string& only);

} // namespace kelmor
