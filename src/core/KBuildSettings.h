#pragma once

// Not used yet: settings for tools that build packages for phones.

#include "engine/MemberName.h"

#include <string>

namespace kelmor
{

// Settings for the tools that build packages for phones. Read from the resource "KBuildSettings", a JSON object, at first use.
// The running game doesn't need them.
struct KBuildSettings
{
    static KBuildSettings& Instance();

    std::string androidLauncherActivity = "org.libsdl.app.SDLActivity";
    std::string androidCompileSdkVersion = "24", androidBuildToolsVersion = "24.0.1", androidMinSdkVersion = "16",
                androidTargetSdkVersion = "24", androidSupportLibVersion = "25.2.0";
    std::string androidKeystorePath, androidKeystoreAlias;
    std::string iosAppController = "Classes/AppController.mm", iosAppControllerHomeBar = "Classes/UI/ViewControllerBase.mm";
    std::string buildPath;
    using Self = KBuildSettings;
    using Members = MemberList<&Self::androidLauncherActivity, &Self::androidCompileSdkVersion, &Self::androidBuildToolsVersion,
                               &Self::androidMinSdkVersion, &Self::androidTargetSdkVersion, &Self::androidSupportLibVersion,
                               &Self::androidKeystorePath, &Self::androidKeystoreAlias, &Self::iosAppController,
                               &Self::iosAppControllerHomeBar, &Self::buildPath>;

    // Never shipped with the game: the build machine provides them as environment variables.
    static std::string AndroidKeystorePassword();      // KELMOR_KEYSTORE_PASSWORD
    static std::string AndroidKeystoreAliasPassword(); // KELMOR_KEYSTORE_ALIAS_PASSWORD
};

} // namespace kelmor
