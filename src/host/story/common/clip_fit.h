#pragma once

#include "engine/video/video_player.h"

namespace Lumora::Nimbra::Story {

/// Keeps the clip of the player beside it as large as the screen has room for, also when that is turned.
class HIDDEN ClipFit : public Engine::Component {
 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Fit();
};

}  // namespace Lumora::Nimbra::Story
