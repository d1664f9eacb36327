#include "core/OpenPage.h"

#include "core/Ask.h"
#include "engine/Device.h"

namespace kelmor
{

bool OpenPage(const std::string& address)
{
    const bool isOpen = !address.empty() && Device::OpenAddress(address);
    if (!isOpen) Toast("HELP/NOT_HERE", MessageType::Warning);
    return isOpen;
}

} // namespace kelmor
