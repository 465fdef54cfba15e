/*
 * Draws a mask of fog over a square of ground and hands it to shaders as global values. Enabled
 * units put themselves into a list that the whole file shares, whether or not a manager exists
 * yet. While shown, the manager clears a borrowed texture to white in each late update, turns the
 * units into circles in texture coordinates, and has a material clear eight of them at a time.
 * Every such batch draws from one texture into another, so the mask is published after the last
 * one.
 */
#include "host/components/painting/plane_fog.h"

#include <algorithm>
#include <cmath>

#include "engine/core/console.h"
#include "engine/gpu/graphics.h"
#include "engine/scene/scene_object.h"

namespace App::Main::TinyModule::PlaneFog {

using namespace Engine;

namespace {

constexpr int32_t kSlots = 8;  // circles that one drawing clears

std::vector<Ref<PlaneFogUnit>> units;
Ref<PlaneFogManager> instance;

/// Writes into one of eight places, of which each vector holds two.
void SetSlot(const Array<Vector4>& vectors, int32_t slot, const Vector2& value) {
  // Slot 5, for example, goes to vector 2 and, being odd, to its z and w.
  Vector4& vector = vectors[static_cast<size_t>(slot / 2)];
  (slot % 2 == 0 ? vector.x : vector.z) = value.x;
  (slot % 2 == 0 ? vector.y : vector.w) = value.y;
}

}  // namespace

int32_t PlaneFogManager::Constants::PlaneFogColor() { return Shader::PropertyId("_PlaneFogColor"); }
int32_t PlaneFogManager::Constants::PlaneFogTexture() { return Shader::PropertyId("_PlaneFogTexture"); }
int32_t PlaneFogManager::Constants::PlaneFogCenters() { return Shader::PropertyId("_PFCenters"); }
int32_t PlaneFogManager::Constants::PlaneFogRadiuses() { return Shader::PropertyId("_PFRadiuses"); }
int32_t PlaneFogManager::Constants::PlaneFogParams() { return Shader::PropertyId("_PlaneFogParams"); }

void PlaneFogUnit::OnEnable() { PlaneFogManager::Register(this); }
void PlaneFogUnit::OnDisable() { PlaneFogManager::Unregister(this); }

Ref<PlaneFogManager> PlaneFogManager::Instance() { return instance; }
void PlaneFogManager::Register(const Ref<PlaneFogUnit>& unit) { units.push_back(unit); }
void PlaneFogManager::Unregister(const Ref<PlaneFogUnit>& unit) {
  // A unit that is being destroyed reads as none, but its handle is still the same.
  const auto found = std::ranges::find(units, unit.Handle(), &Ref<PlaneFogUnit>::Handle);
  if (found != units.end()) units.erase(found);
}

void PlaneFogManager::OnCreate() {
  if (instance) {
    Destroy(this);
    return Console::Error("同一时间只能存在一个 PlaneFogManager");
  }
  instance = this;
}
void PlaneFogManager::OnEnable() {
  // The comparison keeps a second manager, which OnCreate has turned away, from showing fog.
  if (instance == Ref<PlaneFogManager>(this) && m_ShowOnEnable) Show();
}
void PlaneFogManager::OnDisable() {
  if (m_IsShow) Hide();
}
void PlaneFogManager::OnDestroy() {
  if (instance) return;  // this was a second one
  units.clear();
}

void PlaneFogManager::TakeTexture() {
  // What is held goes back first, so calling Show twice or changing the size loses no borrowed
  // texture.
  ReleaseTexture();
  static const PixelFormat format = RenderTexture::Supports(PixelFormat::R8) ? PixelFormat::R8 : PixelFormat::RGBA8;
  m_FogTexture = RenderTexture::Borrow(m_FogTextureWidth, m_FogTextureHeight, 0, format);
}
void PlaneFogManager::ReleaseTexture() {
  if (m_FogTexture) RenderTexture::Return(m_FogTexture);
  m_FogTexture = nullptr;
}

void PlaneFogManager::Show() {
  TakeTexture();
  Graphics::SetKeyword(Constants::PlaneFog, true);
  m_IsShow = true;
}
void PlaneFogManager::Hide() {
  ReleaseTexture();
  Graphics::SetKeyword(Constants::PlaneFog, false);
  m_IsShow = false;
}

void PlaneFogManager::OnLateUpdate() {
  if (!m_IsShow) return;
  // The setters only note a new size; the texture follows here.
  if (m_FogTexture->Width() != m_FogTextureWidth || m_FogTexture->Height() != m_FogTextureHeight) TakeTexture();
  const auto active = RenderTexture::Active();
  RenderTexture::SetActive(m_FogTexture);
  DrawNow::Clear(false, true, Color::White());
  const Vector3 place = GetTransform()->Position();
  Graphics::SetGlobalVector(Constants::PlaneFogParams(), {1 / static_cast<float>(m_MapSize), place.x, place.z, 0});
  Graphics::SetGlobalColor(Constants::PlaneFogColor(), m_FogColor);
  DrawUnits();
  // DrawBatch replaces m_FogTexture, so publishing it before DrawUnits could leave shaders with a
  // texture that was already returned.
  Graphics::SetGlobalTexture(Constants::PlaneFogTexture(), m_FogTexture);
  RenderTexture::SetActive(active);
}

void PlaneFogManager::DrawUnits() {
  const float part = 1 / static_cast<float>(m_MapSize);
  const Vector3 place = GetTransform()->Position();
  int32_t slot = 0;
  Vector2 firstCenter, firstRadii;
  for (const Ref<PlaneFogUnit>& unit : units) {
    if (!unit) continue;
    // With a map size of 32, a unit 16 along x from the manager has a way of 0.5 and a center of
    // 0.75. An inner radius of 1 becomes 0.03125.
    const Vector3 way = (unit->GetTransform()->Position() - place) * part;
    const Vector2 center = {way.x * 0.5f + 0.5f, way.z * 0.5f + 0.5f};
    const Vector2 radii = {part * unit->InnerRadius(), part * unit->FadeRadius()};
    const float reach = radii.x + radii.y + 0.5f;
    // Circles that can't touch the mask take no slot. Written as a negation, the test also drops a
    // position that is not a number.
    if (!(std::abs(center.x - 0.5f) < reach && std::abs(center.y - 0.5f) < reach)) continue;
    if (slot == 0) {
      firstCenter = center;
      firstRadii = radii;
    }
    SetSlot(m_Centers, slot, center);
    SetSlot(m_Radiuses, slot, radii);
    if (++slot == kSlots) {
      DrawBatch();
      slot = 0;
    }
  }
  if (slot == 0) return;
  // The shader always takes eight circles, and the free slots still hold those of an earlier
  // batch. Repeating this batch's first circle overwrites them without clearing any other place.
  // With ten units, the second batch has two circles and six repeats.
  for (; slot < kSlots; ++slot) {
    SetSlot(m_Centers, slot, firstCenter);
    SetSlot(m_Radiuses, slot, firstRadii);
  }
  DrawBatch();
}

void PlaneFogManager::DrawBatch() {
  if (!m_FogMaterial) {
    m_FogMaterial = std::make_shared<Material>(m_FogShader ? m_FogShader : Shader::Find("Lumora/PlaneFog"));
  }
  if (!m_FogMaterial->GetShader()) return;  // nothing would be drawn over what the next texture happens to hold
  m_FogMaterial->SetVectors(Constants::PlaneFogCenters(), m_Centers);
  m_FogMaterial->SetVectors(Constants::PlaneFogRadiuses(), m_Radiuses);
  // A pass can't read the texture it draws into, so the mask so far is the source and a fresh one
  // the target. The next batch then builds on this result.
  const auto before = m_FogTexture;
  m_FogTexture = RenderTexture::Borrow(before->Width(), before->Height(), 0, before->Format());
  for (int32_t pass = 0; pass < m_FogMaterial->GetShader()->PassCount(); ++pass) {
    Graphics::Blit(before, m_FogTexture, m_FogMaterial, pass);
  }
  RenderTexture::Return(before);
}

}  // namespace App::Main::TinyModule::PlaneFog
