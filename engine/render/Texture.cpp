#include "engine/render/Texture.h"

#include "engine/render/Gl.h"
#include "engine/render/GraphicsMemory.h"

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
constexpr Layout Layouts[] = {
    {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4},
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1},
    {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8},
};
const Layout& LayoutOf(PixelFormat pFormat) {
    return Layouts[static_cast<size_t>(pFormat)];
}

int64_t sBytes = 0;  // of what the device has

int64_t BytesOf(const Texture& pTexture) {
    return int64_t{pTexture.Width()} * pTexture.Height() * std::max(pTexture.Layers(), 1) *
           static_cast<int64_t>(LayoutOf(pTexture.Format()).mPixelSize);
}

GLenum Kind(int pLayers) {
    return pLayers > 0 ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D;
}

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
            png_image_free(this);
            throw std::runtime_error("The picture is larger than 16384 pixels");
        }
    }
    PngFile(const PngFile&) = delete;
    ~PngFile() { png_image_free(this); }

    void Check() const {
        if (PNG_IMAGE_FAILED(*this)) {
            throw std::runtime_error(std::string("This is no PNG file: ") + message);
        }
    }
};

}  // namespace

Image Image::FromPng(const std::string& pBytes) {
    PngFile png(pBytes);
    Image image{static_cast<int>(png.width), static_cast<int>(png.height),
                std::vector<uint8_t>(PNG_IMAGE_SIZE(png))};
    // A negative stride: the last row comes first.
    png_image_finish_read(&png, nullptr, image.Pixels.data(), -static_cast<png_int_32>(PNG_IMAGE_ROW_STRIDE(png)),
                          nullptr);
    png.Check();
    return image;
}

std::string Image::ToPng() const {
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    png.format = PNG_FORMAT_RGBA;
    png.width = static_cast<png_uint_32>(Width);
    png.height = static_cast<png_uint_32>(Height);
    png.flags = PNG_IMAGE_FLAG_FAST;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&png, bytes.data(), &size, 0, Pixels.data(),
                                   -static_cast<png_int_32>(PNG_IMAGE_ROW_STRIDE(png)), nullptr)) {
        throw std::runtime_error(std::string("The picture cannot be written: ") + png.message);
    }
    bytes.resize(size);
    return bytes;
}

std::shared_ptr<Texture> Texture::Create(int pWidth, int pHeight, PixelFormat pFormat, int pLayers) {
    std::shared_ptr<Texture> texture(new Texture);
    texture->mWidth = std::max(pWidth, 1);
    texture->mHeight = std::max(pHeight, 1);
    texture->mFormat = pFormat;
    texture->mLayers = pLayers;
    return texture;
}

std::shared_ptr<Texture> Texture::Read(const std::string& pBytes, const std::string&) {
    const PngFile head(pBytes);
    auto texture = Create(static_cast<int>(head.width), static_cast<int>(head.height));
    texture->mShrinks = true;
    const auto unpacked = std::make_shared<std::vector<uint8_t>>();
    texture->mUnpacked = unpacked;
    texture->mUnpacking = Job([unpacked, bytes = pBytes] {
        Image image = Image::FromPng(bytes);
        ForEachPixel(image.Pixels, [](int pPart, int pAlpha) { return (pPart * pAlpha + 127) / 255; });
        *unpacked = std::move(image.Pixels);
    });
    return texture;
}

std::vector<uint8_t>& Texture::Pixels() const {
    if (const auto unpacked = std::exchange(mUnpacked, nullptr)) {
        try {
            mUnpacking.Complete();
        } catch (const std::exception& error) {
            Log::Error(Address() + ": " + error.what());
        }
        mPixels = std::move(*unpacked);
    }
    return mPixels;
}

Texture::~Texture() {
    Gl::Delete(*this);
}

void Texture::SetSampling(Filter pFilter, Wrap pWrap) {
    mFilter = pFilter;
    mWrap = pWrap;
    if (mName) {
        GLenum kind = Kind(mLayers);
        GLint filter = mFilter == Filter::Linear ? GL_LINEAR : GL_NEAREST;
        GLint wrap = mWrap == Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glBindTexture(kind, mName);
        glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, mShrinks ? GL_LINEAR_MIPMAP_LINEAR : filter);
        glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, filter);
        glTexParameteri(kind, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(kind, GL_TEXTURE_WRAP_T, wrap);
    }
}

