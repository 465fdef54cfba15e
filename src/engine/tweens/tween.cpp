#include "engine/tweens/tween.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/core/guarded.h"
#include "engine/math/random.h"
#include "engine/scene/frame.h"

namespace Engine {
namespace {

float BounceOut(float t) {
  constexpr float kHeight = 7.5625f, kWidth = 2.75f;
  for (const auto [until, shift, rest] : {std::array{1.f, 0.f, 0.f}, {2.f, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}}) {
    if (t < until / kWidth) return kHeight * (t - shift / kWidth) * (t - shift / kWidth) + rest;
  }
  const float last = t - 2.625f / kWidth;
  return kHeight * last * last + 0.984375f;
}

/// The first half of a movement, from 0 to 1. The out and in-out forms follow from it.
float EaseIn(EaseKind kind, float t) {
  constexpr float kOvershoot = 1.70158f, kPi = 3.14159265f;
  switch (kind) {
    case EaseKind::InSine: return 1 - std::cos(t * kPi / 2);
    case EaseKind::InQuad: return t * t;
    case EaseKind::InCubic: return t * t * t;
    case EaseKind::InQuart: return t * t * t * t;
    case EaseKind::InQuint: return t * t * t * t * t;
    case EaseKind::InExpo: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case EaseKind::InCirc: return 1 - std::sqrt(std::max(0.f, 1 - t * t));
    case EaseKind::InElastic:
      if (t <= 0 || t >= 1) return t;
      return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - 0.075f) * 2 * kPi / 0.3f);
    case EaseKind::InBack: return t * t * ((kOvershoot + 1) * t - kOvershoot);
    case EaseKind::InBounce: return 1 - BounceOut(1 - t);
    default: return t;
  }
}

float Ease(EaseKind kind, float t) {
  if (kind == EaseKind::Unset) kind = kDefaultEase;
  if (kind == EaseKind::Linear) return t;
  // The kinds come in threes: in, out, in-out.
  const int32_t place = static_cast<int32_t>(kind) - static_cast<int32_t>(EaseKind::InSine);
  const auto in = static_cast<EaseKind>(static_cast<int32_t>(EaseKind::InSine) + place / 3 * 3);
  if (place % 3 == 0) return EaseIn(in, t);
  if (place % 3 == 1) return 1 - EaseIn(in, 1 - t);
  return t < 0.5f ? EaseIn(in, t * 2) / 2 : 1 - EaseIn(in, 2 - t * 2) / 2;
}

std::vector<TweenPtr>& Running() {
  static auto& running = *new std::vector<TweenPtr>();
  return running;
}

}  // namespace

float EaseValue(EaseKind ease, float from, float to, float progress) {
  return from + (to - from) * Ease(ease, progress);
}

struct Tween::State {
  float duration = 0, delay = 0, elapsed = 0;
  int64_t round = 0;  // of its loops
  EaseKind ease = kDefaultEase;
  int32_t loops = 1;
  LoopKind loopKind = LoopKind::Restart;
  bool isUnscaled = false, isPaused = false, hasBegun = false, isComplete = false, isOver = false;
  bool isNested = false;  // a sequence moves it
  Value target;
  bool hasTarget = false;
  Ref<SceneObject> link;
  bool isLinked = false;
  Event<> started, updated, completed, killed;
  bool hasUpdated = false;  // somebody listens
  TaskSource<> end;

  bool WasKilled() const { return isOver && !isComplete; }
  void Restart() {
    elapsed = 0;
    round = 0;
    isComplete = isOver = false;
  }
};

Tween::Tween() : _state(std::make_unique<State>()) {}
Tween::~Tween() = default;

/// Moves all tweens once a frame. A sequence moves its own.
class TweenRunner {
 public:
  static TweenPtr Start(TweenPtr tween, float duration) {
    tween->_state->duration = std::max(duration, 0.f);
    Running().push_back(tween);
    return tween;
  }

