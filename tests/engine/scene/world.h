#pragma once

#include <gmock/gmock.h>

#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "support/console_lines.h"

namespace Engine {

using Log = std::vector<std::string>;
using testing::ElementsAre;

/// A scene of its own, which is gone afterwards. The logs take what components note until their end.
class World : public testing::Test {
 protected:
  World() {
    Scene::SetActive(scene);
    Time::SetScale(1);
  }
  ~World() override {
    Scene::Unload(scene);
    Frame::Step(0);
  }

  ConsoleLines console;
  Log log, others;
  Ref<Scene> scene = Scene::Create("test");
};

/// Writes down every callback, and does there what the test asks for.
class HIDDEN Recorder : public Component {
 public:
  Log* log = nullptr;
  std::string name;
  std::function<void(std::string_view)> then;
  int32_t order = 0;

  void Note(std::string_view callback) {
    if (log) log->push_back(name + std::string(callback));
    if (then) then(callback);
  }

 protected:
  void OnCreate() override { Note("create"); }
  void OnEnable() override { Note("enable"); }
  void OnStart() override { Note("start"); }
  void OnFixedUpdate() override { Note("fixed"); }
  void OnUpdate() override { Note("update"); }
  void OnLateUpdate() override { Note("late"); }
  void OnGui() override { Note("gui"); }
  void OnPause(bool paused) override { Note(paused ? "pause" : "resume"); }
  void OnQuit() override { Note("quit"); }
  void OnParentChange() override { Note("parent"); }
  void OnDisable() override { Note("disable"); }
  void OnDestroy() override { Note("destroy"); }
  int32_t ExecutionOrder() const override { return order; }
};

/// A recorder on a new object that is still inactive: prepare it, then `SetActive(true)` its owner.
inline Ref<Recorder> AddRecorder(Log& log, std::string name = "", int32_t order = 0) {
  auto object = SceneObject::Create(name);
  object->SetActive(false);
  auto recorder = object->AddComponent<Recorder>();
  recorder->log = &log;
  recorder->name = name;
  recorder->order = order;
  return recorder;
}

}  // namespace Engine
