#pragma once

#include <string_view>

// Named flags by which lessons hold back what would distract from them: "PveShopDisable" keeps the shop's offers off the
// campaign's map. Off until a lesson says otherwise.
namespace kelmor::TutorialSwitches
{

bool Get(std::string_view name);
void Set(std::string_view name, bool on);

} // namespace kelmor::TutorialSwitches
