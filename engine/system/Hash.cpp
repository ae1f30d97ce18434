/*
 * Computes digests with OpenSSL: the public functions pick the algorithm, and Digest runs it and
 * encodes the result as hex.
 */
#include "engine/system/Hash.h"

#include <openssl/evp.h>

#include "engine/base/Object.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

std::string Digest(const EVP_MD* method, std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    if (EVP_Digest(bytes.data(), bytes.size(), digest, &size, method, nullptr) != 1) {
        throw Error("the system's cryptography library failed to compute a digest");
    }
    // Only the first `size` bytes are filled: 16 for MD5, which become 32 digits.
    return EncodeHex(std::as_bytes(std::span(digest, size)));
}

}  // namespace

std::string Sha512(std::string_view bytes) {
    return Digest(EVP_sha512(), bytes);
}
std::string Md5(std::string_view bytes) {
    return Digest(EVP_md5(), bytes);
}

}  // namespace engine
