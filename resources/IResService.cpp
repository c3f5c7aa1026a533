/*
 * Turns keys into paths through the asset name map and hands them to the engine, for text, local
 * files, requests and objects that their caller owns. Banks and shaders go through the virtual
 * loading methods instead, so the class that implements those decides how they are kept.
 */
#include "resources/IResService.h"

#include "engine/audio/SoundBank.h"
#include "engine/render/Material.h"
#include "engine/scene/Templates.h"
#include "resources/AssetNames.h"

using Engine::SoundBank;

namespace ZelFramework::Core {

// The parent comes first, since changing it may move the object; a given position and rotation
// then have the last word.
void SpawnPlace::Put(Engine::SceneObject& pObject) const {
    pObject.SetParent(Parent, KeepWorldPose);
    if (Position) {
        pObject.SetPosition(*Position);
    }
    if (Rotation) {
        pObject.SetRotation(*Rotation);
    }
    if (Parent && Parent->Rect()) {
        pObject.SetLayerOfTree(Parent->Layer);
    }
}

// In "icons[icon_coin]" the brackets are at 5 and 15, so the 9 characters from 6 on are the name.
// Without a closing bracket, or with one before the opening one, the whole key stays.
std::string_view IResService::NameInAtlas(std::string_view pKey) {
    const size_t open = pKey.find('['), close = pKey.find(']');
    return close == std::string_view::npos || open > close ? pKey : pKey.substr(open + 1, close - open - 1);
}

std::optional<std::string> IResService::LoadText(std::string_view pKey) {
    return Engine::LoadAsset(assetpack::GetAssetPathByName(pKey));
}

bool IResService::Has(std::string_view pKey) {
    return Engine::Assets::Exists(assetpack::GetAssetPathByName(pKey));
}

std::vector<std::string> IResService::NamesIn(std::string_view pFolder) {
    return assetpack::GetAssetNamesIn(pFolder);
}

std::filesystem::path IResService::LocalFile(std::string_view pKey) {
    return Engine::Assets::LocalFile(assetpack::GetAssetPathByName(pKey));
}

std::shared_ptr<Engine::AssetRequest> IResService::Request(std::string_view pKey, const Engine::AssetClass& pClass) {
    return Engine::Assets::Request(assetpack::GetAssetPathByName(pKey), pClass, std::numeric_limits<int>::max());
}

Engine::SceneObject* IResService::Create(std::string_view pKey, Engine::SceneObject* pParent) {
    Engine::SceneObject* object = Engine::Templates::Instantiate(assetpack::GetAssetPathByName(pKey), pParent);
    if (object) {
        SpawnPlace{.Parent = pParent}.Put(*object);
    }
    return object;
}

std::string IResService::LoadBank(std::string_view pPath) {
    return SoundBank::Open(LoadAsset<SoundBank>(pPath));
}

Engine::Task<std::string> IResService::LoadBankAsync(std::string pPath) {
    std::shared_ptr<SoundBank> bank = co_await LoadAssetAsync<SoundBank>(std::move(pPath));
    co_return SoundBank::Open(std::move(bank));
}

void IResService::UnloadBank(std::string_view pName) {
    SoundBank::Close(pName);
}

// A load that gave nothing leaves mShaders null, so the next call tries again; so does the first
// call after Dispose.
Engine::ShaderVariants* IResService::InitShader() {
    if (!mShaders) {
        mShaders = LoadAsset<Engine::ShaderVariants>("shaders/variants.json");
    }
    return mShaders.get();
}

}  // namespace ZelFramework::Core