  static void Step() {
    const size_t count = Running().size();  // those that begin meanwhile move from the next frame on
    const float delta = Time::Delta(), unscaled = Time::UnscaledDelta();
    auto isLeaving = [](const TweenPtr& tween) { return tween->_state->isOver || tween->_state->isNested; };
    bool hasLeaving = false;
    for (size_t i = 0; i < count; ++i) {
      Tween& tween = *Running()[i];  // which nobody takes out before the end of this
      Tween::State& state = *tween._state;
      if (state.isOver || state.isNested) {  // since its last step
        hasLeaving = true;
        continue;
      }
      if (!IsOver(tween) && !state.isPaused) Advance(tween, state.isUnscaled ? unscaled : delta);
    }
    if (hasLeaving) std::erase_if(Running(), isLeaving);
  }

  /// All tweens that aren't over, those of sequences too.
  static std::vector<TweenPtr> Active() {
    std::vector<TweenPtr> active;
    for (const TweenPtr& tween : Running()) {
      if (!tween->_state->isNested) Gather(tween, active);
    }
    return active;
  }
  static void Gather(const TweenPtr& tween, std::vector<TweenPtr>& active) {
    if (!tween->IsActive()) return;
    active.push_back(tween);
    for (const TweenPtr& part : tween->Parts()) Gather(part, active);
  }

  /// Whether a tween is over. One that has lost what it belongs to ends here.
  static bool IsOver(Tween& tween) {
    const Tween::State& state = *tween._state;
    if (state.isLinked && !state.link) End(tween, true, true);
    else if (state.hasTarget && state.target.IsNone()) End(tween, false, true);
    return state.isOver;
  }

  static void Advance(Tween& tween, float seconds) {
    Tween::State& state = *tween._state;
    state.elapsed += seconds;
    const float time = state.elapsed - state.delay;
    if (time < 0) return;
    try {
      Show(tween, state.duration > 0 ? time / state.duration : static_cast<float>(std::max(state.loops, 1)));
    } catch (...) {
      Console::Exception();
      if (Tweens::_inSafeMode) return End(tween, false);
    }
    if (!state.isOver && state.loops >= 0 && time >= state.duration * static_cast<float>(state.loops)) Finish(tween);
  }

  /// Shows it as it is after so many rounds, of which the last may be a part.
  static void Show(Tween& tween, float rounds) {
    Tween::State& state = *tween._state;
    if (!std::exchange(state.hasBegun, true)) {
      tween.Begin();
      state.started();
      if (state.isOver) return;
    }
    const float most = state.loops < 0 ? rounds : std::min(rounds, static_cast<float>(state.loops));
    // The end of a round belongs to it, and not to the next one.
    float round = std::floor(most);
    if (round == most && most > 0) round -= 1;
    float progress = Ease(state.ease, most - round);
    if (state.loopKind == LoopKind::BackAndForth && static_cast<int64_t>(round) % 2 == 1)
      progress = Ease(state.ease, 1 - (most - round));
    if (state.loopKind == LoopKind::Increment) progress += round;
    state.round = static_cast<int64_t>(round);
    tween.Apply(progress);
    if (state.hasUpdated && !state.isOver) state.updated();
  }

  static void Finish(Tween& tween) {
    Tween::State& state = *tween._state;
    state.isComplete = true;
    const TweenPtr self = tween.shared_from_this();
    Guarded([&] { state.completed(); });
    End(tween, true);
  }

  /// With its kill callbacks, or silently. When it is orphaned, which means that its object is gone, code that awaits it
  /// doesn't go on.
  static void End(Tween& tween, bool isTold, bool isOrphaned = false) {
    Tween::State& state = *tween._state;
    if (std::exchange(state.isOver, true)) return;
    const TweenPtr self = tween.shared_from_this();
    for (const TweenPtr& part : tween.Parts()) End(*part, isTold, isOrphaned);
    if (isTold) Guarded([&] { state.killed(); });
    if (!isOrphaned) state.end.SetResult();
  }
};

namespace {

const bool joined = [] {
  Frame::At(Frame::Animation) += &TweenRunner::Step;
  return true;
}();

}  // namespace

