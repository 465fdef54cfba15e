#pragma once

#include <array>

#include "engine/core/text.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {

/// The short texts that have crossed the border lately, in both their forms, so that a name which a game passes in every
/// frame is converted once.
class Texts {
 public:
  explicit Texts(Runtime& runtime);

  Text ToHost(StringObject* string);      ///< Null is absent.
  StringObject* ToHot(const Text& text);  ///< Likewise.

 private:
  static constexpr size_t kCount = 512;  ///< Each has one place, by its hash or its address.
  static constexpr size_t kLongest = 64;

  struct Pairs {
    std::array<Text, kCount> texts;
    ArrayObject* strings;  ///< The heap keeps them.
  };

  Heap& _heap;
  Pairs _byString, _byText;
};

}  // namespace Engine::Hot
