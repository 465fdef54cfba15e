#include "engine/window/window.h"

#include <csignal>
#include <fstream>

#include <SDL.h>
#include <gmock/gmock.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/application/app.h"
#include "engine/drawing/camera.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/task.h"

namespace Engine {
namespace {

/// A display that nobody sees, for as long as the test runs.
class Display {
 public:
  Display() {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("There is no pipe.");
    _server = fork();
    if (_server == 0) {
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      dup2(ends[1], 3);
      execlp("Xvfb", "Xvfb", "-displayfd", "3", "-screen", "0", "640x480x24", "-fbdir", _folder.Path().CString(),
             "-nolisten", "tcp", nullptr);
      _exit(127);
    }
    close(ends[1]);
    std::string name = ":";
    for (char digit = 0; read(ends[0], &digit, 1) == 1 && digit != '\n';) name += digit;
    close(ends[0]);
    setenv("DISPLAY", name.c_str(), true);
  }
  ~Display() {
    kill(_server, SIGTERM);
    waitpid(_server, nullptr, 0);
  }

  /// Red, green and blue, counted from the upper left corner of the window. That opens in the middle.
  std::array<int, 3> PixelAt(int x, int y) const {
    std::ifstream picture((_folder / "Xvfb_screen0").String(), std::ios::binary);
    picture.seekg(((y + 120 - kHeight) * kWidth + x + 160) * 4, std::ios::end);  // the pixels come last
    uint8_t pixel[4] = {};
    picture.read(reinterpret_cast<char*>(pixel), sizeof pixel);
    return {pixel[2], pixel[1], pixel[0]};
  }

 private:
  static constexpr int kWidth = 640, kHeight = 480;
  TemporaryFolder _folder;
  pid_t _server;
};

/// A Wayland desktop on such a display. Its only program fills it.
class Desktop {
 public:
  Desktop() {
    setenv("XDG_RUNTIME_DIR", _folder.Path().CString(), true);
    _server = fork();
    if (_server == 0) {
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      if (!std::freopen("/dev/null", "w", stderr)) _exit(126);
      execlp("weston", "weston", "--backend=x11-backend.so", "--shell=kiosk-shell.so", "--socket=toys", "--no-config",
             "--idle-time=0", "--width=640", "--height=480", nullptr);
      _exit(127);
    }
    while (!Files::FileExists(_folder / "toys") && waitpid(_server, nullptr, WNOHANG) == 0) usleep(1000);
    unsetenv("DISPLAY");
    setenv("WAYLAND_DISPLAY", "toys", true);
  }
  ~Desktop() {
    kill(_server, SIGTERM);
    waitpid(_server, nullptr, 0);
  }

 private:
  TemporaryFolder _folder;
  pid_t _server;
};

std::vector<std::string> log;

class Player : public Component {
  void OnUpdate() override {
    if (Input::IsMouseDown(0))
      log.push_back(fmt::format("press {} {}", Input::MousePosition().x, Input::MousePosition().y));
    if (Input::IsMouseUp(0)) log.emplace_back("release");
    if (Input::IsKeyDown(Key::Escape)) log.emplace_back("escape");
    if (!Input::TypedText().IsEmpty()) log.push_back(Input::TypedText().String());
  }
  void OnPause(bool paused) override { log.emplace_back(paused ? "pause" : "resume"); }
  void OnQuit() override { log.emplace_back("quit"); }
};

void FromOutside(std::string_view action) {
  const std::string command = fmt::format("xdotool search --sync --name Toys {}", action);
  ASSERT_EQ(std::system(command.c_str()), 0) << command;
}
Task<> Hear(std::string last) {
  while (log.empty() || log.back() != last) co_await Yield();
}

Task<> Visit(const Display& display) {
  const std::array red{255, 0, 0};
  while (display.PixelAt(10, 10) != red) co_await Yield();
  FromOutside("mousemove --window %1 100 50 click 1");
  co_await Hear("release");
  FromOutside("key Escape");
  co_await Hear("escape");
  FromOutside("type b");
  co_await Hear("b");
  EXPECT_NE(display.PixelAt(390, 290), red);
  FromOutside("windowsize %1 400 300");
  while (display.PixelAt(390, 290) != red) co_await Yield();
  EXPECT_EQ(Screen::Width(), 400);
  FromOutside("windowunmap %1");
  co_await Hear("pause");
  FromOutside("windowmap %1");
  co_await Hear("resume");
  // No tool touches this display, so the fingers come from SDL's queue, where a touch screen's would lie, too.
  for (const uint32_t type : {SDL_FINGERDOWN, SDL_FINGERUP}) {
    SDL_Event touch{.tfinger = {.type = type, .fingerId = 7, .x = 0.25f, .y = 0.25f}};
    SDL_PushEvent(&touch);
    co_await Yield();
  }
  co_await Hear("release");
  SDL_Event close{.type = SDL_QUIT};  // as from the button of a window manager, which there is none of
  SDL_PushEvent(&close);
}

TEST(Window, ShowsTheAppAndBringsItWhatHandsDo) {
  Display display;
  TemporaryFolder folder;
  Screen::SetSize(320, 240);
  App::Run({.data = folder.Path(), .frames = 600}, [&] {
    OpenWindow("Toys");
    SceneObject::Create("camera")->AddComponent<Camera>()->background = {1, 0, 0, 1};
    SceneObject::Create("player")->AddComponent<Player>();
    Forget(Visit(display));
  });
  EXPECT_THAT(log, testing::ElementsAre("press 100 190", "release", "escape", "b", "pause", "resume", "press 100 225",
                                        "release", "pause", "quit"));
}

Task<> Look(const Display& display) {
  const std::array red{255, 0, 0}, blue{0, 0, 255};
  while (display.PixelAt(160, 120) != red) co_await Yield();
  Camera::Main()->background = {0, 0, 1, 1};  // the engine still draws after the window has shown something
  while (display.PixelAt(160, 120) != blue) co_await Yield();
  log.emplace_back("seen");
  App::Quit();
}

TEST(Window, ShowsTheAppOnWayland) {
  Display display;
  Desktop desktop;
  TemporaryFolder folder;
  Screen::SetSize(320, 240);
  App::Run({.data = folder.Path(), .frames = 600}, [&] {
    OpenWindow("Toys");
    const Ref<SceneObject> camera = SceneObject::Create("camera");
    camera->AddComponent<Camera>()->background = {1, 0, 0, 1};
    Forget(Look(display));
  });
  EXPECT_THAT(log, testing::ElementsAre("seen"));
}

}  // namespace
}  // namespace Engine
