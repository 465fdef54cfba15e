/*
 * Lets a hot code class take the animator's place: each method overridden here offers the call to
 * that class through `Call` first, and falls back to the C++ version when `Call` returns false.
 */
#include "engine/hot/scene_adaptors.h"
#include "host/animation/keyframes/simple_animation.h"

namespace Lumora::Nimbra::SimpleAnim {
namespace {

using namespace Engine;

/// An animator whose class is hot code.
class SimpleAnimationAdaptor : public Hot::ComponentAdaptor<SimpleAnimation> {
 public:
  void OnPointerDown(const PointerEventDataPtr& eventData) override {
    if (!Call("OnPointerDown", eventData)) SimpleAnimation::OnPointerDown(eventData);
  }
  void OnPointerClick(const PointerEventDataPtr& eventData) override {
    if (!Call("OnPointerClick", eventData)) SimpleAnimation::OnPointerClick(eventData);
  }
  void OnPointerUp(const PointerEventDataPtr& eventData) override {
    if (!Call("OnPointerUp", eventData)) SimpleAnimation::OnPointerUp(eventData);
  }

 protected:
  void OnComplete() override {
    if (!Call("OnComplete")) SimpleAnimation::OnComplete();
  }
};
// A constant at namespace scope is constructed during static initialization, so no function here
// has to register the adaptor.
const Hot::CommonAdaptor animators(Hot::AdaptorKind::Of<SimpleAnimationAdaptor, SimpleAnimation>());

}  // namespace
}  // namespace Lumora::Nimbra::SimpleAnim
