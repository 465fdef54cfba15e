/*
 * Opens the app's window on a display of the test's own, on X11 or inside a Wayland desktop, and
 * judges it by the pixels that really appear there. Each test runs the app with a small scene and
 * starts a coroutine beside it, which waits frame by frame for colours or log entries, acts, and
 * goes on. What happened collects in one global log, compared when App::Run has returned. The log,
 * the replaced graphics functions and the environment variables aren't put back here, so a test
 * counts on beginning in a fresh process.
 */
#include "engine/window/window.h"

#include <csignal>

#include <SDL.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <gmock/gmock.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/application/app.h"
#include "engine/drawing/camera.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/gpu/screen_picture.h"
#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/task.h"
#include "support/console_lines.h"
#include "support/display.h"

namespace Engine {
namespace {

/// A Wayland desktop on such a display. Its only program fills it.
class Desktop {
 public:
  /// Each point of such a desktop is so many pixels wide.
  explicit Desktop(int scale) {
    // The desktop covers 640 x 480 pixels at any scale: with scale 2 it is 320 x 240 points of 2
    // pixels each.
    const std::string scaled = fmt::format("--scale={}", scale), width = fmt::format("--width={}", 640 / scale),
                      height = fmt::format("--height={}", 480 / scale);
    // Weston creates its socket in this folder and the app looks for it there, so it must be set
    // before the fork for both to share it.
    setenv("XDG_RUNTIME_DIR", _folder.Path().CString(), true);
    // The parent then waits until the socket exists, or until waitpid tells that the child has
    // ended, so a desktop that fails to start doesn't hang the test.
    _server = fork();
    if (_server == 0) {
      // Ends the desktop if the test dies before its destructor runs.
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      if (!std::freopen("/dev/null", "w", stderr)) _exit(126);
      execlp("weston", "weston", "--backend=x11-backend.so", "--shell=kiosk-shell.so", "--socket=toys", "--no-config",
             "--idle-time=0", width.c_str(), height.c_str(), scaled.c_str(), nullptr);
      // Reached only if weston can't be started. _exit skips the cleanup that the child has copied
      // from the test's process.
      _exit(127);
    }
    while (!Files::FileExists(_folder / "toys") && waitpid(_server, nullptr, WNOHANG) == 0) usleep(1000);
    // Only now, since weston itself needs DISPLAY to show its desktop there. Without it the app
    // can't go around Wayland to X11.
    unsetenv("DISPLAY");
    setenv("WAYLAND_DISPLAY", "toys", true);
  }
  ~Desktop() {
    kill(_server, SIGTERM);
    // Waits for the end, because the folder with the socket is deleted right after this body.
    waitpid(_server, nullptr, 0);
  }

