/*
 * Supplies default values for drawing curves and nothing more: a plain data asset of public
 * fields, with no methods or checks of its own. The fields don't depend on each other, so one can
 * be changed alone.
 */
#pragma once

#include "engine/content/data_asset.h"
#include "engine/math/color.h"

namespace Lumora::Nimbra::Math {

/// The colours and sizes in which a tool shows curves while they are edited.
class BezierCurveColorSettings : public Engine::DataAsset {
  REFLECT()
 public:
  float anchorSize = 0.15f;
  float controlSize = 0.2f;
  float controlLineWidth = 3;
  float arcRadiusSize = 1.2f;
  float simulationBodySize = 0.2f;
  float simulationHeadSize = 0.7f;
  float simulationForwardSize = 0.7f;
  Engine::Color anchor = {1, 0.37f, 0.37f, 1};
  Engine::Color anchorHighlighted = {0.74f, 0.04f, 0.04f, 1};
  Engine::Color anchorSelected = {1, 1, 1, 1};
  Engine::Color control = {0.35f, 0.6f, 1, 0.85f};
  Engine::Color controlHighlighted = {0.2f, 0.2f, 0.75f, 1};
  Engine::Color controlSelected = {1, 1, 1, 1};
  Engine::Color handleDisabled = {1, 1, 1, 0.2f};
  Engine::Color controlLine = {0, 0, 0, 1};
  Engine::Color arcFill = {1, 1, 1, 0.25f};
  Engine::Color arcWireframe = {0.5f, 0.5f, 0.5f, 1};
  Engine::Color arcAngleHandle = {1, 1, 1, 1};
  Engine::Color arcRadiusHandle = {0, 0, 0, 0};
  Engine::Color bezierPath = {0, 1, 0, 1};
  // Green and blue are byte values brought to the range from 0 to 1: 235 / 255 is about 0.92 and 4
  // / 255 about 0.016. The `f` matters, because a division of integers would give 0 for both.
  Engine::Color normals = {1, 235 / 255.f, 4 / 255.f, 1};
  float normalsLength = 1;
  Engine::Color directions = {1, 0, 0, 1};
  float directionsLength = 1;
  Engine::Color simulationBody = {1, 0.59f, 1, 1};
  Engine::Color simulationHead = {0.56f, 1, 0, 1};
  Engine::Color simulationForward = {0, 0.65f, 1, 1};
};

}  // namespace Lumora::Nimbra::Math
