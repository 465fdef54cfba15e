/*
 * Two off-screen cameras each draw into a texture of their own, and two quads show those textures.
 * On creation the textures are made before the materials receive them, so a later rebuild needs
 * `SetTexture` again. On start each quad is stretched to its camera's view, and the background
 * camera may be switched on for a single frame.
 */
#include "host/gameplay/painting/water/image_controller.h"

#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Water2D {

using namespace Engine;

void CameraCollection::OnCreate() { camera = Owner()->GetComponent<Camera>(); }

std::shared_ptr<Engine::RenderTexture> CameraCollection::RenderTexture() const { return camera->target; }

void CameraCollection::RebuildRenderTexturesAll(float ambiguity) {
  if (ambiguity == 0) return;
  if (!camera) OnCreate();  // its object has never been active
  // Goes before the sizes are read, because `main` may be this same camera.
  camera->target = nullptr;
  const Ref<Camera> main = Camera::Main() ? Camera::Main() : camera;
  const auto side = [&](int32_t pixels) {
    constexpr float kMost = 1 << 16;  // which no device allows
    // Clamped while still a float, since casting a value beyond the range of int32_t is undefined;
    // a NaN becomes 0. A width of 1920 with 0.5 gives 960.
    return static_cast<int32_t>(std::fmin(std::fmax(static_cast<float>(pixels) * ambiguity, 0.f), kMost));
  };
  camera->target = std::make_shared<Engine::RenderTexture>(
      side(main->PixelWidth()), side(main->PixelHeight()), 16, PixelFormat::RGBA4);
  camera->forcesTexture = true;
}

void CameraCollection::PlayRenderer() {
  Owner()->SetActive(true);  // or its routines wouldn't go on
  StartRoutine(RenderCurrentFrame(this));
}
Routine CameraCollection::RenderCurrentFrame(Ref<CameraCollection> self) {
  // Control returns here once the frame is drawn, so the texture is filled before the object is
  // switched off.
  co_yield WaitForEndOfFrame{};
  self->Owner()->SetActive(false);
}

void CameraCollection::OnDestroy() {
  if (camera) camera->target = nullptr;
}

void ImageController::OnCreate() {
  backgroundRenderer->GetTransform()->hideFlags = backgroundHideFlags;
  waterRenderer->GetTransform()->hideFlags = waterHideFlags;
  waterCollection->RebuildRenderTexturesAll(0.5f);
  backgroundCollection->RebuildRenderTexturesAll(1);
  SetTexture();
}
void ImageController::SetTexture() {
  const auto water = waterRenderer->SharedMaterial();
  water->SetMainTexture(waterCollection->RenderTexture());
  water->SetTexture("_BackgroundTex", backgroundCollection->RenderTexture());
  backgroundRenderer->SharedMaterial()->SetMainTexture(backgroundCollection->RenderTexture());
}

void ImageController::OnStart() {
  SetRendererScale(backgroundCollection->camera, backgroundRenderer->GetTransform());
  SetRendererScale(waterCollection->camera, waterRenderer->GetTransform());
  if (isFirstRender) backgroundCollection->PlayRenderer();
}
void ImageController::SetRendererScale(const Ref<Camera>& camera, const Ref<Transform>& trans) {
  // Subtracting opposite corners leaves the extent of the view in world axes. An unturned
  // orthographic camera that sees 10 by 6 units gives the scale (10, 6, 1).
  const Vector3 view = camera->ViewportToWorld({1, 1, 1}) - camera->ViewportToWorld({0, 0, 0});
  trans->SetLocalScale({view.x, view.y, 1});
}

}  // namespace Lumora::Nimbra::Water2D
