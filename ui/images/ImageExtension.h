#pragma once

#include "engine/ui/Graphics.h"

namespace Tolvar {

/// How a picture is drawn, by the numbers that scripts have for it.
namespace ImageExtension {

/// 0 as it is, 1 with an unstretched border, 3 filled: by the method that was set last, else from the left.
void SetImageType(Engine::Picture& pImage, int pType);
/// 0 across, 1 upwards, from 2 on around the middle.
void SetImageFillMethod(Engine::Picture& pImage, int pMethod);
/// 0 for the usual end, others for the opposite one.
void SetImageFillOrigin(Engine::Picture& pImage, int pOrigin);

}  // namespace ImageExtension

namespace Texture2DExtensions {

/// A larger one with the picture in its lower left corner; the rest is empty. Throws std::invalid_argument for a
/// smaller size.
std::shared_ptr<Engine::Texture> ReSizeAndUseOriPixels(const Engine::Texture& pTexture, const glm::vec2& pSize);
/// Empties it.
Engine::Texture& TransparentTexture(Engine::Texture& pTexture);

}  // namespace Texture2DExtensions

}  // namespace Tolvar
