/*
 * Decodes the input as each type of asset that its file name allows, without any other assets to
 * refer to. Animator controllers and clips are then played, and a scene file is also checked, put
 * into a scene and run for three frames. What is refused ends only its own Try.
 */
#include "engine/animator/animator.h"
#include "engine/content/asset_format.h"
#include "engine/content/stored_document.h"
#include "engine/core/console.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "support/fuzzing.h"

using namespace Engine;

namespace {

// Answers each reference to another asset with an empty value, so the input is all there is to
// decode.
struct NoAssets : IAssetSource {
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
};

/// Clips are played in a state, and states by an animator.
void Play(const Value& asset) {
  auto controller = std::make_shared<AnimatorController>();
  if (asset.Is<std::shared_ptr<AnimatorController>>()) {
    controller = asset.As<std::shared_ptr<AnimatorController>>();
  } else if (asset.Is<std::shared_ptr<AnimationClip>>()) {
    // A clip can't be given to an animator directly, so it becomes the only state of the only
    // layer of the new controller.
    controller->layers = {std::make_shared<AnimatorLayer>()};
    controller->layers[0]->states = {std::make_shared<AnimatorState>()};
    controller->layers[0]->states[0]->clip = asset.As<std::shared_ptr<AnimationClip>>();
  } else {
    return;
  }
  const Ref<SceneObject> object = SceneObject::Create("fuzz"), arm = SceneObject::Create("Arm");
  arm->SetParent(object);
  const Ref<Animator> animator = object->AddComponent<Animator>();
  animator->SetController(controller);
  // Time stands still, goes on a little, jumps and runs backwards.
  for (const float seconds : {0.f, 0.1f, 1.f, -2.f}) animator->Advance(seconds);
  DestroyNow(object);
}

}  // namespace

/// The first line is a file's name, which tells what it is; the rest is its content.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  static const auto silence = Console::SetHandler([](const Console::Line&) {});
  const std::string_view input(data, size);
  // Without a line break the whole input is the name and the content is empty. In "a.scene\nxyz"
  // end is 7 and the content starts at 8.
  const size_t end = std::min(input.find('\n'), size);
  const Text name = input.substr(0, end);
  const Bytes content = BytesOf(input.substr(std::min(end + 1, size)));
  Try([&] {
    for (const TypeInfo* type : AssetFormat::TypesOfFile(name)) {
      const AssetFormat* format = AssetFormat::Find(name, *type);
      // Has its own Try so that a type that refuses the content doesn't keep the others from being
      // decoded.
      Try([&] { Play(format->decode({name, content, nullptr}).finish(NoAssets())); });
    }
    if (name.View().ends_with(".scene")) {
      const StoredDocument document(ViewOf(content), name);
      document.Check();
      // In a scene they also start and move.
      const Ref<Scene> scene = Scene::Create("fuzz");
      document.AddTo(scene, NoAssets());
      for (const float seconds : {0.f, 0.1f, 1.f}) Frame::Step(seconds);
      Scene::Unload(scene);
      Frame::Step(0);
    }
  });
  return 0;
}
