#pragma once

#include "ui/Dialog.h"

#include <functional>

// Opens dialogs of other features. If the feature isn't registered, only a message is logged.
namespace kelmor
{

struct UIMailEditInfo
{
    std::string toUserId, receiverStr; // receiverStr: the name to show
    bool ToGroup = false;              // sends it to the whole alliance
    std::string subject, content;
    std::function<void(const UIMailEditInfo&)> sendCallback{}; // receives the text; empty: it is sent as mail
};
void OpenMailEdit(UIMailEditInfo info, const std::string& context = "");
void SendAllianceMailMessage(const UIMailEditInfo& mail);

} // namespace kelmor
