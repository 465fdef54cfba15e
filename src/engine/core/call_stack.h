#pragma once

#include <array>
#include <vector>

#include "engine/core/text.h"

namespace Engine {

/// Where the calling thread stands. Taking one only notes addresses; each gets its name once, when it is first read.
///
///     CallStack(__builtin_return_address(0)).ToText();     // "Zoo.Keeper:Feed (int)\nZoo:Open ()\nmain ()\n"
///
/// A function that the compiler has inlined counts as part of its caller.
class CallStack {
 public:
  /// What stands between the frames of hot code and the host's own.
  static constexpr std::string_view kEndOfHotCode = "--- End of HotCode StackTrace ---";

  /// From the frame that `from` returns to, down to before the one that `until` returns to.
  explicit CallStack(const void* from, const void* until = nullptr);

  /// The innermost first, without the inner workings of the standard library and of delegates. They last for ever.
  std::vector<std::string_view> Frames() const;
  std::vector<std::string_view> HostFrames() const;  ///< Without those of the interpreter, too.
  /// The same with the hot frames in the place of the interpreter's, as long as hot code stands where it stood.
  std::vector<Text> MixedFrames() const;
  Text ToText() const;  ///< Those, one a line, each with its line feed.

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
