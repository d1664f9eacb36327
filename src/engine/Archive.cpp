#include "engine/Archive.h"

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <algorithm>
#include <atomic>
#include <fcntl.h>
#include <filesystem>
#include <physfs.h>
#include <sys/stat.h>
#include <unistd.h>

namespace kelmor
{
namespace
{
// The data of a zip. A file remains open, so it can be replaced or deleted while its archive is in use.
class Source
{
public:
    explicit Source(const std::string& path) : m_file(open(path.c_str(), O_RDONLY | O_CLOEXEC))
    {
        struct stat facts;
        if (m_file >= 0 && fstat(m_file, &facts) == 0 && S_ISREG(facts.st_mode)) m_size = facts.st_size;
    }
    explicit Source(std::shared_ptr<const std::string> bytes) : m_bytes(std::move(bytes)), m_size(std::ssize(*m_bytes)) {}
    Source(const Source&) = delete;
    ~Source()
    {
        if (m_file >= 0) close(m_file);
    }

    std::int64_t Size() const { return m_size; } // -1 if it can't be opened
    std::int64_t Read(void* to, std::uint64_t size, std::int64_t from) const
    {
        if (!m_bytes) return pread(m_file, to, size, from);
        return static_cast<std::int64_t>(m_bytes->copy(static_cast<char*>(to), size, static_cast<std::size_t>(from)));
    }

private:
    std::shared_ptr<const std::string> m_bytes;
    int m_file = -1;
    std::int64_t m_size = -1;
};

struct Stream
{
    explicit Stream(std::shared_ptr<const Source> from) : source(std::move(from)) {}
    const std::shared_ptr<const Source> source;
    std::int64_t position = 0;

    // The index is read in steps of two or four bytes, dozens of times for each file. These reads use a buffer, which grows
    // while reading is sequential.
    std::int64_t Read(void* to, std::uint64_t size)
    {
        constexpr std::size_t kSmallest = 64, kLargest = 16384;
        if (size > kSmallest) return Advance(source->Read(to, size, position));
        const std::int64_t end = m_pieceStart + std::ssize(m_piece);
        if (position < m_pieceStart || position + static_cast<std::int64_t>(size) > end) {
            const bool goesOn = position >= m_pieceStart && position <= end;
            m_piece.resize(goesOn ? std::clamp(2 * m_piece.size(), kSmallest, kLargest) : kSmallest);
            const std::int64_t got = source->Read(m_piece.data(), m_piece.size(), position);
            m_piece.resize(static_cast<std::size_t>(std::max<std::int64_t>(got, 0)));
            m_pieceStart = position;
            if (got < 0) return got;
        }
        return Advance(static_cast<std::int64_t>(
            m_piece.copy(static_cast<char*>(to), size, static_cast<std::size_t>(position - m_pieceStart))));
    }

private:
    std::int64_t Advance(std::int64_t got)
    {
        position += std::max<std::int64_t>(got, 0);
        return got;
    }
    std::string m_piece;
    std::int64_t m_pieceStart = 0;
};
Stream& StreamOf(PHYSFS_Io* io) { return *static_cast<Stream*>(io->opaque); }

PHYSFS_Io* MakeIo(std::shared_ptr<const Source> source)
{
    return new PHYSFS_Io{
        .version = 0,
        .opaque = new Stream(std::move(source)),
        .read = [](PHYSFS_Io* io, void* to, PHYSFS_uint64 size) -> PHYSFS_sint64 { return StreamOf(io).Read(to, size); },
        .write = nullptr,
        .seek = [](PHYSFS_Io* io, PHYSFS_uint64 to) -> int {
            if (to > static_cast<PHYSFS_uint64>(StreamOf(io).source->Size())) return 0;
            StreamOf(io).position = static_cast<std::int64_t>(to);
            return 1;
        },
        .tell = [](PHYSFS_Io* io) -> PHYSFS_sint64 { return StreamOf(io).position; },
        .length = [](PHYSFS_Io* io) -> PHYSFS_sint64 { return StreamOf(io).source->Size(); },
        .duplicate = [](PHYSFS_Io* io) { return MakeIo(StreamOf(io).source); },
        .flush = nullptr,
        .destroy =
            [](PHYSFS_Io* io) {
                delete &StreamOf(io);
                delete io;
            },
    };
}

// Archives may come from servers, so only the plain zip format is enabled.
bool StartPhysFs()
{
    if (!PHYSFS_init("kelmor")) return false;
    std::vector<std::string> others;
    for (const PHYSFS_ArchiveInfo** type = PHYSFS_supportedArchiveTypes(); *type; ++type)
        if (!EqualsIgnoringCase((*type)->extension, "zip")) others.emplace_back((*type)->extension);
    for (const std::string& other : others) PHYSFS_deregisterArchiver(other.c_str());
    return true;
}

// PhysFS rejects zips without files.
class Empty final : public Archive
{
public:
    static bool IsOne(const Source& source)
    {
        char start[4];
        return source.Size() == 22 && source.Read(start, 4, 0) == 4 && std::string_view(start, 4) == "PK\5\6";
    }
    std::vector<std::string> Paths() const override { return {}; }
    std::optional<std::string> Read(const std::string&) const override { return {}; }
};

const char* WhyNot() { return PHYSFS_getErrorByCode(PHYSFS_getLastErrorCode()); }

class Zip final : public Archive
{
public:
    static std::unique_ptr<Archive> Mount(std::shared_ptr<const Source> source, const std::string& who)
    {
        if (Empty::IsOne(*source)) return std::make_unique<Empty>();
        static const bool started = StartPhysFs();
        static std::atomic<int> last = 0;
        const std::string place = std::to_string(++last);
        PHYSFS_Io* io = MakeIo(std::move(source));
        if (started && PHYSFS_mountIo(io, (place + ".zip").c_str(), place.c_str(), 1))
            return std::unique_ptr<Archive>(new Zip(place));
        LogError("{} is no archive: {}", who, WhyNot());
        io->destroy(io);
        return nullptr;
    }
    ~Zip() override { PHYSFS_unmount((m_place + ".zip").c_str()); }

