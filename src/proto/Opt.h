#pragma once

#include <atomic>
#include <cstdint>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

// Optional fields of a record.
//     record.count = 3;                  // sets the field
//     if (record.count > 2)              // a missing field reads as its default: 0, "", the first value, an empty record
//     if (record.count.Has())            // whether the field is set, even to its default
//     record.info->name                  // reads a record inside a record
//     record.info.Make().name = "Ann";   // changes it; creates it if it is missing
namespace kelmor::proto
{

// The default of an enumeration whose first declared value isn't 0.
template <class T>
inline constexpr T kAbsent{};

// For numbers, flags, enumerations and views.
template <class T>
class Opt
{
public:
    constexpr Opt() = default;
    constexpr Opt(T value) : m_value(value), m_has(true) {}

    constexpr operator T() const { return m_value; }
    constexpr T Get() const { return m_value; }
    constexpr bool Has() const { return m_has; }
    constexpr void Clear() { *this = Opt(); }
    constexpr Opt& operator+=(T more) { return *this = m_value + more; }
    constexpr Opt& operator-=(T less) { return *this = m_value - less; }

private:
    T m_value = kAbsent<T>;
    bool m_has = false;
};

// For texts and bytes. Reading gives a view; copy it into a std::string to keep it. Short texts are stored in place, longer
// ones in a block that copies share, because the log of a battle repeats a few hundred names thousands of times.
template <>
class alignas(8) Opt<std::string>
{
public:
    Opt() = default;
    template <class T>
        requires std::is_convertible_v<const T&, std::string_view>
    Opt(const T& text) : Opt(std::string_view(text), 0)
    {}
    Opt(const Opt& other) : m_size(other.m_size)
    {
        std::memcpy(m_near, other.m_near, sizeof m_near);
        if (IsFar()) Far()->uses.fetch_add(1, std::memory_order_relaxed);
    }
    Opt(Opt&& other) noexcept : m_size(std::exchange(other.m_size, 0)) { std::memcpy(m_near, other.m_near, sizeof m_near); }
    Opt& operator=(Opt other) noexcept
    {
        std::swap(m_size, other.m_size);
        std::swap(m_near, other.m_near);
        return *this;
    }
    ~Opt()
    {
        if (IsFar()) Release(Far());
    }

    operator std::string_view() const { return Get(); }
    operator std::string() const { return std::string(Get()); }
    std::string_view Get() const { return {IsFar() ? Far()->text : m_near, size()}; }
    bool Has() const { return m_size != 0; }
    bool empty() const { return m_size <= 1; }
    std::size_t size() const { return m_size ? m_size - 1 : 0; }
    void Clear() { *this = Opt(); }

    template <class T>
        requires std::is_convertible_v<const T&, std::string_view>
    friend bool operator==(const Opt& a, const T& b)
    {
        return a.Get() == std::string_view(b);
    }
    template <class T>
        requires std::is_convertible_v<const T&, std::string_view>
    friend auto operator<=>(const Opt& a, const T& b)
    {
        return a.Get() <=> std::string_view(b);
    }
    friend std::string operator+(std::string a, const Opt& b) { return std::move(a.append(b.Get())); }

private:
    friend class TextReader;
    struct Block
    {
        std::atomic<std::uint32_t> uses;
        char text[4];
    };
    static constexpr std::size_t kNear = 12;

    Opt(std::string_view text, int);
    static void Release(Block* block)
    {
        if (block->uses.load(std::memory_order_acquire) == 1 || block->uses.fetch_sub(1, std::memory_order_acq_rel) == 1)
            ::operator delete(block);
    }
    bool IsFar() const { return m_size > kNear + 1; }
    Block* Far() const
    {
        std::uintptr_t address;
        std::memcpy(&address, m_near + 4, sizeof address);
        return reinterpret_cast<Block*>(address);
    }

    std::uint32_t m_size = 0; // size + 1; 0: missing
    char m_near[kNear] = {};  // the text; for long texts, the last eight bytes are the address of the block
};

// For records.
template <class T>
    requires std::is_class_v<T> && (!std::is_same_v<T, std::string_view>)
class Opt<T>
{
public:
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

template <class T>
inline constexpr bool kIsOpt = false;
template <class T>
inline constexpr bool kIsOpt<Opt<T>> = true;

// The common type for comparing a field with a plain value, as in std::ranges::find(heroes, record.hero, &Hero::id).
template <class T>
using Compared = std::conditional_t<std::is_same_v<T, std::string>, std::string_view, T>;

} // namespace kelmor::proto

template <class T, class U, template <class> class Q, template <class> class R>
    requires(!kelmor::proto::kIsOpt<U>) && std::is_convertible_v<const U&, kelmor::proto::Compared<T>>
struct std::basic_common_reference<kelmor::proto::Opt<T>, U, Q, R>
{
    using type = kelmor::proto::Compared<T>;
};
template <class T, class U, template <class> class Q, template <class> class R>
    requires(!kelmor::proto::kIsOpt<U>) && std::is_convertible_v<const U&, kelmor::proto::Compared<T>>
struct std::basic_common_reference<U, kelmor::proto::Opt<T>, Q, R>
{
    using type = kelmor::proto::Compared<T>;
};
