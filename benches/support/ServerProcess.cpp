#include "support/ServerProcess.h"
#include "SourceFolder.h"

#include "AssetPacker.h"
#include "server/PracticeServer.h"

#include <csignal>
#include <filesystem>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace kelmor
{

ServerProcess::ServerProcess() : folder(std::filesystem::temp_directory_path() / "kelmor-bench-XXXXXX")
{
    int line[2];
    if (!mkdtemp(folder.data()) || pipe(line) != 0) throw std::runtime_error("no room for a practice server");
    m_process = fork();
    if (m_process == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        PackAssets(SourceFolder("data"), folder + "/assets");
        const practice::PracticeServer practice({.data = folder + "/accounts", .assets = folder + "/assets"});
        const std::string lines = practice.ClientSettings({{"TutorialEnabled", "false"}});
        if (write(line[1], lines.data(), lines.size()) > 0) close(line[1]);
        for (;;) pause();
    }
    close(line[1]);
    char bytes[256];
    for (ssize_t count; (count = read(line[0], bytes, sizeof bytes)) > 0;)
        settings.append(bytes, static_cast<std::size_t>(count));
    close(line[0]);
}

ServerProcess::~ServerProcess()
{
    kill(m_process, SIGKILL);
    waitpid(m_process, nullptr, 0);
    std::error_code none;
    std::filesystem::remove_all(folder, none);
}

} // namespace kelmor
