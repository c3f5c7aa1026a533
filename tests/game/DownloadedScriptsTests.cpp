/*
 * Installs a script bundle that breaks the start, and checks that the game asks the player instead
 * of reaching the hall, and that the next start succeeds without help. Each round writes the
 * bundle, its manifest and the version record while the game is stopped, so the next Start meets
 * them together.
 */
#include "engine/assets/Bundle.h"
#include "engine/assets/Packages.h"
#include "engine/core/Digest.h"
#include "game/ReGengXinController.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;
using Engine::Packages;

/// Whichever part of them fails, and also without a network.
TEST_F(PlayedGame, DownloadedScriptsThatFailCostOneStart) {
    const std::string shipped = *Engine::ReadFile(Engine::Folders::Get().Data / "Lua/LuaDriver.lua");
    int day = 0;
    // The change is appended to the shipped script. The first fails while the script loads; the
    // others replace a function, which fails when it is called.
    for (const char* change : {"error('broken')", "function Init() error('broken') end",
                               "function LandDataDownLoadInit() error('broken') end"}) {
        SCOPED_TRACE(change);
        Stop();
        const auto file = Packages::Folder() / "scripts.bundle";
        std::filesystem::create_directories(file.parent_path());
        Engine::Bundle::Write(file, {{"Lua/LuaDriver.lua", shipped + "\n" + change}});
        const std::string bytes = *Engine::ReadFile(file);
        Engine::Manifest manifest;
        manifest.Bundles.push_back({"scripts.bundle",
                                    Engine::Sha256(bytes),
                                    static_cast<int64_t>(bytes.size()),
                                    true,
                                    {},
                                    {"Lua/LuaDriver.lua"}});
        // The final name comes from the manifest entry, which needs the digest and size of the
        // finished file.
        std::filesystem::rename(file, Packages::Folder() / manifest.Bundles[0].FileName());
        Packages::SetCurrent(manifest);
        Packages::SaveCurrent();
        ZelFW::PackageVersionInfoStorage versions;
        ZelFW::PackageVersionInfo content = versions.BuiltIn();
        content.ReGengXinVersion = "7";
        versions.Save(content);

        Start(++day);
        Engine::SceneObject* question = ReGengXinController::Open().Owner().Find("PopWnd");
        EXPECT_TRUE(Until([&] { return question->Active(); }));
        Frames(60);
        Look("failed" + std::to_string(day));
        EXPECT_FALSE(IsIn(GameState::Hall));
        EXPECT_FALSE(mErrors.empty());
        // These errors were expected. Without them, what the second start reports stands alone.
        mErrors.clear();
        Stop();
        Start(++day);
        EXPECT_TRUE(InHall());
    }
}
