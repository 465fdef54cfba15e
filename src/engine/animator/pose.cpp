/*
 * Blends animation clips in flat arrays of numbers and then writes the outcome to the scene
 * objects. A clip is bound at its first use: its curves are resolved to places in those arrays,
 * where the numbers of one value lie side by side. `Mix` and `MixOver` sample clips into scratch
 * arrays and lay them over `_mixed` in the order of the calls. Objects are written only in `Show`,
 * which also clears the marks for the next round.
 */
#include "engine/animator/pose.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/guarded.h"

namespace Engine {

const Pose::Bound& Pose::Bind(const std::shared_ptr<AnimationClip>& clip) {
  const auto [found, isNew] = _clips.try_emplace(clip.get());
  Bound& bound = found->second;
  if (!isNew) return bound;
  // Keeps the clip alive, so that its address, the key of `_clips`, can't pass to another clip.
  bound.clip = clip;
  for (const auto& curve : clip->curves) {
    if (!curve || !curve->curve) continue;
    if (!BindCurve(*curve, bound)) {
      Console::Warning(fmt::format("The clip {} moves {} {} of {}, which {} hasn't.", clip->Name(), curve->component,
                                   curve->property, curve->path.IsEmpty() ? "itself" : curve->path, _root->Name()));
    }
  }
  // Curves for x, y and z of one position push the same index three times. `Mix` walks two of
  // these lists side by side, and needs them ascending and without duplicates.
  std::ranges::sort(bound.values);
  bound.values.erase(std::ranges::unique(bound.values).begin(), bound.values.end());
  return bound;
}

bool Pose::BindCurve(const ClipCurve& curve, Bound& into) {
  const Ref<SceneObject> object = curve.path.IsEmpty() ? _root : _root->FindChild(curve.path);
  if (!object) return false;
  std::unique_ptr<MovedValue> value = MovedValue::Find(object, curve.component, curve.property);
  if (!value) return false;
  const std::string_view property = curve.property;
  // A value of a single number has no named parts. The items of a list are values of their own.
  const size_t dot = value->parts.size() > 1 ? std::min(property.find('.'), property.size()) : property.size();
  // With several parts, "position.y" is cut at 8 and leaves "y". For a single number `dot` is the
  // whole length, so the part is empty and matches its one empty name.
  const std::string_view part = property.substr(std::min(dot + 1, property.size()));
  const auto named = std::ranges::find(value->parts, part);
  if (named == value->parts.end()) return false;
  const auto place = static_cast<size_t>(named - value->parts.begin());

  const std::string key = fmt::format("{}\n{}\n{}", curve.path, curve.component, property.substr(0, dot));
  const auto [known, isNew] = _places.try_emplace(key, _values.size());
  // Clips that move the same value share its numbers, and the originals are read only at the first
  // binding. After two values of three numbers each, a new one starts at 6.
  if (isNew) {
    const size_t count = value->parts.size();
    Moved moved{std::move(value), _originals.size(), count};
    _originals.resize(moved.first + count);
    _mixed.resize(_originals.size());
    _now.resize(_originals.size());
    _next.resize(_originals.size());
    _uses.resize(_originals.size());
    moved.value->Read(&_originals[moved.first]);
    _values.push_back(std::move(moved));
  }
  Moved& moved = _values[known->second];
  into.curves.emplace_back(curve.curve, moved.first + place);
  into.values.push_back(known->second);
  return true;
}

void Pose::Blend(const Moved& moved, std::vector<float>& numbers, const std::vector<float>& towards, float weight) {
  const size_t end = moved.first + moved.count;
  float sign = 1;
  if (moved.value->isRotation) {  // of the two ways to write a rotation, the nearer one
    float product = 0;
    for (size_t i = moved.first; i < end; ++i) product += numbers[i] * towards[i];
    // A quaternion and its negative are the same rotation. Without the flip, a blend would go the
    // long way round.
    if (product < 0) sign = -1;
  }
  for (size_t i = moved.first; i < end; ++i) {
    // At full weight the result is exactly that value, without rounding.
    numbers[i] = weight >= 1 ? sign * towards[i] : numbers[i] + (sign * towards[i] - numbers[i]) * weight;
  }
}

const Pose::Bound& Pose::Take(const Moment& moment, std::vector<float>& into) {
  static const Bound kNothing;
  if (!moment.clip) return kNothing;
  const Bound& bound = Bind(moment.clip);
  // Numbers that this clip has no curve for keep their originals; the curves then overwrite the
  // others.
  for (const size_t index : bound.values) {
    const Moved& moved = _values[index];
    std::copy_n(&_originals[moved.first], moved.count, &into[moved.first]);
  }
  for (const auto& [curve, number] : bound.curves) {
    into[number] = curve->Evaluate(moment.time);
    _uses[number].isNow = true;
  }
  return bound;
}

void Pose::Mix(const Moment& now, const Moment& next, float shareOfNext, float weight) {
  const std::vector<size_t>& first = Take(now, _now).values;
  const std::vector<size_t>& second = Take(next, _next).values;
  auto mix = [&](size_t index, const std::vector<float>& towards, float share) {
    Moved& moved = _values[index];
    // The first layer since `Show` starts from the originals, not from what the object holds.
    if (!std::exchange(moved.isMixed, true)) {
      std::copy_n(&_originals[moved.first], moved.count, &_mixed[moved.first]);
    }
    Blend(moved, _mixed, towards, weight * share);
  };
  auto after = second.begin();
  for (const size_t index : first) {
    for (; after != second.end() && *after < index; ++after) mix(*after, _next, shareOfNext);
    const bool isInBoth = after != second.end() && *after == index;
    if (isInBoth) {
      Blend(_values[index], _now, _next, shareOfNext);
      ++after;
    }
    // With a share of 0.25 and a weight of 0.8, a value that only `now` moves goes 0.6 of the way
    // to it, and one that only `next` moves 0.2. One in both goes 0.8 of the way to their blend.
    mix(index, _now, isInBoth ? 1 : 1 - shareOfNext);
  }
  for (; after != second.end(); ++after) mix(*after, _next, shareOfNext);
}

void Pose::MixOver(const Moment& moment, float weight) {
  for (const size_t index : Take(moment, _now).values) {
    Moved& moved = _values[index];
    if (!moved.isMixed && moved.value->Read(&_mixed[moved.first])) moved.isMixed = true;
    Blend(moved, _mixed, _now, weight);
  }
}

void Pose::Show() {
  for (Moved& moved : _values) {
    const bool isLeaving = !moved.isMixed && moved.wasMixed;
    moved.wasMixed = std::exchange(moved.isMixed, false);
    if (!moved.wasMixed && !isLeaving) continue;
    Guarded([&] {
      float* shown = &_now[moved.first];
      if (!moved.value->Read(shown)) return;
      for (size_t i = moved.first; i < moved.first + moved.count; ++i) {
        // The mark is taken first, so that it is cleared for whole values, too. A number that is
        // neither moved now nor was before is written back as just read: a clip for y leaves x to
        // the game.
        const bool isMoved = std::exchange(_uses[i].isNow, false) || (moved.value->isWhole && moved.wasMixed);
        const bool wasMoved = std::exchange(_uses[i].wasBefore, isMoved);
        if (isMoved) _now[i] = _mixed[i];
        else if (wasMoved) _now[i] = _originals[i];
      }
      moved.value->Write(shown);
    });
  }
}

void Pose::Undo() {
  for (Moved& moved : _values) moved.isMixed = false;
  // Marks left from an unshown mix would make `Show` write mixed numbers instead of the originals.
  for (Use& use : _uses) use.isNow = false;
  Show();
}

}  // namespace Engine
