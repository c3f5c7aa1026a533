#include "engine/core/Log.h"
#include "framework/util/QsRSASignatureUtil.h"

#include <gmock/gmock.h>
#include <openssl/bn.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

namespace Utils::QsRSASignatureUtil {
namespace {

using testing::ElementsAre;

/// A new pair as the settings would give it.
void MakeKeys() {
    EVP_PKEY* pair = EVP_RSA_gen(2048);
    std::string xml = "<RSAKeyValue>\r\n";
    for (const auto& [name, parameter] : {std::pair("Modulus", "n"),
                                          {"Exponent", "e"},
                                          {"P", "rsa-factor1"},
                                          {"Q", "rsa-factor2"},
                                          {"DP", "rsa-exponent1"},
                                          {"DQ", "rsa-exponent2"},
                                          {"InverseQ", "rsa-coefficient1"},
                                          {"D", "d"}}) {
        BIGNUM* number = nullptr;
        EVP_PKEY_get_bn_param(pair, parameter, &number);
        std::array<uint8_t, 256> bytes;
        std::array<char, 400> text;
        const int size = BN_bn2bin(number, bytes.data());
        EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), size);
        BN_free(number);
        xml += std::string("  <") + name + ">" + text.data() + "</" + name + ">\r\n";
    }
    EVP_PKEY_free(pair);
    PublicKey = PrivateKey = xml + "</RSAKeyValue>";
}

TEST(Signatures, AndSecrets) {
    std::vector<std::string> log;
    const int listener = Engine::Log::AddListener([&](const auto& pEntry) { log.emplace_back(pEntry.Text); });
    EXPECT_EQ(Sign("no key yet"), "");
    EXPECT_THAT(std::exchange(log, {}),
                ElementsAre(testing::StartsWith("RSA私钥初始化失败: "), testing::StartsWith("RSA签名失败: ")));
    MakeKeys();
    for (const std::string text : {"", "text"}) {
        EXPECT_EQ(Sign(text).size(), 344u);
        EXPECT_TRUE(Verify(text, Sign(text)));
        EXPECT_FALSE(Verify(text + "x", Sign(text)));
        EXPECT_NE(Encrypt(text), Encrypt(text));
        EXPECT_EQ(Decrypt(Encrypt(text)), text);
    }
    EXPECT_EQ(Decrypt(Encrypt(std::string(214, 'x'))), std::string(214, 'x'));
    EXPECT_THAT(log, testing::IsEmpty());

    EXPECT_EQ(Encrypt(std::string(215, 'x')), "");
    EXPECT_FALSE(Verify("text", "no Base64!"));
    EXPECT_EQ(Decrypt(Sign("text")), "");
    EXPECT_THAT(log, ElementsAre(testing::StartsWith("RSA加密失败: "), testing::StartsWith("RSA验证签名失败: "),
                                 testing::StartsWith("RSA解密失败: ")));
    Engine::Log::RemoveListener(listener);
}

}  // namespace
}  // namespace Utils::QsRSASignatureUtil
