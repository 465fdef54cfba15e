#pragma once

#include "host/assets/loaders/loader_base.h"

namespace Lumora::Nimbra::Loaders {

/// Shows a picture, a video or a template from a URL, in the rectangle of its own object.
///
///     loader->loadType = LoaderUtil::LoadType::Texture;
///     loader->url = "https://example.com/cat.png";
///     loader->Load();
///
/// Loaders of the same URL share one texture or bundle. It is destroyed with the last of these loaders, or when the last
/// one is reset. With a `CachePool` it stays as long as the pool. Videos aren't shared.
///
/// Pictures that are much larger than the screen are made smaller.
class UrlLoader : public LoaderBase {
  REFLECT()
 public:
  ~UrlLoader() override;

  Engine::Text url;
  Engine::Text locationString;  ///< The name of the template in the bundle.

  void Reset() override;
  Engine::Text ToString() const override;

 protected:
  Engine::Task<Engine::Ref<Engine::SceneObject>> LoadResource(Engine::CancelToken token) override;

 private:
  /// What was made of one file, and the ids of the loaders that use it.
  struct RefData {
    std::shared_ptr<Engine::Object> loadedData;
    std::vector<int32_t> refIds;
  };
  class Occupation;
  struct Shared;
  HIDDEN static Shared& TheShared();

  HIDDEN Engine::Task<Engine::Ref<Engine::SceneObject>> LoadFromCache(Engine::Text cachePath,
                                                                      Engine::CancelToken token);
  HIDDEN Engine::Task<Engine::Ref<Engine::SceneObject>> LoadPrefab(Engine::Text cachePath, Engine::CancelToken token);
  HIDDEN Engine::Task<std::shared_ptr<Engine::Texture>> LoadTexture(Engine::Text cachePath, Engine::CancelToken token);
  HIDDEN Engine::Ref<Engine::SceneObject> LoadVideo(const Engine::Text& cachePath);
  /// Ends with an error, and deletes the copy, which isn't what the URL stands for.
  HIDDEN void RefuseFile(const Engine::Text& message);
  HIDDEN std::shared_ptr<Engine::Object> Reuse(const Engine::Text& cachePath);
  HIDDEN void WriteRef(const Engine::Text& cachePath, const std::shared_ptr<Engine::Object>& made);
  HIDDEN void DropRef();
  HIDDEN static void RemoveUnused(const Engine::Text& cachePath);

  Engine::Text _cachePath;
};

}  // namespace Lumora::Nimbra::Loaders
