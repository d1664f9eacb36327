#include "AssetPacker.h"

#include "SheetChecks.h"
#include "assets/AssetManifest.h"
#include "assets/AssetStart.h"
#include "assets/CommonDef.h"
#include "config/SheetFile.h"
#include "config/Version.h"
#include "engine/Archive.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "platform/sound/SoundMgr.h"

#include <filesystem>
#include <fmt/format.h>
#include <map>
#include <set>

namespace kelmor
{
namespace
{
namespace fs = std::filesystem;
using Files = std::map<std::string, fs::path>; // by their path in the bundle

Files FilesIn(const fs::path& folder, std::string_view extension = {})
{
    Files files;
    std::error_code missing;
    for (const auto& file : fs::recursive_directory_iterator(folder, missing))
        if (file.is_regular_file() && (extension.empty() || file.path().extension() == extension))
            files.emplace(file.path().lexically_relative(folder).string(), file.path());
    return files;
}

bool IsSound(const fs::path& file)
{
    const std::string kind = ToLower(file.extension().string());
    return kind == ".ogg" || kind == ".wav" || kind == ".flac" || kind == ".mp3";
}

std::map<std::string, Files> FindBundles(const fs::path& data, const fs::path& sounds)
{
    std::map<std::string, Files> bundles;
    for (const std::string& name : GetPreloadAssetbundles()) bundles[name]; // must exist at start-up, even if they are empty
    std::error_code missing;
    for (const auto& folder : fs::directory_iterator(data / "bundles", missing))
        if (folder.is_directory()) bundles[folder.path().filename()] = FilesIn(folder.path());
    bundles[CommonDef::AB_DESIGN].merge(FilesIn(data / "sheets", ".csv"));
    bundles[CommonDef::AB_LOCALS].merge(FilesIn(data / "texts", ".txt"));
    std::map<std::string, fs::path> all; // the game's own sounds replace those that were generated
    for (const fs::path& folder : {data / "sounds", sounds})
        for (const auto& [name, path] : FilesIn(folder))
            if (IsSound(path)) all.emplace(path.stem().string(), path);
    for (const auto& [name, path] : all)
        bundles[SoundMgr::GetSoundBundleName(SoundMgr::GetSoundNameHash(name))].emplace(path.filename().string(), path);
    return bundles;
}

std::string MustRead(const fs::path& path)
{
    if (auto bytes = ReadFile(path)) return std::move(*bytes);
    throw std::runtime_error(fmt::format("{} can't be read", path.string()));
}
void MustWrite(const fs::path& path, std::string_view bytes)
{
    if (!ReplaceFile(path, bytes)) throw std::runtime_error(fmt::format("{} can't be written", path.string()));
}

std::string PackBundle(const Files& files)
{
    std::map<std::string, std::string> contents;
    std::vector<fs::path> sheets; // the game requests them without their folder
    for (const auto& [name, path] : files) {
        if (path.extension() == ".csv")
            sheets.push_back(path);
        else
            contents[name] = MustRead(path);
    }
    for (const auto& [name, parts] : SheetFiles(sheets)) {
        std::vector<std::string> texts;
        for (const fs::path& part : parts) texts.push_back(MustRead(part));
        contents[name + "b.bytes"] = PackSheet(texts, name);
    }
    return Pack(contents);
}

// For artists: warns about files that the game would never find, because it does without them.
void CheckNames(const fs::path& data)
{
    std::string sounds;
    for (const auto& [name, sheet] : FilesIn(data / "sheets", ".csv"))
        if (sheet.filename().string().starts_with("SoundInfo")) sounds += MustRead(sheet);
    for (const auto& [name, sound] : FilesIn(data / "sounds"))
        if (!IsSound(sound))
            LogWarning("{} isn't played: save it as .ogg, .wav, .flac or .mp3", sound.string());
        else if (sounds.find("," + sound.stem().string() + ",") == sounds.npos)
            LogWarning("{} isn't played: the sheet SoundInfo has no such sound", sound.string());
    for (const auto& [name, model] : FilesIn(data / "bundles", ".template")) {
        const auto bundle = KUtility::GetCharacterAssetBundleName(model.stem().string());
        if (bundle && model.parent_path().filename() != *bundle)
            LogWarning("{} isn't found: it belongs in the folder {}", model.string(), *bundle);
    }
    for (const auto& [name, picture] : FilesIn(data / "resources/pictures"))
        if (name != ToLower(name) || !name.ends_with(".png"))
            LogWarning("{} isn't shown: names of pictures are in lower case and end with .png", picture.string());
}

// A checksum of all files' sizes and times. It changes when a file is edited.
std::uint32_t Mark(const Files& files)
{
    const auto time = [](const fs::path& path) { return fs::last_write_time(path).time_since_epoch().count(); };
    std::string facts = std::to_string(time("/proc/self/exe")); // a new version of this program may pack differently
    for (const auto& [name, path] : files) facts += fmt::format("\n{},{},{}", name, fs::file_size(path), time(path));
    return Checksum(facts);
}

// The result of the previous run: the lines of a manifest, each with the mark as a fifth field.
struct Packed
{
    AssetManifestEntry entry;
    std::uint32_t mark = 0;
};
std::map<std::string, Packed> ReadPacked(const fs::path& file)
{
    std::map<std::string, Packed> packed;
    for (const std::string& line : SplitLines(ReadFile(file).value_or(""))) {
        const auto entry = AssetManifestEntry::LoadString(line);
        if (!entry || entry->size() != 1) continue;
        packed[entry->front().asset] = {entry->front(), Parse<std::uint32_t>(line.substr(line.rfind(',') + 1)).value_or(0)};
    }
    return packed;
}

// Writes a manifest to a folder named by its checksum. The previous folder remains for clients that are still downloading.
void Publish(const fs::path& server, const fs::path& store, std::span<const AssetManifestEntry> entries,
             const char* manifestName, const char* textName, const char* crcFile, std::set<fs::path>& used)
{
    const std::string manifest = Pack({{fmt::format("{}.txt", textName), AssetManifestEntry::SaveString(entries)}});
    const std::string crc = std::to_string(Checksum(manifest));
    const std::string before = ReadFile(server / crcFile).value_or("");
    used.insert({before, crc});
    if (before == crc && fs::exists(server / crc)) return;
    for (const AssetManifestEntry& entry : entries) {
        const fs::path file = server / crc / (entry.asset + CommonDef::ASSET_BUNDLE_EXTENTION);
        fs::create_directories(file.parent_path());
        fs::copy_file(store / file.filename(), file, fs::copy_options::overwrite_existing);
    }
    MustWrite(server / crc / (std::string(manifestName) + CommonDef::ASSET_BUNDLE_EXTENTION), manifest);
    MustWrite(server / crcFile, crc); // last, because clients request the new folder from now on
}
} // namespace

PackedAssets PackAssets(const fs::path& data, const fs::path& folder, const fs::path& sounds)
{
    const fs::path store = folder / "bundles", server = folder / CommonDef::PLATFORM_DIR, list = folder / "packed.txt";
    const auto before = ReadPacked(list);
    PackedAssets result;
    std::vector<AssetManifestEntry> main, add;
    std::string packed;
    std::vector<fs::path> sheets;
    for (const auto& [name, sheet] : FilesIn(data / "sheets", ".csv")) sheets.push_back(sheet);
    CheckSheets(sheets, data / "bundles/fxs"); // at each start, until the mistakes are mended
    CheckNames(data);
    for (const auto& [name, files] : FindBundles(data, sounds)) {
        const fs::path file = store / (name + CommonDef::ASSET_BUNDLE_EXTENTION);
        const std::uint32_t mark = Mark(files);
        const auto known = before.find(name);
        AssetManifestEntry entry = known == before.end() ? AssetManifestEntry{.asset = name} : known->second.entry;
        if (known == before.end() || known->second.mark != mark || !fs::exists(file)) {
            const std::string bytes = PackBundle(files);
            const std::uint32_t crc = Checksum(bytes);
            if (entry.crc != crc || entry.version == 0 || !fs::exists(file)) {
                MustWrite(file, bytes);
                entry = {.asset = name, .crc = crc, .size = std::ssize(bytes), .version = entry.version + 1};
                ++result.changed;
            }
        }
        ++result.bundles;
        const std::string line = AssetManifestEntry::SaveString({&entry, 1});
        packed += fmt::format("{},{}\n", Trim(line), mark);
        (name.starts_with(CommonDef::ADD_PREFIX) ? add : main).push_back(std::move(entry));
    }
    std::set<fs::path> used;
    Publish(server, store, main, CommonDef::AB_ASSET_MANIFEST, CommonDef::ASSET_MANIFEST_NAME, CommonDef::ASSET_MANIFEST_CRC,
            used);
    Publish(server, store, add, CommonDef::AB_ADD_ASSET_MANIFEST, CommonDef::ADD_ASSET_MANIFEST_NAME,
            CommonDef::ADD_ASSET_MANIFEST_CRC, used);
    for (const fs::path& old : std::vector<fs::path>(fs::directory_iterator(server), {}))
        if (fs::is_directory(old) && !used.contains(old.filename())) fs::remove_all(old);
    if (packed != ReadFile(list)) MustWrite(list, packed);
    return result;
}

} // namespace kelmor
