#pragma once

#include <string>

/// Signs texts and encrypts short ones with the game's key pair. All results are Base64. What fails gives an empty
/// text, or false, and a line in the log.
namespace Utils::QsRSASignatureUtil {

/// The keys as RSAKeyValue elements (XML). They come from the settings of the build and are set before their first use.
inline std::string PublicKey;
inline std::string PrivateKey;

/// PKCS #1 v1.5 with SHA-256.
std::string Sign(const std::string& pData);
bool Verify(const std::string& pData, const std::string& pSign);

/// OAEP with SHA-1, for at most 214 bytes.
std::string Encrypt(const std::string& pData);
std::string Decrypt(const std::string& pEncryptedData);

}  // namespace Utils::QsRSASignatureUtil
