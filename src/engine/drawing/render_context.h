#pragma once

#include "engine/drawing/renderer_list.h"
#include "engine/drawing/rendering.h"

namespace Engine {

/// Which shadows to draw, as seen by which light.
struct ShadowDrawing {
  CullingResults results;
  int32_t light = 0;
  ShadowView view;
  bool testsRenderingLayers = false;  ///< Leaves out renderers that share no rendering layer with the light.
};

/// What a render pipeline draws with. Everything happens at once, in the order of the calls.
///
///     context.SetUpCamera(camera);
///     CullingResults seen(*CullingParameters::Of(*camera));
///     context.Draw({.tags = {"SRPDefaultUnlit"}, .results = seen, .camera = camera, .lastQueue = 2500});
///     context.DrawSkybox(camera);
///     context.DrawPlane(camera, CameraPlane::Far);
class RenderContext {
 public:
  void Run(const CommandBuffer& commands) const { commands.Run(); }
  /// Marks the end of a camera's picture, for the device and in the drawing trace.
  void Submit() const;

  /// Makes this the current camera: its target is bound, and shaders know its place, its view, and
  /// the lights near it.
  void SetUpCamera(const Ref<Camera>& camera) const;
  /// Does the same for a camera that adds to another one's picture: it binds no target.
  void SetUpView(const Ref<Camera>& camera) const;
  /// Lets these lights shine, at most eight, in the place of those that `SetUpCamera` has chosen.
  void SetLights(std::span<const VisibleLight> lights) const;
  void Draw(RendererListSettings settings) const { RendererList(std::move(settings)).Draw(); }
  /// Draws the passes with the tag "ShadowCaster" of all that casts a shadow there, with the view and the target that the
  /// caller has set.
  void DrawShadows(const ShadowDrawing& drawing) const;
  /// Fills what nothing covers yet with the camera's sky, or else with the scene's. Does nothing for cameras that clear to
  /// something else.
  void DrawSkybox(const Ref<Camera>& camera) const;
  /// Draws what fills the camera's picture, such as a film. Every pipeline calls it twice: for the far plane after the sky
  /// and before what is transparent, for the near plane after that and before the image effects.
  void DrawPlane(const Ref<Camera>& camera, CameraPlane plane) const;
  /// Raises `Rendering::ObjectsDrawn`.
  void InvokeRenderCallbacks() const;
  void DrawWireOverlay(const Ref<Camera>&) const {}  ///< There is no editor whose wires could be shown.
};

}  // namespace Engine
