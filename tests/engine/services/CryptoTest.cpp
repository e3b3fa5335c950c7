/*
 * Checks the helpers of Crypto: the keyed digest against known results in lowercase hex, the
 * comparison of texts, and the shape and size of random values.
 */
#include <gtest/gtest.h>

#include "engine/services/Services.h"

namespace Engine {
namespace {

TEST(Crypto, HmacFollowsItsPublishedExamples) {
  struct Case {
    std::string key, text, digest;
  };
  // The key of 131 bytes is longer than SHA-256's block of 64, so HMAC has to hash it first. The
  // last case shows that an empty key and an empty text still give a digest.
  const Case cases[] = {
      {std::string(20, '\x0b'), "Hi There", "b0344c61d8db38535ca8afceaf0bf12b881dc200c9833da726e9376c2e32cff7"},
      {"Jefe", "what do ya want for nothing?", "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843"},
      {std::string(131, '\xaa'), "Test Using Larger Than Block-Size Key - Hash Key First",
       "60e431591ee0b67f0d8a26aacbf5b77f8e0bc6213728c5140546040f0ee37f54"},
      {"", "", "b613679a0814d9ec772f95d778c35fc5ff1697c493715653c6c712144292c5ad"}};
  for (const Case& one : cases) EXPECT_EQ(Crypto::HmacSha256(one.key, one.text), one.digest);
}

TEST(Crypto, ComparesWholeTexts) {
  EXPECT_TRUE(Crypto::SameInFixedTime("abc", "abc"));
  EXPECT_TRUE(Crypto::SameInFixedTime("", ""));
  EXPECT_FALSE(Crypto::SameInFixedTime("abc", "abd"));
  // A text that is merely the beginning of the other isn't the same.
  EXPECT_FALSE(Crypto::SameInFixedTime("abc", "ab"));
}

TEST(Crypto, GuidsAreHexWithDashesAndNeverTheSame) {
  const std::string guid = Crypto::RandomGuid();
  ASSERT_EQ(guid.size(), 36u);
  for (std::size_t i = 0; i < guid.size(); ++i) {
    // The dashes part groups of 8, 4, 4, 4 and 12 digits, 36 characters in all.
    const bool dash = i == 8 || i == 13 || i == 18 || i == 23;
    EXPECT_TRUE(dash ? guid[i] == '-' : std::string("0123456789abcdef").find(guid[i]) != std::string::npos) << guid;
  }
  EXPECT_NE(guid, Crypto::RandomGuid());
  EXPECT_EQ(Crypto::RandomBytes(33).size(), 33u);
  EXPECT_EQ(Crypto::RandomBytes(0), "");
}

}  // namespace
}  // namespace Engine
