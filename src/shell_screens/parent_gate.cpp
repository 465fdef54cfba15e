/*
 * Builds the gate, gathers the digits touched on it and reports a single answer. Open makes the
 * screen; then touches and the Escape key come through Input to Press, which ends the gate on "OK"
 * or "Close". The count of wrong sums is shared by all gates, so opening a new one doesn't shorten
 * a pause.
 */
#include "shell_screens/parent_gate.h"

#include <cmath>
#include <random>

#include "engine/core/clock.h"
#include "engine/core/numbers.h"
#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"
#include "shell_screens/widgets.h"

namespace Shell {

using namespace Engine;

namespace {

constexpr Color kShade{0, 0, 0, 0.6f}, kPaper{1, 1, 1, 1}, kKey{0.85f, 0.9f, 1, 1}, kInk{0.1f, 0.15f, 0.3f, 1};
constexpr int32_t kFontSize = 40;
constexpr size_t kMostDigits = 4;
constexpr float kKeyStep = 90;

/// All gates together: the wrong sums since the last right one, and the pause that they have brought.
struct {
  int32_t count = 0;
  double pauseEnds = 0;

  void Note(bool isRight) {
    constexpr double kFirstPause = 5, kLongestPause = 300;
    count = isRight ? 0 : count + 1;
    // The pauses are 5, 10, 20, 40, 80 and 160 seconds, then 300 each time, as 320 is over the
    // limit.
    if (!isRight) pauseEnds = Clock::Seconds() + std::min(std::ldexp(kFirstPause, count - 1), kLongestPause);
  }
  // Rounds up, so the last fraction of a second still counts as 1 and keeps the keys shut.
  int32_t SecondsLeft() const { return std::max(Numbers::Truncate(std::ceil(pauseEnds - Clock::Seconds())), 0); }
} wrongSums;

/// Three digits, of which the last two make a child carry a ten.
int32_t MakeNumber() {
  // A number lies between 155 and 499, so a sum has three digits, 310 to 998, and fits in
  // kMostDigits.
  static std::random_device random;
  std::uniform_int_distribution<int32_t> hundreds(1, 4), others(5, 9);
  return hundreds(random) * 100 + others(random) * 10 + others(random);
}

}  // namespace

Ref<SceneObject> ParentGate::Open(Action<bool> answered) {
  const Ref<SceneObject> screen = Widgets::Screen("ParentGate", 1);
  Widgets::Cover(screen, kShade);
  Widgets::AddBox(screen, "Paper", {0, 0}, {400, 640}, kPaper);
  const Ref<ParentGate> gate = screen->AddComponent<ParentGate>();
  gate->_answered = std::move(answered);

  const int32_t first = MakeNumber(), second = MakeNumber();
  gate->_sum = first + second;
  const auto line = [&](const char* name, float height, const Text& text) {
    return Widgets::AddText(
        Widgets::AddBox(screen, name, {0, height}, {300, 70}, kPaper)->Owner(), text, kFontSize, kInk);
  };
  line("Sum", 220, fmt::format("{} + {} =", first, second));
  gate->_shown = line("Typed", 150, "");

  static constexpr const char* kKeys[] = {"1", "2", "3", "4", "5", "6", "7", "8", "9", "Close", "0", "OK"};
  for (size_t i = 0; i < std::size(kKeys); ++i) {
    // Three keys to a row: "Close", at index 9, has column 0 and row 3, so it stands at x = -117,
    // y = -210.
    const auto column = static_cast<float>(i % 3), row = static_cast<float>(i / 3);
    gate->AddKey(kKeys[i], {(column - 1) * kKeyStep * 1.3f, 60 - row * kKeyStep});
  }
  return screen;
}

void ParentGate::AddKey(const char* name, Vector2 place) {
  _keys.push_back(Widgets::AddBox(Owner(), name, place, {kKeyStep * 1.2f, kKeyStep * 0.9f}, kKey));
  Widgets::AddText(_keys.back()->Owner(), name, kFontSize * 3 / 4, kInk);
}

void ParentGate::OnCreate() {
  Input::SetFront(this, {this, &ParentGate::Touch}, [this](Key key) {
    if (key == Key::Escape) Press("Close");
  });
}

void ParentGate::Touch(Vector2 place) {
  for (const Ref<Image>& key : _keys) {
    // Returns at once, for Press may destroy the gate whose keys the loop goes through.
    if (key && key->GetRectangle()->ContainsScreenPoint(place)) return Press(key->Name());
  }
}

void ParentGate::Press(const Text& key) {
  // Comes before the check for a pause, so the gate can be closed during one.
  if (key == "Close") return Destroy(Owner());
  if (wrongSums.SecondsLeft() > 0) return;
  if (key == "OK") {
    // Compares texts, so an empty one or one with a leading zero is a wrong sum.
    const bool isRight = _typed == fmt::to_string(_sum);
    wrongSums.Note(isRight);
    // Has to come before Destroy, since OnDestroy answers false.
    Answer(isRight);
    Destroy(Owner());
  } else if (_typed.size() < kMostDigits) {
    _typed += key.View();
    ShowTyped();
  }
}

/// Shows how many seconds are left in a pause, and otherwise what has been typed.
void ParentGate::ShowTyped() {
  const int32_t left = wrongSums.SecondsLeft();
  _shown->SetText(left > 0 ? Text(fmt::format("({})", left)) : Text(_typed));
}

void ParentGate::Answer(bool isRight) {
  // Emptied before the call, so the later Answer from OnDestroy finds nothing to call.
  if (const auto answered = std::exchange(_answered, nullptr)) answered(isRight);
}

}  // namespace Shell
