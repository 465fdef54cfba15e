#pragma once

namespace Engine {

/// Which pixels pass, by comparing their depth with the one that is there.
enum class DepthTest { Always, Less, LessEqual, Equal, Greater, GreaterEqual, Never };

/// How depth is tested and written, in place of what shaders say.
struct DepthState {
  bool writes = true;
  DepthTest test = DepthTest::LessEqual;
};

}  // namespace Engine
