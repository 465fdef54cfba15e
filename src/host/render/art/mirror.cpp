/*
 * Draws the scene as a mirror shows it, each time a camera is about to draw the mirror's renderer.
 * A hidden camera, kept for each viewing camera, takes over that camera's settings, gets a
 * reflected view that is cut off at the mirror, and draws into a texture for the materials. The
 * viewing cameras share this texture, so it is drawn anew for each of them. Cameras and texture
 * live until the component is disabled.
 */
#include "host/render/art/mirror.h"

#include <fmt/format.h>

#include "engine/drawing/rendering.h"
#include "engine/gpu/graphics.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Art {
namespace {

using Engine::Matrix4x4;
using Engine::Rendering;
using Engine::Vector3;
using Engine::Vector4;

bool isDrawing = false;  // a mirror in a mirror shows nothing new

/// The plane through a point, as the numbers a, b, c and d of ax + by + cz + d = 0.
Vector4 PlaneAt(const Vector3& point, const Vector3& normal, float offset) {
  // The offset moves the plane along its normal: through (0, 2, 0), facing up, with offset 0.07, d
  // is -2.07, so the plane lies at height 2.07.
  return {normal.x, normal.y, normal.z, -Vector3::Dot(normal, point) - offset};
}

// The normal must have length one, or the picture is distorted. For the plane at height 2.07 the
// second row becomes (0, -1, 0, 4.14), which takes height 3 to 1.14, equally far below.
Matrix4x4 ReflectionAbout(const Vector4& plane) {
  const float normal[] = {plane.x, plane.y, plane.z}, all[] = {plane.x, plane.y, plane.z, plane.w};
  Matrix4x4 matrix = Matrix4x4::Identity();
  for (int32_t row = 0; row < 3; ++row) {
    Vector4 values = matrix.GetRow(row);
    float* parts[] = {&values.x, &values.y, &values.z, &values.w};
    for (size_t column = 0; column < 4; ++column) *parts[column] -= 2 * normal[row] * all[column];
    matrix.SetRow(row, values);
  }
  return matrix;
}

/// Moves the near side of a view onto a plane in the camera's space, so that nothing before it is drawn.
Matrix4x4 CutAt(Matrix4x4 projection, const Vector4& plane) {
  const auto sign = [](float value) { return value > 0 ? 1.f : value < 0 ? -1.f : 0.f; };
  // The far corner of the view that lies furthest to the plane's positive side, brought back from
  // clip space to camera space.
  const Vector4 corner = projection.Inverse() * Vector4{sign(plane.x), sign(plane.y), 1, 1};
  const float distance = plane.x * corner.x + plane.y * corner.y + plane.z * corner.z + plane.w * corner.w;
  // On the plane the new depth is 0 - w, the near end; at the corner it is 2 - 1 = 1, the far end.
  // A distance of zero can't be divided by, so the projection then stays as it was.
  if (distance != 0) projection.SetRow(2, plane * (2 / distance) - projection.GetRow(3));
  return projection;
}

}  // namespace

Mirror::~Mirror() = default;

void Mirror::OnDisable() {
  // Materials may still have it, and would show the last reflection for ever.
  Engine::DestroyNow(Engine::Ref<Object>(_reflectionTexture.get()));
  _reflectionTexture = nullptr;
  // Each camera sits on an object made just for it, so the whole object goes. Clearing the map
  // makes the next draw build new ones.
  for (const auto& [id, camera] : _reflectionCameras) {
    if (camera) Engine::DestroyNow(camera->Owner());
  }
  _reflectionCameras.clear();
}

void Mirror::OnWillBeDrawn() {
  const auto renderer = Owner()->GetComponent<Engine::Renderer>();
  const CameraRef camera = Engine::Camera::Current();
  if (!Enabled() || !renderer || !renderer->IsActiveAndEnabled() || !renderer->SharedMaterial() || !camera || isDrawing)
    return;

  // Whatever happens below, other mirrors go on working.
  struct Guard {
    // Read before anything below sets it to zero, so the destructor restores the right count on
    // every way out.
    int32_t lamps = Rendering::PixelLightCount();
    Guard() { isDrawing = true; }
    ~Guard() {
      Rendering::SetPixelLightCount(lamps);
      Engine::Graphics::SetInvertFaces(false);
      isDrawing = false;
    }
  } guard;
  const CameraRef reflection = CreateMirrorObjects(camera);
  if (m_DisablePixelLights) Rendering::SetPixelLightCount(0);
  UpdateCameraModes(camera, reflection);
  DrawReflection(camera, reflection);
  // These are shared materials, so other objects that use them get the reflection too. It is set
  // at every draw because the texture may have been replaced.
  for (const auto& material : renderer->SharedMaterials()) {
    if (material && material->HasProperty("_Ref")) material->SetTexture("_Ref", _reflectionTexture);
  }
}

