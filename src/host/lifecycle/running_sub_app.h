#pragma once

#include <optional>

#include "engine/core/delegate.h"
#include "host/lifecycle/sub_app_launch_args.h"

namespace App::Main {

/// Tells downloads, logs and the like which sub-app is running.
///
///     if (auto running = RunningSubApp::Get()) event["from"] = running->id;
struct RunningSubApp {
  using Source = Engine::Delegate<std::optional<RunningSubApp>()>;

  static std::optional<RunningSubApp> Get();  ///< None when none runs.
  static void SetSource(Source source);       ///< Whoever starts sub-apps knows.

  Engine::Text id;
  SubAppLaunchArgsPtr launchArgs;  ///< May be none.
  bool isRoot = false;             ///< The one that the app begins with.
};

}  // namespace App::Main
