#pragma once

#include <string>

namespace Tolvar {

/// Who plays. What the login has stored is only read here, and never logged.
namespace PlayerIdentity {

/// Until the player has an id, that of the phone. Whoever asks has all services hear it, too.
std::string GetUid();
bool TempUid();
std::string GetPhoneIdCRC();
/// "guest" without a login.
std::string GetLoginType();
/// "0" without one.
std::string GetUserToken();
/// The version of the game that is played, with its content.
std::string GetVersion();

}  // namespace PlayerIdentity
}  // namespace Tolvar
