#include "config/Session.h"

namespace kelmor
{

SessionBase* SessionBase::s_last = nullptr;

void SessionBase::Note()
{
    m_before = s_last;
    s_last = this;
}

SessionBase::~SessionBase()
{
    for (SessionBase** link = &s_last; *link; link = &(*link)->m_before)
        if (*link == this) {
            *link = m_before;
            return;
        }
}

void SessionBase::DropAll()
{
    while (SessionBase* session = s_last) {
        s_last = session->m_before;
        session->Drop();
    }
}

} // namespace kelmor
