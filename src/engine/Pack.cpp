#include "engine/Archive.h"

#include "engine/Files.h"

#include <stdexcept>
#include <zlib.h>

namespace kelmor
{
namespace
{
// Writes numbers with the lowest byte first.
class Writer
{
public:
    Writer& Two(std::size_t number) { return Put(number, 2); }
    Writer& Four(std::size_t number) { return Put(number, 4); }
    Writer& Text(std::string_view text)
    {
        bytes += text;
        return *this;
    }
    std::string bytes;

private:
    Writer& Put(std::size_t number, int size)
    {
        for (int i = 0; i < size; ++i) bytes += static_cast<char>(number >> (8 * i));
        return *this;
    }
};

// Compresses without a zlib header, as required in a zip.
std::string Deflate(std::string_view text)
{
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::runtime_error("zlib doesn't start");
    std::string packed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = static_cast<uInt>(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}
} // namespace

std::string Pack(const std::map<std::string, std::string>& files)
{
    constexpr std::size_t kVersion = 20, kNewYear1980 = 33, kDeflated = 8, kUtf8Names = 1 << 11;
    Writer archive, index;
    for (const auto& [path, content] : files) {
        const std::string deflated = Deflate(content);
        const bool smaller = deflated.size() < content.size();
        const std::string& packed = smaller ? deflated : content;
        const std::size_t place = archive.bytes.size();

        Writer facts; // stored both before the file and in the index
        facts.Two(kVersion).Two(kUtf8Names).Two(smaller ? kDeflated : 0).Two(0).Two(kNewYear1980);
        facts.Four(Checksum(content)).Four(packed.size()).Four(content.size()).Two(path.size()).Two(0);
        archive.Text("PK\3\4").Text(facts.bytes).Text(path).Text(packed);
        index.Text("PK\1\2").Two(kVersion).Text(facts.bytes).Two(0).Two(0).Two(0).Four(0).Four(place).Text(path);
        if (archive.bytes.size() > UINT32_MAX) throw std::length_error("too much for one archive");
    }
    const std::size_t place = archive.bytes.size();
    archive.Text(index.bytes).Text("PK\5\6").Two(0).Two(0).Two(files.size()).Two(files.size());
    archive.Four(index.bytes.size()).Four(place).Two(0);
    return std::move(archive.bytes);
}

} // namespace kelmor
