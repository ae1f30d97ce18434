#include "servers/game/Secret.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/base/Object.h"
#include "engine/base/Text.h"
#include "engine/system/Hash.h"

namespace {

constexpr std::size_t kBytes = 32;

std::string Scrypt(std::string_view password, std::string_view salt) {
    unsigned char key[kBytes];
    constexpr std::uint64_t kRounds = 1 << 14, kBlock = 8, kMemory = 64 << 20;
    if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()),
                       salt.size(), kRounds, kBlock, 1, kMemory, key, kBytes) != 1)
        throw engine::Error("a password can't be hashed");
    return std::string(salt) + ":" + engine::EncodeHex(std::as_bytes(std::span(key)));
}

}  // namespace

std::string NewSecret() {
    unsigned char bytes[kBytes];
    if (RAND_bytes(bytes, kBytes) != 1) throw engine::Error("the random number generator failed");
    return engine::EncodeHex(std::as_bytes(std::span(bytes)));
}
std::string HashSecret(std::string_view secret) {
    return engine::Sha512(secret);
}

std::string HashPassword(std::string_view password) {
    return Scrypt(password, NewSecret());
}
bool VerifyPassword(std::string_view password, std::string_view hash) {
    return IsEqualSecret(Scrypt(password, hash.substr(0, hash.find(':'))), hash);
}

bool IsEqualSecret(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}
