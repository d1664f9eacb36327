#pragma once

#include <map>
#include <string>

// Settings of the practice server, including the client versions that it accepts.
//     curl "127.0.0.1:18500/practice/set?status=closed"
namespace kelmor::practice
{

struct Settings
{
    std::string status = "on"; // anything else is maintenance

    // The newest app version, and the oldest and newest that may log in; empty: no limit.
    std::string version = "1.0.0";
    std::string versionMin;
    std::string versionMax;
    std::string link;
    std::string codeVersion;

    // A hot update: the folder of its bundles and its manifest lines.
    std::string assetVersion;
    std::string assetUpdate;

    std::string groups = "1=Practice 1,2=Practice 2"; // "id=name" for each; accounts belong to one group
    std::string chat;                                 // the chat server's address
    std::string packed = "yes"; // whether long answers are compressed; "no" makes them readable with other tools
};

// Calls f("status", settings.status) and so on for all settings, for commands that name them.
template <class S, class F>
void EachSetting(S& settings, F f)
{
    f("status", settings.status), f("version", settings.version), f("versionMin", settings.versionMin);
    f("versionMax", settings.versionMax), f("link", settings.link), f("codeVersion", settings.codeVersion);
    f("assetVersion", settings.assetVersion), f("assetUpdate", settings.assetUpdate);
    f("groups", settings.groups), f("chat", settings.chat), f("packed", settings.packed);
}

} // namespace kelmor::practice
