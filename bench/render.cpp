/*
 * Measures frames of a thousand boxes in two ways. ManyLights times a frame with the device and
 * then one with the GL functions replaced by empty ones, and takes the difference for the device's
 * share. NoEffect draws the same scene in turn with no pipeline settings, which means the built-in
 * pipeline, and with those of the kit. SilentDevice and Counted exchange epoxy's global function
 * pointers, so they affect every call that goes through these pointers, not just those of one
 * object.
 */
#include <epoxy/gl.h>

#include "compare.h"
#include "engine/content/asset_archive.h"
#include "engine/content/built_in.h"
#include "engine/drawing/renderer.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "host/render/pipeline/settings.h"

/// What frames cost that the render kit draws, beside the device's own work and beside the built-in pipeline.
namespace Vesko {
namespace {

using namespace Engine;

int64_t made = 0;  // objects of the device

/// Counts the calls of a function of GL, from `Start` on.
template <auto* pointer>
struct Counted;
// The specialization takes the return type and the arguments from the pointer itself, so it fits
// functions of any signature, and each pointer gets an `original` of its own.
template <class R, class... A, R (**pointer)(A...)>
struct Counted<pointer> {
  static inline R (*original)(A...) = nullptr;
  static R Call(A... arguments) {
    ++made;
    return original(arguments...);
  }
  // Epoxy's pointers lead at first to a resolver that overwrites them on the first call, which
  // would throw out Call again, so a function should have been called before. A second Start would
  // store Call as its own original and recurse without an end.
  static void Start() { original = std::exchange(*pointer, &Call); }
};

/// While it lives, the device does nothing. Only functions are on the list that steady frames call.
class SilentDevice {
 public:
  SilentDevice() {
    // The replacements write nothing through their arguments. Functions such as glCreateTextures,
    // whose callers read names back, therefore have to stay off this list.
    Silence(glBindBufferBase, glBindBufferRange, glBindFramebuffer, glBindImageTexture, glBindTextureUnit,
            glBindVertexArray, glBlendEquation, glBlendFuncSeparate, glBlitNamedFramebuffer, glClear, glClearColor,
            glClearDepth, glColorMask, glCopyImageSubData, glCullFace, glDepthFunc, glDepthMask, glDepthRange,
            glDisable, glDispatchCompute, glDrawArrays, glDrawElementsBaseVertex, glDrawElementsInstancedBaseVertex,
            glEnable, glFlush, glFrontFace, glMemoryBarrier, glNamedBufferSubData, glPolygonOffset, glProgramUniform1i,
            glProgramUniformMatrix4fv, glScissor, glTextureParameteri, glUniform1fv, glUniform1i, glUniform1iv,
            glUniform2fv, glUniform2iv, glUniform3fv, glUniform3iv, glUniform4fv, glUniform4iv, glUniformMatrix4fv,
            glUseProgram, glVertexAttrib4f, glViewport);
  }
  SilentDevice(const SilentDevice&) = delete;
  ~SilentDevice() {
    for (const auto& restore : _restore) restore();
  }

 private:
  template <class... F>
  void Silence(F&... functions) {
    (Replace(functions), ...);
  }
  template <class R, class... A>
  void Replace(R (*&function)(A...)) {
    // Holds a reference to the global pointer but a copy of its value, so the destructor can put
    // the value back.
    _restore.push_back([&function, original = function] { function = original; });
    function = [](A...) -> R { return R(); };
  }
  std::vector<std::function<void()>> _restore;
};

double SecondsOf(const auto& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}
void Draw() { Frame::Step(1 / 60.f); }
// Without glFinish the time would end when the commands are handed over, not when the device has
// carried them out.
void DrawWhole() {
  Draw();
  glFinish();
}

/// A thousand boxes before a camera. They go with the measurement.
class Boxes {
 public:
  explicit Boxes(std::string_view shader) {
    AssetArchives::SetPackage("build/package/base.apk");
    Screen::SetSize(256, 144);
    Add<Camera>({0, 0, -30})->fieldOfView = 60;
    std::vector<std::shared_ptr<Material>> materials;
    for (float part : {0.2f, 0.5f, 0.8f}) {
      materials.push_back(std::make_shared<Material>(Shader::Find(shader)));
      materials.back()->SetMainColor({part, 1 - part, 0.5f, 1});
    }
    // The boxes stand in 25 rows of 40, with x from -20 to 19 and y from -12 to 12. Box 999 is at
    // x = 19, y = 12 and takes material 0.
    for (size_t i = 0; i < 1000; ++i) {
      const auto box = Add<MeshRenderer>({static_cast<float>(i % 40) - 20, static_cast<float>(i / 40) - 12, 0});
      box->SetSharedMaterial(materials[i % materials.size()]);
      box->Owner()->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
      box->GetTransform()->SetLocalScale({0.7f, 0.7f, 0.7f});
    }
  }
  Boxes(const Boxes&) = delete;
  ~Boxes() {
    // The active pipeline is global and would outlast the boxes, so it is reset before the last
    // frame, which is drawn without them.
    PipelineSettings::SetActive(nullptr);
    DestroyNow(_root);
    Draw();
  }
  template <class T>
  Ref<T> Add(const Vector3& place) const {
    const Ref<SceneObject> object = SceneObject::Create("Thing");
    object->SetParent(_root, false);
    object->GetTransform()->SetPosition(place);
    return object->AddComponent<T>();
  }