TweenPtr Tween::SetEase(EaseKind ease) {
  _state->ease = ease;
  return shared_from_this();
}
TweenPtr Tween::SetDelay(float seconds) {
  _state->delay = seconds;
  return shared_from_this();
}
TweenPtr Tween::SetLoops(int32_t count, LoopKind kind) {
  _state->loops = count == 0 ? 1 : count;
  _state->loopKind = kind;
  return shared_from_this();
}
TweenPtr Tween::SetUnscaled(bool unscaled) {
  _state->isUnscaled = unscaled;
  return shared_from_this();
}
TweenPtr Tween::SetTarget(Value target) {
  _state->hasTarget = !target.IsNone();
  _state->target = std::move(target);
  return shared_from_this();
}
TweenPtr Tween::SetLink(Ref<SceneObject> object) {
  _state->isLinked = true;
  _state->link = std::move(object);
  return shared_from_this();
}

TweenPtr Tween::OnStart(Action<> action) {
  _state->started += std::move(action);
  return shared_from_this();
}
TweenPtr Tween::OnUpdate(Action<> action) {
  _state->updated += std::move(action);
  _state->hasUpdated = true;
  return shared_from_this();
}
TweenPtr Tween::OnComplete(Action<> action) {
  _state->completed += std::move(action);
  return shared_from_this();
}
TweenPtr Tween::OnKill(Action<> action) {
  _state->killed += std::move(action);
  return shared_from_this();
}

void Tween::Pause() { _state->isPaused = true; }
void Tween::Resume() { _state->isPaused = false; }
void Tween::Complete() {
  if (TweenRunner::IsOver(*this) || std::exchange(_state->isComplete, true)) return;  // or a callback calls this
  const int64_t rounds = _state->loops < 0 ? _state->round + 1 : _state->loops;
  Guarded([&] { TweenRunner::Show(*this, static_cast<float>(rounds)); });
  if (!_state->isOver) TweenRunner::Finish(*this);  // unless one has killed it
}
void Tween::Kill(bool complete) {
  if (complete) Complete();
  else TweenRunner::End(*this, true);
}
bool Tween::IsActive() const { return !_state->isOver; }
bool Tween::IsPlaying() const { return !_state->isOver && !_state->isPaused; }
bool Tween::IsComplete() const { return _state->isComplete; }
float Tween::Duration() const { return _state->duration; }
float Tween::Elapsed() const { return std::max(_state->elapsed - _state->delay, 0.f); }
const Value& Tween::Target() const { return _state->target; }
Task<> Tween::WhenComplete() { return _state->end.Get(); }

namespace {

template <class T>
T Mix(const T& from, const T& to, float t) {
  if constexpr (std::is_same_v<T, int32_t>) {
    return static_cast<int32_t>(std::lrint(static_cast<float>(from) + static_cast<float>(to - from) * t));
  } else if constexpr (std::is_same_v<T, Color>) {
    return from * (1 - t) + to * t;
  } else if constexpr (std::is_same_v<T, Quaternion>) {
    return Quaternion::LerpUnclamped(from, to, t);
  } else {
    return from + (to - from) * t;
  }
}

/// Letters of the end take the place of those of the start, one after another.
Text Mix(const Text& from, const Text& to, float t) {
  const std::string_view begin = from.View(), end = to.View();
  auto cut = [](std::string_view text, size_t length) {
    length = std::min(length, text.size());
    while (length < text.size() && (static_cast<uint8_t>(text[length]) & 0xC0) == 0x80) ++length;  // whole letters
    return length;
  };
  const auto longest = static_cast<float>(std::max(begin.size(), end.size()));
  const auto shown = static_cast<size_t>(std::clamp(t, 0.f, 1.f) * longest);
  return std::string(end.substr(0, cut(end, shown))) + std::string(begin.substr(cut(begin, shown)));
}

template <class T>
class ValueTween : public Tween {
 public:
  ValueTween(std::function<T()> get, std::function<void(const T&)> set, T end)
      : _get(std::move(get)), _set(std::move(set)), _end(std::move(end)) {}

 protected:
  void Begin() override { _start = _get(); }
  void Apply(float progress) override { _set(Mix(_start, _end, progress)); }

