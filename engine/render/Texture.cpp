/*
 * Keeps pictures in main memory until the device first needs them, then hands them over and drops
 * the copy. Texture::Read takes the size from the PNG head at once and leaves decoding to a
 * worker; pixels not drawn within ten seconds are packed with LZ4 until UnpackAll or Pixels brings
 * them back. Gl::Name is the turning point: before it, writes and reads go to the Pending object,
 * after it, to the device. Pixels in memory run from the bottom row up, and colours read from PNG
 * are multiplied by their alpha, which Texture::ToPng undoes.
 */
#include "engine/render/Texture.h"

#include "engine/async/Jobs.h"
#include "engine/core/Log.h"
#include "engine/render/Gl.h"

#include <lz4.h>
#include <png.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace Engine {
namespace {

struct Layout {
    GLint mInternal;
    GLenum mFormat;
    GLenum mType;
    size_t mPixelSize;
};
// LayoutOf picks a row by the number of the PixelFormat, so the rows must keep the order of that
// enum.
constexpr Layout Layouts[] = {
    {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4},
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1},
    {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8},
};
const Layout& LayoutOf(PixelFormat pFormat) {
    return Layouts[static_cast<size_t>(pFormat)];
}

// Gl::Name adds to it and Gl::Delete subtracts. Smaller mipmap levels and depth buffers are not
// counted.
int64_t sBytes = 0;  // of what the device has

// Widened before multiplying, so large textures do not overflow an int. 256 x 256 in Rgba8 without
// layers gives 256 * 256 * 1 * 4 = 262144.
int64_t BytesOf(const Texture& pTexture) {
    return int64_t{pTexture.Width()} * pTexture.Height() * std::max(pTexture.Layers(), 1) *
           static_cast<int64_t>(LayoutOf(pTexture.Format()).mPixelSize);
}

// One layer is still an array; a plain texture has 0.
GLenum Kind(int pLayers) {
    return pLayers > 0 ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D;
}

// Hands each colour part to pChange together with the pixel's alpha and leaves the alpha itself
// alone. Expects four bytes a pixel.
template <class Change>
void ForEachPixel(std::vector<uint8_t>& pPixels, Change pChange) {
    for (size_t i = 0; i + 3 < pPixels.size(); i += 4) {
        for (size_t part = 0; part < 3; ++part) {
            pPixels[i + part] = static_cast<uint8_t>(pChange(pPixels[i + part], pPixels[i + 3]));
        }
    }
}

/// A PNG file whose head has been read.
struct PngFile : png_image {
    explicit PngFile(const std::string& pBytes) : png_image{} {
        version = PNG_IMAGE_VERSION;
        png_image_begin_read_from_memory(this, pBytes.data(), pBytes.size());
        Check();
        format = PNG_FORMAT_RGBA;
        if (width > 16384 || height > 16384) {
            // The destructor does not run when a constructor throws, so libpng's memory has to be
            // released here.
            png_image_free(this);
            throw std::runtime_error("The picture is larger than 16384 pixels");
        }
    }
    PngFile(const PngFile&) = delete;
    ~PngFile() { png_image_free(this); }

    void Check() const {
        // Warnings from libpng pass; errors throw.
        if (PNG_IMAGE_FAILED(*this)) {
            throw std::runtime_error(std::string("This is no PNG file: ") + message);
        }
    }
};

}  // namespace

Image Image::FromPng(const std::string& pBytes) {
    PngFile png(pBytes);
    // The size macro counts four bytes a pixel because the constructor has set the format to RGBA.
    Image image{static_cast<int>(png.width), static_cast<int>(png.height), std::vector<uint8_t>(PNG_IMAGE_SIZE(png))};
    // A negative stride: the last row comes first.
    png_image_finish_read(&png, nullptr, image.Pixels.data(), -static_cast<png_int_32>(PNG_IMAGE_ROW_STRIDE(png)),
                          nullptr);
    // The head may be fine and the rest broken, so the result is checked again after decoding.
    png.Check();
    return image;
}

// Expects Width * Height * 4 bytes, bottom row first. The negative stride turns the rows round
// again, so FromPng followed by ToPng keeps the picture upright.
std::string Image::ToPng() const {
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    png.format = PNG_FORMAT_RGBA;
    png.width = static_cast<png_uint_32>(Width);
    png.height = static_cast<png_uint_32>(Height);
    png.flags = PNG_IMAGE_FLAG_FAST;
    // An upper bound for the buffer. Writing replaces size with the true length, to which the
    // string is then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&png, bytes.data(), &size, 0, Pixels.data(),
                                   -static_cast<png_int_32>(PNG_IMAGE_ROW_STRIDE(png)), nullptr)) {
        throw std::runtime_error(std::string("The picture cannot be written: ") + png.message);
    }
    bytes.resize(size);
    return bytes;
}

