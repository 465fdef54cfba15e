/*
 * Keeps one replaceable source in a function-local static, built on first use; Get gives none
 * while it is empty.
 */
#include "host/lifecycle/running_sub_app.h"

namespace App::Main {

namespace {
RunningSubApp::Source& TheSource() {
  static RunningSubApp::Source source;
  return source;
}
}  // namespace

std::optional<RunningSubApp> RunningSubApp::Get() { return TheSource() ? TheSource()() : std::nullopt; }

void RunningSubApp::SetSource(Source source) { TheSource() = std::move(source); }

}  // namespace App::Main