 private:
  std::function<T()> _get;
  std::function<void(const T&)> _set;
  T _start{}, _end;
};

template <class T>
TweenPtr Between(std::function<T()> get, std::function<void(const T&)> set, T end, float seconds) {
  return TweenRunner::Start(std::make_shared<ValueTween<T>>(std::move(get), std::move(set), std::move(end)), seconds);
}

/// A tween of something that a transform has.
template <class T>
TweenPtr Of(Ref<Transform> target, T (Transform::*get)() const, void (Transform::*set)(const T&), T end, float seconds,
            bool snapping = false) {
  if (!target) throw ArgumentNullException("target");
  auto write = [=](const T& value) {
    if constexpr (std::is_same_v<T, Vector3>) {
      if (snapping) return ((*target).*set)({std::rint(value.x), std::rint(value.y), std::rint(value.z)});
    }
    ((*target).*set)(value);
  };
  return Between<T>([=] { return ((*target).*get)(); }, write, end, seconds)->SetTarget(target);
}

/// Moves by steps whose strength may fade, and comes back to where it began.
class ShakeTween : public Tween {
 public:
  using Get = Vector3 (Transform::*)() const;
  using Set = void (Transform::*)(const Vector3&);

  ShakeTween(Ref<Transform> shaken, Get get, Set set, Vector3 strength, int32_t vibrato, float randomness,
             bool snapping, bool fadeOut)
      : _shaken(std::move(shaken)), _get(get), _set(set), _snapping(snapping) {
    const int32_t steps = std::clamp(vibrato, 2, 10'000);
    float angle = Random::Range(0.f, 360.f);
    for (int32_t i = 0; i < steps - 1; ++i) {
      if (i > 0) angle += 180 + Random::Range(-randomness, randomness);
      const Vector3 direction = Quaternion::Euler(0, 0, angle) * Vector3{1, 0, 0};
      const float fade = fadeOut ? 1 - static_cast<float>(i) / static_cast<float>(steps) : 1;
      const float depth = Random::Range(-randomness, randomness) / 180;
      _steps.push_back(Vector3::Multiply(strength, {direction.x, direction.y, depth}) * fade);
    }
    _steps.push_back({});
  }

 protected:
  void Begin() override {
    for (const TweenPtr& tween : TweenRunner::Active()) {
      const auto* other = dynamic_cast<const ShakeTween*>(tween.get());
      if (other && other != this && other->_hasBegun && other->_shaken == _shaken && other->_get == _get)
        tween->Complete();
    }
    _hasBegun = true;
    _rest = _shown = (*_shaken.*_get)();
  }
  void Apply(float progress) override {
    const float place = std::clamp(progress, 0.f, 1.f) * static_cast<float>(_steps.size());
    const size_t next = std::min(static_cast<size_t>(place), _steps.size() - 1);
    const Vector3 from = next == 0 ? Vector3{} : _steps[next - 1];
    // Meanwhile, code may have moved it on from where it was shown, or another tween have put it somewhere else.
    const Vector3 now = (*_shaken.*_get)();
    const bool isMovedOn = Vector3::Distance(now, _shown) <= Vector3::Distance(now, _rest);
    _rest = isMovedOn ? _rest + (now - _shown) : now;
    Vector3 value = _rest + Vector3::Lerp(from, _steps[next], place - static_cast<float>(next));
    if (_snapping) value = {std::rint(value.x), std::rint(value.y), std::rint(value.z)};
    (*_shaken.*_set)(value);
    _shown = (*_shaken.*_get)();
  }

 private:
  Ref<Transform> _shaken;
  Get _get;
  Set _set;
  bool _snapping, _hasBegun = false;
  std::vector<Vector3> _steps;
  Vector3 _rest, _shown;
};

TweenPtr Shake(Ref<Transform> target, ShakeTween::Get get, ShakeTween::Set set, float seconds, Vector3 strength,
               int32_t vibrato, float randomness, bool snapping, bool fadeOut) {
  if (!target) throw ArgumentNullException("target");
  auto tween = std::make_shared<ShakeTween>(target, get, set, strength, vibrato, randomness, snapping, fadeOut);
  return TweenRunner::Start(tween, seconds)->SetTarget(target)->SetEase(EaseKind::Linear);
}

/// A Catmull-Rom line through points, run at an even speed.
class PathTween : public Tween {
 public:
  PathTween(Ref<Transform> target, std::vector<Vector3> points, int32_t resolution, bool isFlat)
      : _target(std::move(target)),
        _points(std::move(points)),
        _resolution(std::clamp(resolution, 1, 1000)),
        _isFlat(isFlat) {}

