#pragma once

namespace kelmor
{

// False on systems that have problems with notifications. Then neither local nor remote ones are used.
bool AreNotificationsSupported();

} // namespace kelmor
