/*
 * Declares a component that owns the root of a clock. The root is instructed and has no object, so
 * it runs only when these callbacks operate it.
 */
#pragma once

#include "engine/scene/component.h"
#include "host/hotcode/world/halv_time.h"

namespace Brannock {

/// Drives a clock by the engine's frames.
class HalvTimeInstruct : public Engine::Component {
  REFLECT()
 public:
  PROPERTY const std::shared_ptr<HalvTime>& Target() const { return _time; }

 protected:
  void OnUpdate() override;
  void OnFixedUpdate() override;
  void OnLateUpdate() override;

 private:
  const std::shared_ptr<HalvTime> _time = std::make_shared<HalvTime>(nullptr, HalvTime::OperateMode::Instructed);
};

}  // namespace Brannock
