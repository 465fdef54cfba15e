#pragma once

#include "engine/core/disposable.h"
#include "engine/gpu/command_buffer.h"

namespace Lumora::Nimbra::DrawMask {

/// A mask that fingers draw, such as the wiped part of a window, which can tell how much it covers.
///
///     var mask = new DrawMask(Screen.Width, Screen.Height, 2);      // a quarter as wide and as high as the screen
///     mask.Init(Shader.Find("Lumora/DrawMask"));
///     mask.Readable = true;
///     window.SetTexture(DrawMaskConstants.MaskTexture, mask.InternalTexture);
///     mask.Draw(brush, finger, 100);
///     if (mask.GetPercent(0.5f) > 0.9f) ...
///
/// Another shader needs two passes. The first draws the brush "_MaskBurshTexture" with the corners of the quad multiplied
/// by the first half of "_QuadST" and moved by the second; the next one puts the x of "_MaskTextureParams0" everywhere.
/// "_FullScreenProj" is the projection of both.
class DrawMask : public Engine::IDisposable {
  REFLECT()
 public:
  /// What the shader gets.
  class Constants {
    REFLECT()
   public:
    PROPERTY static int32_t BurshTexture();
    PROPERTY static int32_t FullScreenProj();
    PROPERTY static int32_t QuadST();
    PROPERTY static int32_t MaskTextureParams0();
    PROPERTY static const std::shared_ptr<Engine::Mesh>& Quad();  ///< From -1 to 1.
  };

  // The screen for which the sizes of brushes are given.
  static constexpr int32_t StandardWidth = 1920;
  static constexpr int32_t StandardHeight = 1080;

  /// Makes a mask for so many pixels of the screen. Each step of `downSample` halves the sides of its texture. Brushes get
  /// larger on a screen that is larger than the standard one.
  DrawMask(int32_t width, int32_t height, int32_t downSample, int32_t adapterWidth, int32_t adapterHeight);
  DrawMask(int32_t width, int32_t height, int32_t downSample);

  void Init(const std::shared_ptr<Engine::Shader>& drawShader);  ///< Without a shader, nothing is drawn any more.
  /// Draws a brush about a point of the screen. `size` is its width in pixels on a standard screen.
  void Draw(const std::shared_ptr<Engine::Texture>& bursh, const Engine::Vector2& pixelPosition, float size);
  void Add(float maskValue);  ///< Makes the whole mask stronger by this much, from 0 to 1.
  void Reset();               ///< Wipes it.

  PROPERTY const std::shared_ptr<Engine::RenderTexture>& InternalTexture() const { return m_InternalTexture; }
  PROPERTY int32_t Width() const { return m_Width; }
  PROPERTY int32_t Height() const { return m_Height; }
  /// Whether `GetPercent` works. It takes memory.
  PROPERTY bool Readable() const { return m_ReadableTexture != nullptr; }
  void SetReadable(bool readable);
  // The size of the screen that brushes are adapted to, from 1 to 16384.
  PROPERTY int32_t AdapterWidth() const { return m_AdapterWidth; }
  void SetAdapterWidth(int32_t width);
  PROPERTY int32_t AdapterHeight() const { return m_AdapterHeight; }
  void SetAdapterHeight(int32_t height);

  /// The share of the mask that is stronger than `limit`. Both go from 0 to 1.
  float GetPercent(float limit);
  /// The same for a part of it, in pixels of the screen. It ends before `width` and `height`, which count from the mask's
  /// corner, as `xStart` and `yStart` do.
  float GetPercent(float xStart, float yStart, float width, float height, float limit);

  void Dispose() override;

 private:
  HIDDEN void Run(const Engine::Rect& viewport, int32_t pass);

  HIDDEN std::shared_ptr<Engine::RenderTexture> m_InternalTexture;
  HIDDEN std::shared_ptr<Engine::Texture> m_ReadableTexture;
  HIDDEN std::shared_ptr<Engine::CommandBuffer> m_Command;
  HIDDEN std::shared_ptr<Engine::Material> m_DrawMaterial;
  HIDDEN float m_Scale = 1;
  HIDDEN int32_t m_Width, m_Height;
  HIDDEN int32_t m_AdapterWidth = StandardWidth, m_AdapterHeight = StandardHeight;
};

/// For materials that show something only where a mask is.
class DrawMaskConstants {
  REFLECT()
 public:
  PROPERTY static int32_t MaskTexture();
  class Keywords {
    REFLECT()
   public:
    static constexpr std::string_view EnableMaskTexture = "_MASK_TEXTURE";
  };
};

}  // namespace Lumora::Nimbra::DrawMask
