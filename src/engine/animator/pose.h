#pragma once

#include <map>

#include "engine/animator/animation_clip.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// One value that clips can move, as its numbers. A position has three.
class MovedValue {
 public:
  virtual ~MovedValue() = default;
  virtual bool Read(float* into) const = 0;  ///< False when the object was destroyed.
  virtual void Write(const float* from) const = 0;

  /// Null when the object has no such value, or when it can't be written.
  static std::unique_ptr<MovedValue> Find(const Ref<SceneObject>& object, std::string_view component,
                                          std::string_view property);

  std::vector<std::string> parts;  ///< The names of its numbers. A single number has an empty one.
  bool isRotation = false;
  bool isWhole = false;  ///< All its numbers have to be written together.
};

/// Mixes clips and moves the objects below the root accordingly. When no clip moves a value any more, `Show` sets it back
/// once, and leaves it alone from then on.
class Pose {
 public:
  explicit Pose(Ref<SceneObject> root) : _root(std::move(root)) {}

  struct Moment {
    std::shared_ptr<AnimationClip> clip;  ///< May be none, which moves nothing.
    float time = 0;
  };
  /// Blends the two clips, and puts the result with this weight over what was mixed before. A value that only one of the
  /// clips moves follows that clip by its share.
  void Mix(const Moment& now, const Moment& next, float shareOfNext, float weight);
  void MixOver(const Moment& moment, float weight);  ///< Puts the clip over what was mixed, or the present values.
  void Show();
  void Undo();  ///< Sets back all values that are moved now.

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
