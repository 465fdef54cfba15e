#include <cstdlib>

#include <sys/socket.h>
#include <unistd.h>

#include "compare.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/gpu/screen.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "support/pixels.h"

/// 20,000 sprites that move, drawn with OpenGL ES and with desktop OpenGL by the same driver. The limit is 1.1.
namespace Engine {
namespace {

constexpr int kSprites = 20'000;

/// Draws a frame for each byte that comes, and answers when the device has finished it.
[[noreturn]] void Draw(int connection) {
  Screen::SetSize(1280, 720);
  const Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = 360;
  camera->GetTransform()->SetPosition({640, 360, -10});
  const auto picture = Sprite::Create(PictureOf({1, 1, 1, 0.5f}), {0, 0, 4, 4}, {0.5f, 0.5f}, 0.5f);
  std::vector<Ref<Transform>> sprites;
  for (int i = 0; i < kSprites; ++i) {
    const Ref<SceneObject> object = SceneObject::Create("Sprite");
    object->AddComponent<SpriteRenderer>()->sprite = picture;
    sprites.push_back(object->GetTransform());
  }
  float shift = 0;
  for (char order; read(connection, &order, 1) == 1;) {
    shift = shift > 8 ? 0 : shift + 0.25f;
    for (size_t i = 0; i < sprites.size(); ++i) {
      sprites[i]->SetLocalPosition({static_cast<float>(i % 160) * 8 + shift, static_cast<float>(i / 160) * 5.5f, 0});
    }
    Frame::Step(1 / 60.f);
    PixelOf(nullptr);
    if (write(connection, &order, 1) != 1) break;
  }
  _exit(0);
}

/// A device in a process of its own, because each process has only one.
class Device {
 public:
  explicit Device(const char* kind) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) std::abort();
    if (fork() == 0) {
      close(ends[0]);
      setenv("NIMBRA_GPU", kind, true);
      Draw(ends[1]);
    }
    close(ends[1]);
    _connection = ends[0];
  }
  Device(const Device&) = delete;
  ~Device() { close(_connection); }

  bool DrawFrame() {
    char order = 0;
    return write(_connection, &order, 1) == 1 && read(_connection, &order, 1) == 1;
  }

 private:
  int _connection;
};

void SpritesWithEs(benchmark::State& state) {
  Device es("es"), desktop("");
  if (!es.DrawFrame() || !desktop.DrawFrame()) return state.SkipWithError("A device doesn't draw.");
  Compare(state, [&] { return es.DrawFrame(); }, [&] { return desktop.DrawFrame(); });
}
BENCHMARK(SpritesWithEs)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
