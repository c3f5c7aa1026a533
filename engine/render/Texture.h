#pragma once

#include "engine/assets/Assets.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Engine {

enum class PixelFormat { Rgba8, R8, RgbaHalf };

/// Pixels in rows from the bottom, red, green, blue and alpha of a byte each.
struct Image {
    int Width = 0;
    int Height = 0;
    std::vector<uint8_t> Pixels;

    /// Throws std::runtime_error when the bytes are no PNG file.
    static Image FromPng(const std::string& pBytes);
    std::string ToPng() const;
};

/// A picture, or several of one size, on the graphics device; cameras and draw lists can also draw into it. Rows count
/// from the bottom. Colours are held multiplied by their alpha; reading a PNG file does that, Write() takes what it
/// gets.
///
/// It can be made and written before there is a device: the pixels go there when they are first drawn.
class Texture : public Asset {
public:
    static std::shared_ptr<Texture> Create(int pWidth, int pHeight, PixelFormat pFormat = PixelFormat::Rgba8,
                                           int pLayers = 0);
    /// Reads a PNG file. A worker unpacks it; who needs the pixels sooner waits for them. A damaged one stays clear. If
    /// nobody draws it for some seconds, it is packed again.
    static std::shared_ptr<Texture> Read(const std::string& pBytes, const std::string& pAddress);
    /// Has workers unpack all pictures that wait to be drawn: for who will soon show many new ones.
    static void UnpackAll();
    ~Texture() override;

    int Width() const { return mWidth; }
    int Height() const { return mHeight; }
    /// 0 for a plain picture; a texture array has at least one.
    int Layers() const { return mLayers; }
    PixelFormat Format() const { return mFormat; }

    enum class Filter { Nearest, Linear };
    enum class Wrap { Clamp, Repeat };
    void SetSampling(Filter pFilter, Wrap pWrap);

    /// Replaces all pixels, or a part of them. RgbaHalf takes and gives four half floats a pixel.
    void Write(std::span<const uint8_t> pPixels, int pLayer = 0);
    void Write(int pX, int pY, int pWidth, int pHeight, std::span<const uint8_t> pPixels, int pLayer = 0);
    std::vector<uint8_t> ReadPixels(int pLayer = 0) const;
    /// Writes a PNG file, with alpha taken out of the colours again. Only for Rgba8.
    std::string ToPng() const;

    /// All white, a pixel large.
    static Texture& White();
    /// Bytes of all textures that are on the graphics device now.
    static int64_t DeviceMemory();

private:
    friend struct Gl;
    Texture() = default;

    int mWidth = 0;
    int mHeight = 0;
    int mLayers = 0;
    PixelFormat mFormat = PixelFormat::Rgba8;
    Filter mFilter = Filter::Linear;
    Wrap mWrap = Wrap::Clamp;
    bool mShrinks = false;  // has smaller copies, for being drawn small
    struct Pending;
    std::vector<uint8_t>& Pixels() const;
    mutable std::shared_ptr<Pending> mPending;  // pixels that are not on the device yet
    mutable uint32_t mName = 0;
    mutable uint32_t mFrameBuffer = 0;
    mutable uint32_t mDepthBuffer = 0;
};

}  // namespace Engine
