/*
 * Remembers the scenes a user came through and leads back to them. `_stack` holds the earlier
 * ones, the newest at the end, while `_current` is the scene on show and isn't part of the stack.
 * Each recorded scene pushes its predecessor, and `CompactStack` then drops the entries that no
 * longer lie on the way back. Going back starts a session first, cuts the stack below the target
 * and empties `_current`, so that recording the target doesn't push the scene just left.
 */
#include "host/scenes/go_back_manager.h"

#include "engine/core/original_of.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/scenes/sub_app_startup_scene_switch_session.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;
using App::Main::SubAppPtr;
using App::Main::SubAppSystem;
using ::Pivra::Scene;

namespace {

void ThrowDuringSwitch() {
  if (Scene::IsSwitching()) throw Scene::SwitchSceneAlreadyStartedException();
}

}  // namespace

Text SceneGoBackInfo::ToString() const {
  return fmt::format("{}, {}, {}, {}", _sceneName, Value(_tag).ToText(), _subAppId == nullptr ? "null" : _subAppId,
                     Value(_loadFrom).ToText());
}

Scene::ISwitchSessionPtr GoBackManager::GoBack(Scene::Tag tag, const AnimationPtr& anim) {
  // Checked before anything changes, so a refused call leaves the stack as it was.
  ThrowDuringSwitch();
  return GoBackInternal([tag](SceneGoBackInfoPtr entry) { return entry->Tag() >= tag; }, anim);
}

Scene::ISwitchSessionPtr GoBackManager::GoRoot(const AnimationPtr& anim) {
  ThrowDuringSwitch();
  // The oldest entry sits at place 0.
  return _stack.empty() ? nullptr : GoBackTo(0, anim);
}

Scene::ISwitchSessionPtr GoBackManager::GoBackInternal(const Delegate<bool(SceneGoBackInfoPtr)>& matchFn,
                                                       const AnimationPtr& anim) {
  PrintDebugInfo("GoBack Before");
  if (_stack.empty()) return nullptr;
  // Searches from the newest entry down and settles for the oldest if none matches. With tags 3,
  // 1, 1 a call for tag 2 reaches place 0 by a match; with 1, 1 it gets there without one.
  size_t place = _stack.size() - 1;
  while (place > 0 && !matchFn(_stack[place])) --place;
  auto session = GoBackTo(place, anim);
  PrintDebugInfo("GoBack After");
  return session;
}

Scene::ISwitchSessionPtr GoBackManager::GoBackTo(size_t place, const AnimationPtr& anim) {
  auto session = SwitchScene(_stack.at(place), anim);
  // Without a session no switch takes place, so the history has to stay whole.
  if (!session) return nullptr;
  // Removes the target too, along with all newer entries; it returns as the current scene.
  _stack.resize(place);
  _current = nullptr;  // the switch records the next one
  return session;
}

Scene::ISwitchSessionPtr GoBackManager::SwitchScene(const SceneGoBackInfoPtr& entry, const AnimationPtr& anim) const {
  const SubAppPtr running = SubAppSystem::Running();
  // A bundle scene of a sub-app that isn't running can't be opened directly: the sub-app has to be
  // started with it. Scenes without a sub-app, or of the running one, take the ordinary way.
  const bool isHere = running && running->Id() == entry->SubAppId();
  if (entry->LoadFrom() == Scene::LoadFrom::AssetBundle && !entry->SubAppId().IsEmpty() && !isHere) {
    return std::make_shared<SubAppStartupSceneSwitchSession>(entry->SubAppId(), entry->SceneName(), entry->Tag(), anim);
  }
  return Scene::GetOrCreateSession(entry->SceneName(), entry->LoadFrom(), entry->Tag(), anim);
}

// Looks for the same tags as `GoBack` but returns null if none matches, where `GoBack` would fall
// back to the oldest entry.
std::shared_ptr<Scene::IGoBackInfo> GoBackManager::Peek(Scene::Tag tag) {
  const auto found =
      std::find_if(_stack.rbegin(), _stack.rend(), [tag](const auto& entry) { return entry->Tag() >= tag; });
  return found == _stack.rend() ? nullptr : *found;
}

void GoBackManager::Clear() {
  _stack.clear();
  _current = nullptr;
}

