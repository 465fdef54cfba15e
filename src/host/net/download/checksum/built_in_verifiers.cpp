/*
 * Checks a range of an array and passes it on as a span, so the built-in kinds receive their bytes
 * through `Add` alone.
 */
#include "host/net/download/checksum/built_in_verifiers.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

void BuiltInVerifier::Write(const Bytes& buffer, int32_t offset, int32_t count) {
  if (!buffer) throw ArgumentNullException("buffer");
  const int64_t length = std::ssize(buffer.Span());
  if (offset < 0 || offset >= length) throw ArgumentOutOfRangeException("offset");
  if (count < 0 || count > length) throw ArgumentOutOfRangeException("count");
  // Subtracts instead of adding, so that no sum can overflow. With 10 bytes and offset 8, a count
  // of 3 is refused, as 3 > 2.
  if (count > length - offset) throw ArgumentOutOfRangeException();
  Add(buffer.Span().subspan(offset, count));
}

}  // namespace Pivra::Impl::DL::Default
