/*
 * Signs and verifies texts with RSA and SHA-256, and encrypts and decrypts them with RSA and OAEP
 * padding; signatures and encrypted texts travel as Base64. A key is an XML text of Base64
 * numbers, which KeyOf turns into a key of OpenSSL at its first use and keeps. Sign, Encrypt and
 * Decrypt use the two key texts that LoadKeys can replace, while Verify uses the one it is given.
 * Inside, failures are exceptions; OrLog, around each of the four operations, turns them into a
 * line in the log and an empty result.
 */
#include "framework/util/QsRSASignatureUtil.h"

#include "engine/core/Log.h"
#include "engine/core/ReadSettings.h"
#include "framework/util/Base64.h"

#include <openssl/core_names.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <openssl/rsa.h>

#include <map>
#include <memory>
#include <stdexcept>
#include <string_view>
#include <vector>

namespace Utils::QsRSASignatureUtil {
namespace {

using ZelFramework::FromBase64;
using ZelFramework::ToBase64;

// Makes the free function part of the type, so a unique_ptr needs no deleter object and releases
// the handle on an exception, too.
template <auto Free>
struct Deleter {
    void operator()(auto* pObject) const { Free(pObject); }
};
using Key = std::unique_ptr<EVP_PKEY, Deleter<EVP_PKEY_free>>;
using Context = std::unique_ptr<EVP_PKEY_CTX, Deleter<EVP_PKEY_CTX_free>>;
using Number = std::unique_ptr<BIGNUM, Deleter<BN_free>>;

void Require(bool pGood) {
    if (!pGood) {
        // Takes the newest reason and then empties the thread's queue, so that a later failure is
        // not explained by this one.
        const char* reason = ERR_reason_error_string(ERR_peek_last_error());
        ERR_clear_error();
        throw std::runtime_error(reason ? reason : "the library gives no reason");
    }
}

const uint8_t* Bytes(std::string_view pText) {
    return reinterpret_cast<const uint8_t*>(pText.data());
}

Number ReadElement(std::string_view pXml, const std::string& pName) {
    // The brackets belong to what is searched, so "P" does not find "<DP>".
    const size_t begin = pXml.find('<' + pName + '>');
    const size_t end = pXml.find("</" + pName + '>');
    if (begin == std::string_view::npos || end == std::string_view::npos || end < begin) {
        throw std::runtime_error("the key has no " + pName);
    }
    // Past the name and its two brackets: with "<D>" at 10 the content begins at 13.
    const size_t text = begin + pName.size() + 2;
    const std::string bytes = FromBase64(pXml.substr(text, end - text));
    return Number(BN_bin2bn(Bytes(bytes), static_cast<int>(bytes.size()), nullptr));
}

Key ReadKey(std::string_view pXml, bool pIsPrivate) {
    struct Element {
        const char* XmlName;
        const char* Parameter;
    };
    static constexpr Element Elements[] = {
        {"Modulus", OSSL_PKEY_PARAM_RSA_N},    {"Exponent", OSSL_PKEY_PARAM_RSA_E},
        {"D", OSSL_PKEY_PARAM_RSA_D},          {"P", OSSL_PKEY_PARAM_RSA_FACTOR1},
        {"Q", OSSL_PKEY_PARAM_RSA_FACTOR2},    {"DP", OSSL_PKEY_PARAM_RSA_EXPONENT1},
        {"DQ", OSSL_PKEY_PARAM_RSA_EXPONENT2}, {"InverseQ", OSSL_PKEY_PARAM_RSA_COEFFICIENT1}};
    const std::unique_ptr<OSSL_PARAM_BLD, Deleter<OSSL_PARAM_BLD_free>> builder(OSSL_PARAM_BLD_new());
    std::vector<Number> numbers;  // the builder only refers to them
    for (const Element& element : Elements) {
        // A public key takes only the first two elements, so Modulus and Exponent must stay at the
        // head of the table.
        if (pIsPrivate || numbers.size() < 2) {
            numbers.push_back(ReadElement(pXml, element.XmlName));
            Require(OSSL_PARAM_BLD_push_BN(builder.get(), element.Parameter, numbers.back().get()));
        }
    }
    // Copies the numbers into the parameters; until here the vector must keep them alive.
    const std::unique_ptr<OSSL_PARAM, Deleter<OSSL_PARAM_free>> parameters(OSSL_PARAM_BLD_to_param(builder.get()));
    const Context context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* key = nullptr;
    Require(EVP_PKEY_fromdata_init(context.get()) > 0 &&
            EVP_PKEY_fromdata(context.get(), &key, pIsPrivate ? EVP_PKEY_KEYPAIR : EVP_PKEY_PUBLIC_KEY,
                              parameters.get()) > 0);
    // From here on the handle has an owner. Nothing that can throw may come between its creation
    // and this line.
    return Key(key);
}

// Each is read once; one that could not be read is tried again at its next use.
EVP_PKEY* KeyOf(const std::string& pXml, bool pIsPrivate) {
    // The map owns the keys until the program ends, so callers must not free what they get.
    // pIsPrivate is part of the index because one text can be read both ways.
    static std::map<std::pair<std::string, bool>, Key> sKeys;
    // Adds an empty entry for a new text. When ReadKey throws, it stays empty, which is what
    // brings on the next try.
    Key& key = sKeys[{pXml, pIsPrivate}];
    try {
        if (!key) {
            key = ReadKey(pXml, pIsPrivate);
        }
    } catch (const std::exception& error) {
        Engine::Log::Error((pIsPrivate ? "RSA私钥初始化失败: " : "RSA公钥初始化失败: ") + std::string(error.what()));
        // Passed on to OrLog, so a bad key leaves two lines in the log: this reason, and the
        // operation that needed the key.
        throw;
    }
    return key.get();
}
EVP_PKEY* PublicKeyRsa() {
    // The text is looked up at each use, so a key that LoadKeys has replaced takes effect with the
    // next operation.
    return KeyOf(PublicKey, false);
}
EVP_PKEY* PrivateKeyRsa() {
    return KeyOf(PrivateKey, true);
}

/// Runs one of the library's operations twice, as they all want it: for the size of the result, and for the result.
std::string Run(EVP_PKEY* pKey, int (*pBegin)(EVP_PKEY_CTX*),
                int (*pOperation)(EVP_PKEY_CTX*, uint8_t*, size_t*, const uint8_t*, size_t), std::string_view pInput) {
    const Context context(EVP_PKEY_CTX_new(pKey, nullptr));
    size_t size = 0;
    // OAEP takes room from each block: with a key of 2048 bits the input of an encryption may have
    // at most 214 bytes, and the library refuses more.
    Require(pBegin(context.get()) > 0 && EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) > 0 &&
            pOperation(context.get(), nullptr, &size, Bytes(pInput), pInput.size()) > 0);
    std::string result(size, '\0');
    Require(pOperation(context.get(), reinterpret_cast<uint8_t*>(result.data()), &size, Bytes(pInput), pInput.size()) >
            0);
    // The first size may be just an upper bound. A decrypted text is shorter than the key's 256
    // bytes, and the second call sets its true length.
    result.resize(size);
    return result;
}

// The value after a failure is that of {}: an empty string for three of the operations, false for
// Verify.
template <class Work>
auto OrLog(const char* pPrefix, Work pWork) -> decltype(pWork()) {
    try {
        return pWork();
    } catch (const std::exception& error) {
        Engine::Log::Error(std::string(pPrefix) + error.what());
        return {};
    }
}

using Digest = std::unique_ptr<EVP_MD_CTX, Deleter<EVP_MD_CTX_free>>;

struct Keys {
    std::string PublicKey, PrivateKey;
    FIELDS(PublicKey, PrivateKey)
};

}  // namespace

