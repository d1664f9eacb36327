#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

// Notifications of the device while the game isn't running: daily, when food is full, and when a merchant arrives. They are
// cancelled as soon as the player returns.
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

    // The player has opened the game by a notification with this text.
    static void OnAppStartWithNotification(const std::string& text);

    // The device's id for remote notifications. Changes are sent to the server.
    static std::string RemoteNotificationUserId();
    static void SetRemoteNotificationUserId(const std::string& id);
    static void CheckForDeviceInfoUpdate();

protected:
    void AppPaused() override { PostNotifications(); }
    void AppResumed() override;

private:
    static void CheckLaunch();
    void CityLoaded();
    Process Ask(Resolver<bool> answer);
    bool m_isAsking = false;
};

} // namespace kelmor
