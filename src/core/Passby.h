#pragma once

#include "engine/Component.h"

#include <memory>

namespace kelmor
{

// Base of the records that a screen or dialog can be opened with.
struct PassbyRecord
{
    virtual ~PassbyRecord() = default;
};

// The data that a screen or dialog is opened with: a record, a component that provides it, or nothing.
//     Passby(std::make_shared<UIMessageInfo>(info))    Passby(StoreMgr::Instance())
class Passby
{
public:
    Passby() = default;
    Passby(std::nullptr_t) {}
    template <std::derived_from<PassbyRecord> Record>
    Passby(std::shared_ptr<Record> record) : m_record(std::move(record))
    {}
    template <std::derived_from<Component> Provider>
    Passby(Provider& provider) : m_provider(provider)
    {}

    bool IsNone() const { return !m_record && !m_provider; }
    // Returns the data as the class or interface that the screen needs; null if it has another type.
    template <class T>
    T* As() const
    {
        if (m_record) return dynamic_cast<T*>(m_record.get());
        return dynamic_cast<T*>(m_provider.Get());
    }
    template <std::derived_from<PassbyRecord> T>
    std::shared_ptr<T> Record() const
    {
        return std::dynamic_pointer_cast<T>(m_record);
    }
    friend bool operator==(const Passby&, const Passby&) = default;

private:
    std::shared_ptr<PassbyRecord> m_record;
    Ref<Component> m_provider;
};

} // namespace kelmor
