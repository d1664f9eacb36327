#include "core/KBuildSettings.h"

#include "engine/Json.h"
#include "engine/Resources.h"

#include <cstdlib>

namespace kelmor
{

static std::string FromEnvironment(const char* name)
{
    const char* value = std::getenv(name);
    return value ? value : "";
}

KBuildSettings& KBuildSettings::Instance()
{
    static KBuildSettings instance = [] {
        const AssetPtr stored = LoadResource("KBuildSettings");
        return FromJson<KBuildSettings>(Json::Read(stored ? stored->bytes : "")).value_or(KBuildSettings());
    }();
    return instance;
}

std::string KBuildSettings::AndroidKeystorePassword() { return FromEnvironment("KELMOR_KEYSTORE_PASSWORD"); }
std::string KBuildSettings::AndroidKeystoreAliasPassword() { return FromEnvironment("KELMOR_KEYSTORE_ALIAS_PASSWORD"); }

} // namespace kelmor
