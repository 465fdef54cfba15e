/*
 * Times two ways of drawing the same moving grid of sprites against each other. A `Painter` forks
 * a child that prepares with `WithEngine` or `WithPlainCalls` and then waits on a socket;
 * `DrawFrame` sends it one byte and blocks until the byte comes back, so the round trip spans one
 * finished frame. The child counts the frames and `PlaceOf` turns the number into places, so both
 * sides show the same motion.
 */
#include <cstdlib>

#include <sys/socket.h>
#include <unistd.h>

#include "compare.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/gpu/screen.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "plain_gl.h"
#include "support/pixels.h"

/// 20,000 translucent sprites that move.
///
/// - `WithEs`: drawn with OpenGL ES and with desktop OpenGL by the same driver. The limit is 1.1.
/// - `BesidePlainCalls`: drawn by the engine and by a few plain calls of OpenGL. The limit is 1.3.
namespace Engine {
namespace {

constexpr int kWidth = 1280, kHeight = 720, kSprites = 20'000;

// A row of 160 sprites, 8 pixels apart, fills the width, and 20,000 make 125 rows, the last at 124
// * 5.5 = 682. The frame shifts them right by up to 7.75 before it starts over: sprite 161 in
// frame 6 lies at (8 + 1.5, 5.5).
Vector2 PlaceOf(int sprite, int frame) {
  return {static_cast<float>(sprite % 160) * 8 + static_cast<float>(frame % 32) / 4,
          static_cast<float>(sprite / 160) * 5.5f};
}

/// Draws a frame, and returns when the device has finished it.
using Draw = std::function<void(int frame)>;

/// A picture of this size is loaded as those of a game are, with smaller versions of itself.
Draw WithEngine(const char* device, int side) {
  setenv("NIMBRA_GPU", device, true);
  Screen::SetSize(kWidth, kHeight);
  const Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  camera->orthographic = true;
  // Half the height, with the camera over the middle, makes one unit one pixel and puts (0, 0) in
  // a corner, as the shader of `WithPlainCalls` does.
  camera->orthographicSize = kHeight / 2;
  camera->GetTransform()->SetPosition({kWidth / 2, kHeight / 2, -10});
  const auto texture = Texture::Decode(PictureOf({1, 1, 1, 0.5f}, side, side)->ToPng());
  texture->SetFilter(SpriteSettings().filter);
  const auto length = static_cast<float>(side);
  const auto picture = Sprite::Create(texture, {0, 0, length, length}, {0.5f, 0.5f}, 1);
  std::vector<Ref<Transform>> sprites;
  for (int i = 0; i < kSprites; ++i) {
    const Ref<SceneObject> object = SceneObject::Create("Sprite");
    object->AddComponent<SpriteRenderer>()->sprite = picture;
    sprites.push_back(object->GetTransform());
  }
  return [sprites](int frame) {
    for (int i = 0; i < kSprites; ++i) {
      const Vector2 place = PlaceOf(i, frame);
      sprites[static_cast<size_t>(i)]->SetLocalPosition({place.x, place.y, 0});
    }
    Frame::Step(1 / 60.f);
    PixelOf(nullptr);
  };
}

Draw WithPlainCalls(int side) {
  PlainGl::Begin(kWidth, kHeight);
  PlainGl::UsePicture(std::vector<uint32_t>(static_cast<size_t>(side * side), 0x80ffffff), side);
  PlainGl::UseProgram(
      R"(#version 450
      layout(location = 0) in vec4 corner;
      out vec2 uv;
      void main() {
        uv = corner.zw;
        gl_Position = vec4(corner.xy / vec2(640, 360) - 1, 0, 1);
      })",
      R"(#version 450
      layout(binding = 0) uniform sampler2D picture;
      in vec2 uv;
      out vec4 color;
      void main() { color = texture(picture, uv); })");
  GLuint array, buffer;
  glGenVertexArrays(1, &array);
  glGenBuffers(1, &buffer);
  glBindVertexArray(array);
  glBindBuffer(GL_ARRAY_BUFFER, buffer);
  glEnableVertexAttribArray(0);
  glVertexAttribPointer(0, 4, GL_FLOAT, GL_FALSE, 0, nullptr);
  glEnable(GL_BLEND);
  glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
  // `half` is copied because the function outlives this call. Array and buffer stay bound, so a
  // frame needn't bind them again.
  return [half = static_cast<float>(side) / 2](int frame) {
    std::vector<Vector4> corners;
    corners.reserve(kSprites * 6);
    for (int i = 0; i < kSprites; ++i) {
      const Vector2 place = PlaceOf(i, frame);
      for (const Vector2& uv : {Vector2{0, 0}, {0, 1}, {1, 1}, {0, 0}, {1, 1}, {1, 0}}) {
        // With a side of 32, a sprite at (8, 0) and the uv (0, 1) give (-8, 16, 0, 1).
        corners.push_back({place.x + (uv.x * 2 - 1) * half, place.y + (uv.y * 2 - 1) * half, uv.x, uv.y});
      }
    }
    glClear(GL_COLOR_BUFFER_BIT);
    glBufferData(
        GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size() * sizeof(Vector4)), corners.data(), GL_STREAM_DRAW);
    glDrawArrays(GL_TRIANGLES, 0, kSprites * 6);
    PlainGl::ReadPixel();
  };
}

/// Draws in a process of its own, because each process has only one device.
class Painter {
 public:
  template <class Begin, class... A>
  explicit Painter(Begin begin, A... arguments) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) std::abort();
    if (fork() == 0) {
      // The parent's end must be closed here, or `read` below would never see the parent hang up
      // and the loop wouldn't end.
      close(ends[0]);
      const Draw draw = begin(arguments...);
      char order;
      for (int frame = 0; read(ends[1], &order, 1) == 1; ++frame) {
        draw(frame);
        if (write(ends[1], &order, 1) != 1) break;
      }
      // Leaves without running the exit handlers that the child inherited from the benchmark.
      _exit(0);
    }
    // With the child's end closed here, a child that dies makes the `read` in `DrawFrame` return 0
    // instead of waiting for good.
    close(ends[1]);
    _connection = ends[0];
  }
  // A copy would close the same descriptor twice.
  Painter(const Painter&) = delete;
  ~Painter() { close(_connection); }

  bool DrawFrame() {
    char order = 0;
    return write(_connection, &order, 1) == 1 && read(_connection, &order, 1) == 1;
  }

 private:
  int _connection;
};

void CompareFrames(benchmark::State& state, Painter& ours, Painter& theirs) {
  // The first answer comes only after a child's setup, which this keeps out of the measurement.
  if (!ours.DrawFrame() || !theirs.DrawFrame()) return state.SkipWithError("A device doesn't draw.");
  Compare(state, [&] { return ours.DrawFrame(); }, [&] { return theirs.DrawFrame(); });
}

void WithEs(benchmark::State& state) {
  Painter es(&WithEngine, "es", 8), desktop(&WithEngine, "", 8);
  CompareFrames(state, es, desktop);
}
BENCHMARK(WithEs)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

void BesidePlainCalls(benchmark::State& state) {
  constexpr int kSide = 32;
  Painter engine(&WithEngine, "", kSide), plain(&WithPlainCalls, kSide);
  CompareFrames(state, engine, plain);
}
BENCHMARK(BesidePlainCalls)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
