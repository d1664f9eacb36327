#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// A chat with sample players and messages, for pictures of the HUD.
class ChatSample
{
public:
    ChatSample();
    ~ChatSample();
    static const std::vector<std::string>& Windows(); // to be shown one after the other
    static void Show(const std::string& window);
};

} // namespace kelmor
