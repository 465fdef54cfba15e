#pragma once

#include <cstdint>

#include "engine/core/event.h"
#include "engine/core/reflect.h"

/// The running program: where it keeps things, and its loop.
///
///     return App::Run({.package = "base.apk", .data = home + "/.nimbra"}, [] { OpenTitleScreen(); });
namespace Engine {
namespace STATIC_CLASS App {

struct Settings {
  Text package;         ///< The path of the installed base package.
  Text data;            ///< The folder for everything the app writes; made when it is missing.
  int64_t frames = -1;  ///< The app ends after this many frames; -1 lets it run until `Quit`.
  bool isDebugBuild = false;
  Text identifier = "com.lumora.nimbra";  ///< The package's identifier.
};

/// Takes over the settings, as `Run` does first. Tests call it alone, to point the paths below elsewhere.
HIDDEN void Configure(Settings settings);

/// Calls `started` once the first scene is there, then runs frames until `Quit`. Returns the exit code. Before it ends,
/// all components are told to pause and to quit, so that nothing unsaved is lost. Only one app at a time can use a data
/// folder: a second one ends at once with exit code 1.
HIDDEN int Run(Settings settings, Action<> started);
void Quit();              ///< Ends the app after this frame. Any thread may call it, and so may signal handlers.
HIDDEN void BeginAnew();  ///< Ends the app in the same way, and asks `main` to start the program again in its place.
HIDDEN bool BeginsAnew();
MARK(Sets(FramesPerSecond)) void SetFrameRate(int32_t framesPerSecond);  ///< The rate is 60 until this is called.
PROPERTY int32_t FramesPerSecond();

/// These two are for the window: before a frame it reports touches and keys, and after it it shows the picture.
HIDDEN Event<>& BeforeFrame();
HIDDEN Event<>& AfterFrame();
/// Sends the app to the background, or brings it back, with the next frame, and tells all components. While the app is
/// in the background no frame runs, but tasks go on, and `BeforeFrame` is still raised a few times a second.
HIDDEN void SetPaused(bool paused);
/// How many pictures of a display a frame lasts, at so many a second; 0 when that is no whole number. On a display that is
/// slower than the frames, it is one.
HIDDEN int32_t PicturesPerFrame(int32_t refreshRate);
/// Call it in `AfterFrame` when the display holds back frames that come too early. It then sets the rhythm, and not the
/// clock.
HIDDEN void FollowDisplay();

/// Raised when the system is short of memory, when the app has been in the background for a while, and between scenes.
/// Whoever keeps what can be made or loaded again lets it go.
HIDDEN Event<>& MemoryIsShort();

PROPERTY Text Identifier();
PROPERTY Text DataPath();  ///< The path of the package file.
/// The package's assets as a URL for web requests: "jar:file://…/base.apk!/assets".
PROPERTY Text StreamingAssetsPath();
PROPERTY Text PersistentDataPath();
PROPERTY Text TemporaryCachePath();

PROPERTY bool IsDebugBuild();
PROPERTY bool IsPlaying();  ///< True once the app has been configured.

}  // namespace App
}  // namespace Engine
