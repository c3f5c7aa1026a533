#include "devtools/Bindings.h"
#include "engine/animation/Clip.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "game/GameRoot.h"
#include "profiling/Profiling.h"
#include "resources/AssetNames.h"
#include "tests/engine/render/Picture.h"

#include <regex>

namespace Tolvar {
namespace {

namespace fs = std::filesystem;

std::vector<std::string> Addresses(const char* pFolder) {
    std::vector<std::string> addresses;
    for (const auto& file : fs::recursive_directory_iterator(Engine::Folders::Get().Data / pFolder)) {
        if (file.path().extension() == ".json") {
            addresses.push_back(file.path().lexically_relative(Engine::Folders::Get().Data).generic_string());
        }
    }
    return addresses;
}

class ShippedArtTest : public Engine::PictureTest {
protected:
    ShippedArtTest() {
        RegisterGame();
        RegisterDevTools();
        GamePerformanceProfiling::RegisterProfiling();
    }
};

TEST_F(ShippedArtTest, EveryTemplateCanBeMade) {
    for (const std::string& address : Addresses("templates")) {
        EXPECT_TRUE(Engine::Templates::Load(address)) << address;
    }
}

TEST_F(ShippedArtTest, EverythingThatTheTablesNameIsThere) {
    const std::regex field("\"(\\w+)\": *\"((?:sprite|template)_\\w+)\"");
    for (const auto& file : fs::recursive_directory_iterator("assets/GameData")) {
        const std::string text = Engine::ReadFile(file.path()).value_or("");
        for (std::sregex_iterator found(text.begin(), text.end(), field), end; found != end; ++found) {
            const std::string name = (*found)[2];
            if ((*found)[1] != "RainbowSelectedEffectName") {  // a part of the piece's template
                EXPECT_NE(assetpack::GetAssetPathByName(name), name) << file.path();
            }
        }
    }
}

// One without length would be over before anybody sees it, and what waits for its end would act at once.
TEST_F(ShippedArtTest, EveryClipTakesTime) {
    for (const std::string& address : Addresses("animations")) {
        auto clips = Engine::Assets::Load<Engine::ClipSet>(address);
        ASSERT_TRUE(clips) << address;
        for (const Engine::Clip& clip : clips->Clips) {
            EXPECT_GT(clip.Length, 0) << address << " " << clip.Name;
        }
    }
}

/// What a component describes, whatever it is.
struct Described {
    Engine::Component& Part;
    void Describe(Engine::Fields& pFields) { Part.Describe(pFields); }
};

/// A forgotten one is silent: an animation does not play, a text stays as it was drawn.
TEST_F(ShippedArtTest, NoReferenceIsForgotten) {
    int references = 0;
    for (const char* folder : {"templates", "scenes"}) {
        for (const std::string& address : Addresses(folder)) {
            for (Engine::Component* part :
                 Engine::Templates::Load(address)->GetAllInChildren<Engine::Component>(true)) {
                Described described{*part};
                for (const Engine::DescribedField& field : Engine::Fields::Of(described)) {
                    if (!std::string_view(field.Type->name()).starts_with("N6Engine6HandleI")) {  // Handle<…>
                        continue;
                    }
                    ++references;
                    const bool isEmpty = !*reinterpret_cast<Engine::Handle<Engine::SceneObject>*>(field.Address);
                    EXPECT_FALSE(isEmpty && !field.MayBeEmpty)
                        << address << ": " << part->Type().Name << "." << field.Name;
                }
            }
        }
    }
    EXPECT_GT(references, 100);
}

}  // namespace
}  // namespace Tolvar
