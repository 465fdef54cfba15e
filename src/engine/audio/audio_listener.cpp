#include "engine/audio/audio_listener.h"

namespace Engine {
namespace {

std::vector<AudioListener*>& Active() {
  static auto& active = *new std::vector<AudioListener*>();
  return active;
}

}  // namespace

Ref<AudioListener> AudioListener::Current() { return Active().empty() ? nullptr : Active().back(); }
void AudioListener::OnEnable() { Active().push_back(this); }
void AudioListener::OnDisable() { std::erase(Active(), this); }

}  // namespace Engine
