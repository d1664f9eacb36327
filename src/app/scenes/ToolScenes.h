#pragma once

#include <string>
#include <vector>

namespace kelmor
{

std::vector<std::string> ToolScenes();       // names of the developer scenes
bool OpenToolScene(const std::string& name); // replaces the current world; false while another one is loading

} // namespace kelmor
