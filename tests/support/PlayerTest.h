#pragma once

#include "SourceFolder.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "config/SheetSource.h"
#include "core/Happenings.h"
#include "core/Lessons.h"
#include "net/KNetworkClient.h"
#include "platform/KBi.h"
#include "platform/Services.h"
#include "player/CampaignRecords.h"
#include "player/GameSettings.h"
#include "player/IdNameMappingDelegater.h"
#include "player/Lock.h"
#include "player/PlayerBuffs.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"
#include "player/PlayerSnapshot.h"
#include "player/Price.h"
#include "player/UserMgr.h"
#include "server/Handler.h"
#include "server/PracticeServer.h"
#include "support/FetchPushes.h"
#include "support/ScreensTest.h"
#include "support/TestVoice.h"
#include "ui/PromptDialogs.h"

#include <gmock/gmock.h>

namespace kelmor
{

using namespace proto;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// A local player without a server. The test fills in the player's data itself.
class PlayerTest : public ScreensTest
{
protected:
    PlayerTest()
    {
        SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
        Configure({});
        KUtility::UpdateTime();
        PlayerMgr::Instance().UpdatePlayer("me");
    }
    ~PlayerTest() override
    {
        SetSheetSource(nullptr);
        SessionBase::DropAll();
    }

    static void Configure(const std::map<std::string, std::string>& settings)
    {
        std::string lines;
        for (const auto& [key, value] : settings) lines += key + "=" + value + "\n";
        Configuration().Clear();
        Configuration().Load(lines, "test");
    }
    static void Load(MsgPlayerDataRsp data) { TheGame().playerData.Run(Me(), data); }
    template <MessageId id>
    static void Hear(RecordOf<id> record)
    {
        MessageBody body(BodyOf<id>::kField, std::move(record));
        ASSERT_TRUE(Answers::Instance().Tell({id, &body}));
    }

    TestVoice voice;
};

// The same with the practice server.
class OnlinePlayerTest : public PlayerTest
{
protected:
    // Logs in as on a new device.
    void LogIn(const std::string& name = "ansa")
    {
        if (KNetworkClient::Exists()) KNetworkClient::Instance().GetObject().DestroyNow();
        if (Object* quests = Object::Find("QuestMgr")) quests->DestroyNow(); // it refers to rows of the sheets
        SessionBase::DropAll();
        Configuration().Clear();
        Configuration().Load(server.ClientSettings(), "test");
        KUtility::UpdateTime();
        PlayerMgr::Instance().UpdatePlayer("nobody yet");
        KNetworkClient::Instance().RequestLogin({.id = name, .key = ""});
        ASSERT_TRUE(Wait("the log-in", [] { return KNetworkClient::Instance().IsLogin(); }));
        KNetworkClient::Instance().SetCanProcessResponse(true);
        PlayerMgr::Instance().UpdateLocalPlayer();
        ASSERT_TRUE(Wait("the player's data", [] { return Me().Level() > 0; }));
    }

    practice::PracticeServer server{{.data = folder.path + "/server", .assets = folder.path + "/assets"}};
};

} // namespace kelmor
