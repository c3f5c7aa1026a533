/*
 * Decodes a film, from bytes in memory or from an address, into RGBA pictures and 16-bit stereo
 * sound. Open sets up the input and the picture decoder, and throws if either fails. Next and
 * ReadSound both pull frames through Unpack, which shares one packet, one frame and one place in
 * the input between them. They therefore cannot take turns: ReadSound runs through the whole input
 * and then rewinds, so it belongs before the pictures or where starting over is fine.
 */
#include "engine/video/FilmReader.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/imgutils.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace Engine {
namespace {

constexpr int LargestSide = 4096;

void Check(bool pIsGood, const FilmSource& pSource) {
    if (!pIsGood) {
        throw std::runtime_error((pSource.Clip ? pSource.Clip->Name : pSource.Url) + " is no film that can be shown");
    }
}

}  // namespace

// An address ending in "films/intro.mp4" gives the name "intro". Without a slash or a dot the
// search finds nothing and that part is kept whole.
std::shared_ptr<VideoClip> VideoClip::Read(const std::string& pBytes, const std::string& pAddress) {
    const std::string file = pAddress.substr(pAddress.find_last_of('/') + 1);
    auto clip = std::make_shared<VideoClip>(pBytes, file.substr(0, file.find_last_of('.')));
    FilmReader reader({.Clip = clip});  // refuses other files
    return clip;
}

FilmReader::FilmReader(FilmSource pSource) : mSource(std::move(pSource)) {
    try {
        Open();
    } catch (...) {
        // A destructor does not run for an object whose constructor throws, so what was opened so
        // far is released here.
        Close();
        throw;
    }
}

void FilmReader::Close() {
    sws_freeContext(mScaler);
    av_frame_free(&mFrame);
    av_packet_free(&mPacket);
    avcodec_free_context(&mCodec);
    avformat_close_input(&mFormat);
    // libavformat leaves a caller's own input alone, so it is freed here, after the format that
    // reads from it. The buffer is taken from mIo because the library may have replaced the one it
    // was given.
    if (mIo) {
        av_freep(&mIo->buffer);
        avio_context_free(&mIo);
    }
}

void FilmReader::Open() {
    av_log_set_level(AV_LOG_QUIET);  // what is wrong is told by exceptions
    AVDictionary* options = nullptr;
    if (mSource.Clip) {
        constexpr int BufferSize = 32'768;
        const auto read = [](void* pThis, uint8_t* pTo, int pCount) {
            auto& self = *static_cast<FilmReader*>(pThis);
            const std::string& bytes = self.mSource.Clip->Bytes;
            // Near the end this is less than was asked for; at the end it is 0, which must be
            // reported as AVERROR_EOF.
            const auto count = static_cast<int>(std::min<int64_t>(pCount, std::ssize(bytes) - self.mAt));
            if (count <= 0) {
                return AVERROR_EOF;
            }
            std::memcpy(pTo, bytes.data() + self.mAt, static_cast<size_t>(count));
            self.mAt += count;
            return count;
        };
        const auto seek = [](void* pThis, int64_t pOffset, int pFrom) {
            auto& self = *static_cast<FilmReader*>(pThis);
            const int64_t size = std::ssize(self.mSource.Clip->Bytes);
            // A question about the length, which must not move the place.
            if (pFrom & AVSEEK_SIZE) {
                return size;
            }
            const int64_t from = pFrom == SEEK_CUR ? self.mAt : pFrom == SEEK_END ? size : 0;
            // Kept within 0 and size, so the reading above never starts outside the bytes.
            return self.mAt = std::clamp<int64_t>(from + pOffset, 0, size);
        };
        mIo =
            avio_alloc_context(static_cast<uint8_t*>(av_malloc(BufferSize)), BufferSize, 0, this, read, nullptr, seek);
        mFormat = avformat_alloc_context();
        mFormat->pb = mIo;
    } else {
        // Limits the protocols that libavformat may use to open the address.
        av_dict_set(&options, "protocol_whitelist", "file,http,https,tls,tcp,crypto", 0);
    }
    const int opened = avformat_open_input(&mFormat, mSource.Url.c_str(), nullptr, &options);
    av_dict_free(&options);
    Check(opened == 0 && avformat_find_stream_info(mFormat, nullptr) >= 0, mSource);
    mCodec = OpenCodec(AVMEDIA_TYPE_VIDEO, mStream);
    // Clamping leaves a number unchanged only if it is in range, so sides of 0 or above 4096 are
    // refused. The null check must come first.
    Check(mCodec && std::clamp(mCodec->width, 1, LargestSide) == mCodec->width &&
              std::clamp(mCodec->height, 1, LargestSide) == mCodec->height,
          mSource);
    mPacket = av_packet_alloc();
    mFrame = av_frame_alloc();
}

// Gives null if there is no such stream or its decoder does not open. The caller owns the context
// and must free it.
AVCodecContext* FilmReader::OpenCodec(int pKind, int& pStream) const {
    const AVCodec* codec = nullptr;
    pStream = av_find_best_stream(mFormat, static_cast<AVMediaType>(pKind), -1, -1, &codec, 0);
    AVCodecContext* context = pStream < 0 ? nullptr : avcodec_alloc_context3(codec);
    if (context && (avcodec_parameters_to_context(context, mFormat->streams[pStream]->codecpar) < 0 ||
                    avcodec_open2(context, codec, nullptr) < 0)) {
        avcodec_free_context(&context);
    }
    return context;
}

