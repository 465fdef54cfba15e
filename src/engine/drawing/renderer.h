#pragma once

#include "engine/gpu/material.h"
#include "engine/gpu/mesh.h"
#include "engine/gpu/sprite.h"
#include "engine/scene/transform.h"

namespace Engine {

class Camera;

/// Components of this kind, beside a renderer, hear when cameras see it.
class IVisibilityReceiver {
  REFLECT(interface)
 public:
  virtual ~IVisibilityReceiver() = default;
  virtual void OnBecameVisible() {}    ///< To some camera, after none saw it.
  virtual void OnBecameInvisible() {}  ///< To the last one.
  /// Before `Camera::Current` draws it, and before anything of that drawing has begun: other cameras may draw here.
  virtual void OnWillBeDrawn() {}
};

/// Base of everything that cameras draw.
class Renderer : public Component {
  REFLECT()
 public:
  /// What it fills in the world.
  PROPERTY virtual Engine::Bounds Bounds() const = 0;
  PROPERTY bool IsVisible() const;  ///< To any camera in the last drawing.

  MARK(Stored) PROPERTY int32_t sortingOrder = 0;  ///< Higher ones are drawn over lower ones, wherever they are.
  MARK(Stored) PROPERTY uint32_t renderingLayers = 1;
  MARK(Stored) PROPERTY bool castsShadows = true;
  MARK(Stored) PROPERTY int32_t lightmapIndex = -1;
  MARK(Stored) PROPERTY Vector4 lightmapScaleOffset = { 1, 1, 0, 0 };

  /// The materials as they are shared with others. Once one of the next two was read, these are the own copies.
  PROPERTY Array<std::shared_ptr<Material>> SharedMaterials() const;
  void SetSharedMaterials(const Array<std::shared_ptr<Material>>& materials);
  PROPERTY std::shared_ptr<Material> SharedMaterial() const;
  void SetSharedMaterial(std::shared_ptr<Material> material);
  /// Copies of this renderer's own, made at the first read.
  PROPERTY Array<std::shared_ptr<Material>> Materials();
  void SetMaterials(const Array<std::shared_ptr<Material>>& materials) { SetSharedMaterials(materials); }
  PROPERTY std::shared_ptr<Material> GetMaterial();
  void SetMaterial(std::shared_ptr<Material> material) { SetSharedMaterial(std::move(material)); }

 protected:
  void OnEnable() override;  // an override calls these two
  void OnDisable() override;

  friend class DrawList;
  /// Draws the part that has the `index`th material, with one of its passes.
  HIDDEN virtual void DrawPart(int32_t index, const Material& material, int32_t pass) = 0;
  HIDDEN virtual std::shared_ptr<Material> DefaultMaterial() const { return nullptr; }  ///< Where none is set.

 private:
  std::span<IVisibilityReceiver* const> Receivers();
  MARK(Stored) std::vector<std::shared_ptr<Material>> _materials;
  std::vector<IVisibilityReceiver*> _receivers;  // of so many components
  size_t _componentCount = 0;
  std::shared_ptr<Material> _default;
  int32_t _place = -1;  // among all renderers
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
  PROPERTY std::shared_ptr<Mesh> GetMesh();  ///< A copy of its own, made at the first read.
  void SetMesh(std::shared_ptr<Mesh> mesh) { SetSharedMesh(std::move(mesh)); }

 private:
  MARK(Stored) std::shared_ptr<Mesh> _mesh;
  bool _ownsMesh = false;
};

class MeshRenderer : public Renderer {
  REFLECT()
 public:
  PROPERTY Engine::Bounds Bounds() const override;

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
  MARK(Stored) PROPERTY Ref<Transform> rootBone;
  float GetBlendShapeWeight(int32_t shape) const;
  void SetBlendShapeWeight(int32_t shape, float weight);
  /// The mesh as it is now, without bones.
  void Bake(const std::shared_ptr<Mesh>& into) const;

 protected:
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;

 private:
  MARK(Stored) std::shared_ptr<Mesh> _mesh;
  MARK(Stored) std::vector<Ref<Transform>> _bones;
  MARK(Stored) std::vector<float> _blendShapeWeights;
  mutable std::shared_ptr<Mesh> _posed;
};

/// A sprite in the world. Many of them cost one call to the device where they share texture and material.
class SpriteRenderer : public Renderer {
  REFLECT()
 public:
  PROPERTY Engine::Bounds Bounds() const override;
  MARK(Stored) PROPERTY std::shared_ptr<Sprite> sprite;
  MARK(Stored) PROPERTY Color color = { 1, 1, 1, 1 };
  MARK(Stored) PROPERTY bool flipX = false;
  MARK(Stored) PROPERTY bool flipY = false;

 protected:
  HIDDEN std::shared_ptr<Material> DefaultMaterial() const override;
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;
};

}  // namespace Engine
