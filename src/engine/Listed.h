#pragma once

#include <cstddef>
#include <vector>

namespace kelmor
{

// Keeps a list of all active instances of a class, in no particular order. Adding and removing is fast, even for thousands of
// objects.
//     class Puppet : public Component, public Listed<Puppet>        // Enabled calls Enlist, Disabled calls Strike
template <class T>
class Listed
{
public:
    static const std::vector<T*>& All() { return s_all; }

protected:
    void Enlist()
    {
        m_listedAt = s_all.size();
        s_all.push_back(static_cast<T*>(this));
    }
    void Strike()
    {
        s_all[m_listedAt] = s_all.back();
        static_cast<Listed*>(s_all[m_listedAt])->m_listedAt = m_listedAt;
        s_all.pop_back();
    }
    std::size_t m_listedAt = 0; // index in the list

private:
    inline static std::vector<T*> s_all;
};

} // namespace kelmor
