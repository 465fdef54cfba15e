/*
 * Chooses by the screen's proportions along which axis a video is fitted, once when enabled and
 * again at each change of shape.
 */
#include "host/story/common/clip_fit.h"

#include "engine/gpu/screen.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;

void ClipFit::OnEnable() {
  Fit();
  Screen::Changed(Screen::Follower::Shape) += {Ref(this), &ClipFit::Fit};
}
void ClipFit::OnDisable() { Screen::Changed(Screen::Follower::Shape) -= {Ref(this), &ClipFit::Fit}; }

void ClipFit::Fit() {
  const auto player = Owner()->GetComponent<VideoPlayer>();
  if (!player || player->target == VideoTarget::Texture) return;  // a texture doesn't turn
  const float shape = static_cast<float>(Screen::Height()) / static_cast<float>(Screen::Width());
  // Height by width: 1920x1080 gives 0.5625 and so `Vertical`, 2048x1536 gives 0.75 and so
  // `Horizontal`, as does any upright screen.
  player->fit = shape > 0.6f ? VideoFit::Horizontal : VideoFit::Vertical;
}

}  // namespace Lumora::Nimbra::Story
