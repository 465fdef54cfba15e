/*
 * Turns the decoded planes of a film frame into one RGB texture, and draws that texture into
 * targets of other proportions. `Show` sends brightness, blue and red as three one-channel
 * textures and joins them in a shader into `_texture`. `Fitted` and `DrawInto` read only that
 * joined texture, so they need no knowledge of the film's colours. Whatever draws here puts the
 * active render target back afterwards.
 */
#include "engine/video/video_texture.h"

extern "C" {
#include <libavutil/frame.h>
}

#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/video/video_file.h"

namespace Engine {
namespace {

/// Joins the planes, whose first row is the top one.
constexpr std::string_view kJoining = R"(
shader "Video/Planes"
pass join cull=off depth-test=always depth-write=off
  vertex fullscreen
  fragment
    uniform sampler2D _MainTex, _Blue, _Red;
    uniform vec4 _Turn, _Ranges, _Weights;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 seen = vec2(uv.x - 0.5, 0.5 - uv.y);
      vec2 place = vec2(dot(_Turn.xy, seen), dot(_Turn.zw, seen)) + 0.5;
      float light = (texture(_MainTex, place).r - _Ranges.x) * _Ranges.y;
      vec2 tint = vec2(texture(_Blue, place).r, texture(_Red, place).r) - _Ranges.z;
      pixel = vec4(light + _Weights.x * tint.y, light - dot(_Weights.yz, tint), light + _Weights.w * tint.x, 1.0);
    }
)";

// `_Size` is the picture's size as a share of the target, around the centre. With 2 the left edge
// samples at (0 - 0.5) / 2 + 0.5 = 0.25, so the middle half fills the target; with 0.5 it gives
// -0.5, which is discarded and leaves a bar.
constexpr std::string_view kFitted = R"(
shader "Video/Fitted"
pass colour cull=off depth-test=always depth-write=off
  vertex fullscreen
  fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Size;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 place = (uv - 0.5) / _Size.xy + 0.5;
      if (any(lessThan(place, vec2(0.0))) || any(greaterThan(place, vec2(1.0)))) discard;
      pixel = texture(_MainTex, place);
    }
)";

/// How much red and blue add to the brightness. Small films without a word on it are made as television once was.
std::pair<float, float> SharesOf(const AVFrame& planes) {
  switch (planes.colorspace) {
    case AVCOL_SPC_BT709: return {0.2126f, 0.0722f};
    case AVCOL_SPC_BT2020_NCL:
    case AVCOL_SPC_BT2020_CL: return {0.2627f, 0.0593f};
    case AVCOL_SPC_UNSPECIFIED:
      if (planes.height >= 720) return {0.2126f, 0.0722f};
      [[fallthrough]];
    default: return {0.299f, 0.114f};
  }
}

// Derives the shader's numbers from the shares of red and blue; green has the rest, as the three
// add up to 1. In the limited range brightness runs from 16 to 235 and the tints from 16 to 240
// around 128, hence the divisors 219 and 224.
void SetColours(Material& joining, const AVFrame& planes) {
  const auto [red, blue] = SharesOf(planes);
  const float green = 1 - red - blue;
  // The J format implies the full range even when the frame's range field doesn't say so.
  const bool isFull = planes.color_range == AVCOL_RANGE_JPEG || planes.format == AV_PIX_FMT_YUVJ420P;
  const float scale = isFull ? 1 : 255 / 224.f;
  joining.SetVector("_Ranges", {isFull ? 0 : 16 / 255.f, isFull ? 1 : 255 / 219.f, 128 / 255.f, 0});
  // In the shader's order: red from the red tint, green from blue and red, blue from the blue
  // tint. Full-range BT.709 gives about 1.575, 0.187, 0.468 and 1.856.
  joining.SetVector(
      "_Weights",
      Vector4{2 * (1 - red), 2 * blue * (1 - blue) / green, 2 * red * (1 - red) / green, 2 * (1 - blue)} * scale);
}

}  // namespace

