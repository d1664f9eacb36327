#include "engine/Files.h"

#include "engine/Log.h"
#include "engine/Text.h"

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <mutex>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

namespace kelmor
{
namespace
{
class Descriptor
{
public:
    Descriptor(const std::string& path, int flags) : m_number(open(path.c_str(), flags | O_CLOEXEC, 0600)) {}
    Descriptor(const Descriptor&) = delete;
    ~Descriptor()
    {
        if (m_number >= 0) close(m_number);
    }
    operator int() const { return m_number; }

private:
    int m_number;
};

bool WriteAll(int file, std::string_view bytes)
{
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
}

bool Fail(const char* what, const std::string& path)
{
    LogError("can't {} '{}': {}", what, path, std::strerror(errno));
    return false;
}

void MakeFolderFor(const std::string& path)
{
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    std::error_code failure;
    if (!folder.empty() && std::filesystem::create_directories(folder, failure))
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all, failure);
}

// Whether the open file still has this name. If two programs or threads replace the same file at once, their content must not
// be mixed. So the temporary file is locked, and only used if it wasn't renamed before the lock was obtained.
bool OwnsName(int file, const std::string& path)
{
    struct stat mine, named;
    return fstat(file, &mine) == 0 && stat(path.c_str(), &named) == 0 && mine.st_ino == named.st_ino;
}

std::string UserFolder(const char* variable, const char* below)
{
    const char* folder = std::getenv(variable);
    if (folder && *folder == '/') return std::string(folder) + "/kelmor";
    const char* home = std::getenv("HOME");
    return std::string(home ? home : ".") + below + "/kelmor";
}

struct Folders
{
    std::string data = UserFolder("XDG_DATA_HOME", "/.local/share");
    std::string keys = UserFolder("XDG_CONFIG_HOME", "/.config");
    int opened = 0;
};
std::mutex s_lock;
Folders& TheFolders()
{
    static Folders folders;
    return folders;
}

std::string PathOf(std::string_view name) { return Files::Folder() + "/files/" + EncodeFileName(name); }
} // namespace

std::uint64_t NameHash(std::string_view name)
{
    std::uint64_t hash = 14695981039346656037u;
    for (const char letter : name) hash = (hash ^ static_cast<unsigned char>(letter)) * 1099511628211u;
    return hash;
}

std::string EncodeFileName(std::string_view name)
{
    constexpr std::size_t kLongest = 200; // file systems allow 255, but endings are added
    std::string encoded;
    for (const char letter : name) {
        const auto byte = static_cast<unsigned char>(letter);
        const bool plain = (byte < 128 && std::isalnum(byte)) || letter == '_' || letter == '-' || letter == '.';
        if (plain && !(letter == '.' && encoded.empty()))
            encoded += letter;
        else
            encoded += fmt::format("%{:02X}", byte);
    }
    if (encoded.empty()) return "%";
    if (encoded.size() > kLongest) {
        encoded = fmt::format("{}%{:016x}", encoded.substr(0, kLongest - 17), NameHash(name));
    }
    return encoded;
}

bool ReplaceFile(const std::string& path, std::string_view bytes)
{
    MakeFolderFor(path);
    const std::string fresh = path + ".new";
    for (;;) {
        const Descriptor file(fresh, O_WRONLY | O_CREAT | O_NOFOLLOW);
        if (file < 0 || flock(file, LOCK_EX) != 0) return Fail("write", fresh);
        if (!OwnsName(file, fresh)) continue;
        // Write the data to the disk before renaming the file. Otherwise, a power failure could leave an empty file.
        if (ftruncate(file, 0) != 0 || !WriteAll(file, bytes) || fdatasync(file) != 0) {
            Fail("write", fresh);
            unlink(fresh.c_str());
            return false;
        }
        return rename(fresh.c_str(), path.c_str()) == 0 || Fail("replace", path);
    }
}

std::optional<std::string> ReadFile(const std::string& path)
{
    const Descriptor file(path, O_RDONLY);
    struct stat facts;
    if (file < 0 || fstat(file, &facts) != 0 || !S_ISREG(facts.st_mode)) return {};
    std::string bytes(static_cast<std::size_t>(facts.st_size), '\0');
    std::size_t filled = 0;
    while (filled < bytes.size()) {
        const ssize_t got = read(file, bytes.data() + filled, bytes.size() - filled);
        if (got < 0 && errno == EINTR) continue;
        if (got < 0) {
            Fail("read", path);
            return {};
        }
        if (got == 0) break;
        filled += static_cast<std::size_t>(got);
    }
    bytes.resize(filled);
    return bytes;
}

std::uint32_t Checksum(std::string_view bytes)
{
    return static_cast<std::uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

bool Files::Exists(std::string_view name) { return access(PathOf(name).c_str(), F_OK) == 0; }
std::optional<std::string> Files::Read(std::string_view name) { return ReadFile(PathOf(name)); }
std::vector<std::string> Files::ReadLines(std::string_view name) { return SplitLines(Read(name).value_or("")); }
bool Files::Replace(std::string_view name, std::string_view bytes) { return ReplaceFile(PathOf(name), bytes); }

bool Files::Append(std::string_view name, std::string_view line)
{
    const std::string path = PathOf(name);
    MakeFolderFor(path);
    const Descriptor file(path, O_RDWR | O_APPEND | O_CREAT);
    if (file < 0) return Fail("write", path);

    std::string text(line);
    std::replace_if(text.begin(), text.end(), [](char letter) { return letter == '\n' || letter == '\r'; }, ' ');
    // If the program was killed while writing, the last line has no line break. Add one so that this line isn't appended to it.
    char last = '\n';
    const off_t size = lseek(file, 0, SEEK_END);
    if (size > 0 && pread(file, &last, 1, size - 1) == 1 && last != '\n') text.insert(0, 1, '\n');
    text += '\n';
    return WriteAll(file, text) || Fail("write", path);
}

bool Files::Delete(std::string_view name)
{
    const std::string path = PathOf(name);
    return unlink(path.c_str()) == 0 || errno == ENOENT || Fail("delete", path);
}

void Files::SetFolders(const std::string& data, const std::string& keys)
{
    const std::lock_guard lock(s_lock);
    Folders& folders = TheFolders();
    folders.data = data;
    folders.keys = keys;
    ++folders.opened;
}
std::string Files::Folder()
{
    const std::lock_guard lock(s_lock);
    return TheFolders().data;
}
std::string Files::KeyFolder()
{
    const std::lock_guard lock(s_lock);
    return TheFolders().keys;
}
int Files::Opened()
{
    const std::lock_guard lock(s_lock);
    return TheFolders().opened;
}

} // namespace kelmor
