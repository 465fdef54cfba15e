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
  Text package;         ///< The installed base package.
  Text data;            ///< The folder for everything the app writes; made when it is missing.
  int64_t frames = -1;  ///< Ends after so many; below zero only when asked to.
  bool isDebugBuild = false;
  Text identifier = "com.lumora.nimbra";  ///< Of the package.
};

/// What `Run` begins with. Tests call it to point the paths below elsewhere.
HIDDEN void Configure(Settings settings);

/// Calls `started` once the first scene is there, then runs frames until `Quit`. Returns the exit code. Before it ends,
/// all components are told to pause and to quit, so that nothing unsaved is lost. Only one run at a time may have the
/// data folder; a second one ends at once, with 1.
HIDDEN int Run(Settings settings, Action<> started);
void Quit();                                 ///< At the end of the frame. From any thread, and from signal handlers.
void SetFrameRate(int32_t framesPerSecond);  ///< 60 unless set.

/// For the window, which brings what hands did before a frame, and shows the picture after it.
HIDDEN Event<>& BeforeFrame();
HIDDEN Event<>& AfterFrame();
/// From the next frame on the app is in the background, or back: all components are told. Meanwhile no frame runs, but
/// tasks go on, and `BeforeFrame` is still raised.
HIDDEN void SetPaused(bool paused);

PROPERTY Text Identifier();
PROPERTY Text DataPath();             ///< The package file itself.
PROPERTY Text StreamingAssetsPath();  ///< "jar:file://…/base.apk!/assets", for web requests.
PROPERTY Text PersistentDataPath();
PROPERTY Text TemporaryCachePath();

PROPERTY bool IsDebugBuild();
PROPERTY bool IsPlaying();  ///< True from `Configure` on.

}  // namespace App
}  // namespace Engine
