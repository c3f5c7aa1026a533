/*
 * Builds texture array atlases from a list of sprites, keeps them by name and shows their pictures
 * on quads. Read packs the sprites, copies their pixels onto the pages and ties the pages to one
 * material. LoadAtlas asks the resource service for an atlas the first time and answers from its
 * map afterwards. TrySetQuad and TrySetSprite check that the picture exists, then set up a binder,
 * whose Apply looks up the entry that Draw uses each time.
 */
#include "world/texture_array/TextureArrayAtlas.h"

#include "engine/render/DrawList.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"
#include "world/texture_array/TextureArrayPacker.h"

#include <algorithm>
#include <map>

using Engine::Texture;

namespace TextureArrayBuilder {
namespace {

constexpr size_t PixelBytes = 4;  // bytes

/// The pixels of a sprite as they are to be on the page: every one, or fewer where it has to be smaller. pFrom are
/// those of its texture.
std::vector<uint8_t> PixelsOf(const Engine::Sprite& pSprite, const std::vector<uint8_t>& pFrom,
                              const PixelRect& pPlace) {
    const Texture& texture = *pSprite.Texture;
    std::vector<uint8_t> pixels;
    const glm::vec2 sides(texture.Width(), texture.Height());
    for (int y = 0; y < pPlace.Height; ++y) {
        for (int x = 0; x < pPlace.Width; ++x) {
            // Sampling at the middle of each target pixel keeps the place inside the sprite. For
            // 300 pixels squeezed into 256, the first comes from 0.59, so pixel 0, and the last
            // from 299.4, so pixel 299. At equal size every pixel maps to itself.
            const glm::vec2 part = (glm::vec2(x, y) + 0.5f) / glm::vec2(pPlace.Width, pPlace.Height);
            const glm::ivec2 place((pSprite.Uv.Min + pSprite.Uv.Size * part) * sides);
            const size_t at = static_cast<size_t>(place.y * texture.Width() + place.x) * PixelBytes;
            pixels.insert(pixels.end(), &pFrom[at], &pFrom[at] + PixelBytes);
        }
    }
    return pixels;
}

std::map<std::string, std::shared_ptr<const TextureArrayAtlasConfig>> sLoadedAtlases;

struct AtlasFile {
    glm::vec2 pageSize = glm::vec2(256);
    int padding = 2;
    std::vector<std::shared_ptr<Engine::Sprite>> sprites;
    FIELDS(pageSize, padding, sprites)
};

}  // namespace

std::shared_ptr<TextureArrayAtlasConfig> TextureArrayAtlasConfig::Read(const std::string& pBytes,
                                                                       const std::string& pAddress) {
    AtlasFile file;
    const Engine::DataFile data(pBytes, pAddress);
    Engine::Fields::Read(data.Root(), file);
    // This has to happen before the sources are listed, because sources, file.sprites and
    // packed.Entries are matched by index below.
    std::erase_if(file.sprites, [](const auto& pSprite) { return !pSprite || !pSprite->Texture; });  // logged already
    std::vector<TextureArrayPackingSource> sources;
    for (const auto& sprite : file.sprites) {
        const Texture& texture = *sprite->Texture;
        sources.push_back(
            {sprite->Name(), glm::ivec2(glm::round(sprite->Uv.Size * glm::vec2(texture.Width(), texture.Height())))});
    }
    const glm::ivec2 page(file.pageSize);
    // Pack throws std::invalid_argument for a page or sprite without size or for negative padding,
    // and nothing here catches it.
    const TextureArrayPackingResult packed = TextureArrayPacker::Pack(sources, page, file.padding);

    auto atlas = std::make_shared<TextureArrayAtlasConfig>();
    // An atlas with no sprites packs to 0 pages, yet still gets a texture with one.
    const auto pages = Texture::Create(page.x, page.y, Engine::PixelFormat::Rgba8, std::max(packed.Pages, 1));
    std::map<const Texture*, std::vector<uint8_t>> read;  // several sprites lie in one texture
    for (size_t i = 0; i < sources.size(); ++i) {
        const Texture& texture = *file.sprites[i]->Texture;
        if (const auto [pixels, isNew] = read.try_emplace(&texture); isNew) {
            pixels->second = texture.ReadPixels();
        }
        const auto& [slice, place, uv] = packed.Entries[i];
        pages->Write(place.X, place.Y, place.Width, place.Height, PixelsOf(*file.sprites[i], read[&texture], place),
                     slice);
        // The size kept here is the sprite's own, not that of its place, so a picture shrunk to
        // fit the page is still shown at its full size.
        atlas->mEntries.push_back({sources[i].Name, slice, uv, file.sprites[i]->Pixels});
    }
    atlas->mMaterial = Engine::Material::FromShader("Custom/World/TextureArray");
    if (atlas->mMaterial) {
        atlas->mMaterial->Set("_TextureArray", pages);
    }
    return atlas;
}

const TextureArrayAtlasConfig::Entry* TextureArrayAtlasConfig::TryGetEntryByName(std::string_view pName) const {
    const auto found =
        std::find_if(mEntries.rbegin(), mEntries.rend(), [&](const Entry& pEntry) { return pEntry.name == pName; });
    return found == mEntries.rend() ? nullptr : &*found;
}

// ---- A picture of an atlas

void TextureArrayQuadRendererBinder::Describe(Engine::Fields& pFields) {
    MeshRenderer::Describe(pFields);
    LIST_FIELDS(atlas, entryName, pixelsPerUnit, scaleWithOriginalSize);
}

// mEntry points into the atlas, so mConfig holds a share of it: the entry stays valid after the
// store has let the atlas go. Both are replaced together. The mesh is one quad for all binders,
// and it is taken away along with the material when the picture is not found.
bool TextureArrayQuadRendererBinder::Apply() {
    mConfig = TextureArrayStore::LoadAtlas(atlas);
    mEntry = mConfig ? mConfig->TryGetEntryByName(entryName) : nullptr;
    static const std::shared_ptr<Engine::Mesh> sQuad = Engine::Mesh::Quad();
    Mesh = mEntry ? sQuad : nullptr;
    Material = mEntry ? mConfig->GetMaterial() : nullptr;
    return mEntry != nullptr;
}

void TextureArrayQuadRendererBinder::Draw(Engine::DrawList& pList) {
    if (mEntry) {
        // A picture of 128 x 64 at 100 pixels per unit becomes 1.28 x 0.64 units. The lower bound
        // keeps a pixelsPerUnit of zero from dividing by zero.
        const glm::vec2 size =
            scaleWithOriginalSize ? mEntry->originalSize / std::max(pixelsPerUnit, 1e-4f) : glm::vec2(1);
        // Scaling the first two columns stretches the quad along the object's own axes, before its
        // rotation applies.
        glm::mat4 world = Owner().WorldMatrix();
        world[0] *= size.x;
        world[1] *= size.y;
        // The shader has four numbers for each: the page is the whole part of the first.
        const glm::vec4 place = mEntry->uvRect + glm::vec4(mEntry->sliceIndex, 0, 0, 0);
        // Page 2 with a left edge at 0.25 gives 2.25. The two parts can be told apart because a
        // picture is at least a pixel wide, so its left edge stays below 1.
        const Engine::DrawList::Instance instance{world, Color, place};
        pList.AddMesh(LookOf(nullptr), *Mesh, {&instance, 1});
    }
}

// ---- All atlases

static std::string sLastUsedAtlas;

std::shared_ptr<const TextureArrayAtlasConfig> TextureArrayStore::LoadAtlas(const std::string& pName,
                                                                            bool pReleaseLast) {
    // Releasing comes before the lookup, so asking for the atlas that was used last loads it
    // afresh. Only the store's share is dropped; binders that show the atlas keep theirs.
    if (pReleaseLast) {
        sLoadedAtlases.erase(std::exchange(sLastUsedAtlas, ""));
    }
    const auto [atlas, isNew] = sLoadedAtlases.try_emplace(pName);
    if (isNew) {
        atlas->second = ZelFramework::Core::ZelDriver::GlobalResSvc->LoadAsset<TextureArrayAtlasConfig>(pName);
        // The null stays in the map, so while it is there further calls return null without
        // loading or logging again.
        if (!atlas->second) {
            ZelFramework::HLog::Error("[TextureArrayStore]Failed to load atlas with name '{0}'.", pName);
            return nullptr;
        }
    }
    sLastUsedAtlas = pName;
    return atlas->second;
}

// Atlases that binders still show live on until those let go. The name used last may stay behind,
// which does no harm: erasing a name that is not in the map does nothing.
void TextureArrayStore::ReleaseAll() {
    sLoadedAtlases.clear();
}

bool TextureArrayStore::TrySetQuad(Engine::SceneObject& pObject, const std::string& pAtlas, const std::string& pEntry,
                                   bool pIgnoreScale) {
    const auto atlas = LoadAtlas(pAtlas);
    // The picture is looked up before the binder is added or altered, so a failure leaves the
    // object as it was.
    if (!atlas || !atlas->TryGetEntryByName(pEntry)) {
        return false;
    }
    auto& binder = pObject.GetOrAdd<TextureArrayQuadRendererBinder>();
    binder.atlas = pAtlas;
    binder.entryName = pEntry;
    binder.scaleWithOriginalSize = !pIgnoreScale;
    return binder.Apply();
}

bool TextureArrayStore::TrySetSprite(Engine::SpriteRenderer& pSprite, const std::string& pAtlas,
                                     const std::string& pEntry, bool pIgnoreScale) {
    constexpr const char* Name = "_SubRenderer";
    Engine::SceneObject& object = pSprite.Owner();
    Engine::SceneObject* known = object.Find(Name);
    Engine::SceneObject& child = known ? *known : *Engine::SceneObject::Create(Name, &object);
    // On failure a child made just now is removed again, while one from an earlier call keeps its
    // picture. The sprite is switched off only after success.
    if (!TrySetQuad(child, pAtlas, pEntry, pIgnoreScale)) {
        if (!known) {
            child.Destroy();
        }
        return false;
    }
    auto& binder = *child.Get<TextureArrayQuadRendererBinder>();
    // These are copied once; a later change to the sprite's layer, order or colour shows only
    // after another call.
    child.Layer = object.Layer;
    binder.Order = pSprite.Order;
    binder.Color = pSprite.Color;
    pSprite.SetEnabled(false);
    return true;
}

}  // namespace TextureArrayBuilder