void GoBackManager::SetCurrentScene(const Text& key, Scene::LoadFrom loadFrom, Scene::Tag tag) {
  PrintDebugInfo("Set Before");
  // Only bundle scenes are tied to the running sub-app; others get an empty id.
  const SubAppPtr running = loadFrom == Scene::LoadFrom::AssetBundle ? SubAppSystem::Running() : nullptr;
  const auto previous =
      std::exchange(_current, std::make_shared<SceneGoBackInfo>(key, tag, loadFrom, running ? running->Id() : Text()));
  // Null for the first scene, and after going back or clearing; then there is nothing to push.
  if (previous) {
    Push(previous);
    CompactStack();
  }
  PrintDebugInfo("Set After");
}

void GoBackManager::TagCurrentScene(Scene::Tag tag) {
  if (!_current) return;
  _current->SetTag(tag);
  // The new tag may change which entries still lead to this scene.
  CompactStack();
  PrintDebugInfo("Change Current");
}

// Removes the newest unbroken run of entries of this sub-app; earlier visits stay. With ids a, b,
// b, c, forgetting b leaves a, c, and with b, a, b it leaves b, a. If the sub-app is on show, the
// run has to begin at the top of the stack.
void GoBackManager::ForgetLastVisit(const Text& subAppId) {
  const auto isOfVisit = [&](const auto& entry) { return entry->SubAppId() == subAppId; };
  const bool isHere = _current && isOfVisit(_current);
  const auto last = isHere ? _stack.rbegin() : std::find_if(_stack.rbegin(), _stack.rend(), isOfVisit);
  // The base of a reverse iterator lies one place after its element, so the two bases enclose
  // exactly the run. If nothing was found, both are the beginning and nothing is erased.
  _stack.erase(std::find_if_not(last, _stack.rend(), isOfVisit).base(), last.base());
  if (isHere) _current = nullptr;  // the game beside it may go back to its own last scene
}

bool GoBackManager::WillStopTrace(const SceneGoBackInfoPtr&, const SceneGoBackInfoPtr&, int32_t) { return false; }

SceneGoBackInfoPtr GoBackManager::Pop() { return Pop(1); }
SceneGoBackInfoPtr GoBackManager::Pop(int32_t count) {
  if (count <= 0) return nullptr;
  if (_stack.empty()) throw IndexOutOfRangeException("There is no scene to go back to.");
  // Larger counts stop at the oldest entry. With three entries, a count of 2 returns the middle
  // one and leaves one on the stack.
  const size_t place = _stack.size() - std::min<size_t>(static_cast<size_t>(count), _stack.size());
  auto last = _stack[place];
  _stack.resize(place);
  return last;
}

// Cuts the stack down to the entry the current scene came from. With A of tag 3 and B of tag 1 on
// the stack, a current C of tag 2 in the same sub-app leaves only A. If the entry is the current
// scene itself, it goes too, so that going back doesn't lead to the same scene.
void GoBackManager::CompactStack() {
  if (_stack.empty() || !_current) return;
  const int32_t place = TraceSource(_current);
  if (place < 0) return;
  const SceneGoBackInfo& source = *_stack[static_cast<size_t>(place)];
  // Settled before the resize, which may destroy the entry behind `source`.
  const bool isSame = source.SubAppId() == _current->SubAppId() && source.SceneName() == _current->SceneName() &&
                      source.LoadFrom() == _current->LoadFrom();
  _stack.resize(static_cast<size_t>(isSame ? place : place + 1));
}

int32_t GoBackManager::TraceSource(const SceneGoBackInfoPtr& current) const {
  // Skips entries of the same sub-app with a lower tag, or with an equal tag and another name. The
  // search stops at another sub-app, a higher tag or an earlier visit to the same scene; -1 leaves
  // the stack untouched.
  for (size_t place = _stack.size(); place-- > 0;) {
    const SceneGoBackInfo& entry = *_stack[place];
    if (entry.SubAppId() != current->SubAppId() || entry.Tag() > current->Tag() ||
        (entry.Tag() == current->Tag() && entry.SceneName() == current->SceneName())) {
      return static_cast<int32_t>(place);
    }
  }
  return -1;
}

void GoBackManager::PrintDebugInfo(const Text& actionName) {
  if (!_logger) _logger = Log::GetLogger(ClassOf(*this).Name(), Log::LogLevel::Error);
  if (!_logger) return;
  _logger->TryLog(Log::LogLevel::Info, [&]() -> Value {
    std::string text =
        fmt::format("--- GoBackAction: {} ---\nc: {}\n---", actionName, _current ? _current->ToString() : "null");
    // Lists the newest entry first, the order in which going back meets them.
    for (size_t place = _stack.size(); place-- > 0;) {
      text += fmt::format("\n{}: {}", place, _stack[place]->ToString());
    }
    return text;
  });
}

}  // namespace Pivra::Impl::Scene::Nimbra
