#pragma once

#include <map>
#include <string>

// What the practice server says of itself and of the client it wants.
//     curl "127.0.0.1:18500/practice/set?status=closed"
namespace kelmor::practice
{

struct Settings
{
    std::string status = "on"; // anything else is maintenance

    // The newest app, the oldest and the newest that may play; an empty text sets no limit.
    std::string version = "1.0.0";
    std::string versionMin;
    std::string versionMax;
    std::string link;
    std::string codeVersion;

    // A hot update: the folder of its bundles and its manifest lines.
    std::string assetVersion;
    std::string assetUpdate;

    std::string groups = "1=Practice 1,2=Practice 2"; // each with its id; players of one don't exist in another
    std::string chat;                                 // the chat server's address
    std::string packed = "yes";                       // long answers; "no" for those who read them with other tools
};

// The settings by name, for commands from outside: f("status", settings.status) and so on.
template <class S, class F>
void EachSetting(S& settings, F f)
{
    f("status", settings.status), f("version", settings.version), f("versionMin", settings.versionMin);
    f("versionMax", settings.versionMax), f("link", settings.link), f("codeVersion", settings.codeVersion);
    f("assetVersion", settings.assetVersion), f("assetUpdate", settings.assetUpdate);
    f("groups", settings.groups), f("chat", settings.chat), f("packed", settings.packed);
}

} // namespace kelmor::practice