/// The pixels of a texture that nobody has drawn yet. While a worker is busy with them they are his.
struct Texture::Pending : std::enable_shared_from_this<Pending> {
    std::vector<uint8_t> mPixels;
    std::vector<char> mPacked;  // in their place, while they rest
    size_t mSize = 0;           // of the pixels then
    std::string mAddress;
    Job mJob;

    // Weak, so that waiting here keeps no pixels alive once their texture has let go of them.
    static inline std::vector<std::weak_ptr<Pending>> sResting;

    /// Has a worker bring the pixels, and packs them if they are not drawn soon.
    void Bring(std::function<void()> pWork) {
        // The job shares ownership, so pWork may hold a bare pointer to this object even if the
        // texture goes away meanwhile.
        mJob = Job([self = shared_from_this(), work = std::move(pWork)] { work(); });
        Forget(Rest(weak_from_this()));
    }

    // The pointer is taken by value because the coroutine goes on long after its caller has
    // returned.
    static Task<> Rest(std::weak_ptr<Pending> pPending) {
        co_await UnscaledSeconds(10);
        // Nothing is left to pack if the texture was drawn or destroyed in the meantime.
        if (const std::shared_ptr<Pending> pending = pPending.lock()) {
            // The first job must be over before Pack replaces it, since both work on mPixels.
            pending->Finish();
            pending->mJob = Job([pending] { pending->Pack(); });
            sResting.push_back(pPending);
        }
    }

    void Pack() {
        // The packed block does not tell its original length, so Unpack needs it from here.
        mSize = mPixels.size();
        const auto length = static_cast<int>(mSize);
        mPacked.resize(static_cast<size_t>(LZ4_compressBound(length)));
        const int packed = LZ4_compress_default(reinterpret_cast<const char*>(mPixels.data()), mPacked.data(), length,
                                                static_cast<int>(mPacked.size()));
        // Copied into a vector of the exact size, as shrinking with resize would keep the room of
        // the upper bound. For 4194304 bytes that bound is 4210768.
        mPacked = std::vector<char>(mPacked.begin(), mPacked.begin() + packed);
        mPixels = std::vector<uint8_t>();  // {} would keep the room
    }

    void Unpack() {
        // Packed bytes being there is the sign that the pixels are packed, so a second call does
        // nothing.
        if (!mPacked.empty()) {
            mPixels.resize(mSize);
            LZ4_decompress_safe(mPacked.data(), reinterpret_cast<char*>(mPixels.data()),
                                static_cast<int>(mPacked.size()), static_cast<int>(mSize));
            mPacked = std::vector<char>();
        }
    }

    // Waits for the worker and leaves the pixels unpacked. An error is logged, not passed on; a
    // picture that failed to decode has no pixels and becomes a clear one in Gl::Name.
    void Finish() {
        try {
            // The job is taken out before it is completed, so an error it throws is not met again
            // by the next call.
            std::exchange(mJob, Job()).Complete();
        } catch (const std::exception& error) {
            Log::Error(mAddress + ": " + error.what());
        }
        Unpack();
    }
};

// Touches no device; that is left to Gl::Name. Sizes below 1 become 1.
std::shared_ptr<Texture> Texture::Create(int pWidth, int pHeight, PixelFormat pFormat, int pLayers) {
    std::shared_ptr<Texture> texture(new Texture);
    texture->mWidth = std::max(pWidth, 1);
    texture->mHeight = std::max(pHeight, 1);
    texture->mFormat = pFormat;
    texture->mLayers = pLayers;
    return texture;
}

// A bad head throws to the caller here, while an error in the rest appears later, in Finish.
std::shared_ptr<Texture> Texture::Read(const std::string& pBytes, const std::string& pAddress) {
    const PngFile head(pBytes);
    auto texture = Create(static_cast<int>(head.width), static_cast<int>(head.height));
    texture->mShrinks = true;
    texture->mPending = std::make_shared<Pending>();
    texture->mPending->mAddress = pAddress;
    // The bytes are copied, as the caller's string may be gone when the worker starts.
    texture->mPending->Bring([pending = texture->mPending.get(), bytes = pBytes] {
        Image image = Image::FromPng(bytes);
        // Adding 127 rounds to the nearest: part 200 with alpha 128 gives (25600 + 127) / 255 =
        // 100.
        ForEachPixel(image.Pixels, [](int pPart, int pAlpha) { return (pPart * pAlpha + 127) / 255; });
        pending->mPixels = std::move(image.Pixels);
    });
    return texture;
}

