#include <utility>

#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include "compare.h"
#include "host/gameplay/painting/paint_managers.h"
#include "support/built_in_package.h"
#include "support/pixels.h"

namespace Lumora::Nimbra::Paint {
namespace {

using namespace Engine;

int readBacks = 0;
PFNGLREADPIXELSPROC readPixels = nullptr;
void ReadAndCount(GLint x, GLint y, GLsizei width, GLsizei height, GLenum format, GLenum type, void* pixels) {
  ++readBacks;
  readPixels(x, y, width, height, format, type, pixels);
}

/// A finger's way over a canvas, beside the same with a question for the progress, which has to wait for the device.
/// `read_backs` counts how often the strokes alone made it wait.
void BrushStroke(benchmark::State& state) {
  const BuiltInPackage package;
  const std::shared_ptr<NoAlphaCoverPaintManager> painter = NoAlphaCoverPaintManager::Instance();
  painter->Init("", PictureOf({1, 1, 1, 1}, 64, 64), PictureOf({1, 0, 0, 1}, 256, 256), nullptr, 1, nullptr, 1024);
  painter->PaintMaxDistance = 0.05f;
  painter->GetProgress(0.5f);  // after its first call, the function is known
  readPixels = std::exchange(epoxy_glReadPixels, &ReadAndCount);

  float height = 0;
  const auto stroke = [&] {
    height = height < 1 ? height + 0.01f : 0;
    painter->PaintingByUV({0.2f, height}, true, true);
    painter->PaintingByUV({0.8f, height}, true, true);
    painter->EndPaint();
  };
  int ofStrokes = 0;
  Compare(
      state,
      [&] {
        const int before = readBacks;
        stroke();
        return ofStrokes += readBacks - before;
      },
      [&] {
        stroke();
        return painter->GetProgress(0.5f);
      });
  state.counters["read_backs"] = ofStrokes;
  epoxy_glReadPixels = readPixels;
  painter->Destroy();
}
BENCHMARK(BrushStroke)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Lumora::Nimbra::Paint
