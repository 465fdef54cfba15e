#pragma once

#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/scene/designer_event.h"
#include "engine/tweens/tween.h"

/// Small components that make effects move.
namespace LumoraEffectToolkit {

/// Turns its object all the time.
class EffectAutoRotating : public Engine::Component {
  REFLECT()
 public:
  Engine::Vector3 XYZspeed;  ///< Degrees per second about the object's own axes.

 protected:
  void OnUpdate() override;
};

/// The axis about which `ModleLookAtCamera` turns.
enum class ModleLookAtCameraAxis { X轴, Y轴, Z轴, XYZ轴 };

/// Turns its object towards a camera.
class ModleLookAtCamera : public Engine::Component {
  REFLECT()
 public:
  ModleLookAtCameraAxis IntAxial = ModleLookAtCameraAxis::Y轴;
  Engine::Ref<Engine::Camera> LookAtCamera;  ///< Without one, it is the main camera.

 protected:
  void OnCreate() override;
  void OnUpdate() override;
};

/// Lets up to two textures of a material glide. Speeds count in textures per second. An axis that isn't animated takes its
/// speed as a fixed offset.
class UV_Animation : public Engine::Component {
  REFLECT()
 public:
  Engine::Text TexName = "_MainTex";
  bool UAnimation = true;
  float USpeed = 0;
  bool VAnimation = true;
  float VSpeed = 0;
  Engine::Text TexName2 = "_Mask";
  bool UAnimation2 = true;
  float USpeed2 = 0;
  bool VAnimation2 = true;
  float VSpeed2 = 0;
  std::shared_ptr<Engine::Material> m_Material;  ///< Without one, it is the renderer's.

 protected:
  void OnStart() override;
  void OnUpdate() override;

 private:
  struct Layer {
    Engine::Vector2 offset;
    Engine::Vector2 seen;  // the speeds at the last look
  };
  void Glide(Layer& layer, const Engine::Text& name, bool movesU, float u, bool movesV, float v) const;
  Layer _first HIDDEN, _second HIDDEN;
};

enum class TriggerType { Automatic, Manual };

/// Base of effects that begin after a while, or when somebody calls `Trigger`.
class SfxToolBase : public Engine::Component {
  REFLECT()
 public:
  TriggerType triggerType = TriggerType::Automatic;
  float triggerDelay = 0;  ///< Without a delay, the effect begins in the first frame, also when it is `Manual`.
  /// An effect invokes it when it is complete.
  std::shared_ptr<Engine::DesignerEvent> OnComplete = std::make_shared<Engine::DesignerEvent>();
  virtual void Trigger() = 0;

 protected:
  void OnEnable() override { _time = 0; }
  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override { OnComplete->RemoveAllListeners(); }

 private:
  float _time = 0;
};

class SfxShake : public SfxToolBase {
  REFLECT()
 public:
  Engine::Ref<Engine::Transform> target;
  bool useMainCamera = false;
  float duration = 0;
  float strength = 0;
  Engine::Vector3 vibratoVector = {1, 1, 1};
  int32_t vibrato = 0;
  float randomness = 0;
  void Trigger() override;

 private:
  Engine::TweenPtr _tween;
};

/// Writes what a camera sees, frame by frame, as pictures with transparent backgrounds. Game time stands still while it
/// writes. When all are written, it removes its own object.
class ParticleExporterFrame : public Engine::Component {
  REFLECT()
 public:
  Engine::Text folder = "PNG_Animations";  ///< The pictures lie in a folder of it that is named like the object.
  int32_t frameRate = 25;
  float frameCount = 100;
  bool screenresolution = false;  ///< Takes the screen's size, and not the one below.
  int32_t screenWidth = 960;
  int32_t screenHeight = 640;
  Engine::Ref<Engine::Camera> tagerCamera;

 protected:
  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  static Engine::Routine Capture(Engine::Ref<ParticleExporterFrame> exporter);
  void Write();
  std::vector<Engine::Color32> Render(int32_t width, int32_t height, const Engine::Color& background) const;

  Engine::Text _realFolder;
  int32_t _currentIndex = 0;
  float _timeScale = 1;
  bool _isCapturing = false;
  Engine::Ref<Engine::Camera> _exportCamera;
};

}  // namespace LumoraEffectToolkit
