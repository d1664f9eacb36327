#pragma once

#include "server/Faults.h"
#include "server/Player.h"
#include "server/Settings.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

// The practice game server, for the program and for tests inside their own process:
//     PracticeServer server({.data = folder});
//     Configuration().Load(server.ClientSettings(), "test");
//     server.Next({.on = "MSG_MAIL_LIST_REQ", .delay = 3});
namespace kelmor::practice
{

struct Options
{
    int port = 0;                   // on 127.0.0.1; 0: any free port
    std::string data;               // the folder of the accounts
    std::string assets;             // the folder of the asset servers' files; empty: none
    std::string sheets = {};        // the folder of the design sheets; empty: the practice game's
    std::string sheetOverride = {}; // like the setting SpreadsheetOverride, to try other numbers
    std::function<void(const std::string&)> log = {};
    bool lives = false; // whether events follow the machine's clock; otherwise they start once a test sets s_saidTime
};

class PracticeServer
{
public:
    // Throws if the port is in use.
    explicit PracticeServer(Options options);
    ~PracticeServer();

    std::string Address() const; // of the game server: http://127.0.0.1:PORT/game/
    // The configuration that connects a client to this server, in lines of "key=value". `others` override its values.
    std::string ClientSettings(std::map<std::string, std::string> others = {}) const;

    // Disturbs the next request that fits. Calm removes all faults.
    void Next(Fault fault);
    void Calm();
    void Set(const std::function<void(Settings&)>& change);

    // Changes the account of this name, which is created if there is none. Messages sent to it arrive with its next answer.
    void With(const std::string& name, const std::function<void(Player&)>& change);
    void Expire(const std::string& name);

    // How often each message has been carried out, and how many batches have come, repeated ones included.
    int Count(MessageId id) const;
    int Batches() const;

private:
    class Desk;
    std::unique_ptr<Desk> m_desk;
};

} // namespace kelmor::practice
