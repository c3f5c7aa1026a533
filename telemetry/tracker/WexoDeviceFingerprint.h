#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace KELV_SDK {

/// What tells one device from another, and the numbers of players without an account that follow from it.
namespace WexoDeviceFingerprint {

/// "Android_" and the same 32 digits for as long as the device lives.
const std::string& GetStableDeviceId();
std::string GetDeviceModelForPublic();
std::string GetOsVersionForPublic();
std::string GetCountryForPublic();

/// Always the same on one device, never 0.
int64_t DeriveTempUidNumericFromDeviceFingerprint();
/// Thirteen digits that follow from the device's number and a random text; 0 without one of them.
int64_t DeriveAnonymousIdNumeric(int64_t pTempUidNumeric, std::string_view pUidSalt);
int64_t AllocateRandomAnonymousNumericId();

/// Tests that change the device call it.
void ClearCache();

}  // namespace WexoDeviceFingerprint

/// "0f0e6a3c-…", never the same twice.
std::string NewGuid();

}  // namespace KELV_SDK
