#pragma once

#include <array>
#include <vector>

#include "engine/core/text.h"

namespace Engine {

/// The call stack of the calling thread. Taking one only notes addresses; their names are looked up when the stack is
/// first read.
///
///     CallStack(__builtin_return_address(0)).ToText();     // "Zoo.Keeper:Feed (int)\nZoo:Open ()\nmain ()\n"
///
/// A function that the compiler has inlined counts as part of its caller.
class CallStack {
 public:
  /// What stands between the frames of hot code and the host's own.
  static constexpr std::string_view kEndOfHotCode = "--- End of HotCode StackTrace ---";

  /// Takes the frames from the one that `from` returns to, up to but without the one that `until` returns to.
  explicit CallStack(const void* from, const void* until = nullptr);

  /// The names of the frames, the innermost first, without those inside the standard library and delegates. The texts
  /// stay valid for ever.
  std::vector<std::string_view> Frames() const;
  std::vector<std::string_view> HostFrames() const;  ///< The same frames without those of the interpreter.
  /// The same frames with those of hot code in place of the interpreter's. This only works as long as the hot code that
  /// was running hasn't gone on.
  std::vector<Text> MixedFrames() const;
  Text ToText() const;  ///< The mixed frames, one a line, each with a line feed.

  /// What the interpreter knows of the calling thread.
  struct HotFrames {
    const void* (*place)();  ///< Where hot code stands, as an address; null when none runs.
    Text (*describe)();      ///< "Zoo.Keeper.Feed()", one a line.
  };
  static void SetHotFrames(const HotFrames* frames);

 private:
  std::array<void*, 64> _addresses;
  size_t _begin = 0, _end = 0;
  const void* _hotPlace = nullptr;
};

}  // namespace Engine
