#pragma once

#include "engine/gpu/material.h"
#include "engine/gpu/render_texture.h"
#include "engine/video/video_player.h"

namespace Engine {

struct VideoInfo;
struct VideoPicture;

/// The texture that shows a film. It stays the same one for all films, and takes their size.
class VideoTexture {
 public:
  void Show(const VideoPicture& picture, const VideoInfo& film);
  void Clear();
  bool HasPicture() const { return _hasPicture; }
  const std::shared_ptr<RenderTexture>& Get() const { return _texture; }

  /// Draws the picture over another one of these proportions, in place of what is there.
  const std::shared_ptr<Material>& Fitted(VideoFit fit, float width, float height);
  void DrawInto(const std::shared_ptr<RenderTexture>& target, VideoFit fit);

 private:
  const std::shared_ptr<RenderTexture> _texture = std::make_shared<RenderTexture>(1, 1);
  std::shared_ptr<Texture> _planes[3];
  std::shared_ptr<Material> _joining;
  std::shared_ptr<Material> _fitted;
  bool _hasPicture = false;
};

}  // namespace Engine
