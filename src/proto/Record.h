#pragma once

#include "proto/Opt.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

// Converts records to bytes and back. The records are plain structs, generated from proto/*.proto. Include "proto/NAME.pb.h".
//
//     const MsgSet set = Read<MsgSet>(bytes);                          // throws WireError
//     if (const auto package = TryRead<MsgSetPackage>(bytes)) ...      // if the bytes may contain another record
//     const std::string bytes = Write(set);                            // throws if an enumeration has an undeclared value
//
//     MsgItemSellReq request{.id = "Potion", .count = 3};              // fields by name; for optional fields see Opt.h
//     MsgProto message{.header = MessageHeader{.id = MSG_ITEM_SELL_REQ}};
//     message.body = MessageBody(MessageBody::itemSellReq, request);   // see Carrier.h
//
// For names of enumeration values, use EnumName, Parse and ParseContaining from engine/Numbers.h.
namespace kelmor::proto
{

// Thrown if the bytes don't contain the record, or if a record can't be written.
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

// Adds the content of the bytes to a record: lists are extended, other fields replaced. After an error, the record may be
// partly changed.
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
