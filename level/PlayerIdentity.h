#pragma once

#include <string>

namespace Tolvar {

/// Who plays. What the login has stored is only read here, and never logged.
namespace PlayerIdentity {

/// The player's id, or the phone's until there is one. Each call also tells all services of it.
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
