/*
 * Manages textures that the device can draw into. A texture begins as mere settings; `Storage` has
 * `Create` make the device's memory when it's first needed, and `Release` or a new size drops it
 * until the next use. `Borrow` and `Return` pass textures through a shared pool, which a callback
 * in each frame clears of those that have been idle too long. One texture is the active target,
 * and null stands for the screen's.
 */
#include "engine/gpu/render_texture.h"

#include <algorithm>
#include <bit>

#include "engine/core/console.h"
#include "engine/gpu/device.h"
#include "engine/gpu/gpu_info.h"
#include "engine/gpu/screen.h"
#include "engine/scene/frame.h"

namespace Engine {
namespace {

constexpr double kIdleSeconds = 5;

/// A texture that nobody uses right now. Those that were returned first come first.
struct Idle {
  std::shared_ptr<RenderTexture> texture;
  double since;
};

std::vector<Idle>& Pool() {
  // Made at the first use and never destroyed, so the end of the program doesn't run the textures'
  // destructors from here.
  static auto& pool = *new std::vector<Idle>();
  return pool;
}

// Exists for its initializer, which adds the callback before any texture is borrowed from this
// file.
const bool poolJoined = [] {
  Frame::At(Frame::Input) += [] {
    const auto isNew = [](const Idle& idle) { return Time::UnscaledNow() - idle.since < kIdleSeconds; };
    // The pool is in order of return, so the first recent entry ends the old ones. At second 9,
    // entries from 0, 3 and 7 have waited 9, 6 and 2 seconds, and the first two go.
    Pool().erase(Pool().begin(), std::ranges::find_if(Pool(), isNew));
  };
  return true;
}();

std::shared_ptr<RenderTexture> active;

RenderTextureSettings Checked(RenderTextureSettings settings) {
  settings.width = std::max(settings.width, 1);
  settings.height = std::max(settings.height, 1);
  settings.samples = std::clamp(settings.samples, 1, 4);
  // The number of halvings down to one pixel, and the full size: 1024 by 512 has 11 levels.
  const int32_t mostMips = std::bit_width(static_cast<uint32_t>(std::max(settings.width, settings.height)));
  // Whoever wants mipmaps but names no count gets all levels.
  if (settings.makesMipmaps && settings.mipCount <= 1) settings.mipCount = mostMips;
  settings.mipCount = std::clamp(settings.mipCount, 1, mostMips);
  if (settings.depthBits != 0 && settings.depthBits != 16 && settings.depthBits != 24 && settings.depthBits != 32) {
    throw ArgumentOutOfRangeException("depthBits");
  }
  return settings;
}

}  // namespace

RenderTexture::RenderTexture(const RenderTextureSettings& settings)
    : Texture(WithoutPixels(), settings.width, settings.height, settings.format), _settings(Checked(settings)) {
  _hasMipmaps = _settings.mipCount > 1;
}
RenderTexture::RenderTexture(int32_t width, int32_t height, int32_t depthBits, PixelFormat format)
    : RenderTexture(RenderTextureSettings{.width = width, .height = height, .format = format, .depthBits = depthBits}) {
}
RenderTexture::~RenderTexture() = default;

std::shared_ptr<RenderTexture> RenderTexture::Borrow(const RenderTextureSettings& settings) {
  // Pooled textures hold checked settings, so the wish has to be checked before it's compared. A
  // width of 0 would otherwise never match.
  const RenderTextureSettings wanted = Checked(settings);
  const auto fits = std::ranges::find(Pool(), wanted, [](const Idle& idle) { return idle.texture->_settings; });
  if (fits == Pool().end()) return std::make_shared<RenderTexture>(wanted);
  // Taken out before `erase`, which destroys the entry and makes `fits` invalid.
  auto texture = std::move(fits->texture);
  Pool().erase(fits);
  // The last borrower may have changed both.
  texture->SetFilter(FilterMode::Bilinear);
  texture->SetWrap(WrapMode::Clamp);
  if (texture->_isCreated) texture->_created->Lost();
  return texture;
}
std::shared_ptr<RenderTexture> RenderTexture::Borrow(int32_t width, int32_t height, int32_t depthBits,
                                                     PixelFormat format) {
  return Borrow({.width = width, .height = height, .format = format, .depthBits = depthBits});
}

void RenderTexture::Return(const std::shared_ptr<RenderTexture>& texture) {
  constexpr size_t kMost = 64;
  // A texture returned twice must not be in the pool twice, or two borrowers would share it. The
  // caller should let go of it after returning it, for the next `Borrow` may hand it out.
  if (!texture || texture->IsDestroyed() || std::ranges::find(Pool(), texture, &Idle::texture) != Pool().end()) return;
  // When the pool is full, the texture that has waited longest makes room.
  if (Pool().size() == kMost) Pool().erase(Pool().begin());
  Pool().push_back({texture, Time::UnscaledNow()});
}

void RenderTexture::EmptyPool() { Pool().clear(); }

std::shared_ptr<RenderTexture> RenderTexture::Active() { return active && !active->IsDestroyed() ? active : nullptr; }
void RenderTexture::SetActive(std::shared_ptr<RenderTexture> target) {
  active = std::move(target);
  Gpu::Bind(Gpu::TargetOf(active ? *active : *Screen()));
}

std::shared_ptr<RenderTexture> RenderTexture::Screen() {
  static auto& screen = *new std::shared_ptr<RenderTexture>();
  const int32_t width = Engine::Screen::Width(), height = Engine::Screen::Height();
  // A game may destroy the one that all share.
  if (!screen || screen->IsDestroyed()) screen = std::make_shared<RenderTexture>(width, height, 24);
  // Follows the window: nothing happens at the same size, while another one drops the storage.
  screen->SetSize(width, height);
  return screen;
}

bool RenderTexture::Supports(PixelFormat format, bool randomWrites) {
  Gpu::CheckMember(format, PixelFormat::Depth32Float, "format");
  const GpuInfo::Format& able = GpuInfo::Get().Of(format);
  return able.canBeDrawnInto && (able.takesRandomWrites || !randomWrites);
}

bool RenderTexture::Create() {
  if (_isCreated) return true;
  if (IsDestroyed()) return false;
  const GpuInfo& device = GpuInfo::Get();
  const auto& [width, height, wanted, depthBits, wantedSamples, mips, makesMipmaps, randomWrites, bindsSamples,
               isShadowMap] = _settings;
  // A format that takes random writes counts as exact when these are wanted, even if it can't be
  // drawn into.
  const bool isExact = Supports(wanted) || (randomWrites && device.Of(wanted).takesRandomWrites);
  static bool isTold = false;
  // `exchange` sets the flag while reading it, so the warning comes once and not for each texture.
  if (!isExact && !std::exchange(isTold, true))
    Console::Warning("The device can't draw with exact colours, so they are rounded.");
  const PixelFormat format = isExact ? wanted : PixelFormat::RGBA8;
  // A depth format serves as its own depth. Otherwise 16 bits stay 16, while 24 and 32 both become
  // Depth32Float.
  const PixelFormat depth =
      Gpu::InfoOf(format).isDepth ? format
      : depthBits == 16           ? PixelFormat::Depth16
                                  : PixelFormat::Depth32Float;
  // Colour and depth are drawn into together and get the same number of samples. If 4 are wanted
  // and the depth format allows 2, both get 2.
  const int32_t possible = std::min({wantedSamples, device.Of(format).mostSamples, device.Of(depth).mostSamples});
  // Where shaders read single samples, a wish for several keeps `samples` at 1 even if the device
  // allows no more, instead of falling to 0.
  const bool hasSamples = possible > 1 || (bindsSamples && wantedSamples > 1);
  const int32_t samples = hasSamples ? possible : 0;
  _created = std::make_unique<Gpu::TextureStorage>();
  _created->Create(format, width, height, mips, samples);
  if (depthBits > 0 && depth != format) {
    _created->depth = std::make_unique<Gpu::TextureStorage>();
    _created->depth->Create(depth, width, height, 1, samples);
  }
  // An ordinary sampler can't read a texture with several samples, so a plain one is made to take
  // the result.
  if (hasSamples && !bindsSamples) {
    _created->resolved = std::make_unique<Gpu::TextureStorage>();
    _created->resolved->Create(format, width, height, mips);
  }
  _created->makesMipmaps = makesMipmaps && mips > 1;
  // Reading then gives the outcome of a depth comparison instead of the depth. Textures with
  // several samples have no such sampler settings.
  if (isShadowMap && !hasSamples) {
    _created->compares = true;
    _created->Choose();
    glTexParameteri(_created->target, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(_created->target, GL_TEXTURE_COMPARE_FUNC, Gpu::IsTopLeft() ? GL_GEQUAL : GL_LEQUAL);
  }
  SetFilter(Filter());  // the storage is new
  _isCreated = true;
  return true;
}

void RenderTexture::End(bool now) {
  Texture::End(now);
  Release();
}

void RenderTexture::Release() {
  // The contents are lost; the next `Create` starts with new storage.
  _created = nullptr;
  _isCreated = false;
}

void RenderTexture::SetSize(int32_t width, int32_t height) {
  if (width == Width() && height == Height()) return;
  Release();
  Resize(width, height);
  // Read back from the texture, so that the settings agree with the size it really has.
  _settings.width = Width();
  _settings.height = Height();
}

Gpu::TextureStorage& RenderTexture::Storage() {
  // `Create` returns false only for a destroyed texture.
  if (!Create()) throw NullReferenceException("The texture has been destroyed.");
  // The sampler belongs on the texture that shaders read, which is the resolved one if there is
  // one.
  ApplySampler(_created->resolved ? *_created->resolved : *_created);
  return *_created;
}

}  // namespace Engine
