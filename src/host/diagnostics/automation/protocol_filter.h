#pragma once

#include <mutex>
#include <vector>

#include "engine/core/array.h"

namespace TcpServer {

/// Makes messages of the bytes that a client sends. One thread feeds it, and another one may take the messages.
class ProtoFilter {
 public:
  virtual ~ProtoFilter() = default;
  /// Takes the next bytes. Throws when they can't belong to a message; the connection is of no use then.
  virtual void OnInput(std::span<const uint8_t> bytes) = 0;
  virtual std::vector<Engine::Text> SwapMessages() = 0;  ///< Gives the messages that are complete, each of them once.
  virtual bool IsFull() const = 0;  ///< Whether so many wait to be taken that the client should wait, too.
};

/// Messages of UTF-8 text. Before each stands its length in bytes: a signed number of 32 bits, the lowest byte first.
///
///     filter.OnInput(received);
///     for (const Text& message : filter.SwapMessages()) Send(SimpleProtocolFilter::Pack(AnswerTo(message)));
///
/// An empty message only counts as complete when the next byte has come.
class SimpleProtocolFilter : public ProtoFilter {
 public:
  static constexpr int32_t kLongestMessage = 16 << 20;  ///< A client that announces a longer one is refused.

  void OnInput(std::span<const uint8_t> bytes) override;
  std::vector<Engine::Text> SwapMessages() override;
  bool IsFull() const override;
  static std::string Pack(std::string_view text);

 private:
  std::string _pending;  // only the feeding thread's
  mutable std::mutex _mutex;
  std::vector<Engine::Text> _messages;
  size_t _size = 0;  // of all of them, in bytes
};

}  // namespace TcpServer