void LoadKeys() {
    // When the settings cannot be read, both keys stay as they were.
    if (Keys keys; Engine::ReadSettings("SignatureKeys.json", keys)) {
        PublicKey = keys.PublicKey;
        PrivateKey = keys.PrivateKey;
    }
}

std::string Sign(const std::string& pData) {
    return OrLog("RSA签名失败: ", [&] {
        const Digest digest(EVP_MD_CTX_new());
        size_t size = 0;
        // No padding is chosen, so the library's default for RSA signatures, PKCS #1 v1.5,
        // applies, and Verify relies on the same. The call without a buffer only asks for the
        // size.
        Require(EVP_DigestSignInit(digest.get(), nullptr, EVP_sha256(), nullptr, PrivateKeyRsa()) > 0 &&
                EVP_DigestSign(digest.get(), nullptr, &size, Bytes(pData), pData.size()) > 0);
        std::string sign(size, '\0');
        Require(EVP_DigestSign(digest.get(), reinterpret_cast<uint8_t*>(sign.data()), &size, Bytes(pData),
                               pData.size()) > 0);
        return ToBase64(sign);
    });
}

bool Verify(const std::string& pData, const std::string& pSign, const std::string& pPublicKey) {
    return OrLog("RSA验证签名失败: ", [&] {
        // A signature that is not in Base64 throws and is logged; one that merely does not match
        // gives false without a line.
        const std::string sign = FromBase64(pSign);
        const Digest digest(EVP_MD_CTX_new());
        Require(EVP_DigestVerifyInit(digest.get(), nullptr, EVP_sha256(), nullptr, KeyOf(pPublicKey, false)) > 0);
        // Compared with 1, because the library also reports errors as negative numbers, which
        // would count as true.
        const bool matches = EVP_DigestVerify(digest.get(), Bytes(sign), sign.size(), Bytes(pData), pData.size()) == 1;
        // A mismatch can leave entries in the queue, which the next Require would take for its own
        // reason.
        ERR_clear_error();
        return matches;
    });
}

std::string Encrypt(const std::string& pData) {
    return OrLog("RSA加密失败: ",
                 [&] { return ToBase64(Run(PublicKeyRsa(), EVP_PKEY_encrypt_init, EVP_PKEY_encrypt, pData)); });
}

std::string Decrypt(const std::string& pEncryptedData) {
    return OrLog("RSA解密失败: ", [&] {
        // Decoding happens before Run, and the decoded bytes live until it returns, as it only
        // views them.
        return Run(PrivateKeyRsa(), EVP_PKEY_decrypt_init, EVP_PKEY_decrypt, FromBase64(pEncryptedData));
    });
}

}  // namespace Utils::QsRSASignatureUtil
