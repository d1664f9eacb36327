#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

// A record with hundreds of optional records, of which usually only one is set. Only those that are set take memory.
//     MessageBody body(MessageBody::itemSellReq, {.id = "Potion", .count = 3});
//     if (const MsgMailListRsp* mails = body.Find(MessageBody::mailListRsp)) ...
//     MsgCombatInitRsp battle = body.Take(MessageBody::combatInitRsp);     // moves the record out of the body
// If the field is only known at run time, use CarriedField<MsgMailListRsp>{number}. It finds nothing if the field contains a
// record of another type.
namespace kelmor::proto
{

struct RecordTable;

// Fields that this version doesn't know, stored as received.
class UnknownFields
{
public:
    UnknownFields() = default;
    UnknownFields(const UnknownFields& other) : m_bytes(other.m_bytes ? std::make_unique<std::string>(*other.m_bytes) : nullptr)
    {}
    UnknownFields(UnknownFields&&) noexcept = default;
    UnknownFields& operator=(UnknownFields other) noexcept
    {
        m_bytes = std::move(other.m_bytes);
        return *this;
    }

    std::string_view Bytes() const { return m_bytes ? std::string_view(*m_bytes) : std::string_view(); }
    void Append(std::string_view bytes)
    {
        if (!m_bytes) m_bytes = std::make_unique<std::string>();
        m_bytes->append(bytes);
    }

private:
    std::unique_ptr<std::string> m_bytes;
};

template <class T>
struct CarriedField
{
    std::int32_t number;
};

struct CarriedRecord
{
    CarriedRecord* next = nullptr; // sorted by number
    const RecordTable* table;
    std::int32_t number = 0;

    void* Record() { return this + 1; }
    const void* Record() const { return this + 1; }
};

template <class T>
struct Carried : CarriedRecord
{
    explicit Carried(T value = {}) : CarriedRecord{.table = &T::kTable}, record(std::move(value)) {}
    alignas(CarriedRecord) T record; // directly after the base class, where Record() expects it
};

class Carrier
{
public:
    Carrier() = default;
    template <class T>
    Carrier(CarriedField<T> field, std::type_identity_t<T> record)
    {
        Make(field) = std::move(record);
    }
    Carrier(const Carrier& other);
    Carrier(Carrier&& other) noexcept : unknown(std::move(other.unknown)), m_first(std::exchange(other.m_first, nullptr)) {}
    Carrier& operator=(Carrier other) noexcept
    {
        std::swap(m_first, other.m_first);
        unknown = std::move(other.unknown);
        return *this;
    }
    ~Carrier();

    template <class T>
    const T* Find(CarriedField<T> field) const
    {
        const CarriedRecord* found = Find(field.number);
        return found && found->table == &T::kTable ? &static_cast<const Carried<T>*>(found)->record : nullptr;
    }
    // Returns the record for changes. Creates it if it is missing.
    template <class T>
    T& Make(CarriedField<T> field)
    {
        CarriedRecord*& place = Place(field.number);
        if (place && place->number == field.number && place->table != &T::kTable) Drop(place);
        if (!place || place->number != field.number) Insert(place, new Carried<T>(), field.number);
        return static_cast<Carried<T>*>(place)->record;
    }
    // Returns an empty record if it is missing.
    template <class T>
    T Take(CarriedField<T> field)
    {
        if (!Find(field)) return {};
        CarriedRecord*& place = Place(field.number);
        T taken = std::move(static_cast<Carried<T>*>(place)->record);
        Drop(place);
        return taken;
    }
    bool IsEmpty() const { return !m_first; }

    const CarriedRecord* First() const { return m_first; }
    const CarriedRecord* Find(std::int32_t number) const;
    // Returns the position of the record with this number in the list, or the position where it would be inserted.
    CarriedRecord*& Place(std::int32_t number);
    static void Insert(CarriedRecord*& place, CarriedRecord* record, std::int32_t number);

    static void Drop(CarriedRecord*& place);

    UnknownFields unknown;

private:
    CarriedRecord* m_first = nullptr;
};

} // namespace kelmor::proto
