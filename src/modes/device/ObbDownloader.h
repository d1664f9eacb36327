#pragma once

// Not used yet: expansion files, in which some phones store large assets.

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

// Where some devices keep what is too large for the game's own package.
class ExpansionFiles
{
public:
    virtual ~ExpansionFiles() = default;
    virtual std::string Folder() const = 0;   // empty: there is no room for them now
    virtual std::string MainFile() const = 0; // its path; empty: it isn't there
    virtual void Download() = 0;

    inline static ExpansionFiles* s_current = nullptr; // null: this device has none
};

// Offers to download the expansion files, reads the main one, and continues with the next scene.
class ObbDownloader : public Component
{
    COMPONENT(ObbDownloader)
    std::string nextScene;
    std::string Notice() const; // the message during the download; empty: nothing is missing
    void Download();

protected:
    void Started() override;

private:
    Process Read();
    Process m_reading;
};

} // namespace kelmor