    std::vector<std::string> Paths() const override
    {
        std::vector<std::string> paths;
        List("", paths);
        return paths;
    }

    // The size in the archive may be wrong, so the buffer grows with the data that is actually read.
    std::optional<std::string> Read(const std::string& path) const override
    {
        PHYSFS_File* file = PHYSFS_openRead((m_place + "/" + path).c_str());
        if (!file) return {};
        const auto length = static_cast<std::size_t>(std::max<PHYSFS_sint64>(PHYSFS_fileLength(file), 0));
        std::string bytes;
        for (PHYSFS_sint64 got = 1; got > 0 && bytes.size() < length;) {
            const std::size_t filled = bytes.size();
            bytes.resize(std::min(length, std::max<std::size_t>(2 * filled, 1 << 20)));
            got = PHYSFS_readBytes(file, bytes.data() + filled, bytes.size() - filled);
            bytes.resize(filled + static_cast<std::size_t>(std::max<PHYSFS_sint64>(got, 0)));
        }
        PHYSFS_close(file);
        if (bytes.size() != length) return {};
        return bytes;
    }

private:
    explicit Zip(std::string place) : m_place(std::move(place)) {}

    void List(const std::string& folder, std::vector<std::string>& paths) const
    {
        std::vector<std::string> names;
        PHYSFS_enumerate((m_place + "/" + folder).c_str(),
                         [](void* names, const char*, const char* name) {
                             static_cast<std::vector<std::string>*>(names)->emplace_back(name);
                             return PHYSFS_ENUM_OK;
                         },
                         &names);
        for (const std::string& name : names) {
            PHYSFS_Stat facts;
            if (!PHYSFS_stat((m_place + "/" + folder + name).c_str(), &facts)) continue;
            if (facts.filetype == PHYSFS_FILETYPE_DIRECTORY)
                List(folder + name + "/", paths);
            else if (facts.filetype == PHYSFS_FILETYPE_REGULAR)
                paths.push_back(folder + name);
        }
    }

    std::string m_place;
};

class Folder final : public Archive
{
public:
    explicit Folder(std::string root) : m_root(std::move(root)) {}
    std::vector<std::string> Paths() const override
    {
        std::vector<std::string> paths;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(m_root))
            if (entry.is_regular_file()) paths.push_back(entry.path().string().substr(m_root.size() + 1));
        return paths;
    }
    std::optional<std::string> Read(const std::string& path) const override { return ReadFile(m_root + "/" + path); }

private:
    std::string m_root;
};
} // namespace

std::unique_ptr<Archive> Archive::Open(const std::string& path)
{
    if (std::filesystem::is_directory(path)) return std::make_unique<Folder>(path);
    auto source = std::make_shared<const Source>(path);
    if (source->Size() >= 0) return Zip::Mount(std::move(source), "'" + path + "'");
    LogError("'{}' can't be opened", path);
    return nullptr;
}

std::unique_ptr<Archive> Archive::FromBytes(std::shared_ptr<const std::string> bytes)
{
    return Zip::Mount(std::make_shared<const Source>(std::move(bytes)), "what was fetched");
}

} // namespace kelmor
