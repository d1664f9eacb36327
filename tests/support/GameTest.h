#pragma once

#include "proto/city.pb.h"
#include "server/PracticeServer.h"
#include "support/FetchPushes.h"
#include "support/PlayTest.h"

namespace kelmor
{

// Plays the whole game by taps, starting in the city, against a practice server whose account the test prepares:
//     TEST_F(MailTest, AttachmentsAreClaimed)
//     {
//         server.With("player", [](practice::Player& me) { me.Change<MSG_MAIL_LIST_RSP>().mails = {...}; });
//         ASSERT_TRUE(EnterCity());
//         ASSERT_TRUE(Press("MailBox"));
//         ASSERT_TRUE(Reach("Mail"));
//     }
// To test only a feature's rules, use PlayerTest.
class GameTest : public PlayTest
{
protected:
    GameTest(); // all buildings of the city are unlocked
    ~GameTest() override;

    // Starts the game and enters the city. A second call restarts the game, to test what has been saved.
    testing::AssertionResult EnterCity();
    void Close();
    // Taps a widget and waits until dialogs have faded. Closes messages that appear first.
    static testing::AssertionResult Press(const std::string& name);
    testing::AssertionResult Reach(const std::string& screen); // waits for this screen; closes messages that appear
    static bool Shows(const std::string& screen);              // whether this screen is open and has faded in

    struct Step
    {
        const char *press, *reach = nullptr; // null: doesn't wait for a screen
    };
    testing::AssertionResult TakeSteps(std::initializer_list<Step> steps);       // ends at the first failure
    static testing::AssertionResult Do(std::initializer_list<const char*> taps); // the same with taps alone

    practice::PracticeServer server{{.data = folder.path + "/server", .log = &ServerSays}};
    std::map<std::string, std::string> settings; // override the game's

private:
    bool m_runs = false;
    static void ServerSays(const std::string& line);
};

} // namespace kelmor
