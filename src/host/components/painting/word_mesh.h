#pragma once

#include "engine/drawing/renderer.h"
#include "engine/gpu/render_texture.h"

/// Writing with a finger: a character is a `WriteWord`, whose strokes are meshes that take the paint.
///
///     word.Init(paper, Color.White);
///     WordMesh stroke = word.Strokes[current];
///     stroke.Write(new List<Vector2> {hit.uv}, pen);       // where the finger meets the stroke's collider
///     stroke.CompleteWrite(ink);                           // all of it, once the child has got to its end
namespace ChineseCharacters {

/// What a game notes about one point of a stroke's path.
class WordPointData {
  REFLECT()
 public:
  int32_t Index = 0;
  int32_t LineIndex = 0;
  Engine::Vector3 OriginalPosition;
  float Progress = 0;
  Engine::Vector3 ProjectPosition;
};

/// Base of strokes. Its fields are for the game, which knows how far the child has got.
class IWordMesh : public Engine::Component {
  REFLECT(class)
 public:
  Engine::Array<Engine::Vector3> PathPoints;  ///< The way that the finger has to go.
  float PathLength = 0;
  Engine::Array<float> StrokeProgress;
  MARK(Unsaved) std::shared_ptr<std::vector<std::shared_ptr<WordPointData>>> PathPointDatas;
  Engine::Array<Engine::Vector3> Vertices;

  virtual void InitMaterial(const std::shared_ptr<Engine::Material>& material) = 0;
  // Both keep the array itself, not a copy of it.
  void CopyPoints(const Engine::Array<Engine::Vector3>& pathPoint) { PathPoints = pathPoint; }
  void CopyVertices(const Engine::Array<Engine::Vector3>& vertices) { Vertices = vertices; }
};

/// One stroke. It shows a texture of its own, into which it is written.
class WordMesh : public IWordMesh {
  REFLECT()
 public:
  Engine::Ref<Engine::MeshFilter> WordMeshFilter;
  Engine::Ref<Engine::MeshRenderer> WordMeshRender;

  /// The corners of the mesh.
  MARK(name("Vertices")) PROPERTY Engine::Array<Engine::Vector3> MeshVertices() const;

  /// Gives the stroke a copy of a material, unless it has one with the same shader.
  void InitMaterial(const std::shared_ptr<Engine::Material>& material) override;
  /// Gets the stroke ready and fills it with a colour. Transparent black stands for white.
  void Init(const Engine::Color& color, const std::shared_ptr<Engine::Material>& material);
  /// Stamps the pen's main texture at places of the stroke's texture, which go from (0, 0) to (1, 1).
  void Write(const std::vector<Engine::Vector2>& uvPos, const std::shared_ptr<Engine::Material>& penMaterial);
  void CompleteWrite(const Engine::Color& color);  ///< Fills the whole stroke.

  // The steps of all that. The texture that they draw into stays the active target.
  /// `uv` counts pixels here. With a `scale` of 1, a stamp has the size of the pen's texture.
  void DrawBrush(const std::vector<Engine::Vector2>& uv, const std::shared_ptr<Engine::RenderTexture>& target,
                 const std::shared_ptr<Engine::Material>& painterMaterial, float scale);
  std::shared_ptr<Engine::RenderTexture> CreateRenderTexture(int32_t width, int32_t height);
  void CleanTexture(const std::shared_ptr<Engine::RenderTexture>& texture, const Engine::Color& color);
  void CleanTexture(const std::shared_ptr<Engine::RenderTexture>& texture);

 private:
  HIDDEN std::shared_ptr<Engine::RenderTexture> _drawTexture;
  MARK(Stored) Engine::Vector2 _textureSize = { 128, 128 };
};

/// A stroke that is drawn in several pieces.
class WordMeshMuti : public IWordMesh {
  REFLECT()
 public:
  std::vector<Engine::Ref<WordMesh>>
      SubStrokes;  ///< The first one stands for the whole stroke in the order of writing.
  /// Whether each piece is finished, for the game to set.
  MARK(Unsaved) Engine::Array<bool> SubStrokesWriteEnd;

  void Init(const std::shared_ptr<Engine::Material>& material);
  void InitMaterial(const std::shared_ptr<Engine::Material>& material) override;

 protected:
  void OnCreate() override;
};

}  // namespace ChineseCharacters
