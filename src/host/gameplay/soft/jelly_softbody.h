#pragma once

#include "engine/drawing/renderer.h"

/// Bodies that wobble like jelly.
namespace Lumora::Nimbra::Softbody {

/// How a bone wobbles.
struct JellyProp {
  REFLECT(struct)
  int32_t index = -1;       ///< The bone that a custom entry is for, by its place in the list of bones.
  float intensity = 1;      ///< How far the bone goes along.
  float stiffness = 1;      ///< How strongly it is drawn back to its place.
  float damping = 0.75f;    ///< The part of its speed that it keeps from step to step.
  float threshold = 0.02f;  ///< The furthest that it leaves its place.

  PROPERTY static JellyProp Default() { return {}; }
};

/// A point on a spring, which runs after another point.
struct JellyKnot {
  REFLECT(struct)
  Engine::Vector3 position;  ///< In the world.

  JellyKnot() = default;
  explicit JellyKnot(const Engine::Vector3& place) : position(place) {}
  /// Moves the knot one step towards `start`. Returns false when it has come to rest there.
  bool Shake(const Engine::Vector3& start, float stiffness, float damping);

 private:
  Engine::Vector3 _velocity;
};

using Bones = Engine::Array<Engine::Ref<Engine::Transform>>;

/// Calculates the movements of a `JellySoftbody`.
class ISoftbody {
  REFLECT(interface)
 public:
  virtual ~ISoftbody() = default;
  virtual void OnAwake() = 0;
  virtual void ResumeOriginal(const Bones& bones) = 0;  ///< Puts the bones back to where they rest.
  /// Takes the bones' present places for those at rest. `customs` has the settings of single bones, `global` is for all
  /// others.
  virtual void ApplyProperties(Engine::Ref<Engine::Transform> transform, const Bones& bones, const JellyProp& global,
                               const Engine::Array<JellyProp>& customs) = 0;
  virtual void OnUpdate(Engine::Ref<Engine::Transform> transform, const Bones& bones,
                        Engine::Ref<Engine::SkinnedMeshRenderer> renderer) = 0;
  virtual void OnDispose() = 0;
};

/// Lets the bones of a character wobble when it moves: the higher a bone lies, the more.
///
///     {"type": "Lumora.Nimbra.Softbody.JellySoftbody", "_renderer": "#Jelly/Skin", "_bones": ["#Jelly/Belly", "#Jelly/Head"],
///      "_global": {"intensity": 1, "stiffness": 0.3, "damping": 0.9, "threshold": 0.1}}
///
/// It sits on the object in which the bones lie. It moves them itself, so an animator can't move the same ones.
class JellySoftbody : public Engine::Component {
  REFLECT()
 public:
  enum class CodeMode { Plain, Jobs };
  enum class UpdateMode { PhysicsStep, AfterUpdate, Custom };

  PROPERTY Engine::Ref<Engine::SkinnedMeshRenderer> Renderer() const { return _renderer; }
  void SetRenderer(Engine::Ref<Engine::SkinnedMeshRenderer> renderer) { _renderer = std::move(renderer); }
  /// The bones that wobble. Call `ApplyProperties` after a change.
  PROPERTY const Softbody::Bones& Bones() const { return _bones; }
  void SetBones(const Softbody::Bones& bones) { _bones = bones; }
  PROPERTY const Engine::Array<JellyProp>& Customs() const { return _customs; }  ///< The settings of single bones.
  PROPERTY float Threshold() const { return _threshold; }  ///< From 0 to 0.1. Bones go by their own thresholds instead.
  void SetThreshold(float value) { _threshold = std::fmin(std::fmax(value, 0.f), 0.1f); }

  void UpdateSoftbody();  ///< Does one step. Call it only in the mode `Custom`; otherwise the component does.
  void StartSimulation() { _isSimulation = true; }
  void StopSimulation() { _isSimulation = false; }  ///< The bones stay where they are.
  void ResumeOriginal();                            ///< Puts the bones back to where they rest.
  void ApplyProperties();  ///< Reads the settings again, and takes the bones' present places for those at rest.
  void FillBones();        ///< Takes all bones of the renderer. For editors.

 protected:
  void OnCreate() override;
  void OnEnable() override { ApplyProperties(); }
  void OnFixedUpdate() override;
  void OnLateUpdate() override;
  void OnDestroy() override;

 private:
  MARK(Stored) CodeMode _codeMode = CodeMode::Plain;
  MARK(Stored) UpdateMode _updateMode = UpdateMode::PhysicsStep;
  MARK(Stored) Engine::Ref<Engine::SkinnedMeshRenderer> _renderer;
  MARK(Stored) Softbody::Bones _bones;
  MARK(Stored) JellyProp _global;
  MARK(Stored) Engine::Array<JellyProp> _customs;
  MARK(Stored) float _threshold = 0.02f;
  MARK(Stored) bool _isSimulation = true;
  HIDDEN std::shared_ptr<ISoftbody> _softbody;
};

}  // namespace Lumora::Nimbra::Softbody
