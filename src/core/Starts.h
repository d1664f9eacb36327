#pragma once

#include "engine/Process.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace kelmor
{

// Start-up steps, by name. Features register them; app/StartUp.cpp defines their order and skips names that aren't registered;
// LogIn.cpp and ClientControl.cpp run some more.
//     game.starts.Add("StoreMgr", &StoreMgr::Init);
// A step is a static function or a method of a Singleton. If it returns an Outcome, start-up waits for it.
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
    // If the step throws, the error is logged with its name, and start-up goes on. Ends at once if there is no such step.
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
