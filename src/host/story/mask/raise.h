#pragma once

#include "host/story/common/raise.h"

namespace Lumora::Nimbra::StoryPlus {

using Story::Present, Story::Raise, Story::RaiseOnce, Story::SetActive;

/// Something that a scene or C# has to give. Without it, this throws as C# would.
template <class T>
T& Given(const std::shared_ptr<T>& object) {
  if (!object) throw Engine::NullReferenceException();
  return *object;
}

}  // namespace Lumora::Nimbra::StoryPlus
