#pragma once

#include "host/hotcode/relays/halv_object_registry.h"

namespace Brannock {

/// Marks an object that hot code looks for: see `HalvObjectRegistry`.
///
///     {"name": "Shop", "components": [{"type": "Brannock.RegisterObject", "id": "shop", "goNameAsName": true}]}
///
/// An inactive one below an active one is registered with that.
class RegisterObject : public Engine::Component {
  REFLECT()
 public:
  Engine::Text Name() const override { return _name; }  ///< The registered one, not the object's.
  void SetName(Engine::Text value) override { _name = std::move(value); }
  PROPERTY const std::shared_ptr<HalvObjectRegistry::ObjectTree>& ObjectTree() const { return _tree; }

 protected:
  void OnCreate() override;
  void OnParentChange() override { FindParentTree(); }
  void OnDestroy() override;

 private:
  void Init();
  void InitObjectTree();
  void FindParentTree();
  void UnRegister();

  MARK(Stored) bool _goNameAsId = false;
  MARK(Stored) Engine::Text _id;
  MARK(Stored) bool _goNameAsName = false;
  MARK(Stored) Engine::Text _name;
  std::shared_ptr<HalvObjectRegistry::ObjectTree> _tree HIDDEN;
  Engine::Ref<Engine::SceneObject> _registered HIDDEN;
  bool _inited = false;
};

}  // namespace Brannock
