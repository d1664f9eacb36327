#pragma once

#include "proto/Opt.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

// Records to bytes and back. The records are plain structs made from proto/*.proto: include "proto/NAME.pb.h".
//
//     const MsgSet set = Read<MsgSet>(bytes);                          // throws WireError
//     if (const auto package = TryRead<MsgSetPackage>(bytes)) ...      // where another record may stand
//     const std::string bytes = Write(set);                            // throws for an undeclared enumeration value
//
//     MsgItemSellReq request{.id = "Potion", .count = 3};              // fields by name; see Opt.h for absent ones
//     MsgProto message{.header = MessageHeader{.id = MSG_ITEM_SELL_REQ}};
//     message.body = MessageBody(MessageBody::itemSellReq, request);   // see Carrier.h
//
// Names of enumeration values: EnumName, Parse and ParseContaining of engine/Numbers.h.
namespace kelmor::proto
{

// Bytes that are no such record, or a record that can't be written.
struct WireError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

struct RecordTable;

namespace wire
{
void Read(std::string_view bytes, void* record, const RecordTable& table);
std::string Write(const void* record, const RecordTable& table);
} // namespace wire

// Adds what the bytes hold to a record: lists grow, the rest is replaced. After an error the record holds a part.
template <class T>
void ReadInto(std::string_view bytes, T& record)
{
    wire::Read(bytes, &record, T::kTable);
}

template <class T>
T Read(std::string_view bytes)
{
    T record;
    ReadInto(bytes, record);
    return record;
}

template <class T>
std::optional<T> TryRead(std::string_view bytes)
try {
    return Read<T>(bytes);
} catch (const WireError&) {
    return {};
}

template <class T>
std::string Write(const T& record)
{
    return wire::Write(&record, T::kTable);
}

} // namespace kelmor::proto
