#pragma once

#include "AssetPacker.h"
#include "SourceFolder.h"
#include "app/ClientControl.h"
#include "app/Launch.h"
#include "config/Session.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "server/PracticeServer.h"
#include "support/PlayTest.h"
#include "support/TestVoice.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>
#include <optional>

namespace kelmor
{

using practice::Fault;
using testing::HasSubstr;

// The whole game with its practice server, from the first frame on.
class BootTest : public PlayTest
{
protected:
    BootTest()
    {
        std::filesystem::copy(SourceFolder("data"), game, std::filesystem::copy_options::recursive);
        PackAssets(game, assets);
        Prepare();
        voice.emplace(); // after the game's own
    }
    ~BootTest() override { SessionBase::DropAll(); }

    // Only the device's folder remains from the previous start.
    void Start()
    {
        Engine::Begin();
        SessionBase::DropAll();
        log.clear();
        Prepare();
        if (knowsStory) Preferences::SetInt("SlideShowPlayed", 1);
        Launch();
    }
    [[nodiscard]] testing::AssertionResult Reach(const std::string& screen, double atMost = 60)
    {
        return Wait(screen.c_str(), [&] { return GameUI::CurrentScreen() == screen && GameUI::IsIdle(); }, atMost);
    }
    static ClientControl::State ClientState()
    {
        const auto found = Object::FindAll<ClientControl>();
        return found.empty() ? ClientControl::State::Init : found.front()->CurrentState();
    }
    [[nodiscard]] static testing::AssertionResult ReachState(ClientControl::State state, double atMost = 60)
    {
        return Wait(EnumName(state).c_str(), [&] { return ClientState() == state; }, atMost);
    }

    void WriteSheet(const std::string& name, const std::string& lines) const
    {
        ReplaceFile(game + "/sheets/" + name + ".csv", lines);
        PackAssets(game, assets);
    }
    std::string WholeLog() const
    {
        std::string all;
        for (const LogEntry& entry : log) all += entry.text + "\n";
        return all;
    }

    const std::string game = folder.path + "/game", assets = folder.path + "/assets";
    practice::PracticeServer server{{.data = folder.path + "/accounts", .assets = assets}};
    std::optional<TestVoice> voice;
    bool knowsStory = true;                      // false: the first start shows the story and waits for the player
    std::map<std::string, std::string> settings; // over those that lead to the server

private:
    void Prepare() const
    {
        std::map<std::string, std::string> all = settings;
        all.emplace("TutorialEnabled", "false");
        Install({.game = game, .kept = folder.path + "/device", .settings = server.ClientSettings(all)});
    }
};

} // namespace kelmor
