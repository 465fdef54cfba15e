/*
 * Pins down the file that AESEncryptionProvider writes: 72 bytes of head that start with "kmsf",
 * then the enciphered text. Most tests write and read the file "f" through Encipher and Open. The
 * region tests use "a.kmsf" instead, to see how the save service treats such files across
 * restarts.
 */
#include "engine/files/cipher.h"
#include "host/services/save/aes_encryption_provider.h"
#include "host/services/save_fixture.h"

using namespace Engine;
using namespace Pivra;

namespace {

const Bytes key = BytesOf("0123456789abcdef0123456789abcdef");

struct SaveCipher : SaveTest {
  // Open can create the file but is given no chance to create its folder.
  SaveCipher() { Files::CreateParent(PathOf("f")); }
  StreamPtr Open() const { return Files::Open(PathOf("f"), Files::Mode::OpenOrCreate, Files::Access::ReadWrite); }
  std::string Encipher(const Text& text) {
    cipher.Encrypt(Open(), text);
    return Read("f");
  }

  Impl::Save::AESEncryptionProvider cipher{key};
};

}  // namespace

TEST_F(SaveCipher, WritesItsEnvelope) {
  const std::string text = R"({"name":"蜡笔"})";
  std::string file = Encipher(text);
  // The text is 17 bytes in UTF-8, which padding brings to two AES blocks, 32 bytes.
  ASSERT_EQ(file.size(), 72u + 32);
  EXPECT_EQ(file.substr(0, 4), "kmsf");
  // Steps back over 32 bytes of text and 8 more, then reads 16 backwards: bytes 63 down to 48 of
  // the 104.
  std::string vector(file.rbegin() + 32 + 8, file.rbegin() + 32 + 8 + 16);
  EXPECT_EQ(ViewOf(Cipher::Decrypt(key.Span(), BytesOf(vector).Span(), BytesOf(file.substr(72)).Span())), text);

  std::string again = Encipher(text);
  // The same text must give other bytes each time. 48 lies in the vector and 72 starts the
  // enciphered text, so a fixed vector would show.
  for (size_t part : {4, 48, 64, 72}) EXPECT_NE(file.substr(part, 8), again.substr(part, 8)) << part;
  EXPECT_TRUE(cipher.IsEncrypted(Open()));
  EXPECT_EQ(cipher.Decrypt(Open()), text);
  // One full block of padding, 72 + 16. Nothing of the longer file before may remain.
  EXPECT_EQ(Encipher("").size(), 88u);
  EXPECT_EQ(cipher.Decrypt(Open()), "");
}

TEST_F(SaveCipher, KnowsItsFilesByHeadAndLength) {
  // The limit is the bare head: 4 + 67 = 71 bytes is too short, 4 + 68 = 72 is enough.
  for (const auto& [content, isEncrypted] : std::map<std::string, bool>{
           {"", false},
           {"kmsf" + std::string(67, 'x'), false},
           {"kmsf" + std::string(68, 'x'), true},
           {"KMSF" + std::string(200, 'x'), false}}) {
    Write("f", content);
    EXPECT_EQ(cipher.IsEncrypted(Open()), isEncrypted) << content;
  }
}

TEST_F(SaveCipher, RefusesWhatItCantRead) {
  std::string file = Encipher("text");
  // No text at all, half a block, and one byte short of the block.
  for (size_t length : {72u, 80u, 87u}) {
    Write("f", file.substr(0, length));
    EXPECT_THROW(cipher.Decrypt(Open()), InvalidDataException) << length;
  }
  EXPECT_THROW(cipher.Decrypt(nullptr), ArgumentNullException);
  EXPECT_THROW(cipher.Encrypt(nullptr, "x"), ArgumentNullException);
  EXPECT_THROW(cipher.Encrypt(Open(), nullptr), ArgumentNullException);
}

TEST_F(SaveCipher, RegionStaysEnciphered) {
  Region()->SetEncrypt(true);
  Region()->IntValue()["a"] = 5;
  for (int run = 0; run < 2; ++run) {
    SaveAndRestart();
    EXPECT_EQ(Read("a.kmsf").substr(0, 4), "kmsf");
    EXPECT_EQ(Region()->IntValue()["a"], 5);
    // SetEncrypt isn't called again after the restart, so the setting has to come from the file.
    EXPECT_TRUE(Region()->Encrypt());
    Region()->IntValue()["b"] = run;
  }
}

TEST_F(SaveCipher, ReadsEveryEncodingThatAMarkTells) {
  using namespace std::string_view_literals;
  // The sv suffix keeps the zero bytes, at which a plain literal would end.
  for (std::string_view plain :
       {"\xEF\xBB\xBF{\xE8\x9C\xA1}"sv, "\xFF\xFE{\0\x21\x87}\0"sv, "\xFE\xFF\0{\x87\x21\0}"sv}) {
    std::string file = Encipher("");
    // The same bytes 63 down to 48, counted from the front.
    const std::string vector(file.rend() - 64, file.rend() - 48);
    const Bytes secret = Cipher::Encrypt(key.Span(), BytesOf(vector).Span(), BytesOf(plain).Span());
    Write("f", file.substr(0, 72) + std::string(ViewOf(secret)));
    EXPECT_EQ(cipher.Decrypt(Open()), "{蜡}");
  }
}

TEST_F(SaveCipher, AnotherKeyNeverGivesText) {
  Impl::Save::AESEncryptionProvider other;
  for (int i = 0; i < 2000; ++i) {  // the padding alone lets about eight of them pass
    Encipher(R"({"a":5,"b":"some text"})");
    ASSERT_THROW(other.Decrypt(Open()), InvalidDataException);
  }
}

TEST_F(SaveCipher, RegionOfAnotherKeyIsKeptUntilItIsDeleted) {
  Encipher(R"({"a":5})");
  std::string file = Read("f");
  Write("a.kmsf", file);
  // Tried twice, since the first failure must not leave an empty region behind that the second
  // call would get.
  for (int i = 0; i < 2; ++i) EXPECT_THROW(Region(), InvalidDataException);
  Forget(Save::Provider()->Save());
  EXPECT_EQ(Read("a.kmsf"), file);
  Save::Provider()->DeleteRegion("a");
  EXPECT_FALSE(Region()->Has("a"));
}