 private:
  Ref<SceneObject> _root = SceneObject::Create("Boxes");
};

std::shared_ptr<VeskoRenderPipelineAsset> KitSettings() {
  return BuiltIn::Load<VeskoRenderPipelineAsset>("Packages/com.dunmere.vesko/Pipeline");
}

/// Boxes under the sun and 32 lamps. `ratio` is the time outside the device over the time inside, `made` counts the objects
/// that the device makes in a hundred frames.
void ManyLights(benchmark::State& state) {
  const Boxes boxes("Vesko/Lit");
  boxes.Add<Light>({0, 0, -10});
  for (int i = 0; i < 32; ++i) {
    // The lamps form 4 rows of 8, with x from -17 to 18 and y from -9 to 9. At z = -2 with a range
    // of 5 they reach the boxes, which are centered on z = 0.
    const Ref<Light> lamp =
        boxes.Add<Light>({static_cast<float>(i % 8) * 5 - 17, static_cast<float>(i / 8) * 6 - 9, -2});
    lamp->kind = LightKind::Point;
    lamp->range = 5;
  }
  const auto settings = KitSettings();
  settings->Lighting.SetCullingMode(LightCulling::Cluster);
  settings->Lighting.SetMaxVisibleLightsCount(32);
  PipelineSettings::SetActive(settings);
  // Frames that are not timed, so that work done only at the start stays out of the medians.
  for (int i = 0; i < 10; ++i) DrawWhole();

  std::vector<double> whole, outside;
  for (auto _ : state) {
    whole.push_back(SecondsOf(DrawWhole));
    // Has to come after the whole frame is timed. It lasts until the end of this pass, so the next
    // one begins with the device at work again.
    const SilentDevice silence;
    outside.push_back(SecondsOf(Draw));
    state.SetIterationTime(whole.back());
  }
  state.counters["outside"] = Median(outside);
  // With medians of 5 ms for the whole and 1 ms outside, the ratio is 1 / (5 - 1) = 0.25.
  state.counters["ratio"] = Median(outside) / (Median(whole) - Median(outside));
  // The functions stay exchanged for the rest of the process, so a static makes sure that this
  // happens once even if the benchmark is called again.
  static const bool isCounting = [] {
    Counted<&glCreateTextures>::Start();
    Counted<&glCreateBuffers>::Start();
    Counted<&glCreateFramebuffers>::Start();
    Counted<&glCreateVertexArrays>::Start();
    Counted<&glCreateProgram>::Start();
    return true;
  }();
  made = isCounting ? 0 : -1;
  for (int i = 0; i < 100; ++i) Draw();
  state.counters["made"] = static_cast<double>(made);
}
BENCHMARK(ManyLights)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Boxes without light or effects, beside the same from the built-in pipeline.
void NoEffect(benchmark::State& state) {
  const Boxes boxes("Vesko/Unlit/Unlit");
  const auto settings = KitSettings();
  settings->Drawing.UseDepthPrepass = false;
  std::vector<double> kit, builtIn;
  const auto measure = [](const std::shared_ptr<PipelineSettings>& drawer, std::vector<double>& times) {
    PipelineSettings::SetActive(drawer);
    // Two frames after each change of pipeline go untimed, so that the cost of changing is not
    // counted. Taking turns within each pass spreads slow drifts of the machine over both sides.
    for (int i = 0; i < 2; ++i) DrawWhole();
    for (int i = 0; i < 4; ++i) times.push_back(SecondsOf(DrawWhole));
  };
  for (auto _ : state) {
    measure(nullptr, builtIn);
    measure(settings, kit);
    // Only the last of the kit's four frames is reported as the iteration's time; the ratio uses
    // them all.
    state.SetIterationTime(kit.back());
  }
  state.counters["ratio"] = Median(kit) / Median(builtIn);
}
BENCHMARK(NoEffect)->Iterations(50)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Vesko
