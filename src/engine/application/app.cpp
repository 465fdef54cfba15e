#include "engine/application/app.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <filesystem>

#include <fcntl.h>
#include <sys/file.h>

#include "engine/content/asset_archive.h"
#include "engine/core/guarded.h"
#include "engine/files/atomic_file.h"
#include "engine/files/files.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/tasks/background.h"
#include "engine/tasks/main_thread.h"

namespace Engine::App {
namespace {

using std::chrono::steady_clock;

constexpr std::chrono::nanoseconds kSecond{1'000'000'000};
constexpr float kLongestStep = 1 / 3.f;  // a stall must not make the game jump
constexpr double kPausedTurn = 0.2;      // seconds; each turn wakes the processor

struct {
  Settings settings;
  std::chrono::nanoseconds frame = kSecond / 60;
  bool isPlaying = false;
  bool isPaused = false;
  bool followsDisplay = false;  // in this frame
  bool beginsAnew = false;
} app;
std::atomic<bool> quits{false};
static_assert(std::atomic<bool>::is_always_lock_free, "Quit must be safe in signal handlers");

/// What the app keeps is nobody else's on the same computer. The rights of a folder that exists are its owner's choice.
void MakeDataFolder(const Text& path) {
  if (Files::DirectoryExists(path)) return;
  Files::CreateDirectories(path);
  std::filesystem::permissions(path.String(), std::filesystem::perms::owner_all);
}

/// Two runs on one data folder would overwrite each other's progress. A claim ends with its process, however that ends.
bool ClaimData() {
  const int folder = open(app.settings.data.CString(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  return flock(folder, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

/// When the next frame is due, after one that was due at `due`, began to work at `begin` and had its picture at `drawn`.
steady_clock::time_point NextFrame(steady_clock::time_point due, steady_clock::time_point begin,
                                   steady_clock::time_point drawn) {
  const auto now = steady_clock::now();
  // The display has just taken a picture. The next one should be ready shortly before it takes another, and a little early
  // by the clock: that is how its rhythm is found.
  if (app.followsDisplay) {
    return std::max(begin + app.frame - app.frame / 128, now + app.frame - app.frame / 8 - 2 * (drawn - begin));
  }
  // A frame that came late delays none of those that follow, unless there was a long stall.
  return std::max(due + app.frame, now - app.frame);
}

}  // namespace

void Configure(Settings settings) {
  auto absolute = [](const Text& path) {
    return Text(std::filesystem::absolute(path.String()).lexically_normal().string());
  };
  if (!settings.package.IsEmpty()) settings.package = absolute(settings.package);
  if (!settings.data.IsEmpty()) {
    settings.data = absolute(settings.data);
    // Playing without a memory is better than not playing.
    Guarded([&] { MakeDataFolder(settings.data); });
  }
  if (!settings.package.IsEmpty()) AssetArchives::SetPackage(settings.package);
  app.settings = std::move(settings);
  app.isPlaying = true;
}

int Run(Settings settings, Action<> started) {
  Configure(std::move(settings));
  if (!ClaimData()) {
    Console::Error(fmt::format("The app is running already, with its data in {}", app.settings.data));
    return 1;
  }
  if (Files::DirectoryExists(app.settings.data))
    Guarded([] { AtomicFile::SetWorkFolder(app.settings.data + "/unfinished"); });
  for (int signal : {SIGINT, SIGTERM, SIGHUP}) std::signal(signal, [](int) { Quit(); });
  std::signal(SIGPIPE, SIG_IGN);  // nobody reads the console any more, or a server has hung up

  Scene::Create("__Launch__");
  GuardedWork(started);

  auto previous = steady_clock::now(), due = previous;
  bool isPaused = false;
  for (int64_t frame = 0; !quits && frame != app.settings.frames;) {
    const auto begin = steady_clock::now();
    Guarded([] { BeforeFrame()(); });
    if (isPaused != app.isPaused) {
      isPaused = app.isPaused;
      if (!isPaused) Background::Set(false);
      Frame::Pause(isPaused);
      if (isPaused) Background::Set(true);  // once games have heard of it
    }
    if (isPaused) {
      Background::RunPosted();
      MainThread::WaitForPost(kPausedTurn);
      MainThread::Idle(begin + app.frame);  // tasks that post themselves again and again wait for a frame here, too
      previous = due = steady_clock::now();
      continue;
    }
    app.followsDisplay = false;
    Frame::Step(std::min(std::chrono::duration<float>(begin - previous).count(), kLongestStep));
    const auto drawn = steady_clock::now();
    Guarded([] { AfterFrame()(); });
    ++frame;
    previous = begin;
    due = NextFrame(due, begin, drawn);
    MainThread::Idle(due);
  }
  if (!isPaused) Frame::Pause(true);
  Frame::Quit();
  return 0;
}

void Quit() { quits = true; }
void BeginAnew() {
  app.beginsAnew = true;
  Quit();
}
bool BeginsAnew() { return app.beginsAnew; }
void SetPaused(bool paused) { app.isPaused = paused; }
int32_t PicturesPerFrame(int32_t refreshRate) {
  const double pictures = std::chrono::duration<double>(app.frame).count() * refreshRate, whole = std::round(pictures);
  if (pictures < 1) return 1;
  constexpr double kAlmost = 0.02;  // displays tell their rate in whole numbers, and have 59.94 where they say 59
  return std::abs(pictures - whole) <= kAlmost * whole ? static_cast<int32_t>(whole) : 0;
}
void FollowDisplay() { app.followsDisplay = true; }

Event<>& BeforeFrame() {
  static auto& event = *new Event<>();
  return event;
}
Event<>& AfterFrame() {
  static auto& event = *new Event<>();
  return event;
}

Event<>& MemoryIsShort() {
  static auto& event = *new Event<>();
  return event;
}

void SetFrameRate(int32_t framesPerSecond) {
  if (framesPerSecond < 1) throw ArgumentOutOfRangeException("framesPerSecond");
  app.frame = kSecond / framesPerSecond;
}
int32_t FramesPerSecond() { return static_cast<int32_t>(kSecond / app.frame); }

Text Identifier() { return app.settings.identifier; }
Text DataPath() { return app.settings.package; }
Text StreamingAssetsPath() { return "jar:file://" + app.settings.package + "!/assets"; }
Text PersistentDataPath() { return app.settings.data; }
Text TemporaryCachePath() { return app.settings.data + "/cache"; }
bool IsDebugBuild() { return app.settings.isDebugBuild; }
bool IsPlaying() { return app.isPlaying; }

}  // namespace Engine::App
