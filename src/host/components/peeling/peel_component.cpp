/*
 * Cuts skin from a copy of an object's mesh and gathers it in a strip that follows the knife. Cull
 * compares each place with the last one and passes real movement to CutTo, which takes triangles
 * from the source and appends them to the strip. Detach ends a strip when the knife finds no skin,
 * turns too far or has gone too long, and hands it to the listener. The last place is kept in the
 * object's own space, so moving the object alone cuts nothing.
 */
#include "host/components/peeling/peel_component.h"

#include "engine/core/guarded.h"
#include "engine/math/angles.h"

namespace App::Main::TinyModule::Peel {

using namespace Engine;

PeelComponent::PeelComponent(Ref<SceneObject> go, int32_t division, float minSubArea)
    : m_Division(division), m_MinSubArea(minSubArea) {
  Create(std::move(go));
}

void PeelComponent::Create(Ref<SceneObject> go) {
  if (m_IsDisposed) throw ObjectDisposedException("PeelComponent");
  const Ref<MeshFilter> filter = go->GetComponent<MeshFilter>();
  if (!filter) throw NullReferenceException();
  const std::shared_ptr<Mesh> mesh = filter->SharedMesh()->Copy();
  auto skin = std::make_shared<SourcePeel>();
  // The skin is read before any member changes, so an exception here leaves the earlier object in
  // use.
  skin->Read(*mesh);

  m_SourceFilter = filter;
  m_SourceMesh = mesh;
  m_SourcePeel = std::move(skin);
  m_InitArea = m_SourcePeel->MeshArea();
  m_SourceFilter->SetSharedMesh(m_SourceMesh);
  m_SubPeel = std::make_shared<SubPeel>();
  m_SubFilter = nullptr;
  m_SubMesh = nullptr;
  m_PrevToSub = Matrix4x4::Identity();
  m_PrevCheckDirections.clear();
  m_HasPrev = false;
  m_CurLength = 0;
}

void PeelComponent::Cull(const Config& config, Payload& payload) {
  const Ref<Transform> source = m_SourceFilter->GetTransform();
  Vector3 center = config.Center, normal = config.Normal, local = source->PointToLocal(center);
  if (m_HasPrev) {
    const Vector3 way = local - m_PrevLocalCenter;
    // The step is reported even if it is too short to cut or goes backwards.
    payload.Forward = source->DirectionToWorld(way.Normalized());
    payload.Valid = true;
    const float ahead = Vector3::Dot((center - m_PrevCenter).Normalized(), config.Direction);
    // With a ClampAngle of 110, the cosine is about -0.34, and a smaller `ahead` means a way
    // backwards. If it is also short, the knife is held at its last place.
    if (ahead < Angles::Cos(config.ClampAngle * Angles::kToRadians) && way.Length() < config.MinInvCullLength) {
      center = m_PrevCenter;
      normal = m_PrevNormal;
      local = source->PointToLocal(center);  // the object itself may have moved
    }
    // Returning without noting the place lets slow movement add up until it is long enough, and
    // spares CutTo a way without direction.
    if (Vector3::Distance(local, m_PrevLocalCenter) < 0.001f) return;
    CutTo(local, normal, config);
  }
  // This comes after CutTo, which still needs the old place. It also sets m_HasPrev again if a
  // strip came off, so the next one continues from here.
  m_PrevLocalCenter = local;
  m_PrevCenter = center;
  m_PrevNormal = normal;
  m_HasPrev = true;
}

void PeelComponent::CutTo(const Vector3& local, const Vector3& normal, const Config& config) {
  const Ref<Transform> source = m_SourceFilter->GetTransform();
  const Vector3 way = local - m_PrevLocalCenter, direction = way.Normalized();
  const float radius = config.Radius / source->LocalScale().x;
  Array<SourcePeel::VertexData> cut;
  // Cutting comes before any Detach below, so after a sharp turn these triangles begin the new
  // strip.
  m_SourcePeel->Cull(local, radius, m_Division, cut);
  if (cut.Length() == 0) return Detach();

  m_CurLength += way.Length();
  const Vector3 forward = source->DirectionToWorld(direction);
  const Vector3 origin = config.CameraZPlane.normal * -config.CameraZPlane.distance;
  // Projects the way onto the plane: with the normal (0, 0, 1), a forward of (0.6, 0, 0.8) becomes
  // (1, 0, 0).
  const Vector3 seen = (config.CameraZPlane.ClosestPoint(origin + forward) - origin).Normalized();
  const float limit = Angles::Cos(config.MaxAngle * Angles::kToRadians);
  // Comparing with every earlier direction makes gentle turns add up. After steps at 0, 40 and 80
  // degrees, one at 120 exceeds a MaxAngle of 90 against the first.
  const auto isTurn = [&](const Vector3& earlier) { return Vector3::Dot(earlier, seen) < limit; };
  if (m_CurLength > config.MaxTotalCullLength || std::ranges::any_of(m_PrevCheckDirections, isTurn)) Detach();
  if (m_IsDisposed) return;  // by the one who heard of that
  if (!m_SubFilter) AddStrip(config);

  // The strip is kept as the newest cut sees it: z is the way of the knife, and y is up from the surface.
  const Quaternion rotation = Quaternion::LookRotation(forward, normal);
  // Read from right to left: the knife's place moves to zero, the source's rotation is applied and
  // the strip's is undone, then all shifts by the radius. Scale is missing because AddStrip gives
  // the strip the source's own.
  const Matrix4x4 toSub = Matrix4x4::Place({0, 0, radius}, Pow(rotation, -1), {1, 1, 1}) *
                          Matrix4x4::Rotate(source->Rotation()) * Matrix4x4::Translate(-local);
  m_SubFilter->GetTransform()->SetRotation(rotation);
  // The old corners return to the source's space, where the new cut still is, so that one matrix
  // can then move both.
  m_SubPeel->ApplyTransform(m_PrevToSub.Inverse());
  m_SubPeel->Append(cut, local, direction, source->DirectionToLocal(normal).Normalized(), way.Length());
  m_SubPeel->ApplyTransform(toSub);
  if (m_SubPeel->MeshArea() > m_MinSubArea) m_SubPeel->Apply(*m_SubMesh, radius, config.MaxTotalCullLength, 0.8f);
  m_PrevCheckDirections.push_back(seen);
  m_PrevToSub = toSub;
  m_SourcePeel->Apply(*m_SourceMesh);
}

void PeelComponent::AddStrip(const Config& config) {
  const Ref<SceneObject> strip = SceneObject::Create("Sub Peel");
  strip->GetTransform()->SetParent(config.Parent);
  strip->GetTransform()->SetLocalScale(m_SourceFilter->GetTransform()->LocalScale());
  strip->AddComponent<MeshRenderer>()->SetSharedMaterial(config.PeelMaterial);
  m_SubFilter = strip->AddComponent<MeshFilter>();
  m_SubMesh = std::make_shared<Mesh>();
  m_SubFilter->SetSharedMesh(m_SubMesh);
}

void PeelComponent::Detach() {
  m_HasPrev = false;
  // The area has to be read before Clear empties the strip.
  if (m_SubFilter && m_SubPeel->MeshArea() < m_MinSubArea) {
    Destroy(m_SubFilter->Owner());
    m_SubFilter = nullptr;
  }
  m_SubPeel->Clear();
  m_SubMesh = nullptr;
  m_PrevCheckDirections.clear();
  m_CurLength = 0;
  m_PrevToSub = Matrix4x4::Identity();
  // It may still place the strip. Its errors must not lose the piece that was just cut.
  const auto onDetach = OnDetach;  // which may be replaced inside its own call
  if (onDetach) Guarded([&] { onDetach(m_SubFilter); });
  m_SubFilter = nullptr;
}

float PeelComponent::Precent() const {
  return m_InitArea == 0 ? 0 : 1 - std::clamp(m_SourcePeel->MeshArea() / m_InitArea, 0.f, 1.f);
}

// The next cut sets the rotation again, but leaves position and scale alone.
void PeelComponent::SetSubRotation(const Quaternion& rotation) {
  if (m_SubFilter) m_SubFilter->GetTransform()->SetRotation(rotation);
}
void PeelComponent::SetSubPosition(const Vector3& position) {
  if (m_SubFilter) m_SubFilter->GetTransform()->SetPosition(position);
}
void PeelComponent::SetSubScale(const Vector3& localScale) {
  if (m_SubFilter) m_SubFilter->GetTransform()->SetLocalScale(localScale);
}

void PeelComponent::Dispose() {
  if (std::exchange(m_IsDisposed, true)) return;
  m_SourcePeel->Dispose();
  m_SubPeel->Dispose();
  m_SourcePeel = nullptr;
  m_SubPeel = nullptr;
  m_PrevCheckDirections.clear();
}

Quaternion PeelComponent::Pow(const Quaternion& rotation, float power) {
  const float angle = Angles::Acos(rotation.w);
  // The angle is half that of the rotation, which must have a length of 1. A power of -1 flips x,
  // y and z and keeps w, which gives the inverse. The small summand avoids dividing zero by zero
  // when there is no rotation.
  const float part = Angles::Sin(angle * power) / (Angles::Sin(angle) + 0.000001f);
  return {rotation.x * part, rotation.y * part, rotation.z * part, Angles::Cos(angle * power)};
}

}  // namespace App::Main::TinyModule::Peel
