/*
 * Finds out once what the graphics device can do and keeps the answer for the rest of the run. The
 * first call of `Get` makes the context current, begins with the modest values of `Least`, and
 * lets `AskDevice` raise them unless the least was asked for. Random writes and the top-left
 * settings are added last, on top of whichever values came out.
 */
#include "engine/gpu/gpu_info.h"

#include <span>

#include "engine/gpu/context.h"
#include "engine/gpu/device.h"

namespace Engine {
namespace {

GLint LimitOf(GLenum name) {
  // A name that the driver rejects leaves this at 0, which reads as "has none of it".
  GLint limit = 0;
  glGetIntegerv(name, &limit);
  return limit;
}

/// What OpenGL ES 3.1 promises of every device.
GpuInfo Least() {
  GpuInfo least{
      .api = GraphicsApi::OpenGLES3,
      .language = ShaderLanguage::Es310,
      .shaderLevel = 45,
      .mostTargets = 4,
      .mostTextureSize = 2048,
      .hasGeometryStages = false,
      .readsBuffersInFragments = false,
      .defaultHdr = PixelFormat::RGBA8};
  for (size_t i = 0; i < least.formats.size(); ++i) {
    const Gpu::FormatInfo& format = Gpu::InfoOf(static_cast<PixelFormat>(i));
    // Colour formats marked as floats start as not drawable, and those whose parts are `GL_FLOAT`
    // as not mixable. `AskDevice` can lift both.
    least.formats[i] = {
        .canBeDrawnInto = !format.isFloat || format.isDepth, .canBeMixed = !format.isDepth && format.part != GL_FLOAT};
  }
  return least;
}

/// Drivers of OpenGL ES name several extensions for this, and some of those that have one draw nothing nevertheless.
bool DrawsInto(GLenum format) {
  // Tries it with a texture of one pixel and asks whether the framebuffer is complete. Deleting
  // the two objects leaves 0 bound in their places, so earlier bindings don't come back.
  GLuint texture = 0, framebuffer = 0;
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexStorage2D(GL_TEXTURE_2D, 1, format, 1, 1);
  glGenFramebuffers(1, &framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  const bool draws = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
  glDeleteFramebuffers(1, &framebuffer);
  glDeleteTextures(1, &texture);
  return draws;
}

/// Adds what this device has beyond that.
void AskDevice(GpuInfo& info) {
  const bool isEs = Gpu::Context::IsEs();
  const bool isNewEs = isEs && epoxy_gl_version() >= 32;
  info.mostTextureSize = LimitOf(GL_MAX_TEXTURE_SIZE);
  info.mostTargets = LimitOf(GL_MAX_DRAW_BUFFERS);
  info.hasGeometryStages = !isEs || isNewEs || epoxy_has_gl_extension("GL_EXT_geometry_shader");
  info.readsBuffersInFragments = LimitOf(GL_MAX_FRAGMENT_SHADER_STORAGE_BLOCKS) > 0;
  // The limit is asked for only where geometry stages exist, as other devices don't know its name.
  if (info.hasGeometryStages && LimitOf(GL_MAX_GEOMETRY_SHADER_STORAGE_BLOCKS) > 0) info.shaderLevel = 50;
  if (isNewEs) info.language = ShaderLanguage::Es320;
  if (!isEs) {
    info.api = GraphicsApi::OpenGLCore;
    info.language = ShaderLanguage::Desktop450;
    info.defaultHdr = PixelFormat::RGBA16Float;
  }
  const bool mixesFloats = !isEs || epoxy_has_gl_extension("GL_OES_texture_float_linear");
  for (size_t i = 0; i < info.formats.size(); ++i) {
    const Gpu::FormatInfo& format = Gpu::InfoOf(static_cast<PixelFormat>(i));
    GpuInfo::Format& found = info.formats[i];
    // The order saves work: `DrawsInto` runs only on OpenGL ES, and only for formats not yet known
    // to be drawable.
    found.canBeDrawnInto = found.canBeDrawnInto || !isEs || DrawsInto(format.internal);
    found.canBeMixed = !format.isDepth && (found.canBeMixed || mixesFloats);
    // OpenGL lists sample counts from the highest down, so room for one number gets the maximum.
    // Without an answer it stays 1.
    if (found.canBeDrawnInto)
      glGetInternalformativ(GL_TEXTURE_2D_MULTISAMPLE, format.internal, GL_SAMPLES, 1, &found.mostSamples);
  }
}

}  // namespace

const GpuInfo& GpuInfo::Get() {
  static const GpuInfo info = [] {
    Gpu::Context::MakeCurrent();
    GpuInfo found = Least();
    if (Gpu::Context::WantedKind() != "least") AskDevice(found);
    static constexpr PixelFormat kWritten[] = {
        PixelFormat::RGBA8, PixelFormat::RGBA16Float, PixelFormat::RGBA32Float, PixelFormat::R32Float,
        PixelFormat::R8,    PixelFormat::RG8,         PixelFormat::RG16Float};  // OpenGL ES has the first row
    // Goes by the language, so a desktop device held to the least gets four formats as well.
    for (const PixelFormat format : std::span(kWritten).first(found.IsEs() ? 4 : 7))
      found.formats[static_cast<size_t>(format)].takesRandomWrites = true;
    // Comes after `AskDevice`, which would overwrite `api` on a desktop.
    if (Gpu::IsTopLeft()) {
      found.api = GraphicsApi::Direct3D11;
      found.hasReversedDepth = found.startsAtTop = true;
    }
    return found;
  }();
  return info;
}

}  // namespace Engine
