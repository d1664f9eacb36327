#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// Something that a player can do with what they own. Each kind of belongings adds its own, and DeedsTest does a thousand of
// them, mixed by chance: both sides must come to the same.
//     const Deed star{"a hero's star", [] { Mine().Evolve(AnyHero()); }};
class Deed
{
public:
    Deed(std::string name, void (*act)()) : name(std::move(name)), act(act) { All().push_back(this); }
    static std::vector<const Deed*>& All()
    {
        static std::vector<const Deed*> deeds;
        return deeds;
    }
    const std::string name;
    void (*const act)();
};

} // namespace kelmor
