/*
 * Keeps the enabled listeners in a list with the newest at the back. `Current` searches from there
 * and passes over destroyed ones, so when the newest is disabled, the one before it listens again.
 */
#include "engine/audio/audio_listener.h"

#include <algorithm>

namespace Engine {
namespace {

std::vector<AudioListener*>& Active() {
  static auto& active = *new std::vector<AudioListener*>();
  return active;
}

}  // namespace

Ref<AudioListener> AudioListener::Current() {
  const auto found = std::find_if(
      Active().rbegin(), Active().rend(), [](const AudioListener* listener) { return !listener->IsDestroyed(); });
  return found == Active().rend() ? nullptr : *found;
}
void AudioListener::OnEnable() { Active().push_back(this); }
void AudioListener::OnDisable() { std::erase(Active(), this); }

}  // namespace Engine