 private:
  TemporaryFolder _folder;
  pid_t _server;
};

// Written by Player and by the coroutines, all of which the app runs in its frames. Hear looks at
// the last entry only.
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

/// Counts from now on how often somebody reads from the graphics device or waits for it.
int waits = 0;
// Epoxy calls OpenGL through pointers that can be replaced. These functions count and do nothing
// else, so the picture on the display also proves that it got there without them.
void CountWaits() {
  epoxy_glFinish = [] { ++waits; };
  epoxy_glReadPixels = [](GLint, GLint, GLsizei, GLsizei, GLenum, GLenum, void*) { ++waits; };
  epoxy_glGetTextureImage = [](GLuint, GLint, GLenum, GLenum, GLsizei, void*) { ++waits; };
}

void FromOutside(std::string_view action) {
  // With --sync the search waits for the window to appear, and %1 in an action is the window it
  // found. The app stands still until the command has ended.
  const std::string command = fmt::format("xdotool search --sync --name Toys {}", action);
  ASSERT_EQ(std::system(command.c_str()), 0) << command;
}
Task<> Hear(std::string last) {
  while (log.empty() || log.back() != last) co_await Yield();
}

// Plays the user, step by step; each step waits for the effect of the one before. The display is
// held by reference and has to outlive App::Run.
Task<> Visit(const Display& display) {
  const std::array red{255, 0, 0};
  while (display.PixelAt(10, 10) != red) co_await Yield();
  // Outside, y counts from the top, in the app from the bottom: in a window 240 high, 50 becomes
  // 239 - 50 = 189.
  FromOutside("mousemove --window %1 100 50 click 1");
  co_await Hear("release");
  FromOutside("key Escape");
  co_await Hear("escape");
  FromOutside("type b");
  co_await Hear("b");
  // This point lies outside the window of 320 x 240. Were it red already, waiting for red after
  // the resize would prove nothing.
  EXPECT_NE(display.PixelAt(390, 290), red);
  FromOutside("windowsize %1 400 300");
  while (display.PixelAt(390, 290) != red) co_await Yield();
  EXPECT_EQ(Screen::Width(), 400);
  FromOutside("windowunmap %1");
  co_await Hear("pause");
  FromOutside("windowmap %1");
  co_await Hear("resume");
  while (display.PixelAt(390, 290) != red) co_await Yield();
  // No tool touches this display, so the fingers come from SDL's queue, where a touch screen's would lie, too.
  for (const float part : {0.25f, 0.f, 1.f}) {
    // Without this entry the "release" of the round before would still be the last one, and Hear
    // would return at once.
    log.emplace_back("touch");
    for (const uint32_t type : {SDL_FINGERDOWN, SDL_FINGERUP}) {
      // A finger's place is a part of the window, now 400 x 300. 0.25 gives x = 100 and y = 299 -
      // 75 = 224; 1 would give 400, one too many, and must end at the last pixel, 399.
      SDL_Event touch{.tfinger = {.type = type, .fingerId = 7, .x = part, .y = part}};
      SDL_PushEvent(&touch);
      // Down and up go into different frames, so that the player sees a press before the release.
      co_await Yield();
    }
    co_await Hear("release");
  }
  SDL_Event close{.type = SDL_QUIT};  // as from the button of a window manager, which there is none of
  SDL_PushEvent(&close);
}

TEST(Window, OpensWhereNobodyElseUsesTheDisplay) {
  const Display display(640, 480, true);
  ScreenPicture::Prepare();
  ScreenPicture::Finish();
  // Zero means success. SDL has to get at the display even after a picture was prepared and
  // finished before it.
  EXPECT_EQ(SDL_VideoInit("x11"), 0) << SDL_GetError();
}

TEST(Window, ShowsTheAppAndBringsItWhatHandsDo) {
  Display display;
  TemporaryFolder folder;
  Screen::SetSize(320, 240);
  // Replaced before the app starts, so that its first frames count, too.
  CountWaits();
  App::Run({.data = folder.Path(), .frames = 600}, [&] {
    OpenWindow("Toys");
    SceneObject::Create("camera")->AddComponent<Camera>()->background = {1, 0, 0, 1};
    SceneObject::Create("player")->AddComponent<Player>();
    // Nobody awaits Visit; the app's frames carry it on while App::Run blocks.
    Forget(Visit(display));
  });
  EXPECT_EQ(waits, 0);
  // The last "pause" and "quit" come from the SDL_QUIT event at the end of Visit.
  EXPECT_THAT(log, testing::ElementsAre("press 100 189", "release", "escape", "b", "pause", "resume", "touch",
                                        "press 100 224", "release", "touch", "press 0 299", "release", "touch",
                                        "press 399 0", "release", "pause", "quit"));
}

/// A little beside the middle, where the mouse's arrow lies.
Task<> Look(const Display& display) {
  const std::array red{255, 0, 0}, blue{0, 0, 255};
  while (display.PixelAt(150, 100) != red) co_await Yield();
  Camera::Main()->background = {0, 0, 1, 1};  // the engine still draws after the window has shown something
  while (display.PixelAt(150, 100) != blue) co_await Yield();
  // Logged after both colours were seen, so a run that ends for another reason fails the
  // comparison in ShowColours.
  log.emplace_back("seen");
  App::Quit();
}

void ShowColours(const Display& display) {
  TemporaryFolder folder;
  Screen::SetSize(320, 240);
  App::Run({.data = folder.Path(), .frames = 600}, [&] {
    OpenWindow("Toys");
    SceneObject::Create("camera")->AddComponent<Camera>()->background = {1, 0, 0, 1};
    Forget(Look(display));
  });
  EXPECT_THAT(log, testing::ElementsAre("seen"));
}

TEST(Window, ShowsTheAppOnWayland) {
  Display display;
  // Declared after the display it is shown on, and therefore ended before it.
  Desktop desktop(1);
  CountWaits();
  ShowColours(display);
  EXPECT_EQ(waits, 0);
}

TEST(Window, CountsTheRealPixelsOfAFineDisplay) {
  Display display;
  Desktop desktop(2);
  ShowColours(display);
  // The app asked for 320 x 240, but the size is counted in pixels: 320 points x 2 = 640.
  EXPECT_EQ(Screen::Width(), 640) << "the window is 320 points wide";
}

Task<> Shrink(const Display& display) {
  // The picture shrinks to 160 x 120 at the upper left while the window stays as it is. (150, 110)
  // must still be red and (300, 220) black, neither stretched nor left over from the earlier,
  // larger picture.
  const std::array red{255, 0, 0}, black{0, 0, 0};
  while (display.PixelAt(300, 220) != red) co_await Yield();
  Screen::SetSize(160, 120);  // as in the moment in which the window is larger already
  while (display.PixelAt(150, 110) != red || display.PixelAt(300, 220) != black) co_await Yield();
  log.emplace_back("seen");
  App::Quit();
}

TEST(Window, IsBlackWhereThePictureDoesNotReachYet) {
  Display display;
  TemporaryFolder folder;
  Screen::SetSize(320, 240);
  App::Run({.data = folder.Path(), .frames = 300}, [&] {
    OpenWindow("Toys");
    SceneObject::Create("camera")->AddComponent<Camera>()->background = {1, 0, 0, 1};
    Forget(Shrink(display));
  });
  EXPECT_THAT(log, testing::ElementsAre("seen"));
}

TEST(Window, CopiesPicturesWhereTheDeviceCannotReachIt) {
  Display display;
  ConsoleLines console;
  RenderTexture::Screen()->Create();  // so early, the device knows of no window
  ShowColours(display);
  // Exactly one line: the warning mustn't come again with each frame.
  EXPECT_THAT(console.Take(), testing::ElementsAre(testing::HasSubstr("can't draw into the window")));
}

/// Saves a picture that only the device has.
class Painter : public Component {
  // Runs in the pause that follows the loss. Reading the picture must fail loudly there, since
  // nothing is left to read.
  void OnPause(bool) override {
    EXPECT_THROW(ScreenPicture::ToPng(), InvalidOperationException) << "an empty one would take the place of the last";
  }
};

Task<> Sleep(const Display& display) {
  while (display.PixelAt(10, 10) != std::array{255, 0, 0}) co_await Yield();
  // From now on showing a picture fails, and the error says that the context is lost, as a real
  // driver would report it. The new background below gives the engine something different to show.
  epoxy_eglSwapBuffers = [](EGLDisplay, EGLSurface) -> EGLBoolean { return false; };
  epoxy_eglGetError = []() -> EGLint { return EGL_CONTEXT_LOST; };
  Camera::Main()->background = {0, 0, 1, 1};
}

TEST(Window, SavesAndBeginsAnewWhenTheDriverHasLostItsPictures) {
  Display display;
  TemporaryFolder folder;
  ConsoleLines console;
  Screen::SetSize(320, 240);
  App::Run({.data = folder.Path(), .frames = 600}, [&] {
    OpenWindow("Toys");
    SceneObject::Create("camera")->AddComponent<Camera>()->background = {1, 0, 0, 1};
    const Ref<SceneObject> player = SceneObject::Create("player");
    player->AddComponent<Painter>();
    player->AddComponent<Player>();
    Forget(Sleep(display));
  });
  // Nothing in this test calls App::Quit; the engine has to end the run by itself and ask for a
  // new start.
  EXPECT_TRUE(App::BeginsAnew());
  EXPECT_THAT(log, testing::ElementsAre("pause", "quit")) << "everybody has saved";
  EXPECT_THAT(console.Take(), testing::ElementsAre(testing::HasSubstr("has lost all pictures")));
}

class Typist : public Component {
  // The place is set in each frame. When the typist is gone nobody renews the wish, and the
  // keyboard must go away without being told.
  void OnUpdate() override { Input::SetTypingPlace(Rect{10, 20, 100, 30}); }
};

Task<> Type() {
  const Ref<SceneObject> typist = SceneObject::Create("typist");
  typist->AddComponent<Typist>();
  // A few frames, since the place has to be set by an update before the window can act on it.
  for (int i = 0; i < 3; ++i) co_await Yield();
  EXPECT_TRUE(SDL_IsTextInputActive());
  Destroy(typist);
  for (int i = 0; i < 3; ++i) co_await Yield();
  EXPECT_FALSE(SDL_IsTextInputActive());
  App::Quit();
}

TEST(Window, AsksForTheKeyboardOnTheScreenWhileSomebodyTypes) {
  Display display;
  setenv("SteamDeck", "1", true);  // the one device with such a keyboard that SDL knows here
  TemporaryFolder folder;
  App::Run({.data = folder.Path(), .frames = 600}, [&] {
    OpenWindow("Toys");
    // Opening the window alone mustn't bring up the keyboard.
    EXPECT_FALSE(SDL_IsTextInputActive());
    Forget(Type());
  });
  // While the display still exists, which goes when this test returns.
  ScreenPicture::Finish();
}

}  // namespace
}  // namespace Engine
