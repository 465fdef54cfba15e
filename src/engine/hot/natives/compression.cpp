/*
 * Packs or unpacks a whole byte array in one call, as raw deflate data or with a gzip header.
 * `Pack` and `Unpack` set up a `z_stream` and pass it to `Transform`, which runs `deflate` or
 * `inflate` on it and returns a managed array. A `unique_ptr` then frees zlib's state, also when
 * something throws. The status that `Transform` leaves tells `Unpack` whether the data was broken.
 */
#include <zlib.h>

#include "engine/files/io_exception.h"
#include "engine/hot/natives/natives.h"

/// The packing behind `DeflateStream` and `GZipStream`.
namespace Engine::Hot {
namespace {

constexpr size_t kStep = 64 * 1024;

/// Feeds zlib all of `given` and collects what it makes of it.
template <auto Function>
ArrayObject* Transform(Thread& thread, z_stream& stream, ArrayObject* given, int32_t& status) {
  const std::span<uint8_t> input = given->Items<uint8_t>();
  stream.next_in = input.data();
  stream.avail_in = static_cast<uInt>(input.size());
  std::vector<uint8_t> output;
  do {
    const size_t done = output.size();
    // Room for 64 KiB at first, then as much again as is already filled: 64, 128, 256, 512 KiB in
    // all. Doubling keeps the copying in proportion to the output.
    output.resize(done + std::max(kStep, done));
    // Set anew in every round, since `resize` may have moved the buffer.
    stream.next_out = output.data() + done;
    stream.avail_out = static_cast<uInt>(std::min<size_t>(output.size() - done, UINT32_MAX));
    const uInt room = stream.avail_out;
    // `Z_FINISH` says that no more input follows. `Z_BUF_ERROR` with a full buffer asks for
    // another round; with room left it means that the input broke off, and the loop ends with what
    // there is.
    status = Function(&stream, Z_FINISH);
    output.resize(done + room - stream.avail_out);
  } while (status == Z_OK || (status == Z_BUF_ERROR && stream.avail_out == 0));
  ArrayObject* result = thread.runtime.heap->NewArray(*given->type, std::ssize(output));
  std::ranges::copy(output, result->Data<uint8_t>());
  return result;
}

/// zlib's number for the window: negative without a header, 16 more for that of gzip.
int32_t WindowOf(bool hasHeader) { return hasHeader ? MAX_WBITS + 16 : -MAX_WBITS; }

ArrayObject* Pack(Thread& thread, ArrayObject* plain, int32_t level, bool hasHeader) {
  // `level` is an index into these: 0 is the default, 1 the fastest, 2 stores without packing.
  constexpr std::array kLevels = {Z_DEFAULT_COMPRESSION, Z_BEST_SPEED, Z_NO_COMPRESSION};
  z_stream stream{};
  // A negative level turns into a huge `size_t`, so one comparison catches both ends.
  if (static_cast<size_t>(level) >= kLevels.size()) throw ArgumentOutOfRangeException("compressionLevel");
  if (deflateInit2(&stream, kLevels[static_cast<size_t>(level)], Z_DEFLATED, WindowOf(hasHeader), MAX_MEM_LEVEL,
                   Z_DEFAULT_STRATEGY) != Z_OK) {
    throw OutOfMemoryException();
  }
  const std::unique_ptr<z_stream, decltype(&deflateEnd)> end(&stream, deflateEnd);
  int32_t status = Z_OK;
  return Transform<deflate>(thread, stream, plain, status);
}

/// What follows the packed bytes is ignored, and of those that break off comes what they hold.
ArrayObject* Unpack(Thread& thread, ArrayObject* packed, bool hasHeader) {
  z_stream stream{};
  if (inflateInit2(&stream, WindowOf(hasHeader)) != Z_OK) throw OutOfMemoryException();
  const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, inflateEnd);
  int32_t status = Z_OK;
  ArrayObject* plain = Transform<inflate>(thread, stream, packed, status);
  // `Z_BUF_ERROR` isn't among these, which is why input that breaks off still gives its bytes.
  if (status == Z_DATA_ERROR || status == Z_NEED_DICT) {
    throw InvalidDataException(stream.total_out == 0 && hasHeader
                                   ? "The magic number in GZip header is not correct. Make sure you are passing in a "
                                     "GZip stream."
                                   : "Found invalid data while decoding.");
  }
  return plain;
}

const Natives packedStreams("System.IO.Compression.PackedStream", {{"Pack", Native<Pack>}, {"Unpack", Native<Unpack>}});

}  // namespace
}  // namespace Engine::Hot
