#pragma once

#include <string>
#include <vector>

namespace kelmor
{

std::vector<std::string> ToolScenes();       // developers' scenes, by name
bool OpenToolScene(const std::string& name); // in the place of the world that is shown; false while another one comes

} // namespace kelmor
