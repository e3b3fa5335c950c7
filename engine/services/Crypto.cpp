/*
 * Wraps OpenSSL for keyed digests, their comparison and random ids. Digests and ids come as
 * lower-case hex text, RandomBytes as raw bytes. Failures of the library throw, so no caller gets
 * an empty or half-filled result.
 */
#include <stdexcept>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include "engine/services/Services.h"

namespace Engine {
namespace {

std::string Hex(std::string_view bytes) {
  std::string text;
  // Without the cast, bytes from 0x80 up could be negative and print a minus sign.
  for (const char byte : bytes) text += fmt::format("{:02x}", static_cast<unsigned char>(byte));
  return text;
}

}  // namespace

std::string Crypto::HmacSha256(std::string_view key, std::string_view text) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned int size = 0;
  if (!HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(text.data()),
            text.size(), digest, &size))
    throw std::runtime_error("HMAC-SHA256 is not available");
  // SHA-256 gives 32 bytes, so 64 characters.
  return Hex({reinterpret_cast<const char*>(digest), size});
}

bool Crypto::SameInFixedTime(std::string_view a, std::string_view b) {
  // Takes equally long wherever the bytes differ; only a difference in length returns early.
  return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string Crypto::RandomGuid() {
  std::string bytes = RandomBytes(16);
  bytes[6] = static_cast<char>((bytes[6] & 0x0f) | 0x40);  // version 4: random
  // Sets the top two bits to 10, the variant: 0xff becomes 0xbf.
  bytes[8] = static_cast<char>((bytes[8] & 0x3f) | 0x80);
  std::string text = Hex(bytes);
  // Positions count the dashes already inserted, which gives groups of 8, 4, 4, 4 and 12.
  for (const std::size_t dash : {8, 13, 18, 23}) text.insert(dash, 1, '-');
  return text;
}

std::string Crypto::RandomBytes(int count) {
  // A negative count gives an empty string.
  std::string bytes(static_cast<std::size_t>(std::max(count, 0)), '\0');
  if (!bytes.empty() && RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), count) != 1)
    throw std::runtime_error("no random bytes from the system");
  return bytes;
}

}  // namespace Engine
