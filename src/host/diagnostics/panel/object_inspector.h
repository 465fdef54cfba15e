#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Debugging {

/// Shows all objects of the loaded scenes as a tree, and what the components of one of them hold. Its template is
/// "ObjectInspector/ObjectInspector".
class ObjectInspector : public Engine::Component {
  REFLECT()
 public:
  void Show();
  void Hide() { Owner()->SetActive(false); }

 protected:
  void OnCreate() override;
};

}  // namespace Lumora::Nimbra::Debugging
