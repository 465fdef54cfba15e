#pragma once

#include <map>

#include "engine/animator/animation_clip.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// One value of an object, as numbers: a position is three.
class MovedValue {
 public:
  virtual ~MovedValue() = default;
  virtual bool Read(float* into) const = 0;  ///< False when its object is gone.
  virtual void Write(const float* from) const = 0;

  /// Null, when the object has nothing of that name that can be written.
  static std::unique_ptr<MovedValue> Find(const Ref<SceneObject>& object, std::string_view component,
                                          std::string_view property);

  std::vector<std::string> parts;  ///< The names of its numbers; of a single one, nothing.
  bool isRotation = false;
  bool isWhole = false;  ///< Its other numbers don't stay when one is written.
};

/// Everything below an object that clips move. Clips are mixed over each other, and then shown all at once. What no clip
/// moves any more goes back once to where it was, and is left alone from then on.
class Pose {
 public:
  explicit Pose(Ref<SceneObject> root) : _root(std::move(root)) {}

  struct Moment {
    std::shared_ptr<AnimationClip> clip;  ///< None moves nothing.
    float time = 0;
  };
  /// Goes a part of the way, `weight`, from what was mixed before to what lies between two clips. What only one of them
  /// moves follows it as far as its share goes.
  void Mix(const Moment& now, const Moment& next, float shareOfNext, float weight);
  void MixOver(const Moment& moment, float weight);  ///< Begins with how everything stands at this time.
  void Show();
  void Undo();  ///< Brings all back to where it was.

 private:
  struct Moved {
    std::unique_ptr<MovedValue> value;
    size_t first;  // of its numbers
    size_t count;
    bool isMixed = false, wasMixed = false;
  };
  struct Bound {
    std::shared_ptr<AnimationClip> clip;
    std::vector<std::pair<std::shared_ptr<AnimationCurve>, size_t>> curves;  // with the number that each moves
    std::vector<size_t> values;                                              // in order
  };

  const Bound& Bind(const std::shared_ptr<AnimationClip>& clip);
  bool BindCurve(const ClipCurve& curve, Bound& into);
  const Bound& Take(const Moment& moment, std::vector<float>& into);
  static void Blend(const Moved& moved, std::vector<float>& numbers, const std::vector<float>& towards, float weight);

  Ref<SceneObject> _root;
  std::vector<Moved> _values;
  std::map<std::string, size_t, std::less<>> _places;
  // One item for each number.
  std::vector<float> _originals, _mixed, _now, _next;
  struct Use {
    bool isNow = false, wasBefore = false;  // moved by a curve
  };
  std::vector<Use> _uses;
  std::map<const AnimationClip*, Bound> _clips;
};

}  // namespace Engine
