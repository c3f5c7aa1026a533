#include "telemetry/tracker/WexoDeviceFingerprint.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Digest.h"
#include "engine/core/Strings.h"

#include <sys/random.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <initializer_list>

using Engine::Device;

namespace KELV_SDK {
namespace {

// Never to change: what is stored on devices is checked by deriving it again.
constexpr std::string_view TempIdTag = "|tmpuid";
constexpr std::string_view AnonymousIdTag = "|anonid";

constexpr uint64_t AnonymousNumericIdMin = 1'000'000'000'000;
constexpr uint64_t AnonymousNumericIdSpan = 9'000'000'000'000;

std::string sStableDeviceId;

/// The same hash as the phone's own programs make of a text.
uint64_t JavaHash(std::string_view pText) {
    uint32_t hash = 0;
    for (const char letter : pText) {
        hash = 31 * hash + static_cast<unsigned char>(letter);
    }
    return static_cast<uint64_t>(static_cast<int64_t>(static_cast<int32_t>(hash)));
}

std::string UuidText(uint64_t pHigh, uint64_t pLow) {
    std::array<char, 37> text;
    std::snprintf(text.data(), text.size(), "%08llx-%04llx-%04llx-%04llx-%012llx", pHigh >> 32 & 0xFFFFFFFFull,
                  pHigh >> 16 & 0xFFFFull, pHigh & 0xFFFFull, pLow >> 48 & 0xFFFFull, pLow & 0xFFFFFFFFFFFFull);
    return text.data();
}

std::string PseudoUniqueId() {
    const Device& device = Device::Get();
    std::string facts = "35";
    for (const std::string& fact :
         {device.BuildHardware, device.BuildBrand, std::string("arm64-v8a"), device.BuildProduct,
          device.BuildManufacturer, device.BuildModel, device.BuildProduct}) {
        facts += std::to_string(fact.size() % 10);
    }
    return UuidText(JavaHash(facts), JavaHash("serial"));
}

/// The halves of the text's MD5, each with its lowest byte first.
std::array<uint64_t, 2> Halves(const std::string& pText) {
    const std::string digest = Engine::Md5Bytes(pText);
    std::array<uint64_t, 2> halves = {};
    for (size_t i = 0; i < digest.size(); ++i) {
        halves[i / 8] |= uint64_t{static_cast<uint8_t>(digest[i])} << 8 * (i % 8);
    }
    return halves;
}

uint64_t TrueRandom() {
    uint64_t number = 0;
    return getrandom(&number, sizeof number, 0) == sizeof number
               ? number
               : static_cast<uint64_t>(Engine::Clock::UtcMilliseconds());
}

}  // namespace

std::string NewGuid() {
    constexpr uint64_t version4 = 0x4000, variant = 1ull << 63;
    return UuidText((TrueRandom() & ~0xF000ull) | version4, (TrueRandom() & ~(3ull << 62)) | variant);
}

const std::string& WexoDeviceFingerprint::GetStableDeviceId() {
    if (sStableDeviceId.empty()) {
        sStableDeviceId = "Android_" + Engine::Md5(Device::Get().UniqueId + PseudoUniqueId());
    }
    return sStableDeviceId;
}

std::string WexoDeviceFingerprint::GetDeviceModelForPublic() {
    const Device& device = Device::Get();
    return device.BuildModel.empty() ? device.Model : Engine::Lower(device.BuildModel);
}

std::string WexoDeviceFingerprint::GetOsVersionForPublic() {
    return Device::Get().OperatingSystem;
}

std::string WexoDeviceFingerprint::GetCountryForPublic() {
    return Device::Get().Country;
}

int64_t WexoDeviceFingerprint::DeriveTempUidNumericFromDeviceFingerprint() {
    const auto [first, second] = Halves(GetStableDeviceId() + std::string(TempIdTag));
    const uint64_t number = first ? first : second ? second : 1;
    return static_cast<int64_t>(number >> 63 ? 0 - number : number);
}

int64_t WexoDeviceFingerprint::DeriveAnonymousIdNumeric(int64_t pTempUidNumeric, std::string_view pUidSalt) {
    if (pTempUidNumeric == 0 || pUidSalt.empty()) {
        return 0;
    }
    const auto [first, second] =
        Halves(std::to_string(pTempUidNumeric).append("|").append(pUidSalt).append(AnonymousIdTag));
    const uint64_t number = first != second ? first ^ second : first | 1;
    return static_cast<int64_t>(number % AnonymousNumericIdSpan + AnonymousNumericIdMin);
}

int64_t WexoDeviceFingerprint::AllocateRandomAnonymousNumericId() {
    return static_cast<int64_t>(TrueRandom() % AnonymousNumericIdSpan + AnonymousNumericIdMin);
}

void WexoDeviceFingerprint::ClearCache() {
    sStableDeviceId.clear();
}

}  // namespace KELV_SDK
