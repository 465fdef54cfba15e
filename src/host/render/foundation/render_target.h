#pragma once

#include "engine/drawing/render_context.h"
#include "engine/gpu/command_buffer.h"

namespace Vesko {

/// Names a texture that passes draw into or read.
///
///     const RenderTarget glow("_GlowTexture");       // a temporary one, or a global one
///     commands.SetTarget(glow);
class RenderTarget {
 public:
  RenderTarget() : RenderTarget(CameraTarget()) {}
  explicit RenderTarget(std::string_view propertyName) : RenderTarget(Engine::Shader::PropertyId(propertyName)) {}
  explicit RenderTarget(int32_t id)
      : _id(id), _name(id == kCamera ? Engine::TargetName::Camera() : Engine::TargetName(id)) {}
  explicit RenderTarget(Engine::TargetName name) : _name(std::move(name)) {}
  explicit RenderTarget(const std::shared_ptr<Engine::RenderTexture>& texture);

  static const RenderTarget& CameraTarget();  ///< What the camera that is being drawn draws into.
  static const RenderTarget& Unknown();       ///< Stands for a target that isn't set.

  int32_t ID() const;  ///< Throws `InvalidOperationException` when the target was made of a texture.
  operator const Engine::TargetName&() const { return _name; }
  /// Targets with ids are equal when those are. Others are equal when they name the same texture.
  friend bool operator==(const RenderTarget& a, const RenderTarget& b) {
    return a._id != kNone && b._id != kNone ? a._id == b._id : a._name == b._name;
  }

 private:
  static constexpr int32_t kCamera = -1, kNone = -2;
  int32_t _id = kNone;
  Engine::TargetName _name;
};

/// What the universal renderer draws a camera into when that can't be the camera's own target.
struct VeskoAttachments {
  inline static const RenderTarget ColorAttachment{"_ColorAttachment"};
  inline static const RenderTarget DepthAttachment{"_DepthAttachment"};
  inline static const RenderTarget NoMSAAColorAttachment{"_NoMSAAColorAttachment"};
  inline static const RenderTarget NoMSAADepthAttachment{"_NoMSAADepthAttachment"};
};

struct GraphicsExtension {
  static void ClearData(const std::shared_ptr<Engine::GpuBuffer>& buffer);  ///< Fills it with zeros now.
  static void ClearBufferData(Engine::CommandBuffer& commands, const std::shared_ptr<Engine::GpuBuffer>& buffer);
  /// Whether one can be copied to the other.
  static bool IsCompatible(const std::shared_ptr<Engine::RenderTexture>& a,
                           const std::shared_ptr<Engine::RenderTexture>& b);
  static Engine::Rect GetViewport(const Engine::RenderTextureSettings& settings);
  static bool IsOtrhographic(const Engine::Matrix4x4& glProjection) { return glProjection.m32 == 0; }
  /// Throws `ArgumentException` for a projection with perspective.
  static void ResolveOrthoProperties(const Engine::Matrix4x4& glProjection, float& left, float& right, float& bottom,
                                     float& top, float& near, float& far);
};

/// Marks the begin and the end of a group of commands in the drawing trace at once, after all that was recorded before. The
/// command buffer is empty afterwards.
struct ProfilerUtils {
  static void BeginSample(Engine::CommandBuffer& commands, const Engine::Text& tag,
                          const Engine::RenderContext& context);
  static void EndSample(Engine::CommandBuffer& commands, const Engine::Text& tag, const Engine::RenderContext& context);
};

}  // namespace Vesko
