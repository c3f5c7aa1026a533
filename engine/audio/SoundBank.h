#pragma once

#include "engine/audio/Sound.h"

namespace Engine {

/// Sounds that are wanted together: whoever holds the bank has them ready. Its file is the list of their addresses.
class SoundBank : public Asset {
public:
    static std::shared_ptr<SoundBank> Read(const std::string& pBytes, const std::string& pAddress);

    std::vector<std::shared_ptr<Sound>> Sounds;
};

}  // namespace Engine
