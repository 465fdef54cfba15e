#pragma once

#include "engine/gpu/sprite.h"
#include "engine/scene/scene_object.h"
#include "engine/video/media_player.h"

namespace Lumora::Nimbra::Loaders {

/// Places what was loaded under an object, and fits it into the object's rectangle.
///
///     auto options = std::make_shared<LoaderUtil::LoadOptions>();
///     options->fillMode = LoaderUtil::FillMode::Fit;
///     LoaderUtil::LoadIntoContainer(frame->GetTransform(), picture, options);
///
/// Without options, the content fills the rectangle.
class LoaderUtil {
  REFLECT()
 public:
  enum class LoadType {
    Prefab,    ///< A template.
    UIPrefab,  ///< A template that is fitted into the container.
    Texture,
    Sprite,
    Audio,
    Video,
    VideoAlpha  ///< A video that shows the colours in its left half and the transparency in its right half.
  };

  enum class FillMode {
    Fill,     ///< Covers the container in the content's own proportions. What is too long sticks out at both ends.
    Fit,      ///< Shows all of the content in its own proportions, as large as the container allows.
    Stretch,  ///< Gives the content the container's size.
    Center,   ///< Shows the content in its own size in the middle.
    Align     ///< Shows the content in its own size at `alignValue`.
  };

  class VideoOptions {
    REFLECT()
   public:
    float volume = 0;
    bool loop = true;
    bool useParentSize = false;         ///< Has the video take the container's size for its own.
    Engine::Vector2Int predefinedSize;  ///< The size to take for the video's own. (0, 0) stands for none.
  };

  class LoadOptions {
    REFLECT()
   public:
    Engine::Vector3 offset;  ///< Kept for the loader's users. Loaders don't apply it.
    FillMode fillMode = FillMode::Fill;
    bool imageRaycastTarget = true;  ///< Whether pointers can hit the picture.
    bool imageMaskable = true;
    /// The place in the container for `Align`, from the lower left corner (0, 0) to the upper right one (1, 1).
    Engine::Vector2 alignValue = {0.5f, 0.5f};
    std::shared_ptr<VideoOptions> videoOptions = std::make_shared<VideoOptions>();
    Engine::Vector2 sizeScale = {1, 1};  ///< Multiplies the content's own size.
  };
  using LoadOptionsPtr = std::shared_ptr<LoadOptions>;

  // These return the new object below the container.
  static Engine::Ref<Engine::SceneObject> LoadIntoContainer(const Engine::Ref<Engine::Transform>& container,
                                                            const std::shared_ptr<Engine::Texture>& tex,
                                                            const LoadOptionsPtr& options = nullptr);
  static Engine::Ref<Engine::SceneObject> LoadIntoContainer(const Engine::Ref<Engine::Transform>& container,
                                                            const std::shared_ptr<Engine::Sprite>& sprite,
                                                            const LoadOptionsPtr& options = nullptr);
  /// Copies a template. Only one for the UI (`isUI`) is fitted into the container.
  static Engine::Ref<Engine::SceneObject> LoadIntoContainer(const Engine::Ref<Engine::Transform>& container,
                                                            const Engine::Ref<Engine::SceneObject>& prefab, bool isUI,
                                                            const LoadOptionsPtr& options = nullptr);
  /// Takes over a display whose player has opened a video. It is fitted once the video's size is known, and plays from its
  /// first picture on; on a poor device it stays at that one. Options are needed here.
  static Engine::Ref<Engine::SceneObject> LoadIntoContainer(const Engine::Ref<Engine::Transform>& container,
                                                            const Engine::Ref<Engine::MediaDisplay>& display,
                                                            const LoadOptionsPtr& options);
  static Engine::MediaScaleMode GetScaleMode(FillMode fillMode);  ///< How a display shows a video in that mode.

  /// Fits a rectangle whose content has this size into the container. Does nothing when the container has no rectangle.
  static void ApplyFillMode(const Engine::Ref<Engine::Transform>& container,
                            const Engine::Ref<Engine::Transform>& rectTrans, FillMode fillMode,
                            const Engine::Vector2& size, const LoadOptionsPtr& options = nullptr);
};

}  // namespace Lumora::Nimbra::Loaders
