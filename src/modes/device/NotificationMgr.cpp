#include "modes/device/NotificationMgr.h"

#include "config/Configurations.h"
#include "core/GameCore.h"
#include "core/Lessons.h"
#include "engine/Device.h"
#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "modes/city/ManorMgr.h"
#include "net/KNetworkClient.h"
#include "net/Send.h"
#include "platform/KBi.h"
#include "platform/Notifications.h"
#include "platform/Services.h"
#include "player/PlayerMgr.h"
#include "proto/account.pb.h"
#include "shop/StoreMgr.h"
#include "ui/Prompts.h"

#include <array>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kInFocus{"OSInFocusDisplayOption", "None"}; // how remote ones show while the game runs
constexpr const char *kRemoteId = "RemoteNotificationUserId", *kAsked = "NotificationUserEnableAsked";
constexpr int kDay = 86'400, kDays = 30, kGuard = 300, kLeast = 900; // seconds, but for the days

struct Kind
{
    const char *key, *trigger, *name;
};
constexpr std::array kKinds{Kind{"NOTIFICATION/DAILY", "DailyNotification", "Daily"},
                            Kind{"NOTIFICATION/FOOD_FULL", "FoodNotification", "Food"},
                            Kind{"NOTIFICATION/PVP_TICKETS", "PvPTicketNotification", "PvP Ticket"},
                            Kind{"NOTIFICATION/MERCHANT", "MerchantNotification", "Merchant"}};

bool s_isIdNew = false; // changed before log-in

void PostFood(const Player& player)
{
    const LevelStaticInfo& level = PlayerMgr::GetLevelStaticInfo(player.Level());
    if (level.foodAmount < 1) return;
    const int missing = level.foodMax - player.GetResource(ResFoodCurrency);
    const int seconds =
        Round(static_cast<float>(missing) / static_cast<float>(level.foodAmount) * static_cast<float>(level.foodRate));
    if (seconds >= kLeast) NotificationMgr::SendNotification("NOTIFICATION/FOOD_FULL", seconds + kGuard);
}
} // namespace

void NotificationMgr::RegisterEvents()
{
    if (!GlobalNotificationEnable()) return;
    Instance().On(ManorMgr::Instance().onCityLoaded, &Self::CityLoaded);
    Instance().On(OnRemoteNotificationUserId(), &Self::SetRemoteNotificationUserId);
    CheckLaunch();
    if (!IsNotificationEnabled()) return SetRemoteNotificationUserId({});
    Report(Service::Push, "register", {{"in focus", *kInFocus}});
}

bool NotificationMgr::GlobalNotificationEnable() { return AreNotificationsSupported(); }
bool NotificationMgr::IsNotificationEnabled()
{
    return GlobalNotificationEnable() && LocalNotifications::Current().AreAllowed();
}

// ---- what is announced

void NotificationMgr::SendNotification(std::string_view text, double seconds)
{
    const std::string key(text);
    LocalNotifications::Current().Schedule({.ticker = Localisation::Get(key + "_BAR_TEXT"),
                                            .title = Localisation::Get(key + "_TITLE"),
                                            .text = Localisation::Get(key),
                                            .seconds = seconds});
}

void NotificationMgr::PostNotifications()
{
    CancelNotifications();                                                // two pauses in a row say it once
    if (!IsNotificationEnabled() || !PlayerMgr::GetLocalPlayer()) return; // not loaded yet
    for (int day = 1; day <= kDays; ++day) SendNotification("NOTIFICATION/DAILY", kDay * day);
    PostFood(Me());
    if (!StoreMgr::IsOpen()) return;
    for (const char* merchant : {"ScheduledMerchant1", "ScheduledMerchant2"}) {
        const ResStoreInfo* row = StoreMgr::GetResStoreInfo(merchant);
        const double comes = StoreMgr::Instance().ComeInTime(merchant).Remaining();
        if (row && Me().Level() > row->unlockLevel && comes > 0) SendNotification("NOTIFICATION/MERCHANT", comes + kGuard);
    }
}

void NotificationMgr::CancelNotifications()
{
    if (GlobalNotificationEnable()) LocalNotifications::Current().CancelAll();
}

void NotificationMgr::AppResumed()
{
    CancelNotifications();
    CheckLaunch();
}

void NotificationMgr::CheckLaunch()
{
    if (const std::string text = LocalNotifications::Current().TakeLaunch(); !text.empty()) OnAppStartWithNotification(text);
}

void NotificationMgr::OnAppStartWithNotification(const std::string& text)
{
    if (!GlobalNotificationEnable()) return;
    for (const Kind& kind : kKinds) {
        if (text != Localisation::Get(kind.key)) continue;
        Log("Game started through {} Notification.", kind.name);
        return KBi::TraceEventStartWith(kind.trigger);
    }
    LogWarning("Launch with notification event raised with unknown notification: {}", text);
}

// ---- the player's permission

void NotificationMgr::CityLoaded()
{
    const bool canAsk = GlobalNotificationEnable() && LocalNotifications::Current().CanShow() && !IsNotificationEnabled();
    if (canAsk && Lessons::IsDone("TutorialComplete") && Preferences::GetInt(kAsked) != 1) AskUserNotificationEnable();
}

Outcome<bool> NotificationMgr::AskUserNotificationEnable()
{
    if (m_isAsking) {
        LogError("NotificationMgr: Attempt to open Notification Dialog twice.");
        return Outcome<bool>(false);
    }
    Resolver<bool> answer;
    const Outcome<bool> outcome = answer.GetOutcome();
    Ask(std::move(answer));
    return outcome;
}

Process NotificationMgr::Ask(Resolver<bool> answer)
{
    m_isAsking = true;
    const Guard over = [this] { m_isAsking = false; };
    const bool isWanted = co_await Notification({.title = "NOTIFICATION/ENABLE_DIALOG_TITLE",
                                                 .content1 = "NOTIFICATION/ENABLE_DIALOG_CONTENT1",
                                                 .content2 = "NOTIFICATION/ENABLE_DIALOG_CONTENT2",
                                                 .confirmText = "NOTIFICATION/ENABLE_DIALOG_CONFIRM",
                                                 .cancelText = "NOTIFICATION/ENABLE_DIALOG_CANCEL"});
    if (isWanted) LocalNotifications::Current().Allow();
    Preferences::SetInt(kAsked, 1);
    Preferences::Save();
    answer.Resolve(isWanted);
}

// ---- messages from outside

std::string NotificationMgr::RemoteNotificationUserId() { return Preferences::GetText(kRemoteId); }

void NotificationMgr::SetRemoteNotificationUserId(const std::string& id)
{
    if (id == RemoteNotificationUserId()) return;
    id.empty() ? Preferences::Delete(kRemoteId) : Preferences::SetText(kRemoteId, id);
    Preferences::Save();
    s_isIdNew = true;
    if (KNetworkClient::Exists() && KNetworkClient::Instance().IsLogin()) CheckForDeviceInfoUpdate();
}

void NotificationMgr::CheckForDeviceInfoUpdate()
{
    if (!std::exchange(s_isIdNew, false)) return;
    Send<MSG_DEVICE_INFO_UPDATE_REQ>({.deviceInfo = DeviceInfo{.deviceOS = "android", .deviceId = RemoteNotificationUserId()}});
}

} // namespace kelmor
