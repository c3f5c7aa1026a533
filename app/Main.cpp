#include "app/Options.h"
#include "devtools/Bindings.h"
#include "devtools/console/RunningGMConsole.h"
#include "engine/async/Jobs.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Memory.h"
#include "engine/core/Random.h"
#include "engine/core/Settings.h"
#include "engine/input/Input.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "game/GameRoot.h"
#include "guide/GuideApi.h"
#include "platform/PlayerData.h"
#include "platform/Services.h"
#include "profiling/Profiling.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdlib>
#include <iostream>
#include <random>

using namespace Engine;

namespace {

/// An empty folder that goes when the program ends.
class PassingFolder {
public:
    PassingFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "tolvar-XXXXXX").string();
        if (!mkdtemp(name.data())) {
            throw std::runtime_error("No folder can be made in " + name);
        }
        mPath = name;
    }
    ~PassingFolder() {
        std::error_code error;
        std::filesystem::remove_all(mPath, error);
    }
    const std::filesystem::path& Path() const { return mPath; }

private:
    std::filesystem::path mPath;
};

std::string ReadWhole(const std::filesystem::path& pFile) {
    std::optional<std::string> text = ReadFile(pFile);
    if (!text) {
        throw std::runtime_error(pFile.string() + " cannot be read.");
    }
    return *text;
}

/// No two phones have the same; this one is made with the first saves.
std::string DeviceId() {
    std::string id = Settings::Get().GetText(Tolvar::PlayerData::DeviceKey);
    if (id.empty()) {
        std::random_device random;
        std::generate_n(std::back_inserter(id), 32, [&] { return "0123456789abcdef"[random() % 16]; });
        Settings::Get().SetText(Tolvar::PlayerData::DeviceKey, id);
    }
    return id;
}

void WriteScreenshot(const std::filesystem::path& pFile) {
    if (!WriteFile(pFile, Display::Screen().ToPng())) {
        throw std::runtime_error(pFile.string() + " cannot be written.");
    }
}

void Play(const Options& pOptions) {
    Folders& folders = Folders::Get();
    std::optional<PassingFolder> passing;
    if (!pOptions.Data.empty()) {
        folders.Data = pOptions.Data;
    }
    for (const auto& [name, value] : pOptions.DeviceFacts) {  // the size of its screen is that of the window
        SetDeviceFact(name, value);
    }
    if (!Display::Open(!pOptions.Headless, "Tolvar")) {
        throw std::runtime_error("The game cannot draw.");
    }
    if (!pOptions.Saves.empty()) {
        folders.Persistent = pOptions.Saves;
    } else if (!Display::HasWindow()) {  // its clock would refill hearts and leave times in the future
        folders.Persistent = passing.emplace().Path();
    }
    if (!ClaimFolder(folders.Persistent)) {
        throw std::runtime_error("The game is running already with the saves in " + folders.Persistent.string() + ".");
    }
    if (!pOptions.Saves.empty() && access((folders.Persistent / ".").c_str(), W_OK) != 0) {
        throw std::runtime_error(folders.Persistent.string() + " cannot be written.");
    }
    if (pOptions.InHall) {
        Tolvar::Guide::GuideApi::SetAllFinished();
    }
    for (const auto& [key, value] : pOptions.Settings) {
        ApplySetting(key, value);
    }
    if (Device::Get().UniqueId.empty() && !passing) {
        Device::Get().UniqueId = DeviceId();
    }
    if (!pOptions.Input.empty()) {
        InputFeed::Play(ReadWhole(pOptions.Input), pOptions.Input.string());
    }

    if (!Display::HasWindow()) {
        if (!pOptions.Headless) {
            std::cout << "There is no display, so the game runs headless"
                      << (passing ? ", without the player's saves." : ".") << std::endl;
        }
        Clock::StartFixed();
        Random::Seed(1);
        Device::Get().FreeStorageKb = nullptr;  // no reserve is laid up for one run
        Device::Get().Network = pOptions.Services.empty() ? Reachability::None : Reachability::Local;
    } else {
        Mixer::Open();
    }

    // A server on this machine speaks plain HTTP, which only developers' builds do.
    ZelFW::PackageVersionInfoStorage::IsForDevelopers = pOptions.IsDeveloper || !pOptions.Services.empty();
    Tolvar::RunningGMConsole::FirstLines = pOptions.Commands;
    if (!pOptions.Services.empty()) {
        Tolvar::Services::Get().UseTestServer(pOptions.Services);
    }
    Tolvar::RegisterGame();
    Tolvar::RegisterDevTools();
    GamePerformanceProfiling::RegisterProfiling();
    // What throws ends where it is caught, and play goes on; a headless run tells of it at its end.
    static std::atomic<int> sThrown = 0;
    Log::AddListener([](const LogEntry& pEntry) { sThrown += pEntry.Level == LogLevel::Exception; });
    if (!Scene::Load("scenes/start.json") || (pOptions.Tools && !Scene::Load("scenes/tools.json", true))) {
        throw std::runtime_error("The first scene cannot be loaded.");
    }
    // Ctrl-C ends the game as closing its window does; a second one ends the program at once.
    for (int signal : {SIGINT, SIGTERM}) {
        std::signal(signal, [](int pSignal) {
            Application::Get().QuitRequested = true;
            std::signal(pSignal, SIG_DFL);
        });
    }
    // A phone's game stands still while nobody can see it; what developers started goes on, and their console answers.
    const bool worksUnseen = pOptions.PlaysByItself || pOptions.Tools || pOptions.IsDeveloper;
    // Without a window, only what is written is drawn: that takes much longer than the game.
    bool isDrawn = false;
    for (int frame = 0; !Application::Get().QuitRequested && (pOptions.Frames == 0 || frame < pOptions.Frames);
         ++frame) {
        const bool isLast = frame + 1 == pOptions.Frames, isFilmed = pOptions.Film && frame % pOptions.Film == 0;
        isDrawn = Display::HasWindow() || (!pOptions.Screenshot.empty() && (isLast || isFilmed));
        if (!worksUnseen) {
            Display::WaitWhileMinimized();
        }
        Display::RunFrame(isDrawn);
        if (isFilmed && !pOptions.Screenshot.empty()) {
            std::filesystem::path picture = pOptions.Screenshot;
            std::string number = std::to_string(100000 + frame).substr(1);
            WriteScreenshot(picture.replace_filename(picture.stem().string() + "-" + number + ".png"));
        }
    }
    if (!pOptions.Screenshot.empty()) {
        if (!isDrawn) {
            Display::RunFrame();  // the game has ended by itself
        }
        WriteScreenshot(pOptions.Screenshot);
    }
    World::Quit();
    Settings::Get().Flush();  // before a passing folder goes
    FinishJobs();
    Mixer::Close();
    Display::Close();
    if (Application::Get().HasFailed || (pOptions.Headless && sThrown > 0)) {
        throw std::runtime_error("Something went wrong on the way, see the log.");
    }
}

}  // namespace

int main(int pCount, char** pArguments) {
    umask(077);  // what it saves is for the player alone
    ReturnBigBlocks();
    try {
        Options options = Options::Parse({pArguments + 1, static_cast<size_t>(pCount - 1)});
        if (options.Help) {
            std::cout << Options::HelpText();
        } else {
            Application::Get().Arguments = {pArguments, pArguments + pCount};
            Play(options);
        }
    } catch (const std::invalid_argument& error) {
        std::cerr << error.what() << "\n";
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
    return 0;
}
