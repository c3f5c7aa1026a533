/*
 * Checks a picture file and returns it as PNG: a JPEG is unpacked and packed anew, a PNG is
 * decoded as a test and returned unchanged. Dimensions are read from the header before pixels are
 * unpacked. Runtime errors on the way become an empty string.
 */
#include "engine/render/ForeignPicture.h"

#include "engine/render/Texture.h"

#include <turbojpeg.h>

#include <stdexcept>

namespace Engine {
namespace {

// Bounds a JPEG's pixels to 4096 * 4096 * 4 bytes, 64 MiB.
constexpr int Most = 4096;

Image FromJpeg(const std::string& pBytes) {
    const std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), &tjDestroy);
    const auto* bytes = reinterpret_cast<const unsigned char*>(pBytes.data());
    Image image;
    int sampling = 0, colors = 0;
    if (tjDecompressHeader3(reader.get(), bytes, pBytes.size(), &image.Width, &image.Height, &sampling, &colors) != 0 ||
        image.Width > Most || image.Height > Most) {
        throw std::runtime_error("This is no JPEG file, or a large one");
    }
    image.Pixels.resize(size_t{4} * static_cast<size_t>(image.Width) * static_cast<size_t>(image.Height));
    // A pitch of 0 means rows without gaps. Warnings stop it too, so a file cut short counts as
    // damaged.
    if (tjDecompress2(reader.get(), bytes, pBytes.size(), image.Pixels.data(), image.Width, 0, image.Height, TJPF_RGBA,
                      TJFLAG_BOTTOMUP | TJFLAG_STOPONWARNING) != 0) {
        throw std::runtime_error("The JPEG file is damaged");
    }
    return image;
}

/// Asked before it is unpacked: a small file may hold a gigabyte. Both sides stand at the beginning, highest byte
/// first.
bool IsLargePng(const std::string& pBytes) {
    const auto side = [&](size_t pAt) {
        int length = 0;
        for (size_t i = pAt; i < pAt + 4; ++i) {
            length = length << 8 | static_cast<unsigned char>(pBytes[i]);
        }
        return length;
    };
    // The length is tested first, as side(20) reads up to byte 23. A set top bit makes a side
    // negative.
    return pBytes.size() >= 24 && (side(16) > Most || side(20) > Most || side(16) < 0 || side(20) < 0);
}

}  // namespace

std::string ForeignPictureToPng(const std::string& pBytes) {
    try {
        // These two bytes begin every JPEG file.
        if (pBytes.starts_with("\xff\xd8")) {
            return FromJpeg(pBytes).ToPng();
        }
        if (IsLargePng(pBytes)) {
            return "";
        }
        Image::FromPng(pBytes);  // throws for a damaged one
        return pBytes;
    } catch (const std::runtime_error&) {
        return "";
    }
}

}  // namespace Engine
