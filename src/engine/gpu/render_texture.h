#pragma once

#include "engine/gpu/texture.h"

namespace Engine {

/// How the storage of a render texture is made.
struct RenderTextureSettings {
  REFLECT(struct)
  int32_t width = 1;
  int32_t height = 1;
  PixelFormat format = PixelFormat::RGBA8;  ///< A depth format makes it depth alone.
  int32_t depthBits = 0;                    ///< 0, 16 or 24.
  int32_t samples = 1;
  int32_t mipCount = 1;
  bool makesMipmaps = false;  ///< After each drawing into it.
  bool randomWrites = false;  ///< For compute shaders.
  bool bindsSamples = false;  ///< Shaders see the single samples; otherwise a resolved copy.
  bool isShadowMap = false;   ///< Sampled with a comparison.
  friend bool operator==(const RenderTextureSettings&, const RenderTextureSettings&) = default;
};

/// A texture that the device draws into.
///
///     auto mirror = std::make_shared<RenderTexture>(256, 256, 24);
///     camera->SetTarget(mirror);
///
/// The object and its storage live separately: `Create`, or the first use, makes the storage, and `Release` frees it.
class RenderTexture : public Texture {
  REFLECT()
 public:
  RenderTexture(int32_t width, int32_t height, int32_t depthBits = 0, PixelFormat format = PixelFormat::RGBA8);
  explicit RenderTexture(const RenderTextureSettings& settings);
  ~RenderTexture() override;

  /// From a pool, with unspecified content; `Return` gives it back. One that is never returned is an ordinary one.
  static std::shared_ptr<RenderTexture> Borrow(const RenderTextureSettings& settings);
  static std::shared_ptr<RenderTexture> Borrow(int32_t width, int32_t height, int32_t depthBits = 0,
                                               PixelFormat format = PixelFormat::RGBA8);
  static void Return(const std::shared_ptr<RenderTexture>& texture);

  /// Where drawing goes; none is the screen. It stays until somebody changes it.
  PROPERTY static std::shared_ptr<RenderTexture> Active();
  static void SetActive(std::shared_ptr<RenderTexture> target);
  /// What the app shows: a texture of the screen's size.
  PROPERTY static std::shared_ptr<RenderTexture> Screen();

  static bool Supports(PixelFormat format, bool randomWrites = false);

  PROPERTY const RenderTextureSettings& Settings() const { return _settings; }
  PROPERTY bool IsCreated() const { return _isCreated; }
  bool Create();
  void Release();

  HIDDEN Gpu::TextureStorage& Storage() override;

 private:
  RenderTextureSettings _settings;
  std::unique_ptr<Gpu::TextureStorage> _created;
  bool _isCreated = false;
};

}  // namespace Engine
