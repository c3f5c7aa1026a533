/*
 * Checks the game's data without playing it: templates load, names in the tables lead to assets,
 * clips have a length and references are set. Most checks walk a folder, so new files are covered
 * without a change here. Failures name the file or asset, and the loops go on after most of them,
 * so one run can report several.
 */
#include "devtools/Bindings.h"
#include "engine/animation/Clip.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "game/GameRoot.h"
#include "profiling/Profiling.h"
#include "resources/AssetNames.h"
#include "tests/engine/render/Picture.h"

#include <nlohmann/json.hpp>

#include <regex>

namespace Tolvar {
namespace {

namespace fs = std::filesystem;

// Searches subfolders too and returns paths relative to the data folder, with forward slashes on
// each platform, in the form that the loaders are given below.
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
    // Runs before each test body, so that the registrations are in place when the first template
    // is loaded.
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
    // Group 1 is the field's name and group 2 its value, which has to begin with sprite_ or
    // template_; other text is passed over.
    const std::regex field("\"(\\w+)\": *\"((?:sprite|template)_\\w+)\"");
    // The path is relative, so the tests have to run from the folder that contains assets.
    for (const auto& file : fs::recursive_directory_iterator("assets/GameData")) {
        const std::string text = Engine::ReadFile(file.path()).value_or("");
        for (std::sregex_iterator found(text.begin(), text.end(), field), end; found != end; ++found) {
            const std::string name = (*found)[2];
            if ((*found)[1] != "RainbowSelectedEffectName") {  // a part of the piece's template
                // A name that is not known comes back unchanged, so a result that differs from the
                // name means that the asset exists.
                EXPECT_NE(assetpack::GetAssetPathByName(name), name) << file.path();
            }
        }
    }
}

/// Its row names that of the first.
TEST_F(ShippedArtTest, EveryStageOfAHouseHasAPictureAndCanBeTouched) {
    const auto rows = [](const std::string& pTable) {
        return nlohmann::json::parse(*Engine::ReadFile("assets/GameData/Scheme/Json/" + pTable + ".json"))
            .at(pTable + "List");
    };
    std::map<int, std::string> pictures;
    for (const auto& asset : rows("MetaAsset")) {
        pictures[asset.at("Id")] = asset.value("DoneSprite", "");
    }
    for (const auto& building : rows("Building")) {
        const std::string prices = building.at("Cost"), first = pictures.at(building.at("AssetID"));
        // The prices are separated by commas, one for each stage: "10,20,30" has two commas and
        // gives stages 1 to 3.
        for (int stage = 1; stage <= 1 + std::ranges::count(prices, ','); ++stage) {
            // Replaces the last digit by the stage: for stage 2, a first picture "sprite_house_21"
            // gives "sprite_house_22", and what follows the last underscore gives
            // "template_build_box22".
            const std::string name = first.substr(0, first.size() - 1) + std::to_string(stage);
            const std::string touched = "template_build_box" + name.substr(name.rfind('_') + 1);
            EXPECT_NE(assetpack::GetAssetPathByName(name), name);
            EXPECT_NE(assetpack::GetAssetPathByName(touched), touched);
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
                    // The names are compared in mangled form, as GCC and Clang give them; this
                    // prefix fits a handle to whatever type.
                    if (!std::string_view(field.Type->name()).starts_with("N6Engine6HandleI")) {  // Handle<…>
                        continue;
                    }
                    ++references;
                    // Only emptiness is asked for, so each handle is read as one to a SceneObject;
                    // this relies on handles having the same layout for all targets.
                    const bool isEmpty = !*reinterpret_cast<Engine::Handle<Engine::SceneObject>*>(field.Address);
                    EXPECT_FALSE(isEmpty && !field.MayBeEmpty)
                        << address << ": " << part->Type().Name << "." << field.Name;
                }
            }
        }
    }
    // If the prefix above stopped matching, no field would be checked and the test would pass for
    // nothing; this minimum prevents that.
    EXPECT_GT(references, 100);
}

}  // namespace
}  // namespace Tolvar
