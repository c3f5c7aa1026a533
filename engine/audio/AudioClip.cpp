/*
 * Decodes sound files that lie in memory with libsndfile and hands out their frames as left and
 * right floats. Read checks the file, then either starts a job that unpacks a short clip into
 * 16-bit samples, or keeps the packed bytes of a longer one. A Reader walks over the shared
 * samples, or decodes with a handle of its own, so that several readers can be at different places
 * of one clip. Its constructor waits for the job, and samples must not be touched before that.
 */
#include "engine/audio/AudioClip.h"

#include <sndfile.hh>

#include <algorithm>
#include <array>
#include <cstring>

namespace Engine {
namespace {

// In frames: 10 * 32000 = 320000. A clip of just this length is still unpacked.
constexpr int64_t LongestUnpacked = 10 * AudioClip::Rate;

/// Lets the library read a file that is in memory.
struct Bytes {
    // A reference, so the string must outlive this and must not be moved from while the library
    // reads.
    const std::string& Text;
    sf_count_t At = 0;

    static Bytes& Of(void* pThis) { return *static_cast<Bytes*>(pThis); }
    static SF_VIRTUAL_IO& Calls() {
        static SF_VIRTUAL_IO sCalls = {
            .get_filelen = [](void* pThis) { return static_cast<sf_count_t>(Of(pThis).Text.size()); },
            .seek =
                [](sf_count_t pOffset, int pFrom, void* pThis) {
                    Bytes& bytes = Of(pThis);
                    const auto size = static_cast<sf_count_t>(bytes.Text.size());
                    const sf_count_t from = pFrom == SEEK_SET ? 0 : pFrom == SEEK_CUR ? bytes.At : size;
                    // Staying within 0 and size keeps the count in the read call from becoming
                    // negative.
                    return bytes.At = std::clamp(from + pOffset, sf_count_t{0}, size);
                },
            .read =
                [](void* pTo, sf_count_t pCount, void* pThis) {
                    Bytes& bytes = Of(pThis);
                    const sf_count_t count = std::min(pCount, static_cast<sf_count_t>(bytes.Text.size()) - bytes.At);
                    std::memcpy(pTo, bytes.Text.data() + bytes.At, static_cast<size_t>(count));
                    bytes.At += count;
                    return count;
                },
            .write = nullptr,
            .tell = [](void* pThis) { return Of(pThis).At; }};
        return sCalls;
    }
};

}  // namespace

// Source stands before Handle because opening the handle already reads through it. The handle
// keeps the address of Source, so a File must stay where it was made.
struct AudioClip::Reader::File {
    explicit File(const std::string& pPacked) : Source{pPacked}, Handle(Bytes::Calls(), &Source) {}
    Bytes Source;
    SndfileHandle Handle;
};

std::shared_ptr<AudioClip> AudioClip::Read(std::string pBytes, const std::string& pAddress) {
    Bytes bytes{pBytes};
    SndfileHandle file(Bytes::Calls(), &bytes);
    if (file.error() || file.frames() <= 0 || file.samplerate() != Rate || file.channels() > 2) {
        throw std::runtime_error(pAddress + " is no sound of one or two channels with " + std::to_string(Rate) +
                                 " frames a second");
    }
    auto clip = std::make_shared<AudioClip>();
    clip->mCount = file.frames();
    clip->mChannels = file.channels();
    if (clip->mCount <= LongestUnpacked) {
        clip->mSamples = std::make_shared<std::vector<int16_t>>();
        // The job owns the packed bytes and shares the vector, so it needs nothing of the clip
        // itself. Nothing may be read through the first handle after this move.
        clip->mUnpacking = Job([samples = clip->mSamples, packed = std::move(pBytes)] {
            Bytes source{packed};
            SndfileHandle sound(Bytes::Calls(), &source);
            samples->resize(static_cast<size_t>(sound.frames() * sound.channels()));
            sound.readf(samples->data(), sound.frames());
        });
    } else {
        clip->mPacked = std::move(pBytes);
    }
    return clip;
}

std::shared_ptr<AudioClip> AudioClip::Create(std::vector<int16_t> pSamples) {
    auto clip = std::make_shared<AudioClip>();
    clip->mChannels = 2;
    // A single sample left over from an odd count is not played: 5 samples make 2 frames.
    clip->mCount = std::ssize(pSamples) / 2;
    clip->mSamples = std::make_shared<std::vector<int16_t>>(std::move(pSamples));
    return clip;
}

AudioClip::Reader::Reader(std::shared_ptr<const AudioClip> pClip) : mClip(std::move(pClip)) {
    if (!mClip->mPacked.empty()) {
        mFile = std::make_unique<File>(mClip->mPacked);
    }
    // Without this wait, Read could use the vector while the worker still resizes or fills it.
    mClip->mUnpacking.Complete();
}

AudioClip::Reader::Reader(Reader&&) noexcept = default;
AudioClip::Reader::~Reader() = default;

void AudioClip::Reader::Rewind() {
    mAt = 0;
    if (mFile) {
        mFile->Handle.seek(0, SEEK_SET);
    }
}

size_t AudioClip::Reader::Read(std::span<AudioFrame> pFrames) {
    const auto count = static_cast<size_t>(std::min(static_cast<int64_t>(pFrames.size()), mClip->mCount - mAt));
    const size_t channels = static_cast<size_t>(mClip->mChannels);
    if (mFile) {
        std::array<float, 1024> samples;
        for (size_t done = 0; done < count;) {
            const size_t wanted = std::min(count - done, samples.size() / channels);
            const auto read = static_cast<size_t>(mFile->Handle.readf(samples.data(), static_cast<sf_count_t>(wanted)));
            // When the decoder gives fewer frames than wanted, the rest is silence, so the
            // position still moves on and the loop ends.
            std::fill(samples.begin() + static_cast<ptrdiff_t>(read * channels), samples.end(), 0.0f);
            for (size_t i = 0; i < wanted; ++i) {
                // With one channel, channels - 1 is 0 and both sides get the same sample.
                pFrames[done + i] = {samples[i * channels], samples[i * channels + channels - 1]};
            }
            done += wanted;
        }
    } else {
        const int16_t* sample = mClip->mSamples->data() + static_cast<size_t>(mAt) * channels;
        for (size_t i = 0; i < count; ++i, sample += channels) {
            pFrames[i] = {static_cast<float>(sample[0]) / 32768, static_cast<float>(sample[channels - 1]) / 32768};
        }
    }
    mAt += static_cast<int64_t>(count);
    return count;
}

}  // namespace Engine
