#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

// The device calls the player back while he is away: each day, once his food is full, and when a merchant comes. What is
// announced ends as soon as he is here again.
class NotificationMgr : public Singleton<NotificationMgr>
{
    PLAIN_COMPONENT(NotificationMgr)
public:
    static void RegisterEvents();
    static bool GlobalNotificationEnable(); // some systems crash with them
    static bool IsNotificationEnabled();

    static void PostNotifications();
    static void CancelNotifications();
    static void SendNotification(std::string_view text, double seconds); // the first part of its keys: "NOTIFICATION/DAILY"

    // Whether the player wants them. Asked once, and only where the device can show any.
    Outcome<bool> AskUserNotificationEnable();

    // By a notification that the device has shown: its text.
    static void OnAppStartWithNotification(const std::string& text);

    // Under which number the service for messages from outside knows this device. The server is told when it changes.
    static std::string RemoteNotificationUserId();
    static void SetRemoteNotificationUserId(const std::string& id);
    static void CheckForDeviceInfoUpdate();

protected:
    void AppPaused() override { PostNotifications(); }
    void AppResumed() override { CancelNotifications(); }

private:
    void CityLoaded();
    Process Ask(Resolver<bool> answer);
    bool m_isAsking = false;
};

} // namespace kelmor