 protected:
  void Begin() override {
    _points.insert(_points.begin(), _target->Position());
    const size_t pieces = (_points.size() - 1) * static_cast<size_t>(_resolution);
    _lengths = {0};
    Vector3 before = At(0);
    for (size_t i = 1; i <= pieces; ++i) {
      const Vector3 next = At(static_cast<float>(i) / static_cast<float>(pieces));
      _lengths.push_back(_lengths.back() + Vector3::Distance(before, next));
      before = next;
    }
  }

  void Apply(float progress) override {
    const float way = std::clamp(progress, 0.f, 1.f) * _lengths.back();
    const auto next = std::ranges::lower_bound(_lengths, way);
    const auto index = static_cast<size_t>(next - _lengths.begin());
    float place = 0;
    if (index > 0) {
      const float piece = _lengths[index] - _lengths[index - 1];
      const float part = piece > 0 ? (way - _lengths[index - 1]) / piece : 0;
      place = (static_cast<float>(index - 1) + part) / static_cast<float>(_lengths.size() - 1);
    }
    Vector3 position = At(place);
    if (_isFlat) position.z = _target->Position().z;
    _target->SetPosition(position);
  }

 private:
  Vector3 At(float t) const {
    const auto last = static_cast<int64_t>(_points.size()) - 1;
    const float place = t * static_cast<float>(last);
    const auto from = std::min(static_cast<int64_t>(place), last - 1);
    const float s = place - static_cast<float>(from);
    auto point = [&](int64_t index) {  // beyond the ends the line goes straight on
      if (index < 0) return _points[0] * 2 - _points[1];
      if (index > last) return _points[static_cast<size_t>(last)] * 2 - _points[static_cast<size_t>(last - 1)];
      return _points[static_cast<size_t>(index)];
    };
    const Vector3 a = point(from - 1), b = point(from), c = point(from + 1), d = point(from + 2);
    return (b * 2 + (c - a) * s + (a * 2 - b * 5 + c * 4 - d) * (s * s) + (b * 3 - a - c * 3 + d) * (s * s * s)) * 0.5f;
  }

