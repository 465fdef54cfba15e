/*
 * Builds a tree of names, attributes and children from the nodes of the loaded scenes. The cameras
 * are gathered once per dump and handed down through the recursion, so all nodes are measured with
 * the same ones.
 */
#include "host/diagnostics/automation/scene_hierarchy_dumper.h"

#include "host/diagnostics/automation/scene_node.h"

namespace Vantor {

using namespace Engine;

namespace {

Eyes OpenEyes() {
  Eyes eyes;
  const Ref<Camera> main = Camera::Main();
  if (main) eyes.main.emplace(main);
  for (const Ref<Camera>& camera : Camera::All()) {
    if (camera != main) eyes.others.emplace_back(camera);
  }
  return eyes;
}

Value DumpHierarchyImpl(const AbstractNode& node, bool onlyVisibleNode, const Eyes& eyes) {
  static const Text kName = "name", kPayload = "payload", kChildren = "children";
  auto payload = std::make_shared<Attributes>(node.EnumerateAttrs());
  auto described = std::make_shared<Attributes>(Attributes{{kName, payload->Get(kName)}, {kPayload, payload}});
  auto children = std::make_shared<std::vector<Value>>();
  for (const auto& child : node.GetChildren(eyes)) {
    // `childCount` counts the object's own children, whether or not they get into the dump. A
    // hidden object whose children are all hidden leaves therefore still appears, but without
    // "children".
    if (!onlyVisibleNode || child->GetAttr("visible").As<bool>() || child->GetAttr("childCount").As<int32_t>() > 0) {
      children->push_back(DumpHierarchyImpl(*child, onlyVisibleNode, eyes));
    }
  }
  if (!children->empty()) described->Set(kChildren, children);
  return described;
}

}  // namespace

Value SceneHierarchyDumper::DumpHierarchy(bool onlyVisibleNode) {
  return DumpHierarchyImpl(RootNode(), onlyVisibleNode, OpenEyes());
}

}  // namespace Vantor
