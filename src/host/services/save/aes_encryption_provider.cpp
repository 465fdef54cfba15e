/*
 * Turns a text into an enciphered stream and back, and tells such streams from plain ones. Encrypt
 * fills the bytes ahead of the content with random ones, takes its vector from among them and then
 * writes the mark over the first four; Decrypt takes the vector from the same place. IsEncrypted
 * leaves the stream open and at its start, while Encrypt and Decrypt close it.
 */
#include "host/services/save/aes_encryption_provider.h"

#include "engine/core/unicode.h"
#include "engine/files/cipher.h"
#include "engine/files/io_exception.h"
#include "save_key.h"

namespace Pivra::Impl::Save {

using namespace Engine;

namespace {

static_assert(sizeof kSaveKey == 32, "NIMBRA_SAVE_KEY needs 64 hexadecimal digits");

constexpr std::string_view kHead = "kmsf";
constexpr size_t kVector = 48, kVectorSize = 16, kContent = 72;

Stream& Required(const StreamPtr& stream) {
  if (!stream) throw ArgumentNullException("stream");
  return *stream;
}

/// Whether the bytes begin with the mark of UTF-16 or UTF-32. Such texts can't come out as they stand.
bool HasWideMark(std::string_view bytes) {
  return bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF") ||
         bytes.starts_with(std::string_view("\0\0\xFE\xFF", 4));
}

}  // namespace

AESEncryptionProvider::AESEncryptionProvider(Bytes customKey)
    : _key(customKey ? std::move(customKey) : Bytes(std::span(kSaveKey))) {}

bool AESEncryptionProvider::IsEncrypted(const StreamPtr& stream) {
  // A shorter stream can't hold what comes before the content, so 71 bytes count as plain whatever
  // they begin with.
  if (Required(stream).Length() < static_cast<int64_t>(kContent)) return false;
  Bytes head(kHead.size());
  stream->SetPosition(0);
  stream->Read(head.Span());
  stream->SetPosition(0);
  return ViewOf(head) == kHead;
}

void AESEncryptionProvider::Encrypt(const StreamPtr& stream, const Text& data) {
  // Comes before the stream is emptied, so a null text leaves the old content alone.
  if (data == nullptr) throw ArgumentNullException("data");
  Required(stream).SetPosition(0);
  stream->SetLength(0);
  Bytes envelope = Cipher::RandomBytes(kContent);
  auto vector = envelope.Span().subspan(kVector, kVectorSize);
  Bytes secret = Cipher::Encrypt(_key.Span(), vector, BytesOf(data).Span());
  std::ranges::copy(kHead, envelope.begin());
  // The vector is a view into the envelope, so this turns bytes 48 to 63 round in what is written.
  // It must follow the encryption, which uses them in the order that Decrypt restores.
  std::ranges::reverse(vector);
  stream->Write(envelope.Span());
  stream->Write(secret.Span());
  stream->Close();
}

Text AESEncryptionProvider::Decrypt(const StreamPtr& stream) {
  Required(stream).SetPosition(0);
  Bytes file = stream->ReadToEnd();
  stream->Close();
  if (file.Length() < kContent) throw InvalidDataException("The content is too short to be enciphered.");
  auto vector = file.Span().subspan(kVector, kVectorSize);
  std::ranges::reverse(vector);
  const Bytes plain = Cipher::Decrypt(_key.Span(), vector, file.Span().subspan(kContent));
  Text text = Unicode::Decode(ViewOf(plain));
  // One wrong key in 256 gets past the padding. What it gives is no text, and must not pass for an empty region.
  if (!ViewOf(plain).ends_with(text) && !HasWideMark(ViewOf(plain)))
    throw InvalidDataException("The content is damaged, or its key is another one.");
  return text;
}

}  // namespace Pivra::Impl::Save