  Ref<Transform> _target;
  std::vector<Vector3> _points;
  std::vector<float> _lengths;
  int32_t _resolution;
  bool _isFlat;
};

/// Waits, and does nothing.
class IdleTween : public Tween {
 protected:
  void Apply(float) override {}
};

}  // namespace

TweenPtr Tweens::Float(float from, float to, float seconds, Action<float> step) {
  return Between<float>([from] { return from; }, [step = std::move(step)](float value) { step(value); }, to, seconds);
}
TweenPtr Tweens::To(Delegate<float()> get, Action<float> set, float end, float seconds) {
  return Between<float>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<int32_t()> get, Action<int32_t> set, int32_t end, float seconds) {
  return Between<int32_t>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Vector2()> get, Action<Vector2> set, Vector2 end, float seconds) {
  return Between<Vector2>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Vector3()> get, Action<Vector3> set, Vector3 end, float seconds) {
  return Between<Vector3>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Color()> get, Action<Color> set, Color end, float seconds) {
  return Between<Color>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Quaternion()> get, Action<Quaternion> set, Quaternion end, float seconds) {
  return Between<Quaternion>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Text()> get, Action<Text> set, Text end, float seconds) {
  return Between<Text>(get, set, std::move(end), seconds);
}

TweenPtr Tweens::Move(Ref<Transform> target, Vector3 end, float seconds, bool snapping) {
  return Of<Vector3>(target, &Transform::Position, &Transform::SetPosition, end, seconds, snapping);
}
TweenPtr Tweens::MoveLocal(Ref<Transform> target, Vector3 end, float seconds, bool snapping) {
  return Of<Vector3>(target, &Transform::LocalPosition, &Transform::SetLocalPosition, end, seconds, snapping);
}
TweenPtr Tweens::Scale(Ref<Transform> target, Vector3 end, float seconds) {
  return Of<Vector3>(target, &Transform::LocalScale, &Transform::SetLocalScale, end, seconds);
}
TweenPtr Tweens::Scale(Ref<Transform> target, float end, float seconds) {
  return Scale(target, {end, end, end}, seconds);
}
TweenPtr Tweens::ScaleX(Ref<Transform> target, float end, float seconds) {
  if (!target) throw ArgumentNullException("target");
  auto set = [target](float x) {
    const Vector3 scale = target->LocalScale();
    target->SetLocalScale({x, scale.y, scale.z});
  };
  return Between<float>([target] { return target->LocalScale().x; }, set, end, seconds)->SetTarget(target);
}
TweenPtr Tweens::Turn(Ref<Transform> target, Vector3 eulerAngles, float seconds) {
  return Of<Quaternion>(target, &Transform::Rotation, &Transform::SetRotation, Quaternion::Euler(eulerAngles), seconds);
}
TweenPtr Tweens::TurnLocal(Ref<Transform> target, Vector3 eulerAngles, float seconds) {
  if (!target) throw ArgumentNullException("target");
  auto get = [target] {
    const Vector3 angles = target->LocalEulerAngles();
    return Vector3{std::remainder(angles.x, 360.f), std::remainder(angles.y, 360.f), std::remainder(angles.z, 360.f)};
  };
  auto set = [target](const Vector3& angles) { target->SetLocalEulerAngles(angles); };
  return Between<Vector3>(get, set, eulerAngles, seconds)->SetTarget(target);
}

TweenPtr Tweens::Follow(Ref<Transform> target, const Array<Vector3>& points, float seconds, int32_t resolution,
                        bool sideScroller) {
  if (!target) throw ArgumentNullException("target");
  if (!points || points.Length() == 0) throw ArgumentException("A path needs a point.", "points");
  auto tween = std::make_shared<PathTween>(target, std::vector(points.begin(), points.end()), resolution, sideScroller);
  return TweenRunner::Start(tween, seconds)->SetTarget(target);
}

TweenPtr Tweens::ShakePosition(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato,
                               float randomness, bool snapping, bool fadeOut) {
  return Shake(target, &Transform::LocalPosition, &Transform::SetLocalPosition, seconds, strength, vibrato, randomness,
               snapping, fadeOut);
}
TweenPtr Tweens::ShakeRotation(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato,
                               float randomness, bool fadeOut) {
  return Shake(target, &Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles, seconds, strength, vibrato,
               randomness, false, fadeOut);
}
TweenPtr Tweens::ShakeScale(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato, float randomness,
                            bool fadeOut) {
  return Shake(target, &Transform::LocalScale, &Transform::SetLocalScale, seconds, strength, vibrato, randomness, false,
               fadeOut);
}

struct TweenSequence::Part {
  TweenPtr tween;
  float begin, end;
  Action<> callback;
  bool isDone = false;
};

std::shared_ptr<TweenSequence> Tweens::Sequence() {
  auto sequence = std::make_shared<TweenSequence>();
  TweenRunner::Start(sequence, 0)->SetEase(EaseKind::Linear);
  return sequence;
}

std::shared_ptr<TweenSequence> TweenSequence::Put(TweenPtr tween, float begin) {
  if (!tween) throw ArgumentNullException("tween");
  std::vector<TweenPtr> inside;
  TweenRunner::Gather(tween, inside);
  if (std::ranges::count(inside, shared_from_this())) throw ArgumentException("A sequence can't hold itself.", "tween");
  State& inner = *tween->_state;
  inner.isNested = true;
  const float length = inner.delay + inner.duration * static_cast<float>(std::max(inner.loops, 1));
  _parts.push_back(std::make_shared<Part>(Part{std::move(tween), begin, begin + length, {}}));
  _lastBegin = begin;
  _state->duration = std::max(_state->duration, begin + length);
  return std::static_pointer_cast<TweenSequence>(shared_from_this());
}
std::shared_ptr<TweenSequence> TweenSequence::Append(TweenPtr tween) { return Put(std::move(tween), _state->duration); }
std::shared_ptr<TweenSequence> TweenSequence::Join(TweenPtr tween) { return Put(std::move(tween), _lastBegin); }
std::shared_ptr<TweenSequence> TweenSequence::AppendInterval(float seconds) {
  _lastBegin = _state->duration;
  _state->duration += std::max(seconds, 0.f);
  return std::static_pointer_cast<TweenSequence>(shared_from_this());
}
std::shared_ptr<TweenSequence> TweenSequence::AppendCallback(Action<> action) {
  _parts.push_back(std::make_shared<Part>(Part{nullptr, _state->duration, _state->duration, std::move(action)}));
  return std::static_pointer_cast<TweenSequence>(shared_from_this());
}

std::vector<TweenPtr> TweenSequence::Parts() const {
  std::vector<TweenPtr> tweens;
  for (const auto& part : _parts) {
    if (part->tween) tweens.push_back(part->tween);
  }
  return tweens;
}

void TweenSequence::Apply(float progress) {
  constexpr int64_t kMostRounds = 1000;  // that count in one frame
  constexpr float kBeforeAll = -1;
  const bool returns = _state->loopKind == LoopKind::BackAndForth;
  const int64_t round = _state->round;
  if (round < _round) Rewind(kBeforeAll);
  for (_round = std::clamp(_round, round - kMostRounds, round); _round < round; ++_round) {
    const bool isReturning = returns && _round % 2 == 1;
    if (!isReturning) ShowParts(_state->duration);
    if (_state->isOver) return;
    if (!returns || isReturning) Rewind(kBeforeAll);
  }
  if (_state->loopKind == LoopKind::Increment) progress -= static_cast<float>(round);
  const float time = progress * _state->duration;
  if (time < _shown) Rewind(time);
  ShowParts(time);
}

void TweenSequence::ShowParts(float time) {
  _shown = time;
  for (const auto& part : std::vector(_parts)) {
    if (_state->isOver) return;
    if (part->isDone || time < part->begin) continue;
    if (!part->tween) {
      part->isDone = true;
      part->callback();
      continue;
    }
    State& inner = *part->tween->_state;
    const float within = time - part->begin;
    if (!TweenRunner::IsOver(*part->tween)) TweenRunner::Advance(*part->tween, within - inner.elapsed);
    if (!inner.isOver && inner.loops >= 0 && time >= part->end) part->tween->Complete();  // rounding left it short
    part->isDone = inner.isOver;
  }
}

void TweenSequence::Rewind(float time) {
  _shown = std::max(time, 0.f);
  for (const auto& part : std::vector(_parts) | std::views::reverse) {
    if (time >= part->end) continue;
    part->isDone = false;
    if (!part->tween || part->tween->_state->WasKilled()) continue;
    const bool wasShown = part->tween->_state->hasBegun && part->tween->_state->elapsed > 0;
    part->tween->_state->Restart();
    if (wasShown && time < part->begin && !TweenRunner::IsOver(*part->tween)) {
      Guarded([&] { part->tween->Apply(0); });
    }
  }
}

TweenPtr Tweens::Delayed(float seconds, Action<> action, bool unscaled) {
  return TweenRunner::Start(std::make_shared<IdleTween>(), seconds)
      ->SetUnscaled(unscaled)
      ->OnComplete(std::move(action));
}

namespace {

int32_t KillIf(const auto& isMeant, bool complete) {
  int32_t count = 0;
  for (const TweenPtr& tween : TweenRunner::Active()) {
    if (!tween->IsActive() || !isMeant(*tween)) continue;  // an earlier one's callbacks may have ended it
    tween->Kill(complete);
    ++count;
  }
  return count;
}

}  // namespace

int32_t Tweens::KillAll(bool complete) {
  return KillIf([](const Tween&) { return true; }, complete);
}
int32_t Tweens::KillAll(const Value& target, bool complete) {
  return KillIf([&](const Tween& tween) { return tween.Target() == target; }, complete);
}
bool Tweens::IsTweening(const Value& target) {
  return std::ranges::any_of(TweenRunner::Active(), [&](const TweenPtr& tween) { return tween->Target() == target; });
}

}  // namespace Engine
