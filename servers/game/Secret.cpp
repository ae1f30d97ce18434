/*
 * Makes random secrets and hashes them, and hashes and checks passwords. HashSecret uses no salt,
 * so that equal secrets give equal hashes and can be looked up by them; passwords get a random
 * salt and the slow scrypt instead. A password's hash carries its cost and salt, which
 * VerifyPassword reads back to repeat the computation.
 */
#include "servers/game/Secret.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/base/Format.h"
#include "engine/base/Object.h"
#include "engine/base/Text.h"
#include "engine/system/Hash.h"

namespace {

// Both for secrets and for scrypt's keys, so each is 64 hex digits. Stored password hashes match
// only while this stays.
constexpr std::size_t kBytes = 32;

/// The cost parameters of scrypt. Each hash names its own, so these may be raised.
struct Cost {
    std::int64_t rounds = 1 << 17, blockSize = 8, parallel = 1;  // 128 MB for a third of a second
};
constexpr Cost kUnnamedCost{1 << 14, 8, 1};  // of the first hashes, which are only "salt:key"

std::string Scrypt(std::string_view password, std::string_view salt, const Cost& cost = {}) {
    const auto rounds = static_cast<std::uint64_t>(cost.rounds);
    const auto blockSize = static_cast<std::uint64_t>(cost.blockSize);
    const auto parallel = static_cast<std::uint64_t>(cost.parallel);
    // What scrypt needs for these parameters: 128 * 8 * (131072 + 1 + 2) = 134220800 bytes by
    // default. OpenSSL's own limit of 32 MB would refuse that.
    const std::uint64_t maxMemory = 128 * blockSize * (rounds + parallel + 2);
    unsigned char key[kBytes];
    if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()),
                       salt.size(), rounds, blockSize, parallel, maxMemory, key, kBytes) != 1)
        throw engine::Error("a password can't be hashed");
    return engine::EncodeHex(std::as_bytes(std::span(key)));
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
    const Cost cost;
    const std::string salt = NewSecret();
    // The salt is hex, so it contains no ':' that would upset the split in VerifyPassword. Scrypt
    // takes its text, not the decoded bytes.
    return engine::Format("{0}:{1}:{2}:{3}:{4}", cost.rounds, cost.blockSize, cost.parallel, salt,
                          Scrypt(password, salt));
}
bool VerifyPassword(std::string_view password, std::string_view hash) {
    const std::vector<std::string_view> parts = engine::Split(hash, ':');
    if (parts.size() == 2) return IsEqualSecret(Scrypt(password, parts[0], kUnnamedCost), parts[1]);
    if (parts.size() != 5) {
        Scrypt(password, "");  // it takes as long as a wrong password
        return false;
    }
    // A part that isn't a number counts as 0, which scrypt rejects, so Scrypt throws.
    const auto number = [&](std::size_t part) { return engine::ParseInteger(parts[part]).value_or(0); };
    return IsEqualSecret(Scrypt(password, parts[3], {number(0), number(1), number(2)}), parts[4]);
}

bool IsEqualSecret(std::string_view a, std::string_view b) {
    // CRYPTO_memcmp needs equal lengths, and its time doesn't depend on where the contents differ.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}
