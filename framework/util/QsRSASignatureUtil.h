#pragma once

#include <string>

/// Signs texts and encrypts short ones with the game's key pair. All results are Base64. What fails gives an empty
/// text, or false, and a line in the log.
namespace Utils::QsRSASignatureUtil {

/// The keys as RSAKeyValue elements (XML). None are kept with the code: who builds a package for a server puts them
/// into assets/SignatureKeys.json, from where the game takes them when it starts.
inline std::string PublicKey;
inline std::string PrivateKey;
void LoadKeys();

/// PKCS #1 v1.5 with SHA-256.
std::string Sign(const std::string& pData);
/// Checks a signature by the game's key or somebody else's.
bool Verify(const std::string& pData, const std::string& pSign, const std::string& pPublicKey = PublicKey);

/// OAEP with SHA-1, for at most 214 bytes.
std::string Encrypt(const std::string& pData);
std::string Decrypt(const std::string& pEncryptedData);

}  // namespace Utils::QsRSASignatureUtil
