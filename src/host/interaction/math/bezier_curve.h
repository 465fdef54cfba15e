#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/core/array.h"
#include "engine/math/color.h"
#include "engine/scene/transform.h"

namespace Lumora::Nimbra::Math {

/// A path through nodes. Two neighbours are joined by a straight line, or by a curve where they have handles.
///
///     Vector3 place = curve->GetVector(0.5f);             // half of the way
///     place = curve->GetVectorLinearMode(time / 10);      // an even speed, also within a curve
///
/// `t` goes from 0 to 1. Values outside are limited to that, or go round again on a closed path. A path without length
/// is the position of its object.
class BezierCurve : public Engine::Component {
  REFLECT()
 public:
  /// How many points are taken for each unit when a curve's length is measured.
  enum class ResFactor { VeryPoor = 3, Poor = 5, Normal = 10, High = 20, VeryHigh = 30 };
  enum class ConnectionType { None, Linked, UnLinked };

  struct BezierCurveNode {
    REFLECT()
    ConnectionType type = ConnectionType::None;  ///< `None`: the node has no handles, so the path has a corner there.
    Engine::Vector3 origin;
    float angle = 0;          ///< How far the normal is turned round the path here, in degrees.
    Engine::Vector3 handle0;  ///< The handle of the way to the node, as seen from `origin`.
    Engine::Vector3 handle1;  ///< The handle of the way from the node.
    void UpdateNode(const BezierCurveNode& node) { *this = node; }
  };
  using NodePtr = std::shared_ptr<BezierCurveNode>;

  PROPERTY ResFactor ResolutionFactor() const { return _resolutionFactor; }
  void SetResolutionFactor(ResFactor factor) { Change(_resolutionFactor, factor); }
  /// Takes the place of `ResolutionFactor` when it is at least 1. After a change of the field, call `UpdateCurveData`; the
  /// property does that by itself.
  int32_t customResolutionFactor = -1;
  PROPERTY int32_t CustomResolutionFactor() const { return customResolutionFactor; }
  void SetCustomResolutionFactor(int32_t factor) { Change(customResolutionFactor, factor); }
  PROPERTY bool IsClosedLoop() const { return _isClosedLoop; }
  void SetIsClosedLoop(bool isClosed) { Change(_isClosedLoop, isClosed); }
  /// Whether the path turns and grows with its object. It always moves with it.
  PROPERTY bool ApplyRootTransform() const { return _applyRootTransform; }
  void SetApplyRootTransform(bool applies) { Change(_applyRootTransform, applies); }
  /// The number of steps in which the linear mode divides the path. Below 1 it follows from the path's length.
  PROPERTY int32_t CustomLinearModeRes() const { return _customLinearModeRes; }
  void SetCustomLinearModeRes(int32_t steps) { Change(_customLinearModeRes, steps); }
  PROPERTY float GlobalAngle() const { return _globalAngle; }  ///< Is added to the angles of all nodes.
  void SetGlobalAngle(float degrees) { Change(_globalAngle, degrees); }

  PROPERTY int32_t NodeCount() const { return static_cast<int32_t>(_nodes.size()); }
  const NodePtr& operator[](int32_t index) const { return _nodes[Check(index)]; }
  int32_t IndexOf(const NodePtr& node) const;  ///< -1 when the node isn't on this path.
  NodePtr AddNode(NodePtr node = nullptr);     ///< Adds this node, or a new one, to the end.
  void RemoveNode(int32_t index);
  void RemoveNode(const NodePtr& node) { RemoveNode(IndexOf(node)); }
  /// Gives a node the values of another one. Call `UpdateCurveData` when you have changed nodes.
  void UpdateNode(int32_t index, const BezierCurveNode& node);

  PROPERTY float CurveLength();
  void UpdateCurveData();  ///< Measures the path.
  void UpdateCurveDataIfNecessary();
  void UpdateLinearData();  ///< Measures the path for the linear mode.
  /// The length with so many points for each unit, whatever the path's own settings are.
  float CalculateCurveLength(int32_t res) const;
  float CalculateCurveLength(ResFactor res) const { return CalculateCurveLength(static_cast<int32_t>(res)); }

