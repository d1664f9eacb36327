#include "Schema.h"

#include <google/protobuf/compiler/code_generator.h>
#include <google/protobuf/compiler/plugin.h>
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream.h>

// protoc's plugin that makes the game's records: for each NAME.proto the structs in NAME.pb.h and their tables in
// NAME.pb.cc, and once the list of all types in types.pb.cc.
namespace
{

class Generator : public google::protobuf::compiler::CodeGenerator
{
public:
    std::uint64_t GetSupportedFeatures() const override { return 0; }

    bool GenerateAll(const std::vector<const google::protobuf::FileDescriptor*>& files, const std::string&,
                     google::protobuf::compiler::GeneratorContext* context, std::string* error) const override
    try {
        const auto listed = protogen::ListedRecords(files);
        for (const auto* file : files) {
            const std::string name = protogen::BaseName(*file);
            Put(*context, name + ".pb.h", protogen::MakeHeader(*file));
            Put(*context, name + ".pb.cc", protogen::MakeTables(*file, listed));
        }
        Put(*context, "types.pb.cc", protogen::MakeTypes(files));
        return true;
    } catch (const std::exception& failure) {
        *error = failure.what();
        return false;
    }

    bool Generate(const google::protobuf::FileDescriptor* file, const std::string& parameter,
                  google::protobuf::compiler::GeneratorContext* context, std::string* error) const override
    {
        return GenerateAll({file}, parameter, context, error);
    }

private:
    static void Put(google::protobuf::compiler::GeneratorContext& context, const std::string& name, std::string_view text)
    {
        const std::unique_ptr<google::protobuf::io::ZeroCopyOutputStream> output(context.Open(name));
        google::protobuf::io::CodedOutputStream(output.get()).WriteRaw(text.data(), int(text.size()));
    }
};

} // namespace

int main(int count, char** arguments)
{
    const Generator generator;
    return google::protobuf::compiler::PluginMain(count, arguments, &generator);
}
