#pragma once

#include "engine/jobs/native_array.h"
#include "host/gameplay/soft/jelly_softbody.h"

namespace Lumora::Nimbra::Softbody {

/// The springs of all bones. Derived classes go through them.
class JellyBones : public ISoftbody {
 public:
  void ResumeOriginal(const Bones& bones) override;
  void ApplyProperties(Engine::Ref<Engine::Transform> transform, const Bones& bones, const JellyProp& global,
                       const Engine::Array<JellyProp>& customs) override;
  void OnUpdate(Engine::Ref<Engine::Transform> transform, const Bones& bones,
                Engine::Ref<Engine::SkinnedMeshRenderer> renderer) override;

 protected:
  struct Body {
    Engine::Matrix4x4 toWorld, toLocal;
    float top, height;  // of what is drawn, in the world
    bool isLimited;     // whether a high intensity has an end
  };
  /// What one step needs. The springs lie in memory of their own, so any thread may move them.
  struct Step {
    Body body;
    const Engine::Vector3* originals;
    const JellyProp* props;
    JellyKnot* knots;
    Engine::Vector3* locals;
    void Move(int32_t bone) const;
  };
  virtual bool IsLimited() const = 0;
  virtual void MoveAll(const Step& step, int32_t count);
  void Release();

 private:
  Engine::NativeArray<Engine::Vector3> _originals;  // where the bones rest
  Engine::NativeArray<Engine::Vector3> _locals;     // where they are
  Engine::NativeArray<JellyKnot> _softKnots;
  Engine::NativeArray<JellyProp> _softProps;
};

/// Moves the bones on the main thread.
class JellySoftbodyPlain : public JellyBones {
  REFLECT()
 public:
  void OnAwake() override {}
  void OnDispose() override {}

 private:
  HIDDEN bool IsLimited() const override { return true; }
};

/// Moves the bones on all processors. With an intensity above 1 they overshoot.
class JellySoftbodyJobs : public JellyBones {
  REFLECT()
 public:
  void OnAwake() override;
  void OnDispose() override { Release(); }

 private:
  HIDDEN bool IsLimited() const override { return false; }
  HIDDEN void MoveAll(const Step& step, int32_t count) override;
  HIDDEN int32_t _processCount = 1;
};

}  // namespace Lumora::Nimbra::Softbody
