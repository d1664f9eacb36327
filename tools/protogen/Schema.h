#pragma once

#include <google/protobuf/descriptor.h>
#include <set>
#include <string>
#include <vector>

namespace protogen
{

using google::protobuf::Descriptor;
using google::protobuf::EnumDescriptor;
using google::protobuf::EnumValueDescriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::FileDescriptor;

std::string MakeHeader(const FileDescriptor& file);
std::string MakeTables(const FileDescriptor& file, const std::set<const Descriptor*>& listed);
std::set<const Descriptor*> ListedRecords(const std::vector<const FileDescriptor*>& files); // that some record has lists of
std::string MakeTypes(const std::vector<const FileDescriptor*>& files);

// "proto/mail.proto" is "mail".
std::string BaseName(const FileDescriptor& file);

// The options of proto/options.proto.
bool IsView(const FieldDescriptor& field);
bool IsCarrier(const Descriptor& record);
bool HasWords(const EnumDescriptor& type);
int BodyField(const EnumValueDescriptor& id); // the number of the field in which its record travels, if it has one
int Answer(const EnumValueDescriptor& id);    // 0 for none
std::vector<int> AlsoRead(const EnumValueDescriptor& value);

// Whether the field needs a place for presence: all but lists and required numbers.
bool IsOptional(const FieldDescriptor& field);
std::string MemberName(const FieldDescriptor& field);
std::string ElementType(const FieldDescriptor& field);

// Declared values by ascending number; of those that share one, the first declared comes first.
std::vector<const EnumValueDescriptor*> ByNumber(const EnumDescriptor& type);

} // namespace protogen
