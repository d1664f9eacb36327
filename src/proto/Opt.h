#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

// The fields of a record that may be absent.
//     record.count = 3;                  makes it present
//     if (record.count > 2)              an absent one reads as its default: 0, "", the first value, an empty record
//     if (record.count.Has())            presence itself, also of a value that equals the default
//     record.info->name                  a record inside a record, to read
//     record.info.Make().name = "Ann";   and to change; made when absent
namespace kelmor::proto
{

// What an absent enumeration reads as where its first declared value isn't 0.
template <class T>
inline constexpr T kAbsent{};

// Numbers, flags, enumerations and views.
template <class T>
class Opt
{
public:
    static constexpr std::uint32_t kFlag = sizeof(T); // where the reader and the writer find m_has

    constexpr Opt() = default;
    constexpr Opt(T value) : m_value(value), m_has(true) {}

    constexpr operator T() const { return m_value; }
    constexpr T Get() const { return m_value; }
    constexpr bool Has() const { return m_has; }
    constexpr void Clear() { *this = Opt(); }

private:
    T m_value = kAbsent<T>;
    bool m_has = false;
};

// Texts and bytes. What is read is a view: copy it into a std::string to keep it.
template <>
class Opt<std::string>
{
public:
    static constexpr std::uint32_t kFlag = sizeof(std::string);

    Opt() = default;
    template <class T>
        requires std::is_convertible_v<const T&, std::string_view>
    Opt(const T& text) : m_text(std::string_view(text)), m_has(true)
    {}

    operator std::string_view() const { return m_text; }
    operator std::string() const { return m_text; }
    std::string_view Get() const { return m_text; }
    bool Has() const { return m_has; }
    bool empty() const { return m_text.empty(); }
    std::size_t size() const { return m_text.size(); }
    void Clear() { *this = Opt(); }
    void Append(std::string_view more)
    {
        m_text += more;
        m_has = true;
    }

    template <class T>
        requires std::is_convertible_v<const T&, std::string_view>
    friend bool operator==(const Opt& a, const T& b)
    {
        return a.Get() == std::string_view(b);
    }

private:
    std::string m_text;
    bool m_has = false;
};

// Records.
template <class T>
    requires std::is_class_v<T> && (!std::is_same_v<T, std::string_view>)
class Opt<T>
{
public:
    static constexpr std::uint32_t kFlag = sizeof(T);

    Opt() {}
    Opt(const T& record) : m_has(true) { std::construct_at(&m_record, record); }
    Opt(T&& record) : m_has(true) { std::construct_at(&m_record, std::move(record)); }
    Opt(const Opt& other) : m_has(other.m_has)
    {
        if (m_has) std::construct_at(&m_record, other.m_record);
    }
    Opt(Opt&& other) noexcept : m_has(other.m_has)
    {
        if (m_has) std::construct_at(&m_record, std::move(other.m_record));
    }
    Opt& operator=(Opt other) noexcept
    {
        Clear();
        if (other.m_has) std::construct_at(&m_record, std::move(other.m_record));
        m_has = other.m_has;
        return *this;
    }
    ~Opt() { Clear(); }

    const T& Get() const
    {
        static const T empty{};
        return m_has ? m_record : empty;
    }
    operator const T&() const { return Get(); }
    const T& operator*() const { return Get(); }
    const T* operator->() const { return &Get(); }
    T& Make()
    {
        if (!m_has) std::construct_at(&m_record);
        m_has = true;
        return m_record;
    }
    bool Has() const { return m_has; }
    void Clear()
    {
        if (m_has) std::destroy_at(&m_record);
        m_has = false;
    }

private:
    union
    {
        T m_record;
    };
    bool m_has = false;
};

} // namespace kelmor::proto