  Engine::Vector3 GetVector(float t);
  /// `forward` is the path's direction there, `normal` the one that is up.
  Engine::Vector3 GetVector(float t, MARK(Out) Engine::Vector3& normal, MARK(Out) Engine::Vector3& forward);
  Engine::Vector3 GetVector(float t, MARK(Out) Engine::Quaternion& rotation);
  // In the linear mode, equal steps of `t` are equally long.
  Engine::Vector3 GetVectorLinearMode(float t);
  Engine::Vector3 GetVectorLinearMode(float t, MARK(Out) Engine::Vector3& normal, MARK(Out) Engine::Vector3& forward);
  Engine::Vector3 GetVectorLinearMode(float t, MARK(Out) Engine::Quaternion& rotation);

  /// The number of the part between two nodes where `t` lies, or -1 when the path has no length.
  int32_t GetSegmentIndex(float t);
  /// The four control points from this node to the next one, in the object's own coordinates.
  Engine::Array<Engine::Vector3> GetPointsInSegment(int32_t index) const;
  Engine::Matrix4x4 GetCurveMatrix() const;  ///< Converts the nodes' coordinates to the world.
  Engine::Vector3 ActualPositionByNodeOrigin(const Engine::Vector3& origin) const;

  // The length of the way between two nodes, in the nodes' coordinates or as `curve` shows it.
  static float GetLengthBetweenNodes(const BezierCurveNode& start, const BezierCurveNode& end, int32_t res);
  static float GetLengthBetweenNodes(const BezierCurveNode& start, const BezierCurveNode& end, ResFactor res);
  static float GetLengthBetweenNodes(const BezierCurve& curve, const BezierCurveNode& start, const BezierCurveNode& end,
                                     int32_t res);
  static float GetLengthBetweenNodes(const BezierCurve& curve, const BezierCurveNode& start, const BezierCurveNode& end,
                                     ResFactor res);

 protected:
  void OnCreate() override { UpdateCurveDataIfNecessary(); }

 private:
  struct Segment {  // the control points, of which the last one is repeated up to the fourth
    std::array<Engine::Vector3, 4> points;
    size_t count;
    Engine::Vector3 At(float t) const;
    Engine::Vector3 DirectionAt(float t) const;
    float Length(int32_t res) const;
  };
  struct Place {
    size_t segment;
    float t;  // within the segment
  };
  struct LinearModeData {
    float time = 0;        // a part of the path's length
    float mappedTime = 0;  // where that is reached
  };

  template <class T>
  void Change(T& field, T value) {
    field = value;
    _dirty = true;
  }
  size_t Check(int32_t index) const;
  int32_t Resolution() const;
  size_t SegmentCount() const;
  Segment SegmentFrom(size_t node) const;
  static Segment SegmentBetween(const BezierCurveNode& start, const BezierCurveNode& end);
  float Normalized(float t) const;
  std::optional<Place> Find(float t);
  float ToLinear(float t);

  MARK(Stored) std::vector<NodePtr> _nodes;
  MARK(Stored) ResFactor _resolutionFactor = ResFactor::Normal;
  MARK(Stored) bool _isClosedLoop = false;
  MARK(Stored) bool _applyRootTransform = true;
  MARK(Stored) int32_t _customLinearModeRes = 0;
  MARK(Stored) float _globalAngle = 0;
  // For a tool that edits curves.
  MARK(Stored) Engine::Color _debugColor = { 1, 1, 1, 1 };
  MARK(Stored) bool _alwaysDrawCurve = true;
  MARK(Stored) Engine::Ref<Engine::Transform> _binder;

  std::vector<float> _cachedLengths;  // of all segments, and then their sum
  std::optional<std::vector<LinearModeData>> _linearMappedPoints;
  bool _dirty = false;
};

}  // namespace Lumora::Nimbra::Math
