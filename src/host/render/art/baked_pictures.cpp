/*
 * Holds three components that prepare pictures for materials. The first lets a camera of its own
 * draw strokes into a mask, and shows or hides them over time by routines. The second renders a
 * texture through a material once per enabling and keeps a copy of the result. The last merges a
 * template's lightmaps into the scene's list and points the template's renderers at their new
 * places there.
 */
#include "host/render/art/baked_pictures.h"

#include <algorithm>

#include "engine/drawing/rendering.h"
#include "engine/gpu/graphics.h"
#include "engine/scene/routine.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Art {

void GraffitiTextureAnimation::OnEnable() {
  // The camera and its texture are made at the first enabling and used again at later ones. As a
  // child of this object, the camera moves along with it.
  if (!_camera) {
    const auto object = Engine::SceneObject::Create("GraffitiCame");
    object->GetTransform()->SetParent(GetTransform(), false);
    object->GetTransform()->SetLocalPosition({0, 0, -1});
    _camera = object->AddComponent<Engine::Camera>();
    _camera->isMain = false;
    _camera->clear = Engine::CameraClear::Color;
    _camera->background = {1, 1, 1, 1};
    _camera->farPlane = 2;
    _camera->orthographic = true;
    _camera->orthographicSize = 0.5f;
    _graffitiRT = std::make_shared<Engine::RenderTexture>(256, 256);
    _camera->target = _graffitiRT;
  }
  _isAnimation = true;
  StartRoutine(SetMaterials(this));
}
void GraffitiTextureAnimation::OnDisable() {
  _isAnimation = false;
  // Here just the component was switched off and its object still runs routines, so the strokes
  // can go one at a time.
  if (!Enabled()) {
    StartRoutine(ShowStrokes(this));
    return;
  }
  // The object itself is inactive or gone, so it runs no routine any more.
  const Objects strokes = *GraffitiObjects;  // a game may change the list meanwhile
  for (const auto& stroke : strokes) {
    if (stroke) stroke->SetActive(false);
  }
}

Engine::Routine GraffitiTextureAnimation::SetMaterials(SelfRef self) {
  co_yield Engine::WaitForEndOfFrame{};
  for (const auto& object : *self->ResultsObjects) {
    const auto renderer = object ? object->GetComponent<Engine::MeshRenderer>() : nullptr;
    const auto material = renderer ? renderer->GetMaterial() : nullptr;
    if (material) material->SetTexture("_MaskTex", self->_graffitiRT);
  }
  // The materials have their mask one frame before the first stroke's delay begins.
  co_yield Engine::WaitForEndOfFrame{};
  self->StartRoutine(ShowStrokes(self));
}
Engine::Routine GraffitiTextureAnimation::ShowStrokes(SelfRef self) {
  // A copy, because the list may change during the waits between strokes.
  const Objects strokes = *self->GraffitiObjects;
  for (size_t i = 0; i < strokes.size(); ++i) {
    co_yield Engine::WaitForSeconds{self->Doodletime};
    // Strokes appear from first to last and disappear the other way round: of three, 2 goes first,
    // then 1, then 0.
    const auto& stroke = self->_isAnimation ? strokes[i] : strokes[strokes.size() - 1 - i];
    if (stroke) stroke->SetActive(self->_isAnimation);
  }
}

void SaveMaterialResults::OnEnable() {
  const auto renderer = Owner()->GetComponent<Engine::Renderer>();
  if (!SourceTex || !renderer || !renderer->GetMaterial()) return;
  const int32_t width = SourceTex->Width(), height = SourceTex->Height();
  const auto active = Engine::RenderTexture::Active();
  const auto target = Engine::RenderTexture::Borrow(width, height);
  Engine::Graphics::Blit(SourceTex, target, ProcessingMaterial);
  // `ReadTarget` reads from the active target, so the borrowed one has to be active until the
  // pixels are copied. Then the former target comes back, and the borrowed one can be returned
  // because `result` has pixels of its own.
  Engine::RenderTexture::SetActive(target);
  auto result = std::make_shared<Engine::Texture>(width, height);
  result->ReadTarget({0, 0, static_cast<float>(width), static_cast<float>(height)}, 0, 0);
  result->Apply();
  Engine::RenderTexture::SetActive(active);
  Engine::RenderTexture::Return(target);
  renderer->GetMaterial()->SetMainTexture(result);
}

}  // namespace Lumora::Nimbra::Art

namespace LightMap {

void TemplateLightmapSaver::UpdateLightMap() {
  // Without renderers to adjust, the scene's lightmaps stay as they are.
  if (!m_RendererInfo || m_RendererInfo->empty()) return;
  const auto scenes = Engine::Rendering::Lightmaps();
  Textures all(scenes.begin(), scenes.end());
  std::vector<int32_t> places;  // of the template's lightmaps among those of the scene
  for (const auto& own : *m_Lightmaps) {
    auto found = std::ranges::find(all, own);
    // A lightmap the scene already has is shared, not added twice, so a repeated call doesn't
    // lengthen the list. With A and B in the scene and B and C in the template, `all` becomes A,
    // B, C and `places` becomes 1, 2.
    if (found == all.end()) found = all.insert(found, own);
    places.push_back(static_cast<int32_t>(found - all.begin()));
  }
  Engine::Rendering::SetLightmaps(
      Engine::Array<std::shared_ptr<Engine::Texture>>(std::span<const std::shared_ptr<Engine::Texture>>(all)));
  for (const RendererInfo& info : *m_RendererInfo) {
    if (!info.renderer) continue;
    const auto index = static_cast<size_t>(info.lightmapIndex);
    // Translates the template's index into the scene's: with `places` 1, 2, index 0 becomes 1. A
    // negative index turns into a huge `size_t`, fails the comparison and is kept unchanged.
    info.renderer->lightmapIndex = index < places.size() ? places[index] : info.lightmapIndex;
    info.renderer->lightmapScaleOffset = info.lightmapOffsetScale;
  }
}

}  // namespace LightMap
