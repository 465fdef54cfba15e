#pragma once

#include "engine/core/delegate.h"
#include "engine/drawing/renderer.h"
#include "engine/scene/scene_object.h"
#include "host/components/peeling/source_peel.h"
#include "host/components/peeling/sub_peel.h"

namespace App::Main::TinyModule::Peel {

/// Peels the skin off an object, where a finger or a knife goes along it. The skin comes off in strips, which roll up.
///
///     var peel = new PeelComponent(orange, 2, 0.05f);
///     peel.OnDetach = strip => { if (strip != null) strip.Owner.AddComponent<Rigidbody>(); };
///     // in each frame in which the knife touches the orange:
///     config.Center = hit.point;
///     config.Normal = hit.normal;
///     peel.Cull(config, payload);
///     peel.SetSubPosition(hit.point + hit.normal * config.Radius);
///     if (peel.Precent > 0.9f) Win();
class PeelComponent {
  REFLECT()
 public:
  /// Where and how to cut. All of it is in the world.
  class Config {
    REFLECT()
   public:
    Engine::Ref<Engine::Transform> Parent;  ///< The object below which the strips are made.
    std::shared_ptr<Engine::Material> PeelMaterial;
    Engine::Vector3 Center;                 ///< Where the knife is.
    Engine::Vector3 Normal = {0, 0, -1};    ///< The surface's normal at that place.
    Engine::Plane CameraZPlane;             ///< The plane in which the turns of the finger's way are measured.
    Engine::Vector3 Direction = {1, 0, 0};  ///< Where the knife is expected to go.
    float Radius = 0.2f;                    ///< Half the width of the strips.
    float MaxTotalCullLength = 5;           ///< A longer strip comes off. It is also the length that rolls up.
    float MinInvCullLength = 0.2f;          ///< A shorter way backwards doesn't count.
    float ClampAngle = 110;                 ///< A way is backwards from this angle to `Direction` on, in degrees.
    float MaxAngle = 90;                    ///< After a sharper turn, in degrees, the strip comes off.
  };
  class Payload {
    REFLECT()
   public:
    Engine::Vector3 Forward;  ///< The direction of the latest step, in the world.
    bool Valid = false;       ///< Whether there was one.
  };

  /// `division` tells how finely triangles are cut: see `SourcePeel`. A strip with an area below `minSubArea` is never
  /// shown.
  PeelComponent(Engine::Ref<Engine::SceneObject> go, int32_t division, float minSubArea);
  /// Begins with another object. It needs a `MeshFilter`, which gets a mesh of its own.
  void Create(Engine::Ref<Engine::SceneObject> go);
  /// Cuts along the way from the last place to this one. The first call only notes the place.
  void Cull(const Config& config, Payload& payload);
  void Detach();  ///< Lets the present strip come off.

  PROPERTY float Precent() const;  ///< Which part of the skin is gone, from 0 to 1.
  PROPERTY bool IsDisposed() const { return m_IsDisposed; }
  /// Called when a strip has come off, which is the caller's from then on. It is none when there was nothing to show.
  Engine::Delegate<void(Engine::Ref<Engine::MeshFilter>)> OnDetach;

  // These place the present strip, if there is one. It rolls about its own position, at the distance `Config.Radius`.
  void SetSubRotation(const Engine::Quaternion& rotation);
  void SetSubPosition(const Engine::Vector3& position);
  void SetSubScale(const Engine::Vector3& localScale);

  void Dispose();  ///< Frees its memory. The objects stay in the scene.
  static Engine::Quaternion Pow(const Engine::Quaternion& rotation, float power);

 private:
  HIDDEN void CutTo(const Engine::Vector3& local, const Engine::Vector3& normal, const Config& config);
  HIDDEN void AddStrip(const Config& config);

  HIDDEN Engine::Ref<Engine::MeshFilter> m_SourceFilter;
  HIDDEN std::shared_ptr<Engine::Mesh> m_SourceMesh;
  HIDDEN std::shared_ptr<SourcePeel> m_SourcePeel;
  HIDDEN Engine::Ref<Engine::MeshFilter> m_SubFilter;  // none between two strips
  HIDDEN std::shared_ptr<Engine::Mesh> m_SubMesh;
  HIDDEN std::shared_ptr<SubPeel> m_SubPeel;
  HIDDEN int32_t m_Division;
  HIDDEN float m_InitArea = 0;
  HIDDEN Engine::Matrix4x4 m_PrevToSub = Engine::Matrix4x4::Identity();
  HIDDEN std::vector<Engine::Vector3> m_PrevCheckDirections;  // of the present strip, in the camera's plane
  HIDDEN Engine::Vector3 m_PrevLocalCenter;
  HIDDEN Engine::Vector3 m_PrevCenter;
  HIDDEN Engine::Vector3 m_PrevNormal;
  HIDDEN bool m_HasPrev = false;
  HIDDEN float m_CurLength = 0;
  HIDDEN float m_MinSubArea;
  HIDDEN bool m_IsDisposed = false;
};

}  // namespace App::Main::TinyModule::Peel
