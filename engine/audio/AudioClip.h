#pragma once

#include "engine/assets/Assets.h"
#include "engine/async/Jobs.h"

#include <cstdint>
#include <span>

namespace Engine {

/// Left and right.
struct AudioFrame {
    float Left = 0, Right = 0;
};

/// A sound or a piece of music from a FLAC or Ogg file. A worker unpacks short clips when they load, and playing one
/// earlier waits for the worker; long clips, such as music, are unpacked while they play.
class AudioClip : public Asset {
public:
    static constexpr int Rate = 32000;  ///< frames a second, of clips and of the device

    static std::shared_ptr<AudioClip> Read(std::string pBytes, const std::string& pAddress);

    /// Makes a clip of samples that are unpacked already, left and right in turn.
    static std::shared_ptr<AudioClip> Create(std::vector<int16_t> pSamples);

    float Length() const { return static_cast<float>(mCount) / Rate; }
    int64_t Count() const { return mCount; }

    /// Reads a clip from its beginning, for one listener.
    class Reader {
    public:
        explicit Reader(std::shared_ptr<const AudioClip> pClip);
        Reader(Reader&&) noexcept;
        ~Reader();
        /// The next frames; fewer at the end.
        size_t Read(std::span<AudioFrame> pFrames);
        void Rewind();
        int64_t Position() const { return mAt; }

    private:
        struct File;
        std::shared_ptr<const AudioClip> mClip;
        std::unique_ptr<File> mFile;  ///< of music
        int64_t mAt = 0;
    };

private:
    int64_t mCount = 0;
    int mChannels = 1;
    std::shared_ptr<std::vector<int16_t>> mSamples;  ///< a short clip's samples, complete when mUnpacking is done
    Job mUnpacking;
    std::string mPacked;  ///< a long clip's file
};

}  // namespace Engine
