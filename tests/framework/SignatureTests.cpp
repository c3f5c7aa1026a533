/*
 * Checks signing, verifying, encrypting and decrypting with RSA keys. The calls report failure by
 * an empty text or false together with a log line, so the log is compared along with the results.
 * The check without a key has to come before LoadKeys.
 */
#include "engine/core/Data.h"
#include "engine/core/Files.h"
#include "framework/util/QsRSASignatureUtil.h"
#include "tests/LogLines.h"
#include "tests/framework/KeyPair.h"

#include <gmock/gmock.h>

namespace Utils::QsRSASignatureUtil {
namespace {

using testing::ElementsAre;

TEST(Signatures, AndSecrets) {
    Engine::LogLines log;
    EXPECT_EQ(Sign("no key yet"), "");
    EXPECT_THAT(log, ElementsAre(testing::StartsWith("RSA私钥初始化失败: "), testing::StartsWith("RSA签名失败: ")));
    log.clear();
    const std::string keys = MakeKeyPair();
    // The data folder is global. It points to a temporary folder just until LoadKeys has read the
    // file, then it is restored and the temporary one deleted.
    const auto oldFolder = std::exchange(Engine::Folders::Get().Data, std::filesystem::temp_directory_path() / "keys");
    const auto file =
        Engine::DataFile::Of(std::map<std::string, std::string>{{"PublicKey", keys}, {"PrivateKey", keys}});
    Engine::WriteFile(Engine::Folders::Get().Data / "SignatureKeys.json", file.Text());
    LoadKeys();
    std::filesystem::remove_all(std::exchange(Engine::Folders::Get().Data, oldFolder));
    for (const std::string text : {"", "text"}) {
        // A 2048-bit key gives 256 bytes, which are 344 characters in Base64.
        EXPECT_EQ(Sign(text).size(), 344u);
        EXPECT_TRUE(Verify(text, Sign(text)));
        EXPECT_FALSE(Verify(text + "x", Sign(text)));
        EXPECT_FALSE(Verify(text, Sign(text), MakeKeyPair()));
        // Random padding makes two encryptions of one text differ.
        EXPECT_NE(Encrypt(text), Encrypt(text));
        EXPECT_EQ(Decrypt(Encrypt(text)), text);
    }
    // 214 = 256 - 2 * 20 - 2 is the most that OAEP with SHA-1 leaves for the text; one byte more
    // fails below.
    EXPECT_EQ(Decrypt(Encrypt(std::string(214, 'x'))), std::string(214, 'x'));
    EXPECT_THAT(log, testing::IsEmpty());

    EXPECT_EQ(Encrypt(std::string(215, 'x')), "");
    EXPECT_FALSE(Verify("text", "no Base64!"));
    EXPECT_EQ(Decrypt(Sign("text")), "");
    EXPECT_THAT(log, ElementsAre(testing::StartsWith("RSA加密失败: "), testing::StartsWith("RSA验证签名失败: "),
                                 testing::StartsWith("RSA解密失败: ")));
}

}  // namespace
}  // namespace Utils::QsRSASignatureUtil
