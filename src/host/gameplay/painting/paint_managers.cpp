/*
 * Implements the concrete painters, each reached through one kept instance. The cover painters
 * fill in the steps their base leaves open: which materials there are, what the brush paints and
 * how a stamp is drawn. The UI painter also replaces the lookup of the touched place.
 * `PaintManager` stands apart, with a canvas and a material of its own: `Init` builds both, and
 * `OldPainting` goes from screen point to texture coordinate to stamp.
 */
#include "host/gameplay/painting/paint_managers.h"

#include <cmath>
#include <numbers>

#include "engine/scene/scene_object.h"
#include "engine/ui/event_system.h"
#include "engine/ui/pointer_events.h"
#include "host/gameplay/painting/canvas_steps.h"
#include "host/gameplay/painting/kept_objects.h"
#include "host/interaction/math/ui_math.h"

namespace Lumora::Nimbra::Paint {

using namespace Engine;

void ShaderPainter::CreateMaterials() {
  const std::shared_ptr<Shader> shader = Shader::Find(_shader);
  // One shader, but four materials, because each holds its own textures.
  for (MaterialPtr* material : {&_material, &_progressMat, &_areaPaintMat, &_areaPaintProgressMat}) {
    *material = std::make_shared<Material>(shader);
  }
  // Set once here, as `SetBrushTexture` leaves this material alone. `_whiteBrushTexture` therefore
  // has to exist before this runs.
  _areaPaintProgressMat->SetMainTexture(_whiteBrushTexture);
}

void ShaderPainter::SetBrushTexture(const TexturePtr& brushTexture, const TexturePtr& pictureTexture,
                                    bool changeBrushSize) {
  if (!_material) return;  // before `Init`, or after `Destroy`
  _material->SetTexture("_Brush", brushTexture);
  _material->SetMainTexture(pictureTexture);
  // The progress gets the same brush shape as the canvas, but with the white texture in place of
  // the picture.
  _progressMat->SetTexture("_Brush", brushTexture);
  _progressMat->SetMainTexture(_whiteBrushTexture);
  _areaPaintMat->SetMainTexture(pictureTexture);
  if (changeBrushSize) _brushSize = brushTexture->Width();
}

TexturePtr ShaderPainter::GetPaintTexture() const { return _material ? _material->MainTexture() : nullptr; }

void ShaderPainter::OnDrawEachCoord(float x, float y) { DrawSquare({x, y}, StampRadius()); }

const std::shared_ptr<NoAlphaCoverPaintManager>& NoAlphaCoverPaintManager::Instance() {
  return KeptOrNew<NoAlphaCoverPaintManager>();
}
void NoAlphaCoverPaintManager::Destroy() {
  CoverPaintBase::Destroy();
  // Comes last, because this may drop the final reference to the object itself; no member may be
  // used after it.
  Kept<NoAlphaCoverPaintManager>() = nullptr;
}

const std::shared_ptr<WithAlphaCoverPaintManager>& WithAlphaCoverPaintManager::Instance() {
  return KeptOrNew<WithAlphaCoverPaintManager>();
}
void WithAlphaCoverPaintManager::Destroy() {
  CoverPaintBase::Destroy();
  Kept<WithAlphaCoverPaintManager>() = nullptr;
}

void WithAlphaCoverPaintManager::OnDrawEachCoord(float x, float y) {
  const float radius = StampRadius();
  const Vector2 middle = {0.5f, 0.5f};
  constexpr int32_t kCorners = 16;
  // Draws the circle as 8 quads, each made of the centre and three neighbouring points of the rim,
  // so one quad spans two of the 16 slices. For `corner` 0 the rim points lie at 0, -22.5 and -45
  // degrees; the last quad starts at 14 and ends at 12, where the one before begins.
  for (int32_t corner = 0; corner < kCorners; corner += 2) {
    Array<Vector2> uv = {middle, {}, {}, {}};
    Array<Vector3> places = {{x, y, 0}, {}, {}, {}};
    for (size_t i = 1; i < 4; ++i) {
      const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(corner + 1 - static_cast<int32_t>(i)) /
                          static_cast<float>(kCorners);
      const Vector2 side = {std::cos(angle), std::sin(angle)};
      // The rim lies 0.5 from the middle of the brush's picture, so the circle touches its sides
      // and the picture's corners are never drawn. At angle 0 this is (1, 0.5), placed at x +
      // radius.
      uv[i] = middle + side * 0.5f;
      places[i] = {x + side.x * radius, y + side.y * radius, 0};
    }
    DrawNow::Quad(uv, places);
  }
}

const std::shared_ptr<UIPaintManager>& UIPaintManager::Instance() { return KeptOrNew<UIPaintManager>(); }
void UIPaintManager::Destroy() {
  CoverPaintBase::Destroy();
  Kept<UIPaintManager>() = nullptr;
}

// Asks the UI's event system instead of casting a ray at colliders, so `_camera` and `_uvIndex`
// play no part here.
Vector2 UIPaintManager::ScreenPosToUV(const Vector2& screenPos) {
  const Ref<EventSystem> events = EventSystem::Current();
  if (!events) return kNowhere;
  const auto pointer = std::make_shared<PointerEventData>();
  pointer->position = screenPos;
  for (const UiHit& hit : events->RaycastAll(pointer)) {
    // The camera that was given needn't be the one that shows the picture.
    if (IsModel(hit.object)) return Math::UIMath::ScreenPositionToUV(screenPos, hit.object, hit.camera);
  }
  return kNowhere;
}

// Needs the materials to exist. Only the brush's own material changes; the one for areas keeps its
// picture.
void UIPaintManager::SetPaintTexture(const TexturePtr& texture) { _material->SetMainTexture(texture); }

const std::shared_ptr<PaintManager>& PaintManager::Instance() { return KeptOrNew<PaintManager>(); }

// The order matters: the canvas must exist before it is filled, and the material before it gets
// the brush. Brush scale and brightness limits are set here too, so other values have to be given
// after this call.
void PaintManager::Init(const Text& modelName, const TexturePtr& brushTexutre, const Color& color,
                        int32_t renderTextureSize, const Ref<Camera>& camera) {
  _modelName = modelName;
  _renderTextureSize = std::max(renderTextureSize, 1);
  SetCamera(camera);
  _renderTexture = CreateRenderTexture(_renderTextureSize);
  InitRenderTexture(color);
  _material = std::make_shared<Material>(Shader::Find("Custom/Painting"));
  _brushScale = 0.1f;
  SetBrushTexture(brushTexutre);
  UseSHV(true, 0.95f);
}
void PaintManager::InitRenderTexture(const Color& color) { Fill(_renderTexture, color); }
void PaintManager::SetBrushTexture(const TexturePtr& texture) {
  _material->SetMainTexture(texture);
  _brushSize = texture->Width();
}
void PaintManager::SetBrushColor(const Color& color) { _material->SetMainColor(color); }

void PaintManager::OldPainting(const Vector2& screenPosition) {
  _screenPosition = screenPosition;
  // The canvas is checked twice because `HitUVPosition` calls the paint success action, which may
  // call `Destroy`.
  if (!_renderTexture || !HitUVPosition() || !_renderTexture) return;
  PaintOver(_renderTexture, AreaOf({&_textureCoord, 1}), [&] {
    if (DrawNow::SetPass(_material, 0)) OnDrawEachCoord(_textureCoord.x, _textureCoord.y);
  });
}
void PaintManager::OnDrawEachCoord(float x, float y) {
  // Runs inside the drawing, after the material's pass was set and before the square is drawn.
  if (onDrawEachCoordAction) onDrawEachCoordAction({x, y});
  DrawSquare({x, y}, StampRadius());
}

void PaintManager::Destroy() {
  _renderTexture = nullptr;
  _material = nullptr;
  Kept<PaintManager>() = nullptr;
}

}  // namespace Lumora::Nimbra::Paint
