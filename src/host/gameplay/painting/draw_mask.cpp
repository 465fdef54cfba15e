/*
 * Keeps a one-channel render texture, smaller than the screen by a power of two, into which
 * brushes are stamped. `Draw` and `Add` record their shader values in the command buffer and hand
 * over to `Run`, which adds the target and the quad, executes everything and empties the buffer.
 * `m_Scale` turns screen pixels into texels for drawing and counting alike. `GetPercent` needs
 * `SetReadable(true)` first, since it copies the mask into a second texture and counts there.
 */
#include "host/gameplay/painting/draw_mask.h"

#include "engine/drawing/camera.h"
#include "engine/gpu/graphics.h"

namespace Lumora::Nimbra::DrawMask {

using namespace Engine;

// The spelling of these names is a contract with the shader: a property declared there as
// `_MaskBrushTexture` would not receive the brush.
int32_t DrawMask::Constants::BurshTexture() { return Shader::PropertyId("_MaskBurshTexture"); }
int32_t DrawMask::Constants::FullScreenProj() { return Shader::PropertyId("_FullScreenProj"); }
int32_t DrawMask::Constants::QuadST() { return Shader::PropertyId("_QuadST"); }
int32_t DrawMask::Constants::MaskTextureParams0() { return Shader::PropertyId("_MaskTextureParams0"); }
int32_t DrawMaskConstants::MaskTexture() { return Shader::PropertyId("_MaskTexture"); }

const std::shared_ptr<Mesh>& DrawMask::Constants::Quad() {
  static const auto quad = [] {
    auto mesh = std::make_shared<Mesh>();
    mesh->SetName("Quad");
    mesh->SetVertices({{-1, -1, 0}, {-1, 1, 0}, {1, -1, 0}, {1, 1, 0}});
    mesh->SetUv({{0, 0}, {0, 1}, {1, 0}, {1, 1}});
    // Both triangles share the edge from corner 1 to corner 2, so together they fill the square
    // once.
    mesh->SetTriangles({0, 1, 2, 2, 1, 3});
    mesh->Apply(true);
    return mesh;
  }();
  return quad;
}

DrawMask::DrawMask(int32_t width, int32_t height, int32_t downSample, int32_t adapterWidth, int32_t adapterHeight)
    : m_Command(std::make_shared<CommandBuffer>("DrawMask")),
      m_Scale(1 / static_cast<float>(1u << (downSample & 31))),
      m_Width(width),
      m_Height(height) {
  // The shift is masked to 0..31, as for `m_Scale`, because shifting by the type's width or more
  // is undefined. The 64-bit 1 keeps 1 << 31 positive. Remainders are dropped: 1922 pixels with a
  // `downSample` of 2 give 480 texels.
  const auto side = [&](int32_t pixels) { return static_cast<int32_t>(pixels / (int64_t{1} << (downSample & 31))); };
  m_InternalTexture = std::make_shared<RenderTexture>(side(width), side(height), 0, PixelFormat::R8);
  SetAdapterWidth(adapterWidth);
  SetAdapterHeight(adapterHeight);
  // Has to follow the creation of the texture, because `Reset` does nothing without one.
  Reset();
}
DrawMask::DrawMask(int32_t width, int32_t height, int32_t downSample)
    : DrawMask(width, height, downSample, Screen::Width(), Screen::Height()) {}

void DrawMask::Init(const std::shared_ptr<Shader>& drawShader) {
  m_DrawMaterial = drawShader ? std::make_shared<Material>(drawShader) : nullptr;
}

// At least 1, because `Draw` multiplies the quad's size by this, and 0 would shrink the stamp to
// nothing.
void DrawMask::SetAdapterWidth(int32_t width) { m_AdapterWidth = std::clamp(width, 1, 16384); }
void DrawMask::SetAdapterHeight(int32_t height) { m_AdapterHeight = std::clamp(height, 1, 16384); }

void DrawMask::SetReadable(bool readable) {
  if (!readable) m_ReadableTexture = nullptr;
  else if (!m_ReadableTexture && m_InternalTexture) {
    // Has the same size as the mask, so that `GetPercent` can copy it whole and use the same
    // scale.
    m_ReadableTexture =
        std::make_shared<Texture>(m_InternalTexture->Width(), m_InternalTexture->Height(), PixelFormat::R8);
  }
}

/// Draws the quad after what was recorded so far.
void DrawMask::Run(const Rect& viewport, int32_t pass) {
  m_Command->SetGlobalMatrix(Constants::FullScreenProj(), Camera::DeviceProjection(Matrix4x4::Identity(), true));
  m_Command->SetTarget(m_InternalTexture);
  m_Command->SetViewport(viewport);
  m_Command->DrawMesh(Constants::Quad(), Matrix4x4::Identity(), m_DrawMaterial, 0, pass);
  const auto active = RenderTexture::Active();
  m_Command->Run();
  // Without this, the next stamp would replay this one as well.
  m_Command->Clear();
  RenderTexture::SetActive(active);
}

void DrawMask::Draw(const std::shared_ptr<Texture>& bursh, const Vector2& pixelPosition, float size) {
  if (!m_DrawMaterial || !m_InternalTexture) return;
  const auto width = static_cast<float>(m_InternalTexture->Width()),
             height = static_cast<float>(m_InternalTexture->Height());
  const float stamp = std::max(1.f, m_Scale * size);
  const float ratio = static_cast<float>(bursh->Width()) / static_cast<float>(bursh->Height());
  const auto centre = [&](float pixel, float whole) {
    // From texels to the range -1..1 of the quad. With a scale of 0.25 and a texture 480 wide,
    // pixel 960 gives (240 - 240) / 240 = 0, the middle. Points outside the mask are held at its
    // edge.
    return std::clamp((pixel * m_Scale - whole / 2) / (whole / 2), -1.f, 1.f);
  };
  m_Command->SetGlobalTexture(Constants::BurshTexture(), bursh);
  // The quad and the whole target are both 2 wide, so a factor of stamp / width makes the quad
  // `stamp` texels wide. Size 100 at scale 0.25 is 25 texels, or 25 / 480 of the target; an
  // adapter width of 3840 doubles that. `ratio` derives the height from the brush's picture: one
  // of 200 by 100 gives 12.5 texels on a standard screen.
  m_Command->SetGlobalVector(
      Constants::QuadST(), {stamp * static_cast<float>(m_AdapterWidth) / StandardWidth / width,
                            stamp / ratio * static_cast<float>(m_AdapterHeight) / StandardHeight / height,
                            centre(pixelPosition.x, width), centre(pixelPosition.y, height)});
  Run({0, 0, width, height}, 0);
}

void DrawMask::Add(float maskValue) {
  if (!m_DrawMaterial || !m_InternalTexture) return;
  m_Command->SetGlobalVector(Constants::MaskTextureParams0(), {std::clamp(maskValue, 0.f, 1.f), 0, 0, 0});
  Run({0, 0, static_cast<float>(m_InternalTexture->Width()), static_cast<float>(m_InternalTexture->Height())}, 1);
}

void DrawMask::Reset() {
  if (!m_InternalTexture) return;
  const auto active = RenderTexture::Active();
  RenderTexture::SetActive(m_InternalTexture);
  DrawNow::Clear(false, true, Color::Clear());
  RenderTexture::SetActive(active);
}

float DrawMask::GetPercent(float limit) {
  return GetPercent(0, 0, static_cast<float>(m_Width), static_cast<float>(m_Height), limit);
}
float DrawMask::GetPercent(float xStart, float yStart, float width, float height, float limit) {
  if (!m_ReadableTexture || !m_InternalTexture) return 0;
  const int32_t wide = m_ReadableTexture->Width(), high = m_ReadableTexture->Height();
  const auto active = RenderTexture::Active();
  RenderTexture::SetActive(m_InternalTexture);
  m_ReadableTexture->ReadTarget({0, 0, static_cast<float>(wide), static_cast<float>(high)}, 0, 0);
  RenderTexture::SetActive(active);

  const auto texel = [&](float pixel, int32_t count) {
    const float place = pixel * m_Scale;
    // Negative numbers and NaN fail the comparison and become 0. Capping before the cast matters,
    // as converting a float too large for the integer is undefined.
    return place > 0 ? static_cast<int32_t>(std::min(place, static_cast<float>(count))) : 0;
  };
  const int32_t left = texel(xStart, wide), right = texel(width, wide);
  const int32_t bottom = texel(yStart, high), top = texel(height, high);
  // Also keeps the division at the end from dividing by zero.
  if (left >= right || bottom >= top) return 0;
  const std::span<const Color32> pixels = m_ReadableTexture->Pixels();
  int64_t count = 0;
  for (int32_t row = bottom; row < top; ++row) {
    const auto part = pixels.subspan(static_cast<size_t>(row) * static_cast<size_t>(wide) + static_cast<size_t>(left),
                                     static_cast<size_t>(right - left));
    // Strictly greater: with a limit of 0.5, a value of 128 (0.502) counts and 127 (0.498)
    // doesn't. A limit of 1 finds nothing.
    count +=
        std::ranges::count_if(part, [&](const Color32& pixel) { return static_cast<float>(pixel.r) / 255 > limit; });
  }
  return static_cast<float>(count) / static_cast<float>((right - left) * (top - bottom));
}

// Drawing, wiping and counting check `m_InternalTexture` first, so afterwards they do nothing or
// return 0 and never reach the missing command buffer. `Init` doesn't bring the mask back, as it
// makes only the material.
void DrawMask::Dispose() {
  m_InternalTexture = nullptr;
  m_ReadableTexture = nullptr;
  m_DrawMaterial = nullptr;
  m_Command = nullptr;
}

}  // namespace Lumora::Nimbra::DrawMask
