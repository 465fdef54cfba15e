/*
 * Carries what hot code prints to the host's takers, or line by line to the engine's log where no
 * taker is set, and fetches input lines from the host. `Print` turns UTF-16 into bytes and joins
 * `PrintBytes` in the byte version of `Write`, which picks between taker and log. Half pairs and
 * unfinished lines wait in the stream between calls.
 */
#include "engine/core/console.h"

#include "engine/core/unicode.h"
#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/strings.h"

namespace Engine::Hot {
namespace {

/// One of the two streams that hot code writes to.
class OutputStream {
 public:
  OutputStream(const Action<std::string_view>& taker, void (*log)(const Value&)) : _taker(taker), _log(log) {}
  OutputStream(const OutputStream&) = delete;
  // A last line without a line break would otherwise never reach the log.
  ~OutputStream() {
    if (!_line.empty()) _log(Text(_line));
  }

  void Write(std::u16string_view text) {
    for (; text.size() > kPiece; text.remove_prefix(kPiece)) Write(text.substr(0, kPiece));
    // The halves of a pair may come in two calls.
    _units += text;
    // True for the first half of a pair, 0xD800 to 0xDBFF. 0xD83D masks to 0xD800 and waits for
    // the next call; 0xDE00 masks to 0xDC00 and goes out.
    const bool isHalf = !_units.empty() && (_units.back() & 0xFC00) == 0xD800;
    const std::string bytes = Unicode::FromUtf16(std::u16string_view(_units).substr(0, _units.size() - isHalf));
    _units.erase(0, _units.size() - isHalf);
    Write(bytes);
  }

  void Write(std::string_view bytes) {
    if (_taker) return _taker(bytes);

    for (const char byte : bytes) {
      if (byte == '\n') EndLine();
      else _line += byte;
    }
    // Output without line breaks is cut here, so that `_line` can't grow without end.
    if (_line.size() > kPiece) EndLine();
  }

 private:
  static constexpr size_t kPiece = 1 << 16;

  void EndLine() { _log(Text(std::exchange(_line, {}))); }

  // A reference into the runtime's options, which must outlive the stream.
  const Action<std::string_view>& _taker;
  void (*_log)(const Value&);
  std::u16string _units;
  std::string _line;
};

struct OutputStreams {
  explicit OutputStreams(Runtime& runtime)
      : output(runtime.options.output, Console::Info), errors(runtime.options.errorOutput, Console::Error) {}

  OutputStream output, errors;
};

void Print(Thread& thread, StringObject* text, bool isError) {
  OutputStreams& streams = thread.runtime.Part<OutputStreams>();
  if (text) (isError ? streams.errors : streams.output).Write(text->View());
}

void PrintBytes(Thread& thread, ArrayObject* bytes, int32_t start, int32_t count, bool isError) {
  OutputStreams& streams = thread.runtime.Part<OutputStreams>();
  const std::span<char> part = Slice(bytes->Items<char>(), start, count);
  (isError ? streams.errors : streams.output).Write(std::string_view(part.data(), part.size()));
}

StringObject* NextLine(Thread& thread) {
  Text line;
  // Without an input function `line` stays as it was made.
  if (const auto& input = thread.runtime.options.input) Unlocked(thread, [&] { line = input(); });
  return ToString(*thread.runtime.heap, line);
}

const Natives console("System.Console",
                      {{"Print", Native<Print>}, {"PrintBytes", Native<PrintBytes>}, {"NextLine", Native<NextLine>}});

}  // namespace
}  // namespace Engine::Hot