void Texture::UnpackAll() {
    // Taking the whole list empties it. Bring starts a new rest, after which those still not drawn
    // are packed and listed again.
    for (const std::weak_ptr<Pending>& resting : std::exchange(Pending::sResting, {})) {
        const std::shared_ptr<Pending> pending = resting.lock();
        // One still being packed is passed over and stays packed until Finish unpacks it.
        if (pending && pending->mJob.Done()) {
            pending->Bring([self = pending.get()] { self->Unpack(); });
        }
    }
}

// May block on a worker. The vector can be shorter than the texture, even empty, so callers resize
// it or check its length; the reference ends when Gl::Name drops mPending.
std::vector<uint8_t>& Texture::Pixels() const {
    if (!mPending) {
        mPending = std::make_shared<Pending>();
    }
    mPending->Finish();
    return mPending->mPixels;
}

Texture::~Texture() {
    Gl::Delete(*this);
}

void Texture::SetSampling(Filter pFilter, Wrap pWrap) {
    mFilter = pFilter;
    mWrap = pWrap;
    // Without a name the values are just kept, and Gl::Name calls this again to apply them.
    if (mName) {
        GLenum kind = Kind(mLayers);
        GLint filter = mFilter == Filter::Linear ? GL_LINEAR : GL_NEAREST;
        GLint wrap = mWrap == Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glBindTexture(kind, mName);
        // Textures with mipmaps blend between levels when they shrink, whatever the filter; it
        // still decides how they are enlarged.
        glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, mShrinks ? GL_LINEAR_MIPMAP_LINEAR : filter);
        glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, filter);
        glTexParameteri(kind, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(kind, GL_TEXTURE_WRAP_T, wrap);
    }
}

void Texture::Write(std::span<const uint8_t> pPixels, int pLayer) {
    Write(0, 0, mWidth, mHeight, pPixels, pLayer);
}

// Takes rows without gaps, bottom row first like the rest of the pixels.
void Texture::Write(int pX, int pY, int pWidth, int pHeight, std::span<const uint8_t> pPixels, int pLayer) {
    const Layout& layout = LayoutOf(mFormat);
    size_t row = static_cast<size_t>(pWidth) * layout.mPixelSize;
    if (pX < 0 || pY < 0 || pWidth < 1 || pHeight < 1 || pX + pWidth > mWidth || pY + pHeight > mHeight || pLayer < 0 ||
        pLayer >= std::max(mLayers, 1) || pPixels.size() < row * static_cast<size_t>(pHeight)) {
        throw std::out_of_range("These pixels do not fit into the texture");
    }
    if (mName) {
        glBindTexture(Kind(mLayers), mName);
        // By default GL expects rows to begin at multiples of 4 bytes, which would skew an R8
        // picture 3 pixels wide.
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        if (mLayers > 0) {
            glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, pX, pY, pLayer, pWidth, pHeight, 1, layout.mFormat, layout.mType,
                            pPixels.data());
        } else {
            glTexSubImage2D(GL_TEXTURE_2D, 0, pX, pY, pWidth, pHeight, layout.mFormat, layout.mType, pPixels.data());
        }
        // The smaller levels would otherwise go on showing the old picture.
        if (mShrinks) {
            glGenerateMipmap(Kind(mLayers));
        }
        return;
    }
    size_t whole = static_cast<size_t>(mWidth) * layout.mPixelSize;
    std::vector<uint8_t>& pixels = Pixels();
    // Makes room for all layers at the first write; what has not been written is zero.
    pixels.resize(whole * static_cast<size_t>(mHeight * std::max(mLayers, 1)));
    for (int y = 0; y < pHeight; ++y) {
        // In a 4 x 4 Rgba8 texture a row has 16 bytes, so layer 1, pY 1, pX 2 starts at (4 + 1) *
        // 16 + 8 = 88.
        size_t to =
            static_cast<size_t>(pLayer * mHeight + pY + y) * whole + static_cast<size_t>(pX) * layout.mPixelSize;
        std::memcpy(pixels.data() + to, pPixels.data() + static_cast<size_t>(y) * row, row);
    }
}

std::vector<uint8_t> Texture::ReadPixels(int pLayer) const {
    const Layout& layout = LayoutOf(mFormat);
    size_t size = static_cast<size_t>(mWidth) * static_cast<size_t>(mHeight) * layout.mPixelSize;
    std::vector<uint8_t> pixels(size);
    if (!mName) {
        size_t from = size * static_cast<size_t>(pLayer);
        // A layer for which nothing has been written yet comes back as zeros.
        if (const std::vector<uint8_t>& written = Pixels(); from + size <= written.size()) {
            std::memcpy(pixels.data(), written.data() + from, size);
        }
        return pixels;
    }
    // The device's pixels are read through a passing framebuffer. Deleting it while bound leaves
    // the default one bound, so drawing into a texture needs Gl::Target again afterwards.
    GLuint buffer;
    glGenFramebuffers(1, &buffer);
    glBindFramebuffer(GL_FRAMEBUFFER, buffer);
    if (mLayers > 0) {
        glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, mName, 0, pLayer);
    } else {
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, mName, 0);
    }
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, mWidth, mHeight, layout.mFormat, layout.mType, pixels.data());
    glDeleteFramebuffers(1, &buffer);
    return pixels;
}

