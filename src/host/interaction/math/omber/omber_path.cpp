/*
 * Keeps a path as three curves, one for each axis. AddKeyFrame puts a key at the same percentage
 * into all three, so reading them at one common percentage gives the parts of one position.
 */
#include "host/interaction/math/omber/omber_path.h"

#include <algorithm>

namespace Omber::Path {

void OmberPath::Reset() {
  for (auto* curve : {&_xValueCurve, &_yValueCurve, &_zValueCurve}) curve->Clear();
}

void OmberPath::AddKeyFrame(const Engine::Vector3& position, float percentage) {
  percentage = std::clamp(percentage, 0.f, 1.f);
  _xValueCurve.AddKey(percentage, position.x);
  _yValueCurve.AddKey(percentage, position.y);
  _zValueCurve.AddKey(percentage, position.z);
}

Engine::Vector3 OmberPath::Evaluate(float percentage) const {
  return {_xValueCurve.Evaluate(percentage), _yValueCurve.Evaluate(percentage), _zValueCurve.Evaluate(percentage)};
}

}  // namespace Omber::Path
