#include "engine/audio/SoundBank.h"

#include "engine/core/Data.h"

namespace Engine {

std::shared_ptr<SoundBank> SoundBank::Read(const std::string& pBytes, const std::string& pAddress) {
    auto bank = std::make_shared<SoundBank>();
    bank->Sounds = DataFile(pBytes, pAddress).Root().As<std::vector<std::shared_ptr<Sound>>>();
    return bank;
}

}  // namespace Engine
