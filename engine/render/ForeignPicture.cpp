#include "engine/render/ForeignPicture.h"

#include "engine/render/Texture.h"

#include <turbojpeg.h>

#include <stdexcept>

namespace Engine {
namespace {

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
    if (tjDecompress2(reader.get(), bytes, pBytes.size(), image.Pixels.data(), image.Width, 0, image.Height, TJPF_RGBA,
                      TJFLAG_BOTTOMUP | TJFLAG_STOPONWARNING) != 0) {
        throw std::runtime_error("The JPEG file is damaged");
    }
    return image;
}

}  // namespace

std::string ForeignPictureToPng(const std::string& pBytes) {
    try {
        if (pBytes.starts_with("\xff\xd8")) {
            return FromJpeg(pBytes).ToPng();
        }
        const Image image = Image::FromPng(pBytes);
        return image.Width <= Most && image.Height <= Most ? pBytes : "";
    } catch (const std::runtime_error&) {
        return "";
    }
}

}  // namespace Engine
