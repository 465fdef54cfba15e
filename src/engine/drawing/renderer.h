#pragma once

#include <optional>

#include "engine/gpu/material.h"
#include "engine/gpu/mesh.h"
#include "engine/gpu/sprite.h"
#include "engine/scene/transform.h"

namespace Engine {

class Camera;

/// A component beside a renderer implements this to be told when cameras see that renderer.
class IVisibilityReceiver {
  REFLECT(interface)
 public:
  virtual ~IVisibilityReceiver() = default;
  virtual void OnBecameVisible() {}    ///< Called when a camera sees the renderer and none did before.
  virtual void OnBecameInvisible() {}  ///< Called when no camera sees the renderer any more.
  /// Called before `Camera::Current` draws the renderer. Nothing of that camera's picture has been drawn yet, so other
  /// cameras may draw inside this call.
  virtual void OnWillBeDrawn() {}
};

/// Base of everything that cameras draw.
class Renderer : public Component {
  REFLECT()
 public:
  /// The box that encloses the renderer in the world.
  PROPERTY virtual Engine::Bounds Bounds() const = 0;
  PROPERTY bool IsVisible() const;  ///< Whether any camera saw the renderer in the last frame.

  /// Renderers with a higher order are drawn over those with a lower one, whatever their distance.
  PROPERTY int32_t sortingOrder = 0;
  PROPERTY uint32_t renderingLayers = 1;
  PROPERTY bool castsShadows = true;
  PROPERTY int32_t lightmapIndex = -1;
  PROPERTY Vector4 lightmapScaleOffset = {1, 1, 0, 0};

  /// The materials that this renderer shares with others. Reading `Materials` or `GetMaterial` replaces them by copies
  /// of its own.
  PROPERTY Array<std::shared_ptr<Material>> SharedMaterials() const;
  void SetSharedMaterials(const Array<std::shared_ptr<Material>>& materials);
  PROPERTY std::shared_ptr<Material> SharedMaterial() const;
  void SetSharedMaterial(std::shared_ptr<Material> material);
  /// This renderer's own copies of its materials, which are made when they are first read.
  PROPERTY Array<std::shared_ptr<Material>> Materials();
  void SetMaterials(const Array<std::shared_ptr<Material>>& materials) { SetSharedMaterials(materials); }
  PROPERTY std::shared_ptr<Material> GetMaterial();
  void SetMaterial(std::shared_ptr<Material> material) { SetSharedMaterial(std::move(material)); }

  /// The box along the axes of the renderer's object, and in its space. Only some kinds of renderers have one.
  HIDDEN virtual std::optional<Engine::Bounds> OwnBounds() const { return std::nullopt; }

  // For what draws. All renderers that are enabled, in any order:
  HIDDEN static std::vector<Renderer*>& Enabled();
  /// Call it after a frame's drawing. It notes who was seen, and tells those who aren't seen any more.
  HIDDEN static void EndFrame();
  /// The materials to draw with, with the standard one where none is set.
  HIDDEN std::span<const std::shared_ptr<Material>> DrawnMaterials() const;
  HIDDEN bool DrawsShadow();  ///< Whether a material can draw a shadow, and `castsShadows` is on.
  /// Where orders and distances are equal, the renderer with the highest number lies in front: the one that was switched on
  /// last.
  HIDDEN uint64_t Turn() const { return _turn; }
  /// Where the renderer was in the last frame, from the second call on. Before, it is where the renderer is now.
  HIDDEN Matrix4x4 PreviousToWorld() const;
  HIDDEN bool HasMoved() const;

 protected:
  void OnEnable() override;  // an override calls these two
  void OnDisable() override;

  friend class CullingResults;
  friend class RenderContext;
  friend class RendererList;
  /// Called before the parts are drawn for a camera, or for a light.
  HIDDEN virtual void GetReady() {}
  /// Draws the part of the renderer that uses the material number `index`, with one pass of that material.
  HIDDEN virtual void DrawPart(int32_t index, const Material& material, int32_t pass) = 0;
  /// The material that is used where none is set.
  HIDDEN virtual const std::shared_ptr<Material>& DefaultMaterial() const;
  uint64_t _turn = 0;  // counted up by `OnEnable`

 private:
  std::span<IVisibilityReceiver* const> Receivers();
  MARK(Stored) std::vector<std::shared_ptr<Material>> _materials;
  std::vector<IVisibilityReceiver*> _receivers;
  uint32_t _receiversVersion = 0;      // of its object's components
  int32_t _place = -1;                 // among all renderers
  std::optional<Matrix4x4> _previous;  // where it was a frame ago, when somebody wants to know
  bool _ownsMaterials = false;
  bool _isVisible = false;
  bool _isSeen = false;  // in the drawing that goes on
};

/// The mesh that a `MeshRenderer` beside it draws.
class MeshFilter : public Component {
  REFLECT()
 public:
  PROPERTY const std::shared_ptr<Mesh>& SharedMesh() const { return _mesh; }
  void SetSharedMesh(std::shared_ptr<Mesh> mesh);
  /// This filter's own copy of the mesh, which is made when it is first read.
  PROPERTY std::shared_ptr<Mesh> GetMesh();
  void SetMesh(std::shared_ptr<Mesh> mesh) { SetSharedMesh(std::move(mesh)); }

 private:
  MARK(Stored) std::shared_ptr<Mesh> _mesh;
  bool _ownsMesh = false;
};

class MeshRenderer : public Renderer {
  REFLECT()
 public:
  PROPERTY Engine::Bounds Bounds() const override;
  HIDDEN std::optional<Engine::Bounds> OwnBounds() const override;

 protected:
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;
};

/// A mesh that bones and blend shapes bend.
class SkinnedMeshRenderer : public Renderer {
  REFLECT()
 public:
  PROPERTY Engine::Bounds Bounds() const override;
  PROPERTY const std::shared_ptr<Mesh>& SharedMesh() const { return _mesh; }
  void SetSharedMesh(std::shared_ptr<Mesh> mesh);
  PROPERTY Array<Ref<Transform>> Bones() const;
  void SetBones(const Array<Ref<Transform>>& bones);
  PROPERTY Ref<Transform> rootBone;  ///< Where the skeleton begins. Only `Bones` move the mesh.
  float GetBlendShapeWeight(int32_t shape) const;
  void SetBlendShapeWeight(int32_t shape, float weight);
  /// Writes the mesh in its present pose into another mesh, which has no bones.
  void Bake(const std::shared_ptr<Mesh>& into) const;

 protected:
  HIDDEN void GetReady() override;
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;

 private:
  MARK(Stored) std::shared_ptr<Mesh> _mesh;
  MARK(Stored) std::vector<Ref<Transform>> _bones;
  MARK(Stored) std::vector<float> _blendShapeWeights;
  std::shared_ptr<Mesh> _posed;
};

/// Shows a sprite in the world. Sprites that share a texture and a material are drawn together, so many of them cost
/// little.
class SpriteRenderer : public Renderer {
  REFLECT()
 public:
  PROPERTY Engine::Bounds Bounds() const override;
  HIDDEN std::optional<Engine::Bounds> OwnBounds() const override;
  PROPERTY std::shared_ptr<Sprite> sprite;
  PROPERTY Color color = {1, 1, 1, 1};
  PROPERTY bool flipX = false;
  PROPERTY bool flipY = false;

 protected:
  HIDDEN const std::shared_ptr<Material>& DefaultMaterial() const override;
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;
};

}  // namespace Engine
