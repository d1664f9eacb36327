#pragma once

#include "AssetPacker.h"
#include "assets/AssetStart.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetSource.h"
#include "engine/Preferences.h"
#include "server/PracticeServer.h"
#include "support/EngineTest.h"
#include "support/TestVoice.h"

#include <gmock/gmock.h>
#include <mutex>

namespace kelmor
{

// A game with assets of its own, and the server that offers them.
class AssetTest : public EngineTest
{
protected:
    AssetTest()
    {
        Write("streaming/manifest_crc.txt", "0\n");
        Write("streaming/add_manifest_crc.txt", "0\n");
        SetResourceFolder(data);
        Configuration().Clear();
        Pack();
        Configuration().Load(server.ClientSettings(), "test");
    }
    ~AssetTest() override
    {
        SetSheetSource(nullptr);
        Configuration().Clear();
        SessionBase::DropAll();
    }

    void Write(const std::string& path, const std::string& bytes) const { ReplaceFile(data + "/" + path, bytes); }
    void Pack() const { PackAssets(data, folder.path + "/packed"); }

    // The bundles and manifests requested since the last call.
    std::vector<std::string> Asked()
    {
        const std::lock_guard lock(m_lock);
        std::vector<std::string> files;
        for (const std::string& line : std::exchange(m_asked, {}))
            if (line.ends_with(".ab")) files.push_back(line.substr(line.rfind('/') + 1));
        return files;
    }

    // Runs beside the test as a component's process would.
    struct Somebody : Component
    {
        PLAIN_COMPONENT(Somebody)
        Process Begin(std::optional<bool>& result) { result = co_await UpdateAssets(); }
        Process Load(std::string bundle, std::optional<bool>& result)
        {
            result = co_await ResourceMgr::LoadAssetBundle(bundle, "test");
        }
    };
    static Somebody& Make() { return Object::Make("somebody").Add<Somebody>(); }

    // As after a restart of the program.
    void Begin()
    {
        if (ResourceMgr::Exists()) ResourceMgr::Instance().GetObject().Destroy();
        if (m_updating) m_updating->GetObject().Destroy();
        Frame();
        Preferences::Save();
        ReadAnew();
        result.reset();
        m_updating = Make();
        m_updating->Begin(result);
    }
    [[nodiscard]] testing::AssertionResult Start()
    {
        Begin();
        auto ended = Wait("the update ends", [this] { return result.has_value(); }, 120);
        if (ended && !*result) return testing::AssertionFailure() << ResourceMgr::Instance().Error();
        return ended;
    }
    [[nodiscard]] bool LoadBundle(const std::string& bundle)
    {
        std::optional<bool> loaded;
        Make().Load(bundle, loaded);
        EXPECT_TRUE(Wait("the bundle is loaded", [&] { return loaded.has_value(); }));
        return loaded.value_or(false);
    }

private:
    std::mutex m_lock;
    std::vector<std::string> m_asked;

protected:
    const std::string data = folder.path + "/game";
    practice::PracticeServer server{
        {.data = folder.path + "/accounts", .assets = folder.path + "/packed", .log = [this](const std::string& line) {
             const std::lock_guard lock(m_lock);
             m_asked.push_back(line);
         }}};
    TestVoice voice;
    std::optional<bool> result;

private:
    Ref<Somebody> m_updating;
};

} // namespace kelmor
