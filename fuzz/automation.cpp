#include <algorithm>

#include "engine/core/console.h"
#include "engine/scene/scene_object.h"
#include "host/diagnostics/automation/vantor_manager.h"
#include "support/fuzzing.h"

using namespace Engine;

namespace {

/// What a client's bytes become when they arrive in pieces of this size, up to those that no message can have.
std::vector<Text> MessagesOf(std::span<const uint8_t> bytes, size_t piece) {
  TcpServer::SimpleProtocolFilter filter;
  Try([&] {
    for (size_t at = 0; at < bytes.size(); at += piece) {
      filter.OnInput(bytes.subspan(at, std::min(piece, bytes.size() - at)));
    }
  });
  return filter.SwapMessages();
}

}  // namespace

/// Whatever a client of the automation sends, the app answers in pure ASCII or not at all, and goes on.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const Ref<Vantor::VantorManager> manager = [] {
    Console::SetOutput([](const Console::Line&) {});
    return SceneObject::Create("[VantorManager]")->AddComponent<Vantor::VantorManager>();
  }();
  const std::span bytes(data, size);
  std::vector<Text> messages = MessagesOf(bytes, std::max<size_t>(size, 1));
  Require(messages == MessagesOf(bytes, 3), "the messages depend on how they arrive");
  messages.emplace_back(std::string_view(reinterpret_cast<const char*>(data), size));
  for (const Text& message : messages) {
    const Text reply = manager->HandleMessage(message);
    Require(std::ranges::all_of(reply.View(), [](char c) { return c > 0; }), "a reply isn't ASCII");
    Require(reply == nullptr || reply.View().starts_with(R"({"jsonrpc":"2.0","id":)"), "a reply is none");
  }
  return 0;
}
