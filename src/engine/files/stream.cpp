#include "engine/files/stream.h"

#include <limits>

#include "engine/files/io_exception.h"

namespace Engine {

Bytes Stream::ReadToEnd() {
  // The length is only a first guess: a file may grow meanwhile, and some streams don't know theirs.
  Bytes content(CanSeek() ? static_cast<size_t>(std::max<int64_t>(Length() - Position(), 0)) : 0);
  size_t count = 0;
  while (true) {
    if (count < content.Length()) {
      size_t more = Read(content.Span().subspan(count));
      if (more == 0) return Bytes(content.Span().first(count));
      count += more;
    } else {
      uint8_t next;
      if (Read({&next, 1}) == 0) return content;
      Bytes larger(std::max<size_t>(2 * count, 4096));
      std::copy(content.begin(), content.end(), larger.begin());
      larger[count++] = next;
      content = larger;
    }
  }
}

void Stream::ReadInPieces(const Receiver& receive) {
  std::vector<uint8_t> chunk(1 << 17);
  while (size_t count = Read(chunk)) receive(std::span(chunk).first(count));
}

void Stream::CopyTo(Stream& target) {
  ReadInPieces([&](std::span<const uint8_t> piece) { target.Write(piece); });
}

namespace {

class MemoryStream final : public Stream {
 public:
  MemoryStream(Bytes content, bool canWrite, Receiver receive = {})
      : _content(std::move(content)),
        _length(_content.Span().size()),
        _canWrite(canWrite),
        _receive(std::move(receive)) {}

  bool CanRead() const override { return _open; }
  bool CanWrite() const override { return _open && _canWrite; }
  bool CanSeek() const override { return _open; }

  size_t Read(std::span<uint8_t> into) override {
    CheckOpen();
    size_t count = _position < _length ? std::min(into.size(), _length - _position) : 0;
    std::copy_n(_content.begin() + _position, count, into.begin());
    _position += count;
    return count;
  }
  void Write(std::span<const uint8_t> data) override {
    CheckWritable();
    if (data.empty()) return;
    if (_position + data.size() > _length) Resize(_position + data.size());
    std::ranges::copy(data, _content.begin() + _position);
    _position += data.size();
  }
  int64_t Position() const override {
    CheckOpen();
    return static_cast<int64_t>(_position);
  }
  void SetPosition(int64_t position) override {
    CheckOpen();
    if (position < 0) throw ArgumentOutOfRangeException("position");
    _position = static_cast<size_t>(position);
  }
  int64_t Length() const override {
    CheckOpen();
    return static_cast<int64_t>(_length);
  }
  void SetLength(int64_t length) override {
    CheckWritable();
    if (length < 0) throw ArgumentOutOfRangeException("length");
    Resize(static_cast<size_t>(length));
    _position = std::min(_position, _length);
  }
  void Flush() override {}
  void Close() override {
    if (_open && _receive) _receive(_content.Span().first(_length));
    _open = false;
    _content = nullptr;
  }

 private:
  static constexpr size_t kMost = std::numeric_limits<int32_t>::max();  // as many as an array has in C#

  void CheckOpen() const {
    if (!_open) throw ObjectDisposedException();
  }
  void CheckWritable() const {
    CheckOpen();
    if (!_canWrite) throw NotSupportedException("The stream is read-only.");
  }
  /// New bytes are zero, also those that an earlier, longer content left behind.
  void Resize(size_t length) {
    // What hostile senders and archives unpack to ends here.
    if (length > kMost) throw IOException("Stream was too long.");
    if (length > _content.Span().size()) {
      Bytes larger(std::max(length, std::min<size_t>(std::max<size_t>(2 * _length, 256), kMost)));
      std::copy_n(_content.begin(), _length, larger.begin());
      _content = larger;
    } else if (length < _length) {
      std::fill(_content.begin() + length, _content.begin() + _length, 0);
    }
    _length = length;
  }

  Bytes _content;
  size_t _length;
  size_t _position = 0;
  bool _canWrite;
  Receiver _receive;
  bool _open = true;
};

}  // namespace

StreamPtr OpenMemory(Bytes content) { return std::make_shared<MemoryStream>(std::move(content), false); }
StreamPtr OpenMemory() { return std::make_shared<MemoryStream>(nullptr, true); }
StreamPtr OpenMemoryFor(Receiver receive) { return std::make_shared<MemoryStream>(nullptr, true, std::move(receive)); }

}  // namespace Engine
