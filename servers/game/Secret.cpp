#include "servers/game/Secret.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/base/Object.h"
#include "engine/system/Hash.h"

namespace {

constexpr std::size_t kBytes = 32;

std::string ToHex(const unsigned char* bytes, std::size_t count) {
    std::string text;
    for (std::size_t i = 0; i < count; ++i) {
        text += "0123456789abcdef"[bytes[i] >> 4];
        text += "0123456789abcdef"[bytes[i] & 15];
    }
    return text;
}

std::string Scrypt(std::string_view password, std::string_view salt) {
    unsigned char key[kBytes];
    constexpr std::uint64_t kRounds = 1 << 14, kBlock = 8, kMemory = 64 << 20;
    if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()),
                       salt.size(), kRounds, kBlock, 1, kMemory, key, kBytes) != 1)
        throw engine::Error("a password can't be hashed");
    return std::string(salt) + ":" + ToHex(key, kBytes);
}

}  // namespace

std::string NewSecret() {
    unsigned char bytes[kBytes];
    if (RAND_bytes(bytes, kBytes) != 1) throw engine::Error("the system gives no random numbers");
    return ToHex(bytes, kBytes);
}
std::string HashSecret(std::string_view secret) {
    return engine::Sha512(secret);
}

std::string HashPassword(std::string_view password) {
    return Scrypt(password, NewSecret());
}
bool IsPassword(std::string_view password, std::string_view hash) {
    return IsEqualSecret(Scrypt(password, hash.substr(0, hash.find(':'))), hash);
}

bool IsEqualSecret(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}
