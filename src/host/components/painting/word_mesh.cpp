/*
 * Keeps a texture for each stroke and paints into it. Init gives the stroke its own material and
 * texture and fills that; Write then stamps the pen at the given places, and CompleteWrite covers
 * everything with one colour. Init has to come first, as it makes the texture that the other two
 * draw into. A stroke in several pieces only passes materials on and resets its marks.
 */
#include "host/components/painting/word_mesh.h"

#include "engine/core/numbers.h"
#include "engine/hot/scene_adaptors.h"
#include "host/gameplay/painting/canvas_steps.h"

namespace ChineseCharacters {

using namespace Engine;

Array<Vector3> WordMesh::MeshVertices() const { return WordMeshFilter->SharedMesh()->Vertices(); }

void WordMesh::InitMaterial(const std::shared_ptr<Material>& material) {
  if (!material) return;
  const auto present = WordMeshRender->SharedMaterial();
  // Keeping a material with the same shader also keeps the main texture that Init has set on it.
  if (present && present->GetShader() == material->GetShader()) return;
  // The copy lets each stroke show its own texture without changing the material that was passed
  // in.
  WordMeshRender->SetMaterial(std::make_shared<Material>(material));
}

void WordMesh::Init(const Color& color, const std::shared_ptr<Material>& material) {
  InitMaterial(material);
  // Made once and used again by later calls, which then only fill it. The material must be in
  // place by now, since it takes the texture.
  if (!_drawTexture) {
    _drawTexture = CreateRenderTexture(Numbers::Truncate(_textureSize.x), Numbers::Truncate(_textureSize.y));
    WordMeshRender->GetMaterial()->SetMainTexture(_drawTexture);
  }
  CleanTexture(_drawTexture, color == Color::Clear() ? Color::White() : color);
}

void WordMesh::Write(const std::vector<Vector2>& uvPos, const std::shared_ptr<Material>& penMaterial) {
  std::vector<Vector2> points;
  for (const Vector2& uv : uvPos) points.push_back({uv.x * _textureSize.x, uv.y * _textureSize.y});
  DrawBrush(points, _drawTexture, penMaterial, 0.4f);
}
void WordMesh::CompleteWrite(const Color& color) { CleanTexture(_drawTexture, color); }

void WordMesh::DrawBrush(const std::vector<Vector2>& uv, const std::shared_ptr<RenderTexture>& target,
                         const std::shared_ptr<Material>& painterMaterial, float scale) {
  const Lumora::Nimbra::Paint::UnitCanvas drawing(target);
  if (!DrawNow::SetPass(painterMaterial, 0)) return;
  for (const Vector2& point : uv) {
    const auto picture = painterMaterial->MainTexture();
    const Vector2 size = {static_cast<float>(picture->Width()) * scale, static_cast<float>(picture->Height()) * scale};
    // Half the size is taken off so that the stamp is centred on the point, and the division turns
    // pixels into parts of the texture. With a pen 50 pixels wide, a scale of 0.4 and a texture of
    // 128, a stamp at 64 is 20 wide and begins at 54 / 128.
    DrawNow::Quad({0, 0, 1, 1}, {(point.x - size.x / 2) / _textureSize.x, (point.y - size.y / 2) / _textureSize.y,
                                 size.x / _textureSize.x, size.y / _textureSize.y});
  }
}

std::shared_ptr<RenderTexture> WordMesh::CreateRenderTexture(int32_t width, int32_t height) {
  auto texture = std::make_shared<RenderTexture>(width, height, 24);
  CleanTexture(texture);
  return texture;
}
void WordMesh::CleanTexture(const std::shared_ptr<RenderTexture>& texture, const Color& color) {
  Lumora::Nimbra::Paint::Fill(texture, color);
}
void WordMesh::CleanTexture(const std::shared_ptr<RenderTexture>& texture) { CleanTexture(texture, Color::Clear()); }

// The marks get their number here, so SubStrokes must be filled before this runs.
void WordMeshMuti::OnCreate() { SubStrokesWriteEnd = Array<bool>(SubStrokes.size()); }
void WordMeshMuti::Init(const std::shared_ptr<Material>& material) {
  std::ranges::fill(SubStrokesWriteEnd, false);
  InitMaterial(material);
}
void WordMeshMuti::InitMaterial(const std::shared_ptr<Material>& material) {
  for (const Ref<WordMesh>& piece : SubStrokes) piece->InitMaterial(material);
}

namespace {

class StrokeAdaptor : public Hot::ComponentAdaptor<IWordMesh> {
 public:
  void InitMaterial(const std::shared_ptr<Material>& material) override { Ask("InitMaterial", material); }
};
const Hot::CommonAdaptor strokes(Hot::AdaptorKind::Of<StrokeAdaptor, IWordMesh>());

}  // namespace
}  // namespace ChineseCharacters