std::string Texture::ToPng() const {
    if (mFormat != PixelFormat::Rgba8) {
        throw std::logic_error("Only textures with bytes for red, green, blue and alpha become PNG files");
    }
    Image image{mWidth, mHeight, ReadPixels()};
    // Part 100 with alpha 128 gives (25500 + 64) / 128 = 199. Alpha 0 would divide by zero and
    // gives black; a part greater than its alpha is held at 255.
    ForEachPixel(image.Pixels,
                 [](int pPart, int pAlpha) { return pAlpha ? std::min((pPart * 255 + pAlpha / 2) / pAlpha, 255) : 0; });
    return image.ToPng();
}

Texture& Texture::White() {
    static const std::shared_ptr<Texture> sWhite = [] {
        auto white = Create(1, 1);
        white->Write(std::vector<uint8_t>(4, 255));
        return white;
    }();
    return *sWhite;
}

GLuint Gl::Name(const Texture& pTexture) {
    // Before the device is ready this gives 0 and the pixels stay in memory for a later call.
    if (pTexture.mName || !sReady) {
        return pTexture.mName;
    }
    const Layout& layout = LayoutOf(pTexture.mFormat);
    GLenum kind = Kind(pTexture.mLayers);
    // New textures are black and clear, whatever the device's memory held.
    std::vector<uint8_t>& pixels = pTexture.Pixels();
    pixels.resize(static_cast<size_t>(pTexture.mWidth * pTexture.mHeight * std::max(pTexture.mLayers, 1)) *
                  layout.mPixelSize);
    sBytes += BytesOf(pTexture);
    glGenTextures(1, &pTexture.mName);
    glBindTexture(kind, pTexture.mName);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (pTexture.mLayers > 0) {
        glTexImage3D(kind, 0, layout.mInternal, pTexture.mWidth, pTexture.mHeight, pTexture.mLayers, 0, layout.mFormat,
                     layout.mType, pixels.data());
    } else {
        glTexImage2D(kind, 0, layout.mInternal, pTexture.mWidth, pTexture.mHeight, 0, layout.mFormat, layout.mType,
                     pixels.data());
    }
    if (pTexture.mShrinks) {
        // Levels go as far as the space between the pictures of an atlas allows, see tools/makedata.
        glTexParameteri(kind, GL_TEXTURE_MAX_LEVEL, 2);
        // With 2 as the last level, a picture 256 wide gets copies of 128 and 64.
        glGenerateMipmap(kind);
    }
    // Has to follow the creation of the name, without which SetSampling does not reach the device.
    const_cast<Texture&>(pTexture).SetSampling(pTexture.mFilter, pTexture.mWrap);
    // Frees the copy in main memory, and pixels with it, so it comes after the upload.
    pTexture.mPending = nullptr;
    return pTexture.mName;
}

// The framebuffer and its depth and stencil buffer are made at the first call and kept until
// Gl::Delete. It attaches a plain 2D texture, so pTexture must have no layers.
void Gl::Target(const Texture& pTexture) {
    GLuint name = Name(pTexture);
    if (!pTexture.mFrameBuffer) {
        glGenFramebuffers(1, &pTexture.mFrameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, pTexture.mFrameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
        glGenRenderbuffers(1, &pTexture.mDepthBuffer);
        glBindRenderbuffer(GL_RENDERBUFFER, pTexture.mDepthBuffer);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, pTexture.mWidth, pTexture.mHeight);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, pTexture.mDepthBuffer);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
            throw std::runtime_error("This device cannot draw into such a texture");
        }
    }
    glBindFramebuffer(GL_FRAMEBUFFER, pTexture.mFrameBuffer);
    glViewport(0, 0, pTexture.mWidth, pTexture.mHeight);
}

int64_t Texture::DeviceMemory() {
    return sBytes;
}

void Gl::Delete(const Texture& pTexture) {
    if (sReady && pTexture.mName) {
        sBytes -= BytesOf(pTexture);
        glDeleteTextures(1, &pTexture.mName);
        // GL ignores the name 0, so a texture that was never a target needs no check.
        glDeleteFramebuffers(1, &pTexture.mFrameBuffer);
        glDeleteRenderbuffers(1, &pTexture.mDepthBuffer);
    }
}

}  // namespace Engine
