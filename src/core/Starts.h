#pragma once

#include "engine/Process.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace kelmor
{

// What start-up initialises, by name. Features register theirs; the order stands in app/StartUp.cpp, and a name that
// nobody registered is skipped.
//     game.starts.Add("StoreMgr", &StoreMgr::Init);
// A static function, or a method of a Singleton. Start-up waits for one that answers with an Outcome.
class Starts
{
public:
    template <class Result>
    void Add(std::string name, Result (*init)())
    {
        Put(std::move(name), init);
    }
    template <class Result, class Manager>
    void Add(std::string name, Result (Manager::*init)())
    {
        Put(std::move(name), [init] { return (Manager::Instance().*init)(); });
    }

    bool Has(std::string_view name) const { return m_works.contains(name); }
    // One that fails is logged by its name and hinders nobody. Done at once if there is none.
    Outcome<bool> Run(std::string_view name) const;

private:
    template <class Init>
    void Put(std::string name, Init init)
    {
        m_works[std::move(name)] = [init]() -> Outcome<bool> {
            if constexpr (std::is_same_v<decltype(init()), Outcome<bool>>)
                return init();
            else
                return static_cast<void>(init()), Outcome<bool>(true);
        };
    }
    std::map<std::string, std::function<Outcome<bool>()>, std::less<>> m_works;
};

} // namespace kelmor
