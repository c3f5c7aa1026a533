#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/video/VideoClip.h"

#include <glm/vec2.hpp>

#include <optional>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;
struct SwsContext;

namespace Engine {

/// Where a film comes from: a clip, or a file or address on the net.
struct FilmSource {
    std::shared_ptr<const VideoClip> Clip = {};
    std::string Url = {};
};

/// Unpacks a film, one picture after the other. For one thread at a time. Throws std::runtime_error for what is no
/// film.
class FilmReader {
public:
    explicit FilmReader(FilmSource pSource);
    ~FilmReader() { Close(); }
    FilmReader(const FilmReader&) = delete;

    glm::ivec2 Size() const;
    /// Seconds; 0 when the file does not say.
    float Length() const;

    struct Picture {
        float Time;                   ///< when it is to be seen
        std::vector<uint8_t> Pixels;  ///< as textures have them
    };
    /// The next one that is not yet over at this time; none at the end.
    std::optional<Picture> Next(float pTime);
    void Rewind();

    /// All of its sound, two values a frame; empty for a silent film. The pictures begin anew.
    std::vector<int16_t> ReadSound();

private:
    void Open();
    void Close();
    AVCodecContext* OpenCodec(int pKind, int& pStream) const;
    /// Unpacks the next frame of a stream into mFrame; false at its end.
    bool Unpack(AVCodecContext& pCodec, int pStream);
    std::vector<uint8_t> Convert();

    const FilmSource mSource;
    int64_t mAt = 0;  // in the clip's bytes
    AVIOContext* mIo = nullptr;
    AVFormatContext* mFormat = nullptr;
    AVCodecContext* mCodec = nullptr;
    AVPacket* mPacket = nullptr;
    AVFrame* mFrame = nullptr;
    SwsContext* mScaler = nullptr;
    int mStream = -1;
};

}  // namespace Engine
