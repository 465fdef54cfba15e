/*
 * Provides the reflected classes that the tests reach by method name: a component that gets
 * messages sent to its object, and a listener that the shell calls directly. Both keep what they
 * were given in a field for the test to read.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/native/native.h"
#include "engine/scene/component.h"
#include "engine/tasks/main_thread.h"

/// Outside of the engine, whose own private methods nobody calls by name.
namespace Example {

using namespace Engine;

/// Notes what it hears.
class Receiver : public Component {
  REFLECT()
 public:
  HIDDEN std::vector<std::string> heard;

  void Plain() { heard.push_back("plain"); }
  // Keeps null apart from an empty text, which is noted as two quotes.
  void WithText(const Text& data) { heard.push_back(data == nullptr ? "none" : "'" + data + "'"); }
  void Both() { Plain(); }
  void Both(const Text& data) { WithText(data); }
  /// Has another message delivered inside its own.
  void Nests() {
    const uint64_t message = Native::CurrentMessage();
    Native::Send("Receiver", "Plain");
    MainThread::RunPosted();
    // A number of 0 means that no message is being delivered, so two zeros that match don't count.
    heard.push_back(message && Native::CurrentMessage() == message ? "still there" : "lost");
  }
  void Fails() { throw InvalidOperationException("out of order"); }

 private:
  void Number(int32_t) { heard.push_back("number"); }
  void Hidden(const Text& data) { WithText(data); }
};

class ShareListener : public NativeListener {
  REFLECT()
 public:
  ShareListener() : NativeListener("com.example.ShareListener") {}
  HIDDEN std::string shared;
  int32_t onShare(int32_t platform, const Text& message) {
    shared = fmt::format("{} {}", platform, message);
    // One more than the argument, so that the caller can tell a result from an echo.
    return platform + 1;
  }
};

}  // namespace Example
