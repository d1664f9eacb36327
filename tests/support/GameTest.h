#pragma once

#include "proto/city.pb.h"
#include "server/PracticeServer.h"
#include "support/FetchPushes.h"
#include "support/PlayTest.h"

namespace kelmor
{

// The whole game, played from the city on by a finger, against a practice server that knows the player as the test wants:
//     TEST_F(MailTest, AttachmentsAreClaimed)
//     {
//         server.With("player", [](practice::Player& me) { me.Change<MSG_MAIL_LIST_RSP>().mails = {...}; });
//         ASSERT_TRUE(EnterCity());
//         ASSERT_TRUE(Press("MailBox"));
//         ASSERT_TRUE(Reach("Mail"));
//     }
// A feature's rules alone need less: see PlayerTest.
class GameTest : public PlayTest
{
protected:
    GameTest(); // the whole city is open: how it opens is a test of its own
    ~GameTest() override;

    // Said again, the game is closed first and starts anew: what is still there then was kept.
    testing::AssertionResult EnterCity();
    void Close();
    // No faster than a finger: dialogs have faded by then. What is told before is tapped away.
    static testing::AssertionResult Press(const std::string& name);
    testing::AssertionResult Reach(const std::string& screen); // taps away what is told on the way

    practice::PracticeServer server{{.data = folder.path + "/server", .log = &ServerSays}};
    std::map<std::string, std::string> settings; // for this test, over those of the game

private:
    bool m_runs = false;
    static void ServerSays(const std::string& line);
};

} // namespace kelmor
