/*
 * Cuts a client's stream of bytes into messages. `OnInput` gathers bytes until a length and its
 * whole text are there, decodes the text and queues it under the mutex; `SwapMessages` hands the
 * queue over, and `IsFull` tells the feeder when too much is waiting.
 */
#include "host/diagnostics/automation/protocol_filter.h"

#include "engine/core/unicode.h"
#include "engine/files/io_exception.h"

namespace TcpServer {

using namespace Engine;

namespace {

constexpr size_t kHead = 4;
constexpr size_t kMostMessages = 1000;

int32_t ReadLength(std::string_view head) {
  uint32_t length = 0;
  // From the last byte to the first: 05 01 00 00 gives 0x105, which is 261. The cast keeps bytes
  // above 127 from being extended with their sign.
  for (size_t i = kHead; i-- > 0;) length = length << 8 | static_cast<uint8_t>(head[i]);
  return static_cast<int32_t>(length);
}

}  // namespace

void SimpleProtocolFilter::OnInput(std::span<const uint8_t> bytes) {
  _pending.append(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  std::string_view rest = _pending;
  while (rest.size() > kHead) {
    const int32_t announced = ReadLength(rest);
    if (announced < 0 || announced > kLongestMessage) {
      _pending = {};
      throw InvalidDataException(fmt::format("A message can't have {} bytes.", announced));
    }
    const auto length = static_cast<size_t>(announced);
    if (rest.size() < kHead + length) break;
    Text message = Unicode::DecodeUtf8(rest.substr(kHead, length));
    rest.remove_prefix(kHead + length);
    std::lock_guard lock(_mutex);
    _size += message.Length();
    _messages.push_back(std::move(message));
  }
  // Only the beginning of an unfinished message stays for the next call.
  _pending.erase(0, _pending.size() - rest.size());
}

std::vector<Text> SimpleProtocolFilter::SwapMessages() {
  std::lock_guard lock(_mutex);
  _size = 0;
  return std::exchange(_messages, {});
}

bool SimpleProtocolFilter::IsFull() const {
  std::lock_guard lock(_mutex);
  return _messages.size() >= kMostMessages || _size >= kLongestMessage;
}

std::string SimpleProtocolFilter::Pack(std::string_view text) {
  std::string frame;
  frame.reserve(kHead + text.size());
  // `*` binds tighter than `>>`, so byte i is the size shifted by 8 * i bits.
  for (size_t i = 0; i < kHead; ++i) frame += static_cast<char>(text.size() >> 8 * i);
  return frame.append(text);
}

}  // namespace TcpServer