void Texture::Write(std::span<const uint8_t> pPixels, int pLayer) {
    Write(0, 0, mWidth, mHeight, pPixels, pLayer);
}

void Texture::Write(int pX, int pY, int pWidth, int pHeight, std::span<const uint8_t> pPixels, int pLayer) {
    const Layout& layout = LayoutOf(mFormat);
    size_t row = static_cast<size_t>(pWidth) * layout.mPixelSize;
    if (pX < 0 || pY < 0 || pWidth < 1 || pHeight < 1 || pX + pWidth > mWidth || pY + pHeight > mHeight || pLayer < 0 ||
        pLayer >= std::max(mLayers, 1) || pPixels.size() < row * static_cast<size_t>(pHeight)) {
        throw std::out_of_range("These pixels do not fit into the texture");
    }
    if (mName) {
        glBindTexture(Kind(mLayers), mName);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        if (mLayers > 0) {
            glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, pX, pY, pLayer, pWidth, pHeight, 1, layout.mFormat, layout.mType,
                            pPixels.data());
        } else {
            glTexSubImage2D(GL_TEXTURE_2D, 0, pX, pY, pWidth, pHeight, layout.mFormat, layout.mType, pPixels.data());
        }
        if (mShrinks) {
            glGenerateMipmap(Kind(mLayers));
        }
        return;
    }
    size_t whole = static_cast<size_t>(mWidth) * layout.mPixelSize;
    Pixels().resize(whole * static_cast<size_t>(mHeight * std::max(mLayers, 1)));
    for (int y = 0; y < pHeight; ++y) {
        size_t to =
            static_cast<size_t>(pLayer * mHeight + pY + y) * whole + static_cast<size_t>(pX) * layout.mPixelSize;
        std::memcpy(mPixels.data() + to, pPixels.data() + static_cast<size_t>(y) * row, row);
    }
}

std::vector<uint8_t> Texture::ReadPixels(int pLayer) const {
    const Layout& layout = LayoutOf(mFormat);
    size_t size = static_cast<size_t>(mWidth) * static_cast<size_t>(mHeight) * layout.mPixelSize;
    std::vector<uint8_t> pixels(size);
    if (!mName) {
        size_t from = size * static_cast<size_t>(pLayer);
        if (from + size <= Pixels().size()) {
            std::memcpy(pixels.data(), mPixels.data() + from, size);
        }
        return pixels;
    }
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
    if (pTexture.mName || !sReady) {
        return pTexture.mName;
    }
    const Layout& layout = LayoutOf(pTexture.mFormat);
    GLenum kind = Kind(pTexture.mLayers);
    // New textures are black and clear, whatever the device's memory held.
    pTexture.Pixels().resize(static_cast<size_t>(pTexture.mWidth * pTexture.mHeight * std::max(pTexture.mLayers, 1)) *
                            layout.mPixelSize);
    sBytes += BytesOf(pTexture);
    glGenTextures(1, &pTexture.mName);
    glBindTexture(kind, pTexture.mName);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (pTexture.mLayers > 0) {
        glTexImage3D(kind, 0, layout.mInternal, pTexture.mWidth, pTexture.mHeight, pTexture.mLayers, 0, layout.mFormat,
                     layout.mType, pTexture.mPixels.data());
    } else {
        glTexImage2D(kind, 0, layout.mInternal, pTexture.mWidth, pTexture.mHeight, 0, layout.mFormat, layout.mType,
                     pTexture.mPixels.data());
    }
    if (pTexture.mShrinks) {
        // Levels go as far as the space between the pictures of an atlas allows, see tools/makedata.
        glTexParameteri(kind, GL_TEXTURE_MAX_LEVEL, 2);
        glGenerateMipmap(kind);
    }
    const_cast<Texture&>(pTexture).SetSampling(pTexture.mFilter, pTexture.mWrap);
    pTexture.mPixels = {};
    return pTexture.mName;
}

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

int64_t TextureMemory() {
    return sBytes;
}

void Gl::Delete(const Texture& pTexture) {
    if (sReady && pTexture.mName) {
        sBytes -= BytesOf(pTexture);
        glDeleteTextures(1, &pTexture.mName);
        glDeleteFramebuffers(1, &pTexture.mFrameBuffer);
        glDeleteRenderbuffers(1, &pTexture.mDepthBuffer);
    }
}

}  // namespace Engine