void Mirror::DrawReflection(const CameraRef& camera, const CameraRef& reflection) const {
  const Vector3 place = GetTransform()->Position(), eye = camera->GetTransform()->Position();
  const Vector3 normal = m_IsFlatMirror ? GetTransform()->Up() : (place - eye).Normalized();
  const Matrix4x4 mirrored = ReflectionAbout(PlaneAt(place, normal, m_ClipPlaneOffset));
  // Points are mirrored first and then seen by the camera, since the right-hand matrix acts first.
  const Matrix4x4 view = camera->ViewMatrix() * mirrored;
  reflection->SetViewMatrix(view);
  const Vector3 way = view.TransformVector(normal).Normalized();
  // The point already contains the clip offset, so the plane through it is made with offset 0.
  // Otherwise it would count twice.
  const Vector3 cut = view.TransformPoint(place + normal * m_ClipPlaneOffset);
  reflection->SetProjectionMatrix(CutAt(camera->ProjectionMatrix(), PlaneAt(cut, way, 0)));
  constexpr int32_t kWater = 1 << 4;  // mirrors of their own lie on this layer
  reflection->layers = m_ReflectLayers & ~kWater;
  reflection->target = _reflectionTexture;

  // Mirroring reverses the winding of triangles, so without this the front faces would be taken
  // for back faces.
  Engine::Graphics::SetInvertFaces(true);
  const Vector3 angles = camera->GetTransform()->EulerAngles();
  reflection->GetTransform()->SetPosition(mirrored.TransformPoint(eye));
  reflection->GetTransform()->SetEulerAngles({0, angles.y, angles.z});
  reflection->Render();
  reflection->GetTransform()->SetPosition(eye);
}

Mirror::CameraRef Mirror::CreateMirrorObjects(const CameraRef& camera) {
  const int32_t size = std::max(m_TextureSize, 1);
  if (!_reflectionTexture || _reflectionTexture->Width() != size) {
    _reflectionTexture = std::make_shared<Engine::RenderTexture>(size, size, 16);
    _reflectionTexture->SetName(fmt::format("__MirrorReflection{}", InstanceId()));
    _reflectionTexture->hideFlags = kHideAndDontSave;
  }
  CameraRef& reflection = _reflectionCameras[camera->InstanceId()];
  if (!reflection) {
    const auto object =
        Engine::SceneObject::Create(fmt::format("Mirror Refl Camera id{} for {}", InstanceId(), camera->InstanceId()));
    object->hideFlags = kHideAndDontSave;
    reflection = object->AddComponent<Engine::Camera>();
    // Disabled, so that it draws only when `DrawReflection` calls it.
    reflection->SetEnabled(false);
    object->AddComponent<Engine::Skybox>();
    object->GetTransform()->SetPosition(GetTransform()->Position());
    object->GetTransform()->SetRotation(GetTransform()->Rotation());
  }
  return reflection;
}

void Mirror::UpdateCameraModes(const CameraRef& from, const CameraRef& to) {
  const auto sky = from->Owner()->GetComponent<Engine::Skybox>(), own = to->Owner()->GetComponent<Engine::Skybox>();
  // Clears the sky when the viewing camera has none or has it switched off, so that an earlier one
  // doesn't remain.
  own->material = sky && sky->Enabled() ? sky->material : nullptr;
  to->clear = from->clear;
  to->background = from->background;
  to->farPlane = from->farPlane;
  to->nearPlane = from->nearPlane;
  to->orthographic = from->orthographic;
  to->fieldOfView = from->fieldOfView;
  to->SetAspect(from->Aspect());
  to->orthographicSize = from->orthographicSize;
  to->path = from->path;
}

}  // namespace Lumora::Nimbra::Art
