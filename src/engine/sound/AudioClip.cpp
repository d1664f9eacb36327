#include "engine/sound/AudioClip.h"

#include "engine/Background.h"
#include "engine/Log.h"
#include "engine/sound/AudioOutput.h"

#include <AL/al.h>
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <sndfile.h>
#include <vector>

namespace kelmor
{
namespace
{
constexpr int kLongest = 10 * 60; // in seconds; longer files are rejected

// Lets the library read a file from memory.
struct Reader
{
    const std::string& bytes;
    sf_count_t place = 0;

    static Reader& Of(void* reader) { return *static_cast<Reader*>(reader); }
    static sf_count_t Length(void* reader) { return std::ssize(Of(reader).bytes); }
    static sf_count_t Tell(void* reader) { return Of(reader).place; }
    static sf_count_t Seek(sf_count_t offset, int whence, void* reader)
    {
        const sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? Of(reader).place : Length(reader);
        return Of(reader).place = std::clamp<sf_count_t>(from + offset, 0, Length(reader));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* reader)
    {
        Reader& self = Of(reader);
        count = std::clamp<sf_count_t>(count, 0, Length(reader) - self.place);
        std::memcpy(to, self.bytes.data() + self.place, static_cast<std::size_t>(count));
        self.place += count;
        return count;
    }
};

struct Decoded
{
    unsigned buffer = 0;
    double length = 0;
};

Decoded Decode(const Asset& asset)
{
    SF_VIRTUAL_IO io{&Reader::Length, &Reader::Seek, &Reader::Read, nullptr, &Reader::Tell};
    Reader reader{asset.bytes};
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open_virtual(&io, SFM_READ, &info, &reader), &sf_close);
    const bool isFit = file && info.frames > 0 && info.samplerate > 0 && info.frames / info.samplerate < kLongest &&
                       (info.channels == 1 || info.channels == 2);
    if (!isFit) {
        LogError("\"{}\" is no sound that can be played", asset.name);
        return {};
    }
    Decoded decoded{.length = static_cast<double>(info.frames) / info.samplerate};
    if (!AudioOutput::IsOpen()) return decoded;
    std::vector<std::int16_t> samples(static_cast<std::size_t>(info.frames * info.channels));
    const sf_count_t frames = sf_readf_short(file.get(), samples.data(), info.frames);
    if (frames <= 0) return {};

    decoded.length = static_cast<double>(frames) / info.samplerate;
    alGenBuffers(1, &decoded.buffer);
    alBufferData(decoded.buffer, info.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 static_cast<ALsizei>(frames * info.channels * 2), info.samplerate);
    return decoded;
}
} // namespace

AudioClipPtr AudioClip::Load(std::function<AssetPtr()> read)
{
    AudioOutput::Open();
    const AudioClipPtr clip(new AudioClip);
    const auto decoded = std::make_shared<Decoded>();
    RunInBackground(
        [read = std::move(read), decoded] {
            if (const AssetPtr asset = read()) *decoded = Decode(*asset);
        },
        [clip, decoded] {
            clip->m_buffer = decoded->buffer;
            clip->m_length = decoded->length;
            clip->m_state = decoded->length > 0 ? State::Ready : State::Broken;
        });
    return clip;
}

AudioClip::~AudioClip()
{
    if (m_buffer && AudioOutput::IsOpen()) alDeleteBuffers(1, &m_buffer);
}

} // namespace kelmor