glm::ivec2 FilmReader::Size() const {
    return {mCodec->width, mCodec->height};
}

float FilmReader::Length() const {
    // The duration counts millionths of a second: 2,500,000 gives 2.5. An unknown one gives 0.
    return mFormat->duration > 0 ? static_cast<float>(mFormat->duration) / AV_TIME_BASE : 0;
}

// Asks the decoder first and feeds it a packet only when it wants more, since one packet may give
// several frames or none. Packets of other streams are dropped. At the end of the input the null
// packet makes the decoder hand out its remaining frames and then report the end, which returns
// false.
bool FilmReader::Unpack(AVCodecContext& pCodec, int pStream) {
    for (;;) {
        const int received = avcodec_receive_frame(&pCodec, mFrame);
        if (received != AVERROR(EAGAIN)) {
            return received == 0;
        }
        const int read = av_read_frame(mFormat, mPacket);
        if (read < 0) {
            avcodec_send_packet(&pCodec, nullptr);  // has it give what it still holds
        } else if (mPacket->stream_index == pStream) {
            avcodec_send_packet(&pCodec, mPacket);  // a damaged one is passed over
        }
        av_packet_unref(mPacket);
    }
}

std::optional<FilmReader::Picture> FilmReader::Next(float pTime) {
    const AVStream& stream = *mFormat->streams[mStream];
    const double rate = stream.avg_frame_rate.num > 0 ? av_q2d(stream.avg_frame_rate) : 25;
    while (Unpack(*mCodec, mStream)) {
        const int64_t start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
        const int64_t at = mFrame->best_effort_timestamp == AV_NOPTS_VALUE ? start : mFrame->best_effort_timestamp;
        const auto time = static_cast<float>(static_cast<double>(at - start) * av_q2d(stream.time_base));
        // Passes over pictures that are finished by pTime, without the cost of converting them. At
        // 25 a second and pTime 1.05, the one at 1.00 ends at 1.04 and is skipped; the one at 1.04
        // is returned.
        if (time + static_cast<float>(1 / rate) > pTime && mFrame->width == mCodec->width &&
            mFrame->height == mCodec->height) {
            return Picture{time, Convert()};
        }
    }
    return std::nullopt;
}

std::vector<uint8_t> FilmReader::Convert() {
    const int width = mFrame->width, height = mFrame->height;
    mScaler = sws_getCachedContext(mScaler, width, height, static_cast<AVPixelFormat>(mFrame->format), width, height,
                                   AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    Check(mScaler, mSource);
    std::vector<uint8_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
    // Writing starts at the last row and goes backwards. For 4 by 2 pixels that is byte 16 with a
    // step of -16, so the top row lands last in memory.
    uint8_t* lastRow = pixels.data() + pixels.size() - static_cast<size_t>(width) * 4;
    const int up = -width * 4;  // textures begin at the bottom
    sws_scale(mScaler, mFrame->data, mFrame->linesize, 0, height, &lastRow, &up);
    return pixels;
}

void FilmReader::Rewind() {
    av_seek_frame(mFormat, -1, 0, AVSEEK_FLAG_BACKWARD);
    // Drops frames from before the jump and lets a decoder that has reached its end work again.
    avcodec_flush_buffers(mCodec);
}

std::vector<int16_t> FilmReader::ReadSound() {
    std::vector<int16_t> sound;
    int stream = -1;
    AVCodecContext* codec = OpenCodec(AVMEDIA_TYPE_AUDIO, stream);
    if (!codec) {
        return sound;
    }
    SwrContext* resampler = nullptr;
    // Makes room for the most that can come, then cuts to what came: room for 1100 with 1024
    // converted grows by 2200 numbers and keeps 2048. Null data fetches what the resampler still
    // holds. Without a resampler nothing is added.
    const auto convert = [&](const uint8_t** pData, int pCount) {
        const int room = resampler ? swr_get_out_samples(resampler, pCount) : 0;
        const size_t before = sound.size();
        sound.resize(before + 2 * static_cast<size_t>(std::max(room, 0)));
        auto* to = reinterpret_cast<uint8_t*>(sound.data() + before);
        const int count = room > 0 ? swr_convert(resampler, &to, room, pData, pCount) : 0;
        sound.resize(before + 2 * static_cast<size_t>(std::max(count, 0)));
    };
    std::array<int, 3> kind = {};
    while (Unpack(*codec, stream)) {
        // A film may go on with other channels than it began with.
        const std::array now = {mFrame->format, mFrame->sample_rate, mFrame->ch_layout.nb_channels};
        if (std::exchange(kind, now) != now) {
            // The old resampler must be emptied before it is freed, or the end of its sound would
            // be lost.
            convert(nullptr, 0);
            AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
            swr_free(&resampler);
            swr_alloc_set_opts2(&resampler, &stereo, AV_SAMPLE_FMT_S16, AudioClip::Rate, &mFrame->ch_layout,
                                static_cast<AVSampleFormat>(mFrame->format), mFrame->sample_rate, 0, nullptr);
            // Sound of a kind that cannot be converted is left out until the kind changes again.
            if (resampler && swr_init(resampler) != 0) {
                swr_free(&resampler);
            }
        }
        convert(const_cast<const uint8_t**>(mFrame->extended_data), mFrame->nb_samples);
    }
    convert(nullptr, 0);
    swr_free(&resampler);
    avcodec_free_context(&codec);
    Rewind();
    return sound;
}

}  // namespace Engine
