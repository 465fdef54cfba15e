/*
 * Compares digests with fixed expected values, once from bytes in memory and once from a stream,
 * and takes the cipher through encryption, decryption and refused input.
 */
#include "engine/files/digest.h"

#include <gtest/gtest.h>

#include "engine/files/cipher.h"
#include "engine/files/io_exception.h"

namespace Engine {
namespace {

TEST(Digest, GivesThePublishedValues) {
  struct {
    Digest::Kind kind;
    const char* ofNothing;
    const char* ofText;
  } cases[] = {
      {Digest::Kind::Md5, "d41d8cd98f00b204e9800998ecf8427e", "9e107d9d372bb6826bd81d3542a419d6"},
      {Digest::Kind::Sha1, "da39a3ee5e6b4b0d3255bfef95601890afd80709", "2fd4e1c67a2d28fced849ee1bb76e7391b93eb12"},
      {Digest::Kind::Sha256, "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855",
       "d7a8fbb307d7809469ca9abcb0082e4f8d5651e46d3cdb762d02d0bf37c9e592"},
      {Digest::Kind::Crc32, "00000000", "414fa339"},
  };
  Bytes text = BytesOf("The quick brown fox jumps over the lazy dog");
  for (const auto& [kind, ofNothing, ofText] : cases) {
    EXPECT_EQ(Digest::Hex(Digest::Of(kind, BytesOf(""))), ofNothing);
    EXPECT_EQ(Digest::Hex(Digest::Of(kind, text)), ofText);
    // "before" is six bytes long, so the digest matches only if hashing starts at the stream's
    // position rather than at its beginning.
    StreamPtr stream = OpenMemory(BytesOf("before" + std::string(ViewOf(text))));
    stream->SetPosition(6);
    EXPECT_EQ(Digest::Hex(Digest::Of(kind, *stream)), ofText);
  }
  // 0x0f must keep its leading zero.
  EXPECT_EQ(Digest::Hex(Bytes{0x0f, 0xa0}, true), "0FA0");
}

TEST(Cipher, FollowsTheStandard) {
  Bytes key(32), vector(16), plain(16);
  for (size_t i = 0; i < 32; ++i) key[i] = static_cast<uint8_t>(i);
  // Gives 00, 11, 22 up to ff; the last, 15 * 0x11 = 255, just fits a byte.
  for (size_t i = 0; i < 16; ++i) plain[i] = static_cast<uint8_t>(i * 0x11);
  Bytes secret = Cipher::Encrypt(key, vector, plain);
  EXPECT_EQ(Digest::Hex(secret.Span().first(16)),
            "8ea2b7ca516745bfeafc49904b496089");  // FIPS 197, C.3
  EXPECT_EQ(secret.Length(), 32u) << "a whole block of padding";
  EXPECT_EQ(ViewOf(Cipher::Decrypt(key, vector, secret)), ViewOf(plain));
  EXPECT_EQ(Cipher::Decrypt(key, vector, Cipher::Encrypt(key, vector, {})).Length(), 0u);

  // 15 and 31 are no whole blocks, and even an empty text encrypts to one block, so 0 is too
  // short. 16 leaves only the block of plain, whose last byte 0xff can't be a count of padding.
  for (size_t length : {0, 15, 16, 31}) {
    EXPECT_THROW(Cipher::Decrypt(key, vector, secret.Span().first(length)), InvalidDataException) << length;
  }
  EXPECT_THROW(Cipher::Encrypt(key.Span().first(15), vector, plain), ArgumentException);
  EXPECT_NE(ViewOf(Cipher::RandomBytes(16)), ViewOf(Cipher::RandomBytes(16)));
}

}  // namespace
}  // namespace Engine
