/*
 * Opens the texture array atlases to Lua and makes their quad renderer known as a component.
 * RegisterTextureArrays hands BindAtlases to LuaMgr, and the functions bound there forward to the
 * store. Flags that a script leaves out count as false.
 */
#include "world/Bindings.h"

#include "lua/LuaMgr.h"
#include "world/texture_array/TextureArrayAtlas.h"

using namespace Engine;

namespace Tolvar {
namespace {

void BindAtlases(Script& pScript) {
    namespace Atlases = TextureArrayBuilder::TextureArrayStore;
    // The script learns only whether the atlas is there; the atlas itself stays with the store,
    // which later calls reach by name.
    pScript.Function("TextureArrayStore.LoadAtlas", [](const std::string& pName, std::optional<bool> pReleaseLast) {
        return Atlases::LoadAtlas(pName, pReleaseLast.value_or(false)) != nullptr;
    });
    pScript.Function("TextureArrayStore.ReleaseAll", &Atlases::ReleaseAll);
    pScript.Function("TextureArrayStore.TrySetQuad", [](SceneObject* pObject, const std::string& pAtlas,
                                                        const std::string& pEntry, std::optional<bool> pIgnoreScale) {
        return pObject && Atlases::TrySetQuad(*pObject, pAtlas, pEntry, pIgnoreScale.value_or(false));
    });
    // An object that is null or has no SpriteRenderer gives false before the store is asked, so no
    // atlas is loaded for it.
    pScript.Function("TextureArrayStore.TrySetSprite", [](SceneObject* pObject, const std::string& pAtlas,
                                                          const std::string& pEntry, std::optional<bool> pIgnoreScale) {
        auto* sprite = pObject ? pObject->Get<SpriteRenderer>() : nullptr;
        return sprite && Atlases::TrySetSprite(*sprite, pAtlas, pEntry, pIgnoreScale.value_or(false));
    });
}

}  // namespace

void RegisterTextureArrays() {
    RegisterComponent<TextureArrayBuilder::TextureArrayQuadRendererBinder>("TextureArrayQuadRendererBinder");
    LuaMgr::Offer(&BindAtlases);
}

}  // namespace Tolvar
