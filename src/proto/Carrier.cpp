#include "proto/Carrier.h"

#include "proto/Table.h"

namespace kelmor::proto
{

Carrier::Carrier(const Carrier& other) : unknown(other.unknown)
{
    CarriedRecord** place = &m_first;
    for (const CarriedRecord* record = other.m_first; record; record = record->next) {
        Insert(*place, record->table->carry(record->Record()), record->number);
        place = &(*place)->next;
    }
}

Carrier::~Carrier()
{
    while (m_first) Drop(m_first);
}

const CarriedRecord* Carrier::Find(std::int32_t number) const
{
    const CarriedRecord* record = m_first;
    while (record && record->number < number) record = record->next;
    return record && record->number == number ? record : nullptr;
}

CarriedRecord*& Carrier::Place(std::int32_t number)
{
    CarriedRecord** place = &m_first;
    while (*place && (*place)->number < number) place = &(*place)->next;
    return *place;
}

void Carrier::Insert(CarriedRecord*& place, CarriedRecord* record, std::int32_t number)
{
    record->number = number;
    record->next = place;
    place = record;
}

void Carrier::Drop(CarriedRecord*& place)
{
    CarriedRecord* dropped = place;
    place = dropped->next;
    dropped->table->drop(dropped);
}

} // namespace kelmor::proto
