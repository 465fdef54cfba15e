/*
 * Provides the stage on which the timeline tests play. The constructor loads a small scene from
 * JSON, with a ball inside a room and a director, and `Write` turns track descriptions into a
 * timeline asset for that director. Tests then evaluate or play it and read the ball's world
 * position with `At`.
 */
#pragma once

#include "engine/content/stored_document.h"
#include "engine/scene/world.h"
#include "engine/timeline/director.h"

namespace Lumora::Nimbra::Timeline {

using namespace Engine;

/// A "Ball" with states of its own, and a director that plays stored timelines on it.
class Theatre : public World, public IAssetSource {
 protected:
  // Room stands at x = 100, so local and world positions can't be confused: local x 1.5 is world x
  // 101.5. The turns 350 and 10 lie 20 degrees apart across zero. The binding ties the name "t" to
  // the ball, so a track needs that name to reach it.
  Theatre() {
    StoredDocument(R"({"objects": [{"name": "Room", "transform": {"position": [100, 0, 0]}, "children": [
      {"name": "Ball", "components": [
        {"type": "Lumora.Nimbra.InformationSave.Position", "list": [
          {"desc": "a", "position": [0, 0, 0]}, {"desc": "b", "position": [4, 0, 0]}]},
        {"type": "Lumora.Nimbra.InformationSave.LocalTransformInfo", "list": [
          {"desc": "shut", "localPosition": [1, 0, 0], "localEulerAngles": [0, 350, 0], "localScale": [1, 1, 1]},
          {"desc": "open", "localPosition": [3, 0, 0], "localEulerAngles": [0, 10, 0], "localScale": [3, 3, 3]}]}]}]},
      {"name": "Stage", "components": [{"type": "Director", "playOnCreate": false, "bindings": {"t": "#Room/Ball"}}]}]})",
                   "test.scene")
        .AddTo(scene, *this);
    ball = SceneObject::Find("Ball");
    director = SceneObject::Find("Stage")->GetComponent<Director>();
  }

  /// Gives the director a timeline with one track of this class; a "L." in the documents stands for the namespace.
  void Write(std::string_view track, std::string_view clips, double length = 20) {
    Write(fmt::format(R"({{"type": "L.{}", "name": "t", "clips": [{}]}})", track, clips), length);
  }
  void Write(std::string_view tracks, double length = 20) {
    director->Stop();
    std::string text = fmt::format(R"({{"type": "TimelineAsset", "length": {}, "tracks": [{}]}})", length, tracks);
    // The search resumes at the same place after a replacement, which ends because the inserted
    // name starts with "Lu" and no longer matches.
    for (size_t at = 0; (at = text.find("\"L.", at)) != text.npos;) text.replace(at + 1, 2, "Lumora.Nimbra.Timeline.");
    director->asset = StoredDocument(text, "test.asset")
                          .MakeObject(TypeOf<TimelineAsset>(), *this)
                          .As<std::shared_ptr<TimelineAsset>>();
  }
  Value Load(std::string_view key, const TypeInfo&, std::string_view) const override {
    // An asset has to be put into `assets` first, as `at` throws for an unknown key.
    return assets.at(std::string(key));
  }

  Vector3 At() const { return ball->GetTransform()->Position(); }

  std::map<std::string, Value> assets;
  Ref<SceneObject> ball;
  Ref<Director> director;
};

}  // namespace Lumora::Nimbra::Timeline
