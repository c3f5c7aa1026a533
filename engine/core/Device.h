#pragma once

#include <functional>
#include <string>

namespace Engine {

enum class Reachability { None, Carrier, Local };
enum class BatteryState { Unknown, Charging, Discharging, NotCharging, Full };

/// The device that the game believes to run on: a phone, whatever machine this is. Start-up settings and tests
/// replace what they like; the renderer fills in the graphics facts.
struct Device {
    std::string Platform = "Android";
    std::string Type = "Handheld";
    std::string Model = "Tolvar Phone";
    std::string Name = "Phone";
    std::string UniqueId;
    std::string OperatingSystem = "Android OS 13 / API-33";
    std::string AppVersion = "1.0.0";
    std::string PackageId = "tolvar.game";
    std::string Language = "en";
    std::string Country = "US";

    /// What the system was built as; emulators give themselves away here.
    std::string BuildFingerprint = "tolvar/phone/phone:13/release-keys";
    std::string BuildModel = "Phone";
    std::string BuildManufacturer = "Tolvar";
    std::string BuildBrand = "tolvar";
    std::string BuildProduct = "phone";
    std::string BuildHardware = "tolvar";

    int SystemMemoryMb = 0;
    std::string ProcessorName;
    int ProcessorCount = 0;
    int ProcessorMhz = 0;

    std::string GraphicsName;
    std::string GraphicsVersion;
    std::string GraphicsApi = "OpenGLES3";
    int GraphicsMemoryMb = 12288;
    bool HasCompute = false;
    bool HasInstancing = true;
    bool HasTextureArrays = true;

    int ScreenWidth = 1080;
    int ScreenHeight = 1920;
    struct {
        int X = 0, Y = 0, Width = 1080, Height = 1920;
    } SafeArea;

    float BatteryLevel = 1;
    BatteryState Battery = BatteryState::Discharging;
    int ThermalState = 0;
    Reachability Network = Reachability::Local;

    /// Measured at every call; negative when unknown.
    std::function<int()> ResidentMemoryMb;
    std::function<long long()> FreeStorageKb;
    std::function<long long()> TotalStorageKb;

    /// A phone with this machine's processor and memory.
    Device();
    static Device& Get();
};

}  // namespace Engine
