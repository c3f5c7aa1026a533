/*
 * Makes a fresh 2048-bit RSA pair with OpenSSL and returns it, private numbers included, as XML
 * with each number in Base64.
 */
#pragma once

#include <openssl/bn.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

#include <array>
#include <string>

/// A new pair as the settings would give it.
inline std::string MakeKeyPair() {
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
        // Starting from null makes OpenSSL allocate the number, so it has to be freed in each
        // round.
        BIGNUM* number = nullptr;
        EVP_PKEY_get_bn_param(pair, parameter, &number);
        // The modulus is the longest number with 256 bytes. Its Base64 text takes 344 characters
        // and a closing null, which fits into 400.
        std::array<uint8_t, 256> bytes;
        std::array<char, 400> text;
        const int size = BN_bn2bin(number, bytes.data());
        // The encoder ends its text with a null, which lets the buffer be appended as a C string
        // below.
        EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), size);
        BN_free(number);
        xml += std::string("  <") + name + ">" + text.data() + "</" + name + ">\r\n";
    }
    EVP_PKEY_free(pair);
    return xml + "</RSAKeyValue>";
}
