#pragma once

#include "engine/Process.h"

#include <string>
#include <string_view>

// Translates messages from other players into the player's language. Uses an outside service. Without a key for that service,
// no text leaves the device.
//     if (const std::string mine = co_await Translate(words); !mine.empty()) Show(mine);
namespace kelmor
{

bool CanTranslate();
Outcome<std::string> Translate(std::string text);         // empty if the text can't be translated
std::string TranslationTarget(std::string_view language); // the service's code for a language; empty if it isn't supported

} // namespace kelmor
