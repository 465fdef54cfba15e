#pragma once

#include "engine/gpu/texture.h"

namespace Engine {

/// The size and the kind of a render texture.
struct RenderTextureSettings {
  REFLECT(struct)
  int32_t width = 1;
  int32_t height = 1;
  PixelFormat format = PixelFormat::RGBA8;  ///< With a depth format the texture has no colour.
  int32_t depthBits = 0;                    ///< The bits of the depth buffer: 0, 16 or 24.
  int32_t samples = 1;
  int32_t mipCount = 1;
  bool makesMipmaps = false;  ///< The smaller versions of the picture are made anew after each drawing into it.
  bool randomWrites = false;  ///< Compute shaders may write to any pixel.
  /// Shaders read the single samples of each pixel. Otherwise they read a copy with one colour for each pixel.
  bool bindsSamples = false;
  bool isShadowMap = false;  ///< Shaders compare a depth with the texture's, as shadows need it.
  friend bool operator==(const RenderTextureSettings&, const RenderTextureSettings&) = default;
};

/// A texture that the device draws into.
///
///     auto mirror = std::make_shared<RenderTexture>(256, 256, 24);
///     camera->SetTarget(mirror);
///
/// The object can exist without its memory on the device: `Create`, or the first use, allocates that, and `Release`
/// frees it.
class RenderTexture : public Texture {
  REFLECT()
 public:
  RenderTexture(int32_t width, int32_t height, int32_t depthBits = 0, PixelFormat format = PixelFormat::RGBA8);
  explicit RenderTexture(const RenderTextureSettings& settings);
  ~RenderTexture() override;

  /// Takes a texture from a pool; `Return` gives it back. Its content is unspecified at first. A texture that is never
  /// returned is freed like any other, and so is one that nobody has borrowed for some seconds.
  static std::shared_ptr<RenderTexture> Borrow(const RenderTextureSettings& settings);
  static std::shared_ptr<RenderTexture> Borrow(int32_t width, int32_t height, int32_t depthBits = 0,
                                               PixelFormat format = PixelFormat::RGBA8);
  static void Return(const std::shared_ptr<RenderTexture>& texture);
  HIDDEN static void EmptyPool();

  /// The texture that is drawn into; none stands for the screen. It stays active until somebody changes it.
  PROPERTY static std::shared_ptr<RenderTexture> Active();
  static void SetActive(std::shared_ptr<RenderTexture> target);
  /// The texture that holds the screen's picture.
  PROPERTY static std::shared_ptr<RenderTexture> Screen();

  static bool Supports(PixelFormat format, bool randomWrites = false);

  PROPERTY const RenderTextureSettings& Settings() const { return _settings; }
  PROPERTY bool IsCreated() const { return _isCreated; }
  bool Create();
  void Release();
  HIDDEN void SetSize(int32_t width, int32_t height);  ///< Another size empties the texture.

  HIDDEN Gpu::TextureStorage& Storage() override;

 protected:
  HIDDEN void End(bool now) override;

 private:
  RenderTextureSettings _settings;
  std::unique_ptr<Gpu::TextureStorage> _created;
  bool _isCreated = false;
};

}  // namespace Engine
