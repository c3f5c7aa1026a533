#pragma once

#include "engine/assets/Assets.h"

#include <string>

namespace Engine {

/// A film as an asset, in any format that FFmpeg's libraries read. The build makes short ones of our own pictures.
class VideoClip : public Asset {
public:
    VideoClip(std::string pBytes, std::string pName) : Bytes(std::move(pBytes)), Name(std::move(pName)) {}
    static std::shared_ptr<VideoClip> Read(const std::string& pBytes, const std::string& pAddress);

    const std::string Bytes;
    const std::string Name;  ///< of its file, without the ending
};

}  // namespace Engine
