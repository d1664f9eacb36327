#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// The chat with something in it, for pictures of the HUD: people, what they say, and what their games tell.
class ChatSample
{
public:
    ChatSample();
    ~ChatSample();
    static const std::vector<std::string>& Windows(); // to be shown one after the other
    static void Show(const std::string& window);
};

} // namespace kelmor
