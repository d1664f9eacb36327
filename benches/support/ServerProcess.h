#pragma once

#include <string>
#include <sys/types.h>

namespace kelmor
{

// The practice server with the practice game's assets, in a process of its own, so that its work isn't counted. It lives as
// long as this object, and so does the folder.
class ServerProcess
{
public:
    ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ~ServerProcess();

    std::string folder;   // can also store other files of a measurement
    std::string settings; // settings with which a client connects to it

private:
    pid_t m_process = 0;
};

} // namespace kelmor
