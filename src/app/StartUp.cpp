#include "app/StartUp.h"

#include "app/Features.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "config/Spreadsheet.h"
#include "config/WaitSetting.h"
#include "core/ConfigLayers.h"
#include "core/GameCore.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "net/KNetworkClient.h"
#include "net/ServerStatusChecker.h"
#include "platform/AccountProviders.h"
#include "platform/KBi.h"
#include "platform/Services.h"

#include <array>
#include <chrono>

namespace kelmor
{
namespace
{
const Setting<bool> kExitOnUpdateFailure{"ExitOnUpdateFailure", false};
const Setting<bool> kServerLocator{"ServerLocatorEnabled", false};
const Setting<bool> kGameAccount{"GameAccountEnabled", false};
const Setting<bool> kAnalytics{"BiEnabled", true};
const WaitSetting kLoginSuccessWait{"PalvexLoginSuccessWaitTime", 1, 10};

// The start functions that features have registered, in the order in which they are called. Later ones use the data of earlier
// ones. Missing ones are skipped.
const std::array<std::vector<const char*>, 4> kGroups{{
    {"ResourceMgr.LoadInfo", "AbTestMgr", "SoundMgr", "BackgroundMusicMgr", "UserMgr", "CampaignMgr", "RankItemPackageMgr",
     "StoreMgr", "PremiumShopMgr", "CharacterDef"},
    {"Advertising", "HeroMgr"},
    {"PlayerMgr", "BuildingBehavior", "ManorUnitMgr", "ItemMgr", "AbilityData", "DungeonMgr", "AllianceCampaignMgr",
     "AllianceWarMgr", "PlayerBuffMgr", "TournamentResMgr", "MgrResSpecialChallengeRankReward"},
    {"QuestMgr", "SeasonEventMgr", "TutorialMgr", "DailyLoginMgr", "QuestionnaireMgr", "SocialServices", "DebugMenu",
     "DomobMgr", "KQuorvane"},
}};
// Many managers in one frame would be felt: the pictures on the loading screen move.
constexpr double kLongestFrame = 0.02;

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

Outcome<bool> Run(const char* name) { return TheGame().starts.Run(name); }
} // namespace

void StartUp::Describe(Type<Self>& type) { type.Fields<&Self::coreSystems>(); }

void StartUp::Created()
{
    // -1 keeps the default level; other negative values switch the log off.
    if (const int level = Configuration().GetInt("LogLevel", 0); level != -1) SetLogLevel(level >= 0 ? level : 4);
    Spreadsheet::SetOverrideSuffix(Configuration().Get("SpreadsheetOverride"));
    try {
        RegisterAnalyticsProviders();
    } catch (const std::exception& failure) {
        LogError("{}", failure.what());
    }
    for (const char* name :
         {"LogReflector", "ConsoleMgr", "NotificationMgr", "DeepLinkListener", "MemoryWarningListener", "FPSDisplay"})
        Run(name);
}

Process StartUp::StartGameCore()
{
    Log("GameCore StartGameManagers begin");
    const Outcome<bool> slideShow = Run("SlideShow"); // of a first start: the player ends it, once all is ready
    const Outcome<bool> versionCheck = Run("VersionCheck");
    co_await Show(1, "STARTUP/UPDATE_RESOURCE");
    co_await UpdateAssets();

    co_await Show(2, "STARTUP/SET_QUALITY");
    ConfigLayers::LoadUpdated();
    const Outcome<bool> serverStatus = ServerStatusChecker::CheckWithRetry();
    co_await EndOfFrame();
    for (const char* name : {"HalcyraMgr", "KToolbox", "ResolutionSelector", "GameQualities", "QualityTuner",
                             "ResolutionSelector.Switch", "TipMgr"})
        co_await Run(name);

    co_await Show(3, "STARTUP/LOCATE_SERVER");
    Log("ServerLocatorEnabled={}", kServerLocator ? "True" : "False");
    co_await Run(kServerLocator ? "ServerLocator" : "GameDialogSelectServer");
    KBi::SetEnabled(kAnalytics);
    KAccount::Register(std::make_unique<StandaloneAccountServiceProvider>());
    if (!StandaloneAccountServiceProvider::HasCustomUserName() && kGameAccount) Run("GameAccountServiceProvider");

    co_await Show(4, "STARTUP/CREAT_CORE_SYSTEMS");
    CreateCoreSystems();
    co_await Show(5, "STARTUP/INITIALIZE_SYSTEMS");
    co_await InitManagers();
    co_await Show(9, "STARTUP/READY");

    co_await Run("ResourceMgr.AddUpdate");
    co_await versionCheck;
    co_await serverStatus;
    co_await WaitForAccount();

    LocalNotifications::Current().CancelAll();
    KNetworkClient::Instance().SetCanProcessResponse(true);
    GameCore::Instance().SetReady();
    co_await slideShow;
    onReady();
}

// The next thing is done once this has been seen.
Task<void> StartUp::Show(int step, const char* description)
{
    m_startStep = step;
    m_stepDescription = Localisation::Get(description);
    co_await EndOfFrame();
    co_await EndOfFrame();
}

Task<void> StartUp::UpdateAssets()
{
    if (!TheGame().starts.Has("ResourceMgr")) co_return;
    GameCore::PreventSleep();
    const bool isUpdated = co_await Run("ResourceMgr");
    GameCore::RestoreSleep();
    if (!isUpdated && kExitOnUpdateFailure) GameCore::Exit();
}

void StartUp::CreateCoreSystems()
{
    for (const std::string& name : coreSystems) {
        if (const TemplatePtr found = FindTemplate(name))
            found->Copy(&GetObject());
        else
            LogError("GameCore - Failed to load core system: {}", name);
    }
}

Task<void> StartUp::InitManagers()
{
    double total = 0, frameBegan = Now();
    for (std::size_t group = 0; group < kGroups.size(); ++group) {
        double spent = 0;
        for (const char* name : kGroups[group]) {
            const double begun = Now();
            const Outcome<bool> started = Run(name);
            spent += Now() - begun;
            if (started.IsDone() && Now() - frameBegan < kLongestFrame) continue;
            co_await started;
            co_await NextFrame();
            frameBegan = Now();
        }
        total += spent;
        const bool isLast = group + 1 == kGroups.size();
        Log("***** Initgroup{} time: {:.3f}{}", group + 1, spent, isLast ? fmt::format(" total time: {:.3f}", total) : "");
        ++m_startStep;
        co_await EndOfFrame();
        frameBegan = Now();
    }
}

Task<void> StartUp::WaitForAccount()
{
    if (KAccount::IsReady()) co_return;
    m_stepDescription = Localisation::Get("STARTUP/LOGIN_PALVEX_ACCOUNT");
    co_await Until([] { return KAccount::IsReady(); });
    m_stepDescription = Localisation::Get("STARTUP/LOGIN_PALVEX_SUCCESS");
    co_await RealSeconds(kLoginSuccessWait);
}

} // namespace kelmor