void VideoTexture::Show(const VideoPicture& picture, const VideoInfo& film) {
  const AVFrame& planes = *picture.planes;
  static constexpr const char* kNames[] = {"_MainTex", "_Blue", "_Red"};
  // Parsed once, at the first call, and never destroyed, so no destructor runs for it when the
  // program exits.
  static const auto& shader = *new std::shared_ptr<Shader>(Shader::Parse(kJoining));
  if (!_joining) _joining = std::make_shared<Material>(shader);
  for (size_t i = 0; i < 3; ++i) {
    // The tint planes have half the size, rounded up: a width of 853 needs 427, or the last column
    // would have no tint.
    const int32_t width = i == 0 ? planes.width : (planes.width + 1) / 2;
    const int32_t height = i == 0 ? planes.height : (planes.height + 1) / 2;
    // Textures are kept from frame to frame. A new size needs a new texture, which the material
    // must be given too, or it would go on sampling the old one.
    if (!_planes[i] || _planes[i]->Width() != width || _planes[i]->Height() != height) {
      _planes[i] = std::make_shared<Texture>(width, height, PixelFormat::R8);
      _joining->SetTexture(kNames[i], _planes[i]);
    }
    // The row length goes along because FFmpeg may pad rows beyond the visible width.
    _planes[i]->Send(planes.data[i], planes.linesize[i]);
  }
  SetColours(*_joining, planes);
  _joining->SetVector("_Turn", {film.turn[0], film.turn[1], film.turn[2], film.turn[3]});
  _texture->SetSize(film.width, film.height);
  const auto active = RenderTexture::Active();
  Graphics::Blit(_planes[0], _texture, _joining);
  Gpu::Submit();  // or sending the next planes would have to wait for it
  RenderTexture::SetActive(active);
  _hasPicture = true;
}

// Does nothing unless a picture was shown since the last clearing. The texture keeps its size, and
// only its content becomes transparent.
void VideoTexture::Clear() {
  if (!std::exchange(_hasPicture, false)) return;
  const auto active = RenderTexture::Active();
  RenderTexture::SetActive(_texture);
  DrawNow::Clear(false, true, {0, 0, 0, 0});
  RenderTexture::SetActive(active);
}

// The same material comes back from each call with a new `_Size`, so draw with it before asking
// for other proportions. Neither side may be 0, as both are divisors. A 1920x1080 picture in a
// 1000x1000 target gets (1, 0.5625) for `Horizontal` and about (1.78, 1) for `Vertical`. Any other
// fit takes the larger scale, which covers the target.
const std::shared_ptr<Material>& VideoTexture::Fitted(VideoFit fit, float width, float height) {
  static const auto& shader = *new std::shared_ptr<Shader>(Shader::Parse(kFitted));
  if (!_fitted) {
    _fitted = std::make_shared<Material>(shader);
    _fitted->SetMainTexture(_texture);
  }
  const auto ownWidth = static_cast<float>(_texture->Width()), ownHeight = static_cast<float>(_texture->Height());
  const float toWidth = width / ownWidth, toHeight = height / ownHeight;
  const float scale = fit == VideoFit::Horizontal ? toWidth
                      : fit == VideoFit::Vertical ? toHeight
                                                  : std::max(toWidth, toHeight);
  _fitted->SetVector("_Size", {ownWidth * scale / width, ownHeight * scale / height, 0, 0});
  return _fitted;
}

void VideoTexture::DrawInto(const std::shared_ptr<RenderTexture>& target, VideoFit fit) {
  // The texture of another player has a single pixel until that one plays.
  if (target->Width() == 1 && target->Height() == 1) target->SetSize(_texture->Width(), _texture->Height());
  const auto active = RenderTexture::Active();
  RenderTexture::SetActive(target);
  // The shader discards what lies outside the picture, so without this the old content would show
  // in the bars.
  DrawNow::Clear(false, true, {0, 0, 0, 0});
  Gpu::DrawOver(Fitted(fit, static_cast<float>(target->Width()), static_cast<float>(target->Height())));
  RenderTexture::SetActive(active);
}

}  // namespace Engine
