#pragma once

#include "engine/scene/component.h"

/// Components that only mark their object, for tools that look for them.
namespace App::Main {

/// Tells from which template its object was made.
class TemplateTracer : public Engine::Component {
  REFLECT()
 public:
  Engine::Text GUID;
};

namespace LOD {
class LODCreator : public Engine::Component {
  REFLECT()
};
}  // namespace LOD

}  // namespace App::Main
