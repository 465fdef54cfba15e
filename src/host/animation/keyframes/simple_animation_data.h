#pragma once

#include <vector>

#include "engine/core/value.h"
#include "engine/math/vector.h"

/// Animations that artists make outside of the app and ship as JSON, such as "sa-libs.json". A record says where an
/// object is at some frames; the animator works out what lies between them.
///
///     [{"name": "hop", "length": 0.5, "frameRate": 24, "varList": [{"key": "h", "value": 2}, {"key": "@land", "value": 11}],
///       "frames": [{"propName": "Position", "Items": [{"frameIndex": 0, "rawValue": "0|0|0"},
///                                                     {"frameIndex": 11, "rawValue": "0|h*2|0"}]}]}]
namespace Lumora::Nimbra::SimpleAnim {

/// What an animation moves.
enum class SimpleAnimationProps { Position, Rotation, Scale, Alpha };

/// A variable for the expressions in `rawValue`. A key that begins with "@" names an event, and the value is its frame.
struct SimpleAnimationDataPair {
  REFLECT()
  Engine::Text key;
  float value = 0;
};
using SimpleAnimationDataPairPtr = std::shared_ptr<SimpleAnimationDataPair>;
using SimpleAnimationVariables = std::vector<SimpleAnimationDataPairPtr>;

/// The value of a property at one frame.
struct SimpleAnimationFrame {
  REFLECT()
  Engine::Text rawValue;  ///< An expression, or three with "|" between them for a vector.
  int32_t frameIndex = 0;
  /// The handles bend the way from one keyframe to the next. The left one belongs to the way that ends here and counts
  /// from its end, the right one to the way that starts here.
  Engine::Vector2 curveHandleLeft = {-0.5f, 0};
  Engine::Vector2 curveHandleRight = {0.5f, 0};

  /// The value that the text stands for in every object, when it holds plain numbers only.
  HIDDEN struct Constant {
    const void* property = nullptr;
    Engine::Text rawValue;
    Engine::Value value;
  } constant HIDDEN;
};
using SimpleAnimationFramePtr = std::shared_ptr<SimpleAnimationFrame>;

/// The keyframes of one property, in ascending order.
struct SimpleAnimationFrameList {
  REFLECT()
  SimpleAnimationProps propName = SimpleAnimationProps::Position;
  std::vector<SimpleAnimationFramePtr> Items;
};

/// One animation.
class SimpleAnimationData {
  REFLECT()
 public:
  SimpleAnimationData() = default;
  /// Makes an animation, with a new `guid` if `generateGUID` is true.
  explicit SimpleAnimationData(bool generateGUID);

  Engine::Text guid;  ///< Two records with the same one are versions of the same animation.
  Engine::Text name;
  float length = 1;  ///< In seconds.
  int32_t frameRate = 24;
  Engine::Text modifyToken;
  SimpleAnimationVariables varList;
  std::vector<std::shared_ptr<SimpleAnimationFrameList>> frames;
  bool isChanged = false;
  bool isRemote = false;

  int32_t FramesTotal() const;
  std::shared_ptr<SimpleAnimationData> DeepClone() const;
  static std::shared_ptr<SimpleAnimationData> DeepClone(const std::shared_ptr<SimpleAnimationData>& data);
  static bool IsEmpty(const std::shared_ptr<SimpleAnimationData>& data) { return !data; }

  /// The curves that those who play the record share, and the numbers that they were made from.
  HIDDEN struct SharedCurves {
    std::vector<int32_t> from;
    std::weak_ptr<void> curves;
  } sharedCurves HIDDEN;
};
using SimpleAnimationDataPtr = std::shared_ptr<SimpleAnimationData>;

}  // namespace Lumora::Nimbra::SimpleAnim
