#pragma once

#include "engine/Process.h"

#include <string>
#include <string_view>

// What a stranger has written, in the player's language. Another company does it; without its key nothing leaves this device.
//     if (const std::string mine = co_await Translate(words); !mine.empty()) Show(mine);
namespace kelmor
{

bool CanTranslate();
Outcome<std::string> Translate(std::string text);         // empty: it can't be told
std::string TranslationTarget(std::string_view language); // how the service calls it; empty: it doesn't know it

} // namespace kelmor
