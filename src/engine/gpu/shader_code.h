#pragma once

#include "engine/gpu/device.h"

namespace Engine::Gpu {

/// What a compiler says of a line.
struct ShaderMistake {
  std::string shader;  ///< In whose file the line stands. None is the engine's own text.
  int32_t line = 0;    ///< 0 is the file as a whole.
  std::string message;
  friend auto operator<=>(const ShaderMistake&, const ShaderMistake&) = default;
};

/// The texts that a program is compiled from. They are the same for desktop OpenGL and for OpenGL ES: the first lines, which
/// stand here, bring what only one of them wants.
struct ShaderCode {
  struct Part {
    std::string shader;
    std::string code;
  };
  struct Stage {
    GLenum kind;
    std::string_view code;  ///< From the file of the last of the common texts.
  };
  std::vector<Part> common;  ///< In front of every stage.
  std::vector<Stage> stages;

  /// Makes a program for this device, or takes it from the cache. Throws an `InvalidOperationException` with the compiler's
  /// message.
  GLuint Link(std::string_view name) const;
  /// What keeps it from being compiled on a tablet with OpenGL ES 3.1.
  std::vector<ShaderMistake> MistakesOnTablets() const;
};

}  // namespace Engine::Gpu
