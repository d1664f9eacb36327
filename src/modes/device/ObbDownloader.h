#pragma once

#include "ui/tools/TestPanel.h"

#include <string>

namespace kelmor
{

// Files in which some devices keep what is too large for the game's own package. A platform that has them sets s_current.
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
//     ./play --scene Expansion
class ObbDownloader : public TestPage
{
    COMPONENT(ObbDownloader)
    std::string nextScene;
    std::string Notice() const; // what the page says; empty: nothing is missing
    void Download();
    void Tell(TestPanel& panel) override;

protected:
    void Started() override;

private:
    Process Read();
    Process m_reading;
};

} // namespace kelmor
