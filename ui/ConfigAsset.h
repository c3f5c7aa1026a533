#pragma once

#include "engine/assets/Assets.h"

namespace Tolvar {

/// An asset that is nothing but the fields that it describes: struct Shop : ConfigAsset<Shop> { … FIELDS(…) };
template <class Config>
struct ConfigAsset : Engine::Asset {
    static std::shared_ptr<Config> Read(const std::string& pBytes, const std::string& pAddress) {
        auto config = std::make_shared<Config>();
        Engine::Fields::Read(Engine::DataFile(pBytes, pAddress).Root(), *config);
        return config;
    }
};

}  // namespace Tolvar
