#pragma once

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Sprite.h"

#include <memory>
#include <string>
#include <vector>

namespace TextureArrayBuilder {

/// Pictures on the pages of one texture array. Its file lists them; they are laid out when it is loaded:
///
///     { "pageSize": [256, 256], "padding": 2, "sprites": ["pictures/world/sprite_world_wing.svg"] }
class TextureArrayAtlasConfig : public Engine::Asset {
public:
    static std::shared_ptr<TextureArrayAtlasConfig> Read(const std::string& pBytes, const std::string& pAddress);

    struct Entry {
        std::string name;
        int sliceIndex = 0;
        glm::vec4 uvRect = glm::vec4(0);        ///< in parts of the page: x, y, width, height
        glm::vec2 originalSize = glm::vec2(0);  ///< pixels
    };
    /// Null for a missing one; of two with one name the last counts.
    const Entry* TryGetEntryByName(std::string_view pName) const;
    /// The material that all who show pictures of this atlas share.
    const std::shared_ptr<Engine::Material>& GetMaterial() const { return mMaterial; }

private:
    std::vector<Entry> mEntries;
    std::shared_ptr<Engine::Material> mMaterial;
};

/// Shows a picture of an atlas. All that show one of the same atlas are drawn together.
class TextureArrayQuadRendererBinder : public Engine::MeshRenderer {
public:
    std::string atlas, entryName;
    float pixelsPerUnit = 100;
    bool scaleWithOriginalSize = true;  ///< else it fills a unit of its object, whatever its pixels

    /// False, and nothing is seen, when there is no such picture.
    bool Apply();

    void Draw(Engine::DrawList& pList) override;
    void Describe(Engine::Fields& pFields) override;
    void OnWake() override {
        if (!atlas.empty()) {  // else somebody is about to say it
            Apply();
        }
    }

private:
    std::shared_ptr<const TextureArrayAtlasConfig> mConfig;
    const TextureArrayAtlasConfig::Entry* mEntry = nullptr;
};

/// Atlases by their names, kept until they are all released. One that cannot be loaded is not asked for again.
namespace TextureArrayStore {

/// May let go of the one that was used last before.
std::shared_ptr<const TextureArrayAtlasConfig> LoadAtlas(const std::string& pName, bool pReleaseLast = false);
void ReleaseAll();
/// Has an object show a picture of an atlas, whatever it has shown before. False, and nothing has changed, when there is
/// no such picture.
bool TrySetQuad(Engine::SceneObject& pObject, const std::string& pAtlas, const std::string& pEntry,
                bool pIgnoreScale = false);
/// Has a sprite show a picture of an atlas. The sprite is switched off, and a child "_SubRenderer" stands in its order,
/// with its colour.
bool TrySetSprite(Engine::SpriteRenderer& pSprite, const std::string& pAtlas, const std::string& pEntry,
                  bool pIgnoreScale = false);

}  // namespace TextureArrayStore
}  // namespace TextureArrayBuilder
