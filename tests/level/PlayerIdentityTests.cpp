/*
 * Checks that the uid falls back to the phone's CRC id and the token to "0" until a login is
 * stored.
 */
#include "level/PlayerIdentity.h"

#include "engine/core/Device.h"
#include "engine/core/Settings.h"

#include <gtest/gtest.h>

using namespace Tolvar;

TEST(PlayerIdentityTest, ThePhoneStandsInUntilThereIsALogin) {
    Engine::Settings& settings = Engine::Settings::Get();
    settings.DeleteAll();
    Engine::Device::Get().UniqueId = "phone";
    EXPECT_EQ(PlayerIdentity::GetUid(), PlayerIdentity::GetPhoneIdCRC());
    EXPECT_EQ(PlayerIdentity::GetLoginType(), "guest");
    EXPECT_EQ(PlayerIdentity::GetUserToken(), "0");
    settings.SetText("Player_Uid", "42");
    settings.SetText("LoginType", "mail");
    // The token's key ends in the login type, so "mail" leads to LoginToken_mail.
    settings.SetText("LoginToken_mail", "secret");
    EXPECT_EQ(PlayerIdentity::GetUid(), "42");
    EXPECT_EQ(PlayerIdentity::GetUserToken(), "secret");
    settings.DeleteAll();
}
