/*
 * Maps script numbers onto a picture's Kind, which alone remembers the fill method, and copies
 * textures onto larger cleared ones.
 */
#include "ui/images/ImageExtension.h"

#include <stdexcept>

using Engine::Picture;
using Engine::Texture;

namespace Tolvar {

void ImageExtension::SetImageType(Picture& pImage, int pType) {
    const bool isFilled = pImage.Kind != Picture::Type::Simple && pImage.Kind != Picture::Type::Sliced;
    // A kind other than Simple and Sliced counts as filled and survives type 3. Going through type
    // 0 or 1 in between loses the method, so a later 3 gives Horizontal.
    pImage.Kind = pType == 1   ? Picture::Type::Sliced
                  : pType != 3 ? Picture::Type::Simple
                  : isFilled   ? pImage.Kind
                               : Picture::Type::Horizontal;
}

void ImageExtension::SetImageFillMethod(Picture& pImage, int pMethod) {
    pImage.Kind = pMethod == 0   ? Picture::Type::Horizontal
                  : pMethod == 1 ? Picture::Type::Vertical
                                 : Picture::Type::Radial;
}

void ImageExtension::SetImageFillOrigin(Picture& pImage, int pOrigin) {
    pImage.FromOtherEnd = pOrigin != 0;
}

std::shared_ptr<Texture> Texture2DExtensions::ReSizeAndUseOriPixels(const Texture& pTexture, const glm::vec2& pSize) {
    const auto width = static_cast<int>(pSize.x), height = static_cast<int>(pSize.y);
    if (width < pTexture.Width() || height < pTexture.Height()) {
        throw std::invalid_argument("The new size is too small for the picture");
    }
    // Fractions of pSize are cut off before the check. Clearing must come before the copy, or it
    // would wipe the picture.
    std::shared_ptr<Texture> larger = Texture::Create(width, height);
    TransparentTexture(*larger).Write(0, 0, pTexture.Width(), pTexture.Height(), pTexture.ReadPixels());
    return larger;
}

Texture& Texture2DExtensions::TransparentTexture(Texture& pTexture) {
    // Four zero bytes for each pixel: 2 by 3 pixels take 24.
    pTexture.Write(std::vector<uint8_t>(static_cast<size_t>(pTexture.Width() * pTexture.Height() * 4)));
    return pTexture;
}

}  // namespace Tolvar
