#include "modes/device/ObbDownloader.h"

#include "core/LevelMgr.h"
#include "engine/Background.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace kelmor
{

void ObbDownloader::Describe(Type<Self>& type) { type.Fields<&Self::nextScene>(); }

std::string ObbDownloader::Notice() const
{
    const ExpansionFiles* files = ExpansionFiles::s_current;
    if (!files) return "The game's files are downloaded apart only on Android devices.";
    if (files->Folder().empty()) return "External storage is not available!";
    if (!files->MainFile().empty()) return {};
    return "The game needs to download 100MB of game content. It's recommanded to use WIFI connexion.";
}

void ObbDownloader::Tell(TestPanel& panel)
{
    const std::string notice = Notice();
    if (!notice.empty()) panel.Words(notice);
    const ExpansionFiles* files = ExpansionFiles::s_current;
    const bool canDownload = files && !files->Folder().empty() && files->MainFile().empty();
    if (canDownload && panel.Button("Start Download !")) Download();
}

void ObbDownloader::Started()
{
    if (ExpansionFiles::s_current) m_reading = Read();
}

void ObbDownloader::Download()
{
    if (!ExpansionFiles::s_current) return;
    ExpansionFiles::s_current->Download();
    m_reading.Stop(); // repeated requests are read only once
    m_reading = Read();
}

// If the file can't be read, waits until it can, because it may be downloaded again.
Process ObbDownloader::Read()
{
    for (;; co_await RealSeconds(0.5)) {
        const std::string file = ExpansionFiles::s_current->MainFile();
        if (file.empty()) continue;
        if (co_await InBackground([file] { return ReadFile(file).has_value(); })) break;
        LogWarning("wwww error {}", file);
    }
    LevelMgr::Instance().LoadLevelAsync(nextScene, {});
}

} // namespace kelmor
